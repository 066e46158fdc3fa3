/*
 * Checks how rupiah amounts are written and read back, with dots between thousands and a comma
 * before decimals. Unreadable input counts as 0 throughout.
 */
import { expect, test } from 'vitest'
import { formatCompactRupiah, formatRupiah, formatRupiahCurrency, formatRupiahSimple, parseRupiah } from './money.js'

test.each([
  [2345678.6, 'Rp 2.345.679'],
  [999, 'Rp 999'],
  [-5000, 'Rp -5.000'],
  [-0.4, 'Rp 0'],
  ['12500', 'Rp 12.500'],
  ['abc', 'Rp 0'],
  [undefined, 'Rp 0'],
])('formatRupiah(%s) is "%s"', (value, text) => {
  expect(formatRupiah(value)).toBe(text)
  // `slice(3)` cuts off "Rp " to give the form without the currency.
  expect(formatRupiah(value, false)).toBe(text.slice(3))
})

// The expected text comes from `Intl` itself, so the space it uses and the place of its minus sign
// needn't be spelled out here.
test.each([2345678.6, -5000, '12500', 'abc', 0])('formatRupiahCurrency(%s) reads like the browser', (value) => {
  const currency = new Intl.NumberFormat('id-ID', { style: 'currency', currency: 'IDR', maximumFractionDigits: 0 })
  expect(formatRupiahCurrency(value)).toBe(currency.format(Number(value) || 0))
})

// Dots and commas are both dropped, so "2.345,67" becomes 234567; a number passes through with its
// fraction.
test.each([
  ['Rp 12.500', 12500],
  ['Rp -2.500', -2500],
  ['2.345,67', 234567],
  ['12-5', 12],
  ['Rp', 0],
  [null, 0],
  [0.5, 0.5],
])('parseRupiah(%s) is %d', (value, amount) => {
  expect(parseRupiah(value)).toBe(amount)
})

test.each([
  [999, 'Rp 999'],
  [12_000, 'Rp 12 rb'],
  [-1500, 'Rp -1,5 rb'],
  [1_500_000, 'Rp 1,5 jt'],
  [2_000_000_000, 'Rp 2 M'],
])('formatCompactRupiah(%d) is "%s"', (value, text) => {
  expect(formatCompactRupiah(value)).toBe(text)
})

// At most three decimals stay, and a value that rounds to zero loses its minus sign.
test.each([
  [2345.5, '2.345,5'],
  ['1000.0456', '1.000,046'],
  [0.9996, '1'],
  [-0.25, '-0,25'],
  [-0.0001, '0'],
  ['abc', '0'],
])('formatRupiahSimple(%s) is "%s"', (value, text) => {
  expect(formatRupiahSimple(value)).toBe(text)
})
