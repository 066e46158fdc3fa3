const LINKS = /^(https?|mailto|tel):/i
const IMAGES = /^(https?:|blob:|data:image\/(png|jpe?g|webp|gif|svg\+xml)[;,])/i

export function sanitizeLinkUrl(url: unknown, fallback = '#'): string {
  return sanitizeUrl(url, LINKS) ?? fallback
}

export function sanitizeImageUrl(url: unknown, fallback = ''): string {
  return sanitizeUrl(url, IMAGES) ?? fallback
}

function sanitizeUrl(url: unknown, allowed: RegExp): string | undefined {
  if (typeof url !== 'string') return undefined
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers skip some of them, so they can hide a scheme
  const cleaned = url.replace(/[\x00-\x1f\x7f]/g, '').trim()
  // Browsers read a backslash as a slash: any two of them lead to another host.
  if (cleaned === '' || /^[/\\]{2}/.test(cleaned)) return undefined
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(cleaned)
  return !hasScheme || allowed.test(cleaned) ? cleaned : undefined
}
