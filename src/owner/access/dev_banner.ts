/*
 * Decides whether the page runs as a development build and, if so, puts a banner with a link to
 * the stable page on top. Both exported functions first ask for an explicit mark in the user agent
 * or address, and only without one do they judge by the host.
 */
import { deployment, PAGE_ADDRESSES, renderSafeHtml, safeHtml } from '../../domain/index.js'
import { badge } from '../../markup/records.js'
import { isNativeApp } from '../../shell/device/device.js'
import { optional } from '../../shell/page_elements.js'
import { isNativePlatformApp } from './mode.js'

const BANNER = 'dev-environment-banner'
const DEV_PORTS = ['8080', '8081', '8085', '3000', '5173']

/** Also true on a tunnel and on port 8082, where no banner shows. */
export function isDevEnvironment(): boolean {
  const { tunnelService } = deployment
  const isTunnelled = tunnelService !== '' && location.hostname.includes(tunnelService)
  // With ?? a production build's false is final; || would go on to the host and could turn it into
  // true.
  return isDevBuild() ?? (!isNativePlatformApp() && (isTunnelled || isDevHost([...DEV_PORTS, '8082'])))
}

export function initDevBanner(): void {
  const isDev = isDevBuild() ?? (!isNativeApp() && isDevHost(DEV_PORTS))
  // The banner's id in the document is the only record of an earlier call.
  if (!isDev || optional(BANNER)) return
  const banner = Object.assign(document.createElement('aside'), { id: BANNER })
  renderSafeHtml(
    banner,
    safeHtml`<strong>DASHBOARD OWNER [DEV]</strong>${badge('DEV', { tone: 'warn' })}
      <a href="${deployment.webUrl}/${PAGE_ADDRESSES.OWNER}" target="_blank" rel="noopener">Versi Stabil</a>`,
  )
  document.body.prepend(banner)
}

/** Whether the app's user agent or the address names a development build; undefined when neither says. */
function isDevBuild(): boolean | undefined {
  const { userAgent } = navigator
  // Has to come first: a production app at a path with /dev is still production.
  if (userAgent.includes('DroviPOS/prod')) return false
  const isNamedDev = location.pathname.includes('/dev') || /^dev\.|-dev\.|dev-/.test(location.hostname)
  // Turns false into undefined, so that the callers' ?? moves on to the host.
  return userAgent.includes('DroviPOS/dev') || isNamedDev || undefined
}

function isDevHost(ports: readonly string[]): boolean {
  const { hostname, port } = location
  return (
    hostname.includes('preview') ||
    [deployment.previewDomain, deployment.tunnelDomain].some((domain) => hostname.endsWith(`.${domain}`)) ||
    (['localhost', '127.0.0.1'].includes(hostname) && ports.includes(port))
  )
}
