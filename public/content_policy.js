// The page may only talk to the hosts that the deployment settings name.
{
  const settings = globalThis.VELMORAN_DEPLOYMENT
  const productDomain = new URL(settings.webUrl).hostname
  const product = [`https://${productDomain}`, `https://*.${productDomain}`, `wss://*.${productDomain}`]
  const mirrorProvider = [`https://*.${settings.mirrorProviderDomain}`, `wss://*.${settings.mirrorProviderDomain}`]
  const backends = [settings.primaryUrl, settings.mirrorUrl, settings.downloadUrl].flatMap((address) => {
    const { origin } = new URL(address)
    return [origin, origin.replace(/^http/, 'ws')]
  })
  const hosts = [...new Set([...product, ...mirrorProvider, ...backends])].join(' ')

  const policy = document.createElement('meta')
  policy.httpEquiv = 'Content-Security-Policy'
  policy.content = [
    `default-src 'self' ${hosts}`,
    "script-src 'self' 'unsafe-inline'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob: https:",
    "frame-src 'self'",
    `connect-src 'self' ${hosts} http://localhost:* http://127.0.0.1:*`,
    "object-src 'none'",
    "base-uri 'self'",
  ].join('; ')
  document.head.append(policy)
}
