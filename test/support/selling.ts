import { expect } from 'vitest'
import type { ProductRecord } from '../../src/domain/index.js'
import { enterCode } from '../../src/shell/scans/enter_code.js'
import { transactionRepository } from '../../src/store/repositories/transaction_repository.js'
import { pos } from '../../src/store/state/pos.js'
import { stored } from './shop.js'

/** Reads these codes, or the barcodes of these products, as the till's scanner does. */
export function scan(...goods: (ProductRecord | string)[]): void {
  for (const each of goods) enterCode(typeof each === 'string' ? each : each.barcode)
}

/** The lines of the cart as they are drawn: `['2 Kopi A', '1 Mie C']`. */
export function cartLines(): string[] {
  return [...document.querySelectorAll('#pos-items-table-body .pos-cart-item-row')].map(
    (row) => `${row.querySelector('input')?.value} ${row.querySelector('strong')?.textContent}`,
  )
}

/** Sells past the screens, for the exact cash. */
export function sell({ id, name, price }: ProductRecord, qty: number) {
  const items = [{ productId: id, name, price, qty }]
  return transactionRepository.processTransaction({ id: 'TRX-1', items, cashTendered: price * qty })
}

/** The stock on the disk; fails when the page holds another. */
export async function stockOf({ id }: ProductRecord): Promise<number | undefined> {
  const onDisk = (await stored('products')).find((each) => each.id === id)
  expect(pos.products.find((each) => each.id === id)?.stock).toBe(onDisk?.stock)
  return onDisk?.stock
}
