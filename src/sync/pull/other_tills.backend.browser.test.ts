/*
 * Lets another till's rows appear at the backend after this till has synced, then opens a window,
 * scans or submits, and waits for the screen to catch up. No test asks for a sync itself, so the
 * user's action has to bring the rows. Some checks read the screen at once to pin down what it
 * shows before the answer, and poll for what it shows after.
 */
import { expect, test } from 'vitest'
import { click, element, fill, mountPage, press, textOf, toastText } from '../../../test/support/page.js'
import { cartLines, scan } from '../../../test/support/selling.js'
import { kopi, owner, storeHead } from '../../../test/support/shop.js'
import { holdAnswer, listedProduct, syncedShop } from '../../../test/support/sync.js'
import { formatLocalIsoDate } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'

const act = (action: string) => click(`[data-pos-action="${action}"]`)
const debt = { id: 'KBN-1', memberName: 'Joko', principalAmount: 20_000, status: 'PARTIAL' } as const
/** Taken without a line, and sent days later. */
const paid = { id: 'PAY-K2', kasbon_id: debt.id, amount: 20_000, created_at: new Date(Date.now() - 5 * 86_400_000) }

test('a debt that the other till has just lent or been paid is so here once the ledger is opened', async () => {
  const { primary } = await syncedShop({ user: storeHead, kasbonRecords: [debt] })
  mountPage()
  // The payment bears a time five days back, so a look at the newest day alone would miss it.
  await primary.insert('kasbon_payments', [paid])
  await primary.insert('kasbon_records', [{ id: 'KBN-K2', member_name: 'Tini', principal_amount: 5000 }])
  callGlobal('openVelModal', 'vel-modal-kasbon')
  // Joko's 20,000 is paid in full and counts nothing more, which leaves Tini's 5,000.
  await expect.poll(() => textOf('vel-kasbon-kpi-debt')).toBe('Rp 5.000')
  expect(textOf('vel-kasbon-list')).toMatch(/^Tini/)
})

test('a debt that is being paid at the other till is not paid here once more', async () => {
  const { primary } = await syncedShop({ user: storeHead, kasbonRecords: [debt] })
  mountPage()
  // Set up before the ledger is opened, so that the request for payments is caught. The form is
  // then sent while this till still takes the debt for unpaid.
  const answer = holdAnswer('GET', 'kasbon_payments')
  await primary.insert('kasbon_payments', [paid])
  callGlobal('openVelModal', 'vel-modal-kasbon')
  act('kasbon-open-pay')
  fill('vel-kasbon-pay-amount', 20_000)
  act('kasbon-submit-pay')
  await answer.held
  answer.release()
  await expect.poll(toastText).toBe('Kasbon ini sudah lunas.')
  // The submission has to wait for the answer: had it gone by what was known at the click, a
  // second payment of 20,000 would be stored here.
  expect(pos.kasbonPayments.map(({ id }) => id)).toEqual([paid.id])
})

test("the other till's sale of a minute ago is found for a return, unless that till has refunded it since", async () => {
  const { primary } = await syncedShop({ user: storeHead })
  mountPage()
  const at = { date: formatLocalIsoDate(), created_at: new Date().toISOString() }
  const items = [{ productId: kopi.id, name: kopi.name, price: kopi.priceA, qty: 1 }]
  await primary.insert('transactions', [{ ...at, id: 'TRX-K2-1', terminal_id: 'K2', items, grand_total: kopi.priceA }])
  callGlobal('openReturModal')
  fill('vel-retur-invoice-input', 'TRX-K2-1')
  element('vel-retur-invoice-input').focus()
  press('Enter')
  await expect.poll(toastText).toContain('berhasil dimuat')

  // Inserted only after the sale was loaded, so the form still offers the piece. Of 1 sold the
  // other till has taken back 1, and processing has to find 0 left.
  const refund = { ...at, id: 'RET-K2-1', original_trx_id: 'TRX-K2-1', items, total_refund: kopi.priceA }
  await primary.insert('returns', [refund])
  click('vel-retur-check-0')
  act('process-vel-retur')
  await expect.poll(toastText).toContain('sisa: 0 pcs')
  expect(pos.returns.map(({ id }) => id)).toEqual([refund.id])
})

test('the cash to hand out for a return counts what the other till has just been paid', async () => {
  const items = [{ productId: kopi.id, name: kopi.name, price: 10_000, qty: 2 }]
  const sale = { id: 'TRX-1', items, subtotal: 20_000, grandTotal: 20_000 }
  const lent = { ...debt, trxId: sale.id }
  const { primary } = await syncedShop({ user: storeHead, transactions: [sale], kasbonRecords: [lent] })
  mountPage()
  await primary.insert('kasbon_payments', [paid])
  callGlobal('openReturModal')
  click('vel-retur-check-0')
  // Read before the payment can arrive: the 10,000 for one piece would go wholly against the
  // 20,000 owed. Once that debt is known to be paid, the same 10,000 is due in cash.
  expect(textOf('vel-retur-cash-refund')).toBe('Rp 0')
  await expect.poll(() => textOf('vel-retur-cash-refund')).toBe('Rp 10.000')
})

test('what the other till has just received is refused once, and then sold', async () => {
  const { moveElsewhere } = await syncedShop({ products: [{ ...kopi, stock: 0 }] })
  mountPage()
  await moveElsewhere(kopi, 5)
  scan(kopi)
  // The first scan goes by the known stock of 0 and leaves the cart empty. The 5 pieces show up
  // shortly after, with nothing else done here, and the second scan sells one.
  expect(cartLines()).toEqual([])
  await expect.poll(() => listedProduct(kopi)?.stock).toBe(5)
  scan(kopi)
  expect(cartLines()).toEqual(['1 Kopi A'])
})

test("the other till's last sales are in the receipts and the report that somebody opens", async () => {
  const { primary } = await syncedShop({ user: owner })
  mountPage()
  const sale = { date: formatLocalIsoDate(), created_at: new Date().toISOString(), terminal_id: 'K2', items: [] }
  await primary.insert('transactions', [{ ...sale, id: 'TRX-K2-1', grand_total: 7000 }])
  callGlobal('openVelModal', 'vel-modal-receipts')
  await expect.poll(() => textOf('vel-receipts-list-container')).toContain('TRX-K2-1')
  // Added after the receipts were opened, so the report has to fetch anew: 7,000 + 2,000 = 9,000.
  await primary.insert('transactions', [{ ...sale, id: 'TRX-K2-2', grand_total: 2000 }])
  callGlobal('openVelModal', 'vel-modal-report')
  await expect.poll(() => textOf('vel-report-net-turnover')).toBe('Rp 9.000')
})
