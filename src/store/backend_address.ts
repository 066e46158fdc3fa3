import { deployment, NETWORK_ENDPOINTS } from '../domain/index.js'

const LOCAL_HOSTS = ['localhost', '127.0.0.1']

/** Whether this device itself serves the page, as the Android app does. */
export function isLocalAppOrigin(): boolean {
  const { location } = globalThis
  return !location?.origin.startsWith('http') || LOCAL_HOSTS.includes(location.hostname)
}

export function isProductOrLocalHost(host: string): boolean {
  const name = host.trim().toLowerCase()
  return (
    ['', ...LOCAL_HOSTS, ...deployment.productHosts].includes(name) || name.endsWith(`.${deployment.previewDomain}`)
  )
}

/** The primary backend as this page reaches it: a shop that serves the pages itself has its backend beside them. */
export function resolveOfficialSupabaseUrl(): string {
  return isLocalAppOrigin() || isProductOrLocalHost(location.hostname)
    ? NETWORK_ENDPOINTS.DEFAULT_LOCAL_URL
    : location.origin
}

export function getOfficialApiUrl(path = ''): string {
  return `${resolveOfficialSupabaseUrl().replace(/\/+$/, '')}/${path.replace(/^\//, '')}`
}

/** Whether stored settings name no backend, this device itself, or a backend that is gone. */
export function isObsoleteBackendUrl(url: string): boolean {
  return url.trim() === '' || [...LOCAL_HOSTS, ...deployment.formerBackendHosts].some((host) => url.includes(host))
}
