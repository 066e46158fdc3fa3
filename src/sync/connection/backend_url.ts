/*
 * Defines the primary and the mirror endpoint and decides which of them an address belongs to. A
 * request's address leads to an endpoint, whose key then fills the headers. Pasted text is reduced
 * to a base address and checked against the known domains, with the primary as the fallback.
 */
import { deployment, NETWORK_ENDPOINTS } from '../../domain/index.js'
import { isObsoleteBackendUrl } from '../../store/backend_address.js'
import type { EndpointConfig } from './types.js'

export const REST_PATH = '/rest/v1/'

export const PRIMARY_ENDPOINT: EndpointConfig = Object.freeze({
  url: NETWORK_ENDPOINTS.DEFAULT_LOCAL_URL,
  key: deployment.primaryAnonKey,
  isMirror: false,
})

/** The mirror of the deployment, whatever override the device has stored. */
export const MIRROR_ENDPOINT: EndpointConfig = Object.freeze({
  url: NETWORK_ENDPOINTS.DEFAULT_CLOUD_URL,
  key: deployment.mirrorAnonKey,
  isMirror: true,
})

export const HAS_MIRROR = MIRROR_ENDPOINT.url !== '' && MIRROR_ENDPOINT.key !== ''

const APP_SHELL_SCHEME = 'capacitor:'

export function isMirrorUrl(url: string): boolean {
  return MIRROR_ENDPOINT.url !== '' && `${url}/`.startsWith(`${MIRROR_ENDPOINT.url}/`)
}

/** The endpoint that a request goes to. */
export function endpointOf(requestUrl: string): EndpointConfig {
  if (isMirrorUrl(requestUrl)) return MIRROR_ENDPOINT
  const baseLength = requestUrl.indexOf(REST_PATH)
  return baseLength < 0 ? PRIMARY_ENDPOINT : { ...PRIMARY_ENDPOINT, url: requestUrl.slice(0, baseLength) }
}

export function anonymousHeaders({ key }: EndpointConfig): Record<string, string> {
  return { apikey: key, Authorization: `Bearer ${key}` }
}

export function originOf(url: string): string {
  return parseUrl(url, globalThis.location?.href ?? PRIMARY_ENDPOINT.url)?.origin ?? ''
}

export function isTrustedBackendUrl(url: unknown): boolean {
  const address = typeof url === 'string' ? parseUrl(url.trim()) : undefined
  if (address?.protocol !== 'https:') return false
  const ownDomains = [deployment.webUrl, deployment.primaryUrl].flatMap((own) => parseUrl(own)?.hostname ?? [])
  // The leading dots compare whole labels: for shop.example, both shop.example and
  // api.shop.example pass, but myshop.example doesn't.
  return isProviderUrl(address.href) || ownDomains.some((domain) => `.${address.hostname}`.endsWith(`.${domain}`))
}

/** Whether the address is a project at the provider that hosts the mirror. */
export function isProviderUrl(url: string): boolean {
  const domain = deployment.mirrorProviderDomain
  return domain !== '' && (parseUrl(url)?.hostname.endsWith(`.${domain}`) ?? false)
}

/** The base address in whatever an operator has pasted; the primary's when it leads nowhere trusted. */
export function cleanSupabaseUrl(url = ''): string {
  const text = url.trim()
  if (isObsoleteBackendUrl(text) || text.includes(APP_SHELL_SCHEME)) return PRIMARY_ENDPOINT.url
  // Looked for before the path is cut, since a dashboard link carries the project only in its
  // path.
  const project = providerProjectIn(text)
  if (project) return `https://${project}.${deployment.mirrorProviderDomain}`
  const base = withoutTrailingSlashes(text.replace(/\/rest\/v1.*$/i, ''))
  const address = /^https?:\/\//.test(base) ? base : `https://${base}`
  // An http address keeps its scheme above, fails the https check here and so becomes the
  // primary's.
  return isTrustedBackendUrl(address) ? address : PRIMARY_ENDPOINT.url
}

export function cleanSupabaseKey(key = ''): string {
  return (key || PRIMARY_ENDPOINT.key).trim().replace(/^['"]+|['"]+$/g, '')
}

export function withoutTrailingSlashes(url: string): string {
  return url.trim().replace(/\/+$/, '')
}

export function providerProjectIn(text: string): string | undefined {
  const domain = deployment.mirrorProviderDomain.replaceAll('.', '\\.')
  // With an empty domain the second pattern would take the first label of any host for a project.
  if (domain === '') return undefined
  return (/dashboard\/project\/([\w-]+)/.exec(text) ?? new RegExp(`([\\w-]+)\\.${domain}`, 'i').exec(text))?.[1]
}

function parseUrl(url: string, base?: string): URL | undefined {
  try {
    return new URL(url, base)
  } catch {
    return undefined
  }
}
