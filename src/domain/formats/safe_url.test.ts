/*
 * Runs both sanitizers over shared tables, so that each row shows where the rules for links and
 * images agree and where they part. A refusal shows as the fallback: `#` for a link, an empty text
 * for an image.
 */
import { expect, test } from 'vitest'
import { sanitizeImageUrl, sanitizeLinkUrl } from './safe_url.js'

/**
 * Control characters go before anything is judged, so `/\t/evil.example` is seen as
 * `//evil.example`. The last row hides an allowed image type behind another one; the pattern is
 * anchored at the start.
 */
const REFUSED_EVERYWHERE = [
  undefined,
  ' \n',
  '//evil.example',
  '\\\\evil.example',
  '/\\evil.example',
  '\\/evil.example',
  '/\t/evil.example',
  'javascript:alert(1)',
  ' JavaScript:alert(1)',
  'java\u0000scr\nipt:alert(1)',
  'data:text/html,<script>',
  'data:text/html;x=data:image/png;,<script>',
]

test.each(REFUSED_EVERYWHERE)('%j is neither a link nor an image', (url) => {
  expect(sanitizeLinkUrl(url)).toBe('#')
  expect(sanitizeImageUrl(url)).toBe('')
  expect(sanitizeLinkUrl(url, '/')).toBe('/')
})

// Surrounding blanks go, but the case stays as written.
test.each([
  [' /produk?a=b:c ', '/produk?a=b:c', '/produk?a=b:c'],
  ['../foto.png', '../foto.png', '../foto.png'],
  ['foto/kopi.png', 'foto/kopi.png', 'foto/kopi.png'],
  ['HTTPS://toko.example/\n', 'HTTPS://toko.example/', 'HTTPS://toko.example/'],
  ['#atas', '#atas', '#atas'],
  ['mailto:a@toko.example', 'mailto:a@toko.example', ''],
  ['tel:+628123', 'tel:+628123', ''],
  ['blob:https://toko.example/1', '#', 'blob:https://toko.example/1'],
  ['data:image/PNG;base64,AA==', '#', 'data:image/PNG;base64,AA=='],
  ['data:image/svg+xml,<svg/>', '#', 'data:image/svg+xml,<svg/>'],
  ['data:image/pngx,AA', '#', ''],
])('%j as a link is %j, as an image %j', (url, link, image) => {
  expect(sanitizeLinkUrl(url)).toBe(link)
  expect(sanitizeImageUrl(url)).toBe(image)
})
