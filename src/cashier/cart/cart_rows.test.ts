/*
 * Checks the markup of two cart lines: saving, chosen tier, escaped name and selection.
 */
import { expect, test } from 'vitest'
import { CartItemModel } from '../../domain/index.js'
import { renderCartRowsSafeHtml } from './cart_rows.js'

test('a line tells what its tier saves, and what a product is called cannot break it', () => {
  const prices = { priceA: 5_000, priceB: 4_500, minQtyB: 10, autoSwitchTier: true }
  const rows = [
    new CartItemModel({ ...prices, name: 'Gula 1 kg', qty: 12 }),
    new CartItemModel({ ...prices, name: 'Teh "<b>Asli</b>"', qty: 1 }),
  ]
  const [first = '', second = ''] = renderCartRowsSafeHtml(rows, 1).map(({ html }) => html)
  // Twelve pieces reach the minimum of 10 for tier B, so the saving is (5,000 - 4,500) × 12 =
  // 6,000. The single piece of the second line stays at tier A and saves nothing.
  expect(first).toContain('Hemat Rp 6.000')
  expect(first).toContain('value="B" selected')
  expect(second).not.toContain('Hemat')
  expect(second).not.toContain('<b>')
  expect(second).toContain('pos-cart-item-selected')
})
