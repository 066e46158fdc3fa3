/*
 * Checks that the chat gets only the number's digits and that the text arrives percent-encoded, or
 * not at all when empty.
 */
import { expect, test } from 'vitest'
import { whatsAppLink } from './whatsapp_link.js'

test.each([
  ['62812', '', 'https://wa.me/62812'],
  ['', 'Gula & kopi\n#2', 'https://wa.me/?text=Gula%20%26%20kopi%0A%232'],
  ['+62 812/../x?text=', 'Halo', 'https://wa.me/62812?text=Halo'],
])('to "%s" with %j', (number, text, link) => {
  expect(whatsAppLink(number, text)).toBe(link)
})
