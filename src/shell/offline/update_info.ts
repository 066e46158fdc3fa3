import { deployment, toFiniteNumber, toPlainRecord } from '../../domain/index.js'

/** A release that is newer than the running build. */
export interface AppUpdateInfo {
  version: string
  build: number
  changelog: string[]
  apkUrl: string
  minSupportedBuild: number
  isMandatory: boolean
}

/** What the server's version file announces; nothing when the running build is as new. */
export function readUpdateInfo(file: unknown, runningBuild: number, ownApkUrl: string): AppUpdateInfo | undefined {
  const release = toPlainRecord(file)
  const build = toFiniteNumber(release.build || release.buildNumber)
  if (build <= runningBuild) return undefined
  const { version, changelog, apkUrl } = release
  const minSupportedBuild = toFiniteNumber(release.minSupportedBuild)
  return {
    version: String(version || `Build ${build}`),
    build,
    changelog: Array.isArray(changelog)
      ? changelog.map(String)
      : [String(changelog || 'Pembaruan stabilitas dan fitur kasir.')],
    apkUrl: isOnDownloadServer(apkUrl) ? apkUrl : ownApkUrl,
    minSupportedBuild,
    isMandatory: release.isMandatory === true || runningBuild < minSupportedBuild,
  }
}

/** The Android app installs what it is given, so it is given nothing from elsewhere. */
function isOnDownloadServer(url: unknown): url is string {
  return typeof url === 'string' && url.startsWith(`https://${new URL(deployment.downloadUrl).host}/`)
}
