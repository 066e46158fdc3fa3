/*
 * Raises the quantity of one row in a small HTML table and checks the tier, the prices and the
 * page total that result.
 */
import { expect, it } from 'vitest'
import { updateMockItemQty } from './demo_cart_rows.js'

it('prices a row by its quantity and adds the table up', () => {
  const row = (qty: number) => `<div data-price-a="5000" data-price-b="4500" data-min-b="3">
    <select class="tier-selector"><option>A</option><option>B</option><option>C</option></select>
    <span class="item-qty">${qty}</span><span class="item-unit-price"></span><span class="item-total-price">5.000</span>
  </div>`
  document.body.innerHTML = `<div id="mock-cart-table">${row(1)}${row(2)}</div><b class="font-bebas">Rp 0</b>`
  const [, second] = document.querySelectorAll('.item-qty')
  // Quantity 2 becomes 3 and reaches `data-min-b`, so the price falls to 4500 and the row total is
  // 3 × 4500 = 13.500.
  if (second) updateMockItemQty(second, 1)
  expect(second?.parentElement?.textContent.replace(/\s+/g, ' ')).toContain('34.50013.500')
  expect(document.querySelector('select + .item-qty')?.textContent).toBe('1')
  // 5.000 still shown by the untouched first row, plus 13.500.
  expect(document.querySelector('.font-bebas')?.textContent).toBe('Rp 18.500')
})
