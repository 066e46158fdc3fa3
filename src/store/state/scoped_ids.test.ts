/*
 * Checks how ids take in the store they belong to: an existing id is rewritten, a new product id
 * is generated, and listed products are moved to a store one after another. The cases share a bare
 * state of settings and normalized products, so they run without a full POSStore.
 */
import { describe, expect, it } from 'vitest'
import { normalizeProductRecord } from '../../domain/index.js'
import { ensureStoreScopedId, generateProductId, moveProductToStore } from './scoped_ids.js'

const stateOf = (storeId: string, ids: string[] = []) => ({
  settings: { storeId, terminalSlot: 'K1' },
  products: ids.map((id) => normalizeProductRecord({ id })),
})

it.each([
  ['TOKO1', 'PRD-0001', 'PRD', 'PRD-TOKO1-0001'],
  ['toko1', 'prd-0001', 'PRD', 'PRD-TOKO1-0001'],
  ['TOKO1', '8991', 'PRD', 'PRD-TOKO1-8991'],
  ['TOKO1', ' INV-TOKO1-7 ', 'INV', 'INV-TOKO1-7'],
  ['STR-GUEST', 'PRD-0001', 'PRD', 'PRD-0001'],
  ['TOKO1', '', 'PRD', /^PRD-TOKO1-K1-[0-9A-F]{8}$/],
  ['', '', 'PRD', /^PRD-K1-\d{8}-[0-9A-F]{8}$/],
])('puts the store %o into the id %o', (storeId, id, prefix, expected) => {
  expect(ensureStoreScopedId(stateOf(storeId), id, prefix)).toEqual(
    typeof expected === 'string' ? expected : expect.stringMatching(expected),
  )
})

describe('a product id', () => {
  it('counts on from the products', () => {
    const ids = Array.from({ length: 9 }, (_, index) => `P${index}`)
    // Nine products make the next number 10, padded to 010, and the slot k2 comes out in upper
    // case.
    expect(generateProductId(stateOf('TOKO1', ids), 'TOKO1', 'k2')).toMatch(/^PRD-TOKO1-K2-010-[0-9A-F]{4}$/)
    expect(generateProductId(stateOf('', ids))).toMatch(/^PRD-K1-010-[0-9A-F]{4}$/)
  })

  it('never becomes that of another product', () => {
    const pos = stateOf('TOKO1', ['PRD-1', 'PRD-TOKO1-1', 'PRD-2'])
    for (const product of pos.products) moveProductToStore(pos, product, 'TOKO1')
    // PRD-1 keeps its id because PRD-TOKO1-1 is taken, while the new id of PRD-2 is free.
    expect(pos.products.map(({ id }) => id)).toEqual(['PRD-1', 'PRD-TOKO1-1', 'PRD-TOKO1-2'])
  })
})
