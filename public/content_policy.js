// The page runs its own scripts only, and may only talk to the hosts that the deployment settings name.
{
  const settings = globalThis.VELMORAN_DEPLOYMENT
  const hosts = new Set()
  // An address may be left empty: a policy that can't be written would allow everything.
  for (const address of [settings.webUrl, settings.primaryUrl, settings.mirrorUrl, settings.downloadUrl]) {
    const [origin] = /^https?:\/\/[^/?#]+/.exec(address) ?? []
    if (origin) hosts.add(origin).add(origin.replace(/^http/, 'ws'))
  }
  const [, productDomain] = /^https?:\/\/([^/?#:]+)/.exec(settings.webUrl) ?? []
  for (const domain of [productDomain, settings.mirrorProviderDomain]) {
    if (domain) hosts.add(`https://*.${domain}`).add(`wss://*.${domain}`)
  }
  const named = [...hosts].join(' ')

  const policy = document.createElement('meta')
  policy.httpEquiv = 'Content-Security-Policy'
  policy.content = [
    `default-src 'self' ${named}`,
    // The build writes down the digest of the one script that stands in the page.
    `script-src 'self' '${document.currentScript.dataset.inlineScript}'`,
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob: https:",
    "frame-src 'self'",
    `connect-src 'self' ${named} http://localhost:* http://127.0.0.1:*`,
    "object-src 'none'",
    "base-uri 'self'",
  ].join('; ')
  document.head.append(policy)
}
