/*
 * Checks which product and how many pieces a scanned code stands for, when a cart line answers for
 * a product, and when stock refuses a quantity. The scan cases share one shelf whose barcodes
 * overlap. The other cases build cart lines from the sample products and compare the exact refusal
 * text.
 */
import { expect, test } from 'vitest'
import { gula, kopi, product } from '../../../test/support/samples.js'
import { CartItemModel, findScannedProduct } from '../../domain/index.js'
import { findProductForCart, refusalToAdd, refusalToChange } from './product_lookup.js'

const shelf = [
  product('LAMA', { barcode: '111', barcodeDus: '222', wholesaleBarcode: '777', isActive: false }),
  product('HAPUS', { barcode: '333', isActive: false }),
  product('PAK', { barcode: '444', wholesaleBarcode: '555', barcodeDus: '222' }),
  product('BARU', { barcode: '111', wholesaleBarcode: '333B', wholesaleMinQty: 6, barcodeDus: '666', dusQty: 40 }),
  product('ECER', { barcode: '666' }),
]

// 777 is listed on inactive LAMA alone, so the hit moves on to BARU, yet the quantity is 12 and
// not the 6 of BARU's own pack.
test.each([
  ['the product on the shelf, not its deleted twin', '111', 'BARU', 1],
  ['a deleted product that alone has the code', '333', 'HAPUS', 1],
  ['an id', 'PRD-STR-UJI1-PAK', 'PAK', 1],
  ['a wholesale pack of twelve', '555', 'PAK', 12],
  ['a wholesale pack of its own size', '333B', 'BARU', 6],
  ['a carton of the product on the shelf', '222', 'PAK', 24],
  ['the successor of a deleted product by a pack that only that one has', '777', 'BARU', 12],
  ['a piece before a carton with the same code', '666', 'ECER', 1],
  ['nothing', '11', undefined, undefined],
])('a code finds %s', (_, code, name, qty) => {
  const hit = findScannedProduct(code, shelf)
  expect([hit?.product.name, hit?.qty]).toEqual([name, qty])
})

test('a line of the cart stands in for a product that has left the catalogue', () => {
  const row = new CartItemModel(kopi)
  expect(findProductForCart(' 899001 ', [kopi], [row])).toBe(kopi)
  expect(findProductForCart('899001', [], [row])).toBe(row)
  expect(findProductForCart(' ', [], [new CartItemModel(product('TANPA'))])).toBeUndefined()
})

// Kopi has 12 in stock and 10 in the cart: 10 + 2 still fits, 10 + 3 does not. A cart line gives
// no usable stock number, so both comparisons are false and even 99 passes.
test('the stock covers what is in the cart and what is added; a line carries no stock', () => {
  const rows = [new CartItemModel({ ...kopi, qty: 10 })]
  expect(refusalToAdd(kopi, 2, rows)).toBeUndefined()
  expect(refusalToAdd(kopi, 3, rows)).toBe('⚠️ Stok "Kopi A" tidak mencukupi (Sisa: 12, di keranjang: 10)!')
  expect(refusalToAdd({ ...gula, stock: -2 }, 1, rows)).toBe('⚠️ Stok "Gula B" kosong (Sisa: 0)!')
  expect(refusalToAdd(new CartItemModel(kopi), 99, rows)).toBeUndefined()
})

// The old id matches nothing, so the barcode leads to the product and its stock of 12.
test('a quantity is held against the stock of the product, also where its id has changed', () => {
  const row = new CartItemModel({ ...kopi, id: 'OLD-ID' })
  expect(refusalToChange(row, 12, [kopi])).toBeUndefined()
  expect(refusalToChange(row, 13, [kopi])).toBe('⚠️ Stok "Kopi A" maksimal 12 pcs!')
  expect(refusalToChange(row, 13, [])).toBeUndefined()
})
