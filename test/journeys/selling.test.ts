/*
 * Sells through the screens as a cashier would, by keyboard, touch or mouse, and compares the
 * amounts on the cart, the checkout and the receipt with what is stored. Most of the care goes
 * into timing: waits for focus, raw taps and events that are listened for before they are caused.
 * Stock and sales are read from the till's database, often after it has been opened again, so a
 * figure that lives only on the screen does not pass.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { attachMember, registerMember, scan, shown } from './support/counter.js'
import { gula, inPage, kopi, member, mie, openTill, PHONE, storedStock, storeHead, test } from './support/fixture.js'
import { plugInPrinter } from './support/printer.js'
import { untilLoaded } from './support/till.js'

/**
 * Reads the database and not the list in memory, so a sale counts here only once it has been
 * written.
 */
function storedSales(till: Page) {
  return inPage(till, ({ posDB }) => posDB.getAll('transactions'))
}

test('two sales by keyboard alone', async ({ openShop }) => {
  const till = await openShop()
  const { keyboard } = till
  const sell = async (code: string, cash: string) => {
    await keyboard.press('F2')
    await keyboard.insertText(code)
    await keyboard.press('Enter')
    await keyboard.press('F12')
    // The digits go to whatever has the focus, so typing must not begin before the cash field has
    // it.
    await till.locator('#cash-received-input:focus').waitFor()
    await keyboard.type(cash, { delay: 60 })
    await keyboard.press('Enter')
    const receipt = await shown(till, '#thermal-receipt-content')
    await keyboard.press('Escape')
    return receipt
  }
  expect(await sell(kopi.barcode, '20000')).toContain('TOTAL: Rp 5.000 Bayar (CASH): Rp 20.000 Kembali: Rp 15.000')
  expect(await sell(mie.barcode, '3500')).toContain('TOTAL: Rp 3.500 Bayar (CASH): Rp 3.500 Kembali: Rp 0')

  // Opening the till again shows that the sales outlive the page: one piece of each is gone, 12 to
  // 11 and 100 to 99, and the emptied cart stays empty.
  await openTill(till)
  expect([await storedStock(till, kopi), await storedStock(till, mie)]).toEqual([11, 99])
  expect(await inPage(till, ({ posStore }) => posStore.items.length)).toBe(0)
})

test('a sale with one thumb, which bounces on "pay"', async ({ openShop }) => {
  const till = await openShop({}, PHONE)
  await till.locator('#pos-quick-products-mob-list button', { hasText: kopi.name }).tap()
  await till.locator('#btn-main-pay-mobile').tap()
  await till.locator('#modal-checkout [data-amount="10000"]').tap()
  // The place is measured beforehand because a locator's `tap` first waits until the button can be
  // tapped, and the second tap might wait for one that the first has covered or disabled.
  const box = await till.locator('#btn-process-payment').boundingBox()
  if (!box) throw new Error('The pay button is not on the screen.')
  const press = () => till.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
  // At once: a busy machine would make two taps of them.
  await Promise.all([press(), press()])

  expect(await shown(till, '#thermal-receipt-content')).toContain('Kembali: Rp 5.000')
  // Both taps reach the page, but one sale may come of them. The change above is 10.000 less
  // 5.000.
  expect(await storedSales(till)).toHaveLength(1)
})

test('a double tap on "pay" leaves the focus to the cash', async ({ openShop }) => {
  const till = await openShop({}, PHONE)
  await till.locator('#pos-quick-products-mob-list button', { hasText: kopi.name }).tap()
  const pay = await till.locator('#btn-main-pay-mobile').boundingBox()
  if (!pay) throw new Error('The way to the checkout is not on the screen.')
  // Playwright's own `tap` takes no timestamp, so the touches are sent over the browser's
  // debugging protocol, which counts time in seconds.
  const finger = await till.context().newCDPSession(till)
  const startedAt = Date.now() / 1_000
  const cash = till.locator('#cash-received-input:focus')
  // The second tap bears its own time, however busy the machine is.
  for (const timestamp of [startedAt, startedAt + 0.2]) {
    // Both taps land on the same spot. By the second, the checkout is open above it, so that tap
    // hits whatever lies there now.
    const touchPoints = [{ x: pay.x + pay.width / 2, y: pay.y + pay.height / 2 }]
    await Promise.all([
      finger.send('Input.dispatchTouchEvent', { type: 'touchStart', timestamp, touchPoints }),
      finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', timestamp, touchPoints: [] }),
    ])
    // Checked after each tap: the first must bring the focus to the cash field, and the second,
    // 0.2 seconds later by its timestamp, must not take it away.
    await cash.waitFor()
  }
  await till.keyboard.type('20000', { delay: 60 })
  // The field groups the digits while they are typed; a keystroke lost to another element would
  // show up as a smaller amount.
  expect(await till.locator('#cash-received-input').inputValue()).toBe('20.000')
})

test("on a phone the change is in sight below a member's points", async ({ openShop }) => {
  const till = await openShop({ members: [{ ...member, points: 1000 }] }, PHONE)
  await scan(till, kopi.barcode)
  await attachMember(till, member.phone)
  await till.locator('#btn-main-pay-mobile').tap()
  await till.getByRole('button', { name: 'Tukar maksimal' }).tap()
  const body = till.locator('#modal-checkout .sheet-body')
  // A difference of 0 means that the sheet's contents fit its height, so nothing has to be
  // scrolled into view.
  expect(await body.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0)
})

test('a sale that the stock refuses leaves the cart and the cash as they were', async ({ openShop }) => {
  const till = await openShop()
  await scan(till, kopi.barcode, gula.barcode)
  await till.locator('#btn-main-pay-desktop').click()
  await till.locator('#modal-checkout [data-amount="50000"]').click()
  // The only piece of gula is written off after it was scanned, so the cart accepts it and the
  // refusal comes at payment, with 0 left and 1 asked for.
  await inPage(
    till,
    ({ applyStockMutations }, productId) => applyStockMutations({ type: 'OUT_DAMAGE', productId, qty: 1 }).saved,
    gula.id,
  )
  await till.locator('#btn-process-payment').click()

  await till.getByText('⚠️ Stok "Gula B" tidak mencukupi (tersedia: 0, diminta: 1).').waitFor()
  expect(await till.locator('#cash-received-input').inputValue()).toBe('50.000')
  expect(await shown(till, '#led-total-amount')).toBe('Rp 20.000')
  // Kopi alone could have been sold, yet its stock stays at 12, because one refused line refuses
  // the whole sale.
  expect([await storedSales(till), await storedStock(till, kopi)]).toEqual([[], 12])
})

test('tiers, promotion, discount, tax and points come to one amount everywhere', async ({ openShop }) => {
  const discount = {
    autoDiscountEnabled: true,
    autoDiscountType: 'percent',
    autoDiscountValue: 10,
    autoDiscountMemberOnly: true,
  }
  const till = await openShop({
    products: [
      { ...kopi, promoDiscountType: 'percent', promoDiscountValue: 20 },
      { ...mie, autoSwitchTier: true },
    ],
    members: [{ ...member, points: 1980 }],
    settings: { ...discount, taxEnabled: true, taxPercent: 11 },
  })
  // Five scans of mie take it to its cheaper tier, 3.200 instead of 3.500 apiece, and the
  // promotion takes 20 % off kopi.
  await scan(till, kopi.barcode, ...Array<string>(5).fill(mie.barcode))
  await attachMember(till, member.phone)
  const cart = ['#active-member-label', '#led-subtotal-amount', '#led-discount-amount', '#led-total-amount']
  const readCart = () => Promise.all(cart.map((place) => shown(till, place)))
  // 4.000 + 5 × 3.200, less 10 %, plus 11 %.
  const figures = ['Rina (1.980 Poin)', 'Rp 21.000', 'Rp 3.000', 'Rp 19.980']
  // The cart counts the promotion as a discount: 5.000 + 16.000 is 21.000, less 1.000 for the
  // promotion and 2.000 for the member leaves 18.000, and 1.980 tax makes 19.980.
  expect(await readCart()).toEqual(figures)
  // The cart, its member and its prices must come back from storage and give the same figures.
  await till.reload()
  await untilLoaded(till)
  expect(await readCart()).toEqual(figures)

  const takeSlip = await plugInPrinter(till)
  await till.locator('#btn-main-pay-desktop').click()
  expect(await shown(till, '#checkout-grand-total')).toBe('Rp 19.980')
  await till.getByRole('button', { name: 'Tukar maksimal' }).click()
  // All 1.980 points are spent at one rupiah each, which takes 19.980 down to 18.000.
  expect(await shown(till, '#checkout-grand-total')).toBe('Rp 18.000')
  await till.locator('#modal-checkout [data-amount="20000"]').click()
  await till.locator('#btn-process-payment').click()

  // The two amounts of 1.980 are unrelated: one is 11 % tax on 18.000, the other the member's
  // points.
  const totals =
    'PPN (11%): Rp 1.980 TOTAL: Rp 19.980 Potongan Poin: -Rp 1.980 Setelah Poin: Rp 18.000 ' +
    'Bayar (CASH+POIN): Rp 20.000 Kembali: Rp 2.000'
  expect(await shown(till, '#thermal-receipt-content')).toContain(totals)
  expect(await takeSlip()).toContain(totals)
  // Takes the place of `window.open`, so that no chat opens and the link can be read. As a string
  // it runs in the page without being type-checked.
  await till.evaluate('globalThis.open = (link) => { globalThis.chatLink = link }')
  await till.getByRole('button', { name: 'Kirim struk WA' }).click()
  expect(new URL(await till.evaluate<string>('chatLink')).searchParams.get('text')).toContain(
    '*TOTAL: Rp 19.980*\nPotongan Poin: -Rp 1.980\n*Setelah Poin: Rp 18.000*\nBayar (CASH+POIN): Rp 20.000',
  )
  await openTill(till)
  // Here the promotion is already in the prices, so the subtotal is 20.000 and the discount 2.000,
  // unlike on the cart. Profit starts from the 18.000 left after points, without the tax. The
  // member has 1.980 - 1.980 + 90 points, one earned for each 200 rupiah paid.
  expect(await storedSales(till)).toMatchObject([
    {
      subtotal: 20_000,
      discountAmount: 2000,
      tax: 1980,
      grandTotal: 19_980,
      payableAmount: 18_000,
      profit: 18_000 - 1980 - kopi.costPrice - 5 * mie.costPrice,
      memberTotalPoints: 90,
    },
  ])
})

test('a member who registers at one till buys on credit at the other', async ({ openShop }) => {
  const first = await openShop()
  // Set up before the registration, whose answer could otherwise pass unseen. The method is
  // checked because the tills also read members from that address.
  const sent = first.waitForResponse(
    (answer) => answer.url().includes('/members') && answer.request().method() === 'POST',
  )
  await registerMember(first, 'Joko', '0857-1111-2222')
  expect((await sent).ok()).toBe(true)
  expect(await shown(first, '#active-member-label')).toBe('Joko (50 Poin)')

  // The second till opens only after the backend has confirmed the new member, so its first pull
  // can bring Joko along.
  const second = await openShop({ user: storeHead })
  await second.locator('#btn-select-member').click()
  await second.locator('#member-search-results .item', { hasText: 'Joko' }).getByText('Pilih member').click()
  await scan(second, gula.barcode)
  await second.locator('#btn-main-pay-desktop').click()
  await second.locator('#tab-method-kasbon').click()
  await second.locator('#btn-process-payment').click()
  // Joko's 50 points from registering and 75 for this purchase make 125, although nothing has been
  // paid yet.
  expect(await shown(second, '#thermal-receipt-content')).toContain(
    'Sisa Piutang: Rp 15.000 Member: Joko Poin Diperoleh: +75 Poin Saldo Poin: 125 Poin',
  )
})
