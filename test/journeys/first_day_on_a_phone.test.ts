/*
 * Walks a new shop through its first day on a phone, from entering products to closing the till,
 * by touch and the Back button. `thumbsOn` makes the typing untidy but repeatable, and
 * `goBackToTill` leaves each dialog as a phone user would. The figures of `GOODS` run through the
 * whole test, so one lost or doubled digit shows in an invoice, a receipt, the closing or the
 * final list. A second, short test covers tapping twice into a filled field.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { act, chooseFromMenu, shown } from './support/counter.js'
import { inPage, kopi, owner, PHONE, test } from './support/fixture.js'

const GOODS = [
  { name: 'Telur ayam', barcode: '8990001', cost: 1800, price: 2500, received: 30 },
  { name: 'Kopi kapal', barcode: '8990002', cost: 1200, price: 15_000, received: 12 },
  { name: 'Teh pucuk', barcode: '8990003', cost: 2800, price: 4000, received: 24 },
] as const

/** As thumbs do: a tap somewhere in the field, sometimes a second one, and then the keys. */
function thumbsOn(page: Page) {
  // A fixed seed makes each run tap the same spots. The first roll is 7 * 16,807 / 2,147,483,647,
  // about 0.00005, which means one tap. The second is about 0.92, so in a field 308 wide that tap
  // lands at x = 280. The products stay far below the largest exact integer, so nothing is
  // rounded.
  let seed = 7
  const roll = () => {
    seed = (seed * 16_807) % 2_147_483_647
    return seed / 2_147_483_647
  }
  return async (field: string, text: string | number) => {
    const target = page.locator(field)
    // `boundingBox` gives null for an element that isn't visible, and the defaults keep that from
    // throwing here.
    const { width = 0, height = 0 } = (await target.boundingBox()) ?? {}
    for (let taps = roll() < 0.5 ? 1 : 2; taps > 0; taps--) {
      // The tap stays 4 pixels inside the left and right edges.
      await target.tap({ position: { x: 4 + roll() * (width - 8), y: height / 2 } })
      // Two quick ones would mark a word.
      await page.waitForTimeout(600)
    }
    // The keys go to whatever has the focus and not to the field itself, so a tap that failed to
    // focus it is noticed.
    await page.keyboard.type(String(text), { delay: 80 })
  }
}

/** By the phone's Back alone. */
async function goBackToTill(till: Page): Promise<void> {
  // Each open layer has its entry in the history, and going back further than those would leave
  // the till's page.
  while (await till.evaluate(() => Boolean(history.state?.layers))) await till.goBack()
  await expect.poll(() => till.locator('#vel-drawer-backdrop, .overlay').filter({ visible: true }).count()).toBe(0)
}

test('a first day on a phone: what is typed stands in its field wherever it was tapped, and Back loses nothing', {
  timeout: 480_000,
}, async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [] }, PHONE)
  const type = thumbsOn(till)

  await chooseFromMenu(till, 'Katalog & Stok Fisik')
  for (const { name, barcode, cost, price } of GOODS) {
    await act(till, 'new-vel-product-form')
    await type('#vel-prod-barcode', barcode)
    await type('#vel-prod-name', name)
    await type('#vel-prod-cost', cost)
    await type('#vel-prod-price-a', price)
    await till.tap('#btn-vel-prod-save')
    await till.locator('#prod-tab-content-form').waitFor({ state: 'hidden' })
  }
  await goBackToTill(till)

  // The dialog is left after each article, so the draft has to survive Back twice before the last
  // article joins it.
  for (const { name, received } of GOODS) {
    await chooseFromMenu(till, 'Penerimaan Barang (LPB)')
    await type('#lpb-product-search', name)
    await till.locator('#lpb-search-dropdown [data-product-id]', { hasText: name }).tap()
    await type('#lpb-qty-input', received)
    await act(till, 'add-lpb-item-search')
    await goBackToTill(till)
  }
  await chooseFromMenu(till, 'Penerimaan Barang (LPB)')
  await act(till, 'save-vel-lpb')
  // Whether to look for a printer.
  await till.locator('.velmoran-confirm-dialog').waitFor()
  // Back also answers this question, and the invoice must still be saved.
  await till.goBack()
  // 30 * 1,800 + 12 * 1,200 + 24 * 2,800 is 135,600, which proves that all three lines were kept.
  await expect.poll(() => shown(till, '#lpb-history-container')).toContain('Rp 135.600')
  await goBackToTill(till)

  for (const { name } of GOODS) {
    await type('#pos-barcode-search', name)
    await till.locator('#pos-live-scroll-container [data-product-id]', { hasText: name }).getByRole('button').tap()
  }
  await till.goBack()
  // The 4 has to replace the 1 that stands there. 4 * 2,500 + 15,000 + 4,000 gives the 29,000 on
  // the receipt, whereas 14 eggs would make it 54,000.
  await type('.pos-cart-item-row:has-text("Telur") .item-qty', 4)
  await till.keyboard.press('Enter')
  await till.tap('#btn-main-pay-mobile')
  await type('#cash-received-input', 50_000)
  await act(till, 'process-payment')
  await expect.poll(() => shown(till, '#thermal-receipt-content')).toContain('TOTAL: Rp 29.000')
  await goBackToTill(till)

  await chooseFromMenu(till, 'Retur Belanja')
  await till.locator('#vel-retur-recent-chips button', { hasText: 'Kopi kapal' }).tap()
  await till.locator('#vel-retur-items-container article', { hasText: 'Kopi kapal' }).getByRole('checkbox').check()
  await act(till, 'process-vel-retur')
  await till.locator('#vel-modal-retur').waitFor({ state: 'hidden' })
  await goBackToTill(till)

  await chooseFromMenu(till, 'Closing Kasir')
  // The sale brought 29,000 and the return took 15,000 out again.
  await type('#klerk-input-nominal', 14_000)
  await act(till, 'submit-blind-klerk')
  await expect.poll(() => shown(till, '#klerk-result-diff')).toContain('KLOP')

  const goods = await inPage(till, ({ pos }) =>
    pos.products.map(({ name, barcode, costPrice, priceA, stock }) => [name, barcode, costPrice, priceA, stock]),
  )
  // The default sort compares the rows as text, hence by name. The returned coffee is back at 12,
  // while one tea and four eggs are gone.
  expect(goods.sort()).toEqual([
    ['Kopi kapal', '8990002', 1200, 15_000, 12],
    ['Teh pucuk', '8990003', 2800, 4000, 23],
    ['Telur ayam', '8990001', 1800, 2500, 26],
  ])
})

test('the second tap into a name leads to a letter of it, and loses none', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: [kopi] }, PHONE)
  await chooseFromMenu(till, 'Katalog & Stok Fisik')
  await act(till, 'edit-vel-product')
  for (let tap = 0; tap < 2; tap++) {
    await till.tap('#vel-prod-name', { position: { x: 14, y: 20 } })
    await till.waitForTimeout(600)
  }
  // If the second tap left the whole name selected, this key would replace it and only the S would
  // remain.
  await till.keyboard.type('S')
  expect(await till.inputValue('#vel-prod-name')).toBe('SKopi A')
})
