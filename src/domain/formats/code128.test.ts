/*
 * Checks the barcode drawing down to the single module: the pattern table, a whole symbol with its
 * margins, and what happens to unusual characters, heights and texts.
 */
import { expect, test } from 'vitest'
import { sha256Pure } from '../shop/sha256.js'
import { CODE128_PATTERNS, generateCode128SVG } from './code128.js'

// The digest covers every width in the table, so a single changed digit fails here.
test('the pattern table is the one of the standard', () => {
  expect(sha256Pure(CODE128_PATTERNS.join(','))).toBe(
    'e7c485b7f79b124f215d4e34973742632bd63edace80b79bcae8c605f9f4cdab',
  )
})

test('draws start, characters, check value and stop', () => {
  const svg = generateCode128SVG(' A ', { height: 40, className: 'a"b' })
  expect(svg).toContain('<svg class="a&quot;b" viewBox="0 0 66 40" preserveAspectRatio="none"')

  // Paints the bars into a row of 66 places: margins of 10, three symbols of 11 and a stop of 13.
  const modules = Array<string>(66).fill(' ')
  for (const [, x, width] of svg.matchAll(/<rect x="(\d+)" y="0" width="(\d)" height="40"/g)) {
    modules.fill('#', Number(x), Number(x) + Number(width))
  }
  // The check value for `A` is (104 + 33) % 103 = 34.
  const [start, a, check, stop] = ['## #  #    ', '# #   ##   ', '#   # ##   ', '##   ### # ##']
  expect(modules.join('')).toBe(`${' '.repeat(10)}${start}${a}${check}${stop}${' '.repeat(10)}`)
})

test('a character outside the code set becomes a blank', () => {
  expect(generateCode128SVG('Aé1')).toBe(generateCode128SVG('A 1'))
})

test('a height that is none falls back to 30', () => {
  expect(generateCode128SVG('A', { height: 0 })).toBe(generateCode128SVG('A', { height: 30 }))
})

test.each([undefined, null, '', '  '])('%j gives no image', (text) => {
  expect(generateCode128SVG(text)).toBe('')
})
