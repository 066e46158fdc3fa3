/*
 * Takes one till through a receipt, a sale, a count, a write-off, a supplier return, its
 * replacement, a repack and a void, and compares the shelves after every step. The expected
 * figures build on the step before, so moving or dropping a step changes those that follow. Stock
 * is checked both as the product's own figure and as its starting stock plus its movements, before
 * and after the till is opened anew. At the end the same results must have reached the backend.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { ProductRecord } from '../../src/domain/index.js'
import { act } from './support/counter.js'
import { inPage, openTill, owner, product, test } from './support/fixture.js'

const bale = product('BAL', { name: 'Makaroni Bal', barcode: '899100', unit: 'Bal', costPrice: 90_000, stock: 5 })
const pack = product('ECER', { name: 'Makaroni', barcode: '899200', costPrice: 4000, priceA: 7000, stock: 30 })
/** Stands first in the list, and has the pack's barcode. */
const deleted = product('A-LAMA', { barcode: pack.barcode, costPrice: 1, stock: 7, isActive: false })
const goods = [deleted, bale, pack]

type Shelf = [stock: number, cost: number]

test('the stock card adds up after every kind of document, and after a reload', { timeout: 300_000 }, async ({
  openShop,
  backend,
}) => {
  const till = await openShop({ user: owner, products: goods })
  const press = (action: string) => act(till, action)
  const answer = (button: 'confirm' | 'cancel') => till.click(`.velmoran-confirm-dialog__${button}`)
  const open = (dialogId: string) => inPage(till, ({ openVelModal }, id) => openVelModal(id), dialogId)
  const scanInto = async (field: string, { barcode }: ProductRecord) => {
    await till.fill(field, barcode)
    await till.keyboard.press('Enter')
  }
  const expectShelves = async (step: string, ...shelves: [bale: Shelf, pack: Shelf]) => {
    // The inactive product stays at 7 pieces and cost 1 throughout, so a scan of the shared
    // barcode that picked it would show up here.
    const expected = [[7, 1], ...shelves].map(([stock, cost]) => ({ stock, byCard: stock, cost }))
    await expect.poll(() => stockCards(till), { message: step }).toEqual(expected)
    await openTill(till)
    expect(await stockCards(till), `${step}, reloaded`).toEqual(expected)
  }

  await open('vel-modal-lpb')
  for (const [delivered, qty, cost] of [
    [bale, 2, 100_000],
    [pack, 10, 4400],
  ] as const) {
    await scanInto('#lpb-product-search', delivered)
    await till.fill('#lpb-qty-input', String(qty))
    await till.fill('#lpb-cost-input', String(cost))
    await press('add-lpb-item-search')
  }
  await press('save-vel-lpb')
  // There is no printer.
  await answer('cancel')
  // The newest cost replaces the old one without averaging: 5 + 2 bales stand at 100,000, not at
  // the weighted 92,857.
  await expectShelves('received', [7, 100_000], [40, 4400])

  await scanInto('#pos-barcode-search', pack)
  await till.keyboard.press('F12')
  await till.fill('#cash-received-input', '7000')
  await till.click('#btn-process-payment')
  await expectShelves('sold', [7, 100_000], [39, 4400])

  await open('vel-modal-so')
  await scanInto('#so-product-search', pack)
  // A count sets the stock itself, not a difference: 39 packs become 35, so the card needs a
  // movement of -4.
  await till.fill('[data-pos-input="set-vel-so-qty"]', '35')
  await press('save-vel-so')
  await expectShelves('counted', [7, 100_000], [35, 4400])

  await open('vel-modal-waste')
  await scanInto('#waste-product-search', pack)
  await till.fill('#waste-qty-input', '5')
  await press('save-vel-waste')
  await expectShelves('written off', [7, 100_000], [30, 4400])

  await open('vel-modal-waste')
  await till.click('#vel-waste-tab-retur')
  await till.fill('#sup-return-supplier-name', 'CV Maju')
  await scanInto('#sup-return-product-search', pack)
  await till.fill('#sup-return-qty-input', '3')
  await press('save-vel-supplier-return')
  await expectShelves('returned', [7, 100_000], [27, 4400])

  await open('vel-modal-waste')
  await till.click('#vel-waste-tab-klaim')
  // The 3 packs sent back return to the shelf, 27 + 3 = 30, and the claim ends as COMPLETED in the
  // backend.
  await press('confirm-supplier-replacement')
  await answer('confirm')
  await expectShelves('replaced', [7, 100_000], [30, 4400])

  await open('vel-modal-repack')
  await scanInto('#repack-origin-search', bale)
  await scanInto('#repack-target-search', pack)
  await till.fill('#repack-qty-target', '20')
  await press('execute-repack-process')
  // One bale is used up, 7 - 1 = 6. Its cost joins the value of the 30 packs already there:
  // (132,000 + 100,000) / 50 = 4640.
  await expectShelves('repacked', [6, 100_000], [50, (30 * 4400 + 100_000) / 50])

  await open('vel-modal-lpb')
  await till.click('#lpb-tab-btn-history')
  // Takes back the 2 bales, 6 - 2 = 4, while the packs keep both their stock and the cost from the
  // repack.
  await press('void-vel-lpb')
  await answer('confirm')
  // The packs were counted after the delivery, so whatever lies there is right without it.
  await expectShelves('voided', [4, 100_000], [50, 4640])

  await inPage(till, ({ syncToSupabase }) => syncToSupabase(true))
  const inBackend = async () => ({
    stock: (await backend.primary.rows('products'))
      .filter(({ name }) => name)
      .slice(-2)
      .map(({ stock }) => Number(stock)),
    waste: (await backend.primary.rows('waste_records')).length,
    claims: (await backend.primary.rows('supplier_returns')).map(({ status }) => status),
    repacks: (await backend.primary.rows('repack_logs')).length,
  })
  await expect.poll(inBackend).toEqual({ stock: [4, 50], waste: 1, claims: ['COMPLETED'], repacks: 1 })
})

/** Each product's stock, beside what its start and its movements make of it. */
function stockCards(till: Page) {
  // The callback runs in the page and can't see this module's variables, so the goods are handed
  // over as an argument.
  return inPage(
    till,
    ({ pos }, starts) =>
      starts.map((start) => {
        // A missing product yields undefined, which fails the comparison instead of throwing
        // inside the page.
        const now = pos.products.find(({ id }) => id === start.id)
        const movements = pos.mutations.filter(({ productId }) => productId === start.id)
        return {
          stock: now?.stock,
          byCard: movements.reduce((sum, { qty }) => sum + qty, start.stock),
          cost: now?.costPrice,
        }
      }),
    goods,
  )
}
