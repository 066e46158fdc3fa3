/*
 * Finds newer builds of the Android app and leads the user to them. `checkForApkUpdate` fetches
 * the server's version file, has `readUpdateInfo` compare it with the running build, and passes a
 * newer release to `#announce`, which stores it in `latestUpdateInfo` and fills the toast and the
 * dialog. Automatic checks show no message about their outcome, while manual ones end in a toast.
 * What is known about the running app comes from globals set on the page and from the bridge
 * `NativeAppUpdater`, whose methods may each be absent.
 */
import { APP_CONFIG, deployment, joinSafeHtml, safeHtml } from '../../domain/index.js'
import { isNativeApp } from '../device/device.js'
import type { FileBridge } from '../files/download_file.js'
import { toast } from '../notices/toast.js'
import { optional, renderInto, setShown, setTone, writeText } from '../page_elements.js'
import { type AppUpdateInfo, readUpdateInfo } from './update_info.js'

/** The updater of the Android app. Each app has what its age and edition give it. */
interface NativeUpdater extends FileBridge {
  getFlavor?: () => string
  getPackageName?: () => string
  isNativeUpdaterAvailable?: () => boolean
  getBuildNumber?: () => number | string
  openPlayStore?: () => void
  startDownload?: (url: string) => void
  downloadAndInstall?: (url: string) => void
}

/**
 * These must be `var`: TypeScript doesn't treat a global `let` or `const` as a property of
 * `globalThis`.
 */
declare global {
  var NativeAppUpdater: NativeUpdater | undefined
  var __APP_FLAVOR__: string | undefined
  var __APP_BUILD_CODE__: number | undefined
  var __APP_VERSION_NAME__: string | undefined
}

const { APP_VERSION, APP_BUILD } = APP_CONFIG
const { downloadUrl, appStoreUrl, androidAppId } = deployment

/** Knows the running build of the Android app, finds newer ones and leads to them. The owner page has no notice. */
export class AppUpdaterService {
  /**
   * Filled when this module loads, by the export at its end, so `getInstance` and
   * `appUpdaterService` give the same object.
   */
  static #instance: AppUpdaterService | undefined

  readonly currentBuild = 348
  readonly currentVersion = 'v1.4.7 (Build 348)'
  readonly playBuild = APP_BUILD
  readonly playVersion = `${APP_VERSION} (Build ${APP_BUILD})`
  readonly updateJsonUrl = `${downloadUrl}/download/version.json`
  readonly apkDownloadUrl = `${downloadUrl}/download/DroviPOS.apk`
  readonly apkDevDownloadUrl = `${downloadUrl}/dev/download/DroviPOS-Dev.apk`
  readonly portalUrl = `${downloadUrl}/download/`
  readonly playStoreUrl = `${appStoreUrl}?id=${androidAppId}`
  readonly playStoreMarketUrl = `market://details?id=${androidAppId}`
  readonly playUpdateJsonUrl = `${downloadUrl}/download/version-play.json`
  readonly playApkDownloadUrl = `${downloadUrl}/download/Velmoran-Duzud-Play.apk`
  readonly playApkDevDownloadUrl = `${downloadUrl}/download/Velmoran-Duzud-Play-Dev.apk`
  readonly playPortalUrl = `${downloadUrl}/download/play`

  /**
   * Keeps the last release that was announced; a later check that fails leaves it as it is.
   */
  latestUpdateInfo: AppUpdateInfo | null = null
  isChecking = false

  static getInstance(): AppUpdaterService {
    AppUpdaterService.#instance ??= new AppUpdaterService()
    return AppUpdaterService.#instance
  }

  /** Fixed for each build: the store's edition is updated by the store, the other one downloads its packages. */
  isPlayStoreEdition(): boolean {
    return true
  }

  isDevEnvironment(): boolean {
    const native = globalThis.NativeAppUpdater
    // One sign is enough, and the first that holds ends the search. A bridge method that is absent
    // yields undefined, and the next sign is tried.
    return answers(
      () =>
        globalThis.__APP_FLAVOR__ === 'dev' ||
        native?.getFlavor?.() === 'dev' ||
        native?.getPackageName?.().includes('.dev') ||
        /DroviPOS\/dev|\.dev/.test(navigator.userAgent) ||
        location.pathname.includes('/dev/') ||
        location.hostname.includes('dev') ||
        document.title.toLowerCase().includes('dev'),
    )
  }

  isRunningInNativeAndroid(): boolean {
    if (globalThis.__APP_FLAVOR__ || globalThis.__APP_BUILD_CODE__ || isNativeApp()) return true
    return answers(() => globalThis.NativeAppUpdater?.isNativeUpdaterAvailable?.())
  }

  /**
   * The number that decides whether a release is newer. The page's own value wins over the app's
   * answer, and the built-in number serves when neither gives one above zero.
   */
  getActiveAppBuildNumber(): number {
    const told = globalThis.__APP_BUILD_CODE__
    if (typeof told === 'number' && told > 0) return told
    // The app may answer with a number or with text. Without a bridge this parses the word
    // 'undefined', which gives NaN; NaN is not above zero, so the fallback applies. The text '400'
    // gives 400.
    const build = Number.parseInt(String(globalThis.NativeAppUpdater?.getBuildNumber?.()), 10)
    if (build > 0) return build
    return this.isPlayStoreEdition() ? this.playBuild : this.currentBuild
  }

  getActiveAppVersionString(): string {
    const name = globalThis.__APP_VERSION_NAME__ || (this.isPlayStoreEdition() && APP_VERSION)
    // Name and build are asked for separately: the name 'v1.7.0' with build 412 becomes 'v1.7.0
    // (Build 412)'.
    return name ? `${name} (Build ${this.getActiveAppBuildNumber()})` : this.currentVersion
  }

  getAppropriateApkUrl(): string {
    return this.isDevEnvironment() ? this.apkDevDownloadUrl : this.apkDownloadUrl
  }

  getPlayApkUrl(): string {
    return this.isDevEnvironment() ? this.playApkDevDownloadUrl : this.playApkDownloadUrl
  }

  /**
   * Null stands for three outcomes: no newer build, a failed check, or a check that was already
   * running. The promise doesn't reject when the request fails or the file can't be parsed.
   */
  async checkForApkUpdate(manual = false): Promise<AppUpdateInfo | null> {
    if (this.isChecking) return null
    // Set before the first `await`, so that two calls made in a row can't both get past the test
    // above.
    this.isChecking = true
    try {
      const info = await this.#fetchNewerBuild()
      // Also runs when nothing newer was found, which hides a button left over from an earlier
      // check.
      this.updateHeaderBadge(info !== undefined)
      if (info) this.#announce(info)
      if (manual) toast(...describeResult(info))
      return info ?? null
    } catch (error) {
      console.warn('[AppUpdater] Gagal memeriksa pembaruan:', error)
      if (manual) toast('⚠️ Gagal memeriksa pembaruan. Pastikan internet terhubung.', 'warning')
      return null
    } finally {
      // Runs after a failure as well; otherwise a single lost connection would block each later
      // check until the page is reloaded.
      this.isChecking = false
    }
  }

  showFloatingUpdateToast(info: AppUpdateInfo): void {
    writeText(optional('toast-update-version'), info.version)
    setShown(optional('floating-update-toast'), true)
  }

  dismissUpdateToast(): void {
    setShown(optional('floating-update-toast'), false)
  }

  updateHeaderBadge(isVisible: boolean): void {
    setShown(optional('header-update-btn'), isVisible)
    // Found by the beginning of their id, so a new badge needs no change here as long as its id
    // follows the pattern.
    for (const badge of document.querySelectorAll<HTMLElement>('[id^="update-badge-status-"]')) {
      writeText(badge, isVisible ? 'Pembaruan Tersedia' : 'Versi Terkini')
      setTone(badge, isVisible ? 'warn' : 'ok')
    }
  }

  openQuickUpdateModal(): void {
    setShown(optional('quick-update-modal'), true)
  }

  closeQuickUpdateModal(): void {
    setShown(optional('quick-update-modal'), false)
  }

  downloadApkUpdate(): void {
    if (this.isPlayStoreEdition()) {
      this.openPlayStoreListing()
      return
    }
    const url = this.latestUpdateInfo?.apkUrl ?? this.getAppropriateApkUrl()
    const native = globalThis.NativeAppUpdater
    if (native?.startDownload) native.startDownload(url)
    else if (native?.downloadAndInstall) native.downloadAndInstall(url)
    else openInNewTab(url)
  }

  openPlayStoreListing(): void {
    const native = globalThis.NativeAppUpdater
    // The app's own way to the store comes first. Without it, the user agent decides which link is
    // opened.
    if (native?.openPlayStore) native.openPlayStore()
    // Off Android the link to the store's own app leads nowhere, without an error.
    else openInNewTab(/android/i.test(navigator.userAgent) ? this.playStoreMarketUrl : this.playStoreUrl)
  }

  async #fetchNewerBuild(): Promise<AppUpdateInfo | undefined> {
    const url = this.isPlayStoreEdition() ? this.playUpdateJsonUrl : this.updateJsonUrl
    // `no-store` passes the browser's cache, and the time in the query makes the address new to
    // caches along the way that go by the full address.
    const response = await fetch(`${url}?t=${Date.now()}`, { cache: 'no-store' })
    // `fetch` also resolves for a 404 or a 500. Throwing here sends those to the `catch` of
    // `checkForApkUpdate`, so that an error page isn't read as a version file.
    if (!response.ok) throw new Error(`HTTP error ${response.status}`)
    // The last argument is the package address used when the file names none on the download
    // server.
    return readUpdateInfo(await response.json(), this.getActiveAppBuildNumber(), this.getAppropriateApkUrl())
  }

  /**
   * Fills the dialog without opening it; `openQuickUpdateModal` merely reveals it, so the texts
   * must be in place before.
   */
  #announce(info: AppUpdateInfo): void {
    this.latestUpdateInfo = info
    this.showFloatingUpdateToast(info)
    writeText(optional('quick-update-ver-label'), info.version)
    writeText(optional('quick-update-build-badge'), `Build ${info.build}`)
    // The notes come from the server as plain text. `safeHtml` escapes each one, so '<b>Rapi</b>'
    // appears with its tags instead of in bold.
    renderInto(
      optional('quick-update-changelog'),
      joinSafeHtml(info.changelog.map((change) => safeHtml`<p>${change}</p>`)),
    )
  }
}

export const appUpdaterService = AppUpdaterService.getInstance()

function describeResult(info: AppUpdateInfo | undefined): [message: string, type: 'info' | 'success'] {
  return info
    ? [`Pembaruan Baru Tersedia: ${info.version}`, 'info']
    : ['✅ Aplikasi sudah menggunakan versi terbaru.', 'success']
}

function openInNewTab(url: string): void {
  // With `noopener` the new page gets no handle on the till's window.
  window.open(url, '_blank', 'noopener')
}

/** Asks the Android app a question of yes or no. An older app may throw instead of answering, which counts as no. */
function answers(ask: () => boolean | undefined): boolean {
  try {
    // The strict comparison turns the undefined of an absent method into a no.
    return ask() === true
  } catch {
    return false
  }
}
