/*
 * Runs the closing of a shift in a real page: a shop is set up with records, the dialog is opened,
 * cash is counted, and the result, the stored closing and the next shift's float are read back.
 * Most tests share one cash sale of 60.000 on till K1 and a float of 100.000, so the target is
 * 60.000 unless a test adds records. The count is locked asynchronously, so a test has to wait for
 * the result section before it reads figures.
 */
import { expect, test, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { scanKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  signInAs,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { scan } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  kopi,
  owner,
  reloadShop,
  stored,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { normalizeDetailedSale, normalizeKlerkRecord } from '../../domain/index.js'
import { BETWEEN_SHIFTS } from '../../store/disk/session_records.js'
import { pos } from '../../store/state/pos.js'
import { openShiftModalFromCart } from '../session/shift_opening.js'
import { executeSubmitBlindKlerk, openKlerkModal, submitBlindKlerk } from './klerk_dialog.js'
import { getOtherCashierUnklerkedTransactionsOnTerminal } from './klerk_queries.js'
import { openKlerkReceiptModal, reprintVelKlerkById } from './klerk_receipt.js'

/**
 * The null klerkId is what marks a record as not yet closed, so it enters the next closing.
 */
const own = { cashierNik: cashier.nik, terminalId: 'K1', klerkId: null, createdAt: new Date().toISOString() }
const sale = { ...own, id: 'TRX-1', payableAmount: 60_000 }

/**
 * Options replace the defaults whole: a test that gives its own transactions must list the shared
 * sale again if it wants it.
 */
async function openDialog(options: ShopOptions = {}) {
  const shop = await testShop({ transactions: [sale], ...options })
  mountPage()
  openKlerkModal()
  return shop
}

/**
 * Returns before the closing is saved, as the click only starts it.
 */
function submitCount(cash: number): void {
  fill('klerk-input-nominal', cash)
  click('btn-submit-klerk')
}

/**
 * The result section is shown only after a successful save, so its visibility also proves that the
 * closing was written.
 */
const untilClosed = () => expect.poll(() => isVisible('klerk-result-section')).toBe(true)

// The variance is the count less the target: 60.001 - 60.000 gives +1, and 0 - 60.000 gives
// -60.000. Zero is a valid count and must not be taken for an empty field.
test.each([
  [60_000, 'Rp 0 (KLOP / PAS)', '✅ KLOP (PAS)', 'KLOP'],
  [60_001, '+Rp 1 (LEBIH)', 'LEBIH', 'LEBIH'],
  [0, '-Rp 60.000 (KURANG)', 'KURANG', 'KURANG'],
])('a blind count of %i against 60.000 is %s', async (cash, difference, badge, status) => {
  await openDialog()
  // Before the count is locked, the target may stand nowhere in the dialog, not even in a hidden
  // part, since textContent reads those too.
  expect(element('vel-modal-klerk').textContent).not.toContain('60.000')
  submitCount(cash)
  await untilClosed()
  expect(['diff', 'badge', 'formula-hint'].map((id) => textOf(`klerk-result-${id}`))).toEqual([
    difference,
    badge,
    '(Penjualan Tunai)',
  ])
  expect(isVisible('klerk-result-refunds-row')).toBe(false)
  // The table of the reports tab is redrawn by the closing as well, without that tab being opened.
  expect(textOf('klerk-history-table-body')).toContain(status)
})

// Against a target of 60.000 and a float of 100.000, 160.000 is the sum of both, 600.000 is ten
// times the target and 6.000 a tenth of it.
test.each([
  ['the float in it', 160_000, 'Modal kasir Rp 100.000 tetap di laci', 'LEBIH'],
  ['a zero too many', 600_000, 'Anda mengetik Rp 600.000', 'LEBIH'],
  ['a zero too few', 6000, 'Anda mengetik Rp 6.000', 'KURANG'],
])(
  'a count with %s is asked about once, without naming the target, and the next one stands',
  async (_, count, words, status) => {
    await openDialog()
    submitCount(count)
    const question = await answerConfirm('no')
    expect(question).toContain(words)
    expect(question).not.toContain('Rp 60.000')
    // The field is emptied and focused only after the answer has been handled, so the test waits
    // for that before it presses Enter.
    await expect.poll(() => document.activeElement?.id).toBe('klerk-input-nominal')
    // Another Enter doesn't lock what was doubted.
    press('Enter')
    expect([toastText(), pos.klerkHistory]).toEqual([expect.stringContaining('Mohon input total uang fisik'), []])

    // The note that the question was asked is kept on the device. After a reload the same count
    // must pass without it, or asking again would hint at the target.
    await reloadShop()
    openKlerkModal()
    submitCount(count)
    await untilClosed()
    expect(textOf('klerk-result-diff')).toContain(status)
  },
)

test('a doubted count is locked once it is confirmed, and the next closing is asked about again', async () => {
  await openDialog()
  submitCount(600_000)
  await answerConfirm('yes')
  await untilClosed()
  // A new sale of the same amount gives the till something to close again. The note of questions
  // asked is tied to the latest closing, which has changed by now, so the same doubt is raised
  // anew.
  await pos.saveRecords({ transactions: [normalizeDetailedSale({ ...sale, id: 'TRX-2' })] })
  openKlerkModal()
  submitCount(600_000)
  expect(await answerConfirm('no')).toContain('Rp 600.000')
})

test('what was paid out of the float is named, and is missing from the next one', async () => {
  // Sales of 60.000 less refunds of 90.000 leave 30.000 that had to come out of the float. The
  // target is then 0 and not negative, and 100.000 - 30.000 = 70.000 stays in the drawer.
  await openDialog({ returns: [{ id: 'RET-1', totalRefund: 90_000 }] })
  submitCount(0)
  await untilClosed()
  expect(textOf('klerk-result-formula-hint')).toBe('(Penjualan Tunai - Retur) · Rp 30.000 diambil dari modal kas')
  expect(textOf('klerk-result-badge')).toBe('✅ KLOP (PAS)')
  expect(textOf('klerk-result-modal-awal')).toBe('Rp 100.000 (Sisa Rp 70.000 di Laci)')

  // The reload shows that the smaller float comes from what was stored and not from memory.
  await reloadShop()
  openShiftModalFromCart()
  expect(fieldValue('step2-initial-cash')).toBe('70.000')
})

test('a float that was typed in place of another is named with that one', async () => {
  // The cashier typed 100.000 where 260.000 was on record. The gap of 160.000 is reported in the
  // row and the notes but stays out of the variance, so a count of 60.000 still matches.
  await openDialog({ settings: { typedFloat: { terminalSlot: 'K1', cash: 100_000, recorded: 260_000 } } })
  fill('klerk-input-notes', 'Uang sobek')
  submitCount(60_000)
  await untilClosed()
  expect(textOf('klerk-result-recorded-row')).toBe('Modal tercatat Rp 260.000')
  expect(pos.klerkHistory[0]).toMatchObject({
    variance: 0,
    recordedCash: 260_000,
    notes: 'Uang sobek · Modal awal Rp 100.000, tercatat Rp 260.000',
  })
})

test('cash that is handed in over the opening of a shift is in its float no more', async () => {
  // A debt paid in cash while no shift was open. Until it is handed in, it lies in the drawer on
  // top of the default float: 100.000 + 50.000 = 150.000.
  const paid = { id: 'KBP-1', terminalId: 'K1', paymentMethod: 'cash', amount: 50_000, shiftOpenedAt: BETWEEN_SHIFTS }
  await testShop({ user: owner, shift: null, kasbonPayments: [paid], settings: { defaultInitialCash: 100_000 } })
  mountPage()
  press('F12')
  expect(fieldValue('step2-initial-cash')).toBe('150.000')
  press('F8')
  submitCount(50_000)
  await untilClosed()
  // Once the 50.000 has been closed, the opening must offer 100.000 again, or the same money would
  // be counted twice.
  click('[data-pos-action="finish-klerk-session"]')
  expect(fieldValue('step2-initial-cash')).toBe('100.000')
})

test('shows all that moved the drawer, and what never reached it', async () => {
  await openDialog({
    transactions: [
      sale,
      { ...own, id: 'TRX-2', payableAmount: 40_000, paymentMethod: 'QRIS' },
      { ...own, id: 'TRX-3', payableAmount: 30_000, paymentMethod: 'KASBON', kasbonDp: 5000 },
    ],
    kasbonPayments: [{ ...own, id: 'KBP-1', amount: 7000 }],
    returns: [{ id: 'RET-1', totalRefund: 10_000 }],
    cashDrops: [{ id: 'CDR-1', amount: 20_000 }],
  })
  // Cash sales are 60.000 plus the down payment of 5.000, so 65.000 + 7.000 - 10.000 - 20.000 =
  // 42.000. The rest of the credit sale, 25.000, and the QRIS sale of 40.000 never reach the
  // drawer, yet the turnover holds all three sales: 130.000.
  submitCount(42_000)
  await untilClosed()
  expect(textOf('klerk-result-section')).toMatch(
    /Rp 65.000.*\+Rp 7.000.*-Rp 10.000.*-Rp 20.000.*\(Penjualan Tunai \+ Pelunasan Kasbon - Retur - Tarik Kas\) Rp 42.000/,
  )
  expect(['kasbon-sales-val', 'noncash-total', 'omzet-total'].map((id) => textOf(`klerk-result-${id}`))).toEqual([
    'Rp 25.000',
    'Rp 40.000',
    'Rp 130.000',
  ])
})

test('the Enter key closes the shift and opens the next', async () => {
  const { pos } = await openDialog()
  element('klerk-input-nominal').focus()
  // A barcode scanned while the money field has the focus must neither stay there as an amount nor
  // close the shift.
  scanKeys(kopi.barcode)
  expect([fieldValue('klerk-input-nominal'), pos.klerkHistory]).toEqual(['', []])

  fill('klerk-input-nominal', 60_000)
  press('Enter')
  await untilClosed()
  expect(document.activeElement?.textContent).toContain('Cetak struk klerk')

  // Finishing leads straight to the opening of the next shift, with the float field focused, so
  // the keyboard alone is enough.
  click('[data-pos-action="finish-klerk-session"]')
  expect(document.activeElement?.id).toBe('step2-initial-cash')
  // Another key shows that this Enter is no double press.
  press('Shift')
  press('Enter')
  await expect.poll(() => pos.activeShift?.initialCash).toBe(100_000)
})

test('the next cashier opens the next shift under their own name', async () => {
  const { pos } = await openDialog()
  submitCount(60_000)
  await untilClosed()
  click('[data-pos-action="finish-klerk-session"]')
  // Leaves the float step for the sign-in, so that the next shift belongs to whoever signs in
  // there and not to the cashier who closed.
  click('#modal-login-view-step2 .heading button')
  await signInAs(storeHead)
  press('Enter')
  await expect.poll(() => pos.activeShift?.cashierNik).toBe(storeHead.nik)
})

test('a shift closes once, however often it is asked', async () => {
  await openDialog()
  submitCount(60_000)
  // Asks for the closing again right after the click, without waiting for the first request. The
  // single stored record further down is the proof.
  await executeSubmitBlindKlerk()
  await untilClosed()
  click('klerk-tab-btn-history')
  expect(textOf('klerk-history-container')).toContain(
    '1001 · Sari · Shift 1 Omzet Rp 60.000 · Setoran Rp 60.000 (Rp 0)',
  )
  // Going back to the form tab returns to the result and not to the count, because the result
  // section is still the one shown.
  click('klerk-tab-btn-form')
  expect([isVisible('#klerk-footer-result button'), isVisible('btn-submit-klerk')]).toEqual([true, false])
  // Refused before the count is read: nothing has been sold since the closing.
  await submitBlindKlerk()
  expect(toastText()).toContain('sudah ditutup sebelumnya')
  expect(await stored('klerkHistory')).toHaveLength(1)

  openKlerkModal()
  expect([isVisible('klerk-already-closed-banner'), textOf('btn-submit-klerk')]).toEqual([true, 'Shift Sudah Ditutup'])
})

test('lists the closings of this till alone', async () => {
  await openDialog({
    klerkHistory: [
      { id: 'KLR-K1-1', terminalSlot: 'K1' },
      { id: 'KLR-K2-1', terminalSlot: 'K2' },
    ],
  })
  // Both closings are in this device's history, but the list keeps only those whose terminal slot
  // is the till's own.
  click('klerk-tab-btn-history')
  expect(textOf('klerk-history-container')).toContain('KLR-K1-1')
  expect(textOf('klerk-history-container')).not.toContain('KLR-K2-1')
})

test('a cart on the till and an empty count each stop it', async () => {
  const { posStore } = await testShop()
  mountPage()
  scan(kopi)
  // An unfinished cart brings a warning but doesn't keep the dialog from opening; it is the submit
  // button that is blocked.
  openKlerkModal()
  expect([toastText(), textOf('klerk-pending-trans-badge')]).toEqual([
    expect.stringContaining('tertunda'),
    '1 Tertunda',
  ])
  expect(element('btn-submit-klerk')).toBeDisabled()

  posStore.clearCart()
  // Opened again because the pending state is drawn on opening; clearing the cart alone wouldn't
  // enable the button here.
  openKlerkModal()
  click('btn-submit-klerk')
  expect(toastText()).toBe('⚠️ Mohon input total uang fisik kasir terlebih dahulu!')
  expect(element('klerk-input-nominal')).toHaveFocus()
})

test('a cashier without the right closes with an official, and a refused write leaves the shift open', async () => {
  const { pos } = await openDialog({ user: { ...cashier, canBlindKlerk: false } })
  // This approval is for opening the dialog. Each count that is submitted needs one of its own, so
  // an earlier approval doesn't carry over.
  await approveAs(storeHead)
  // Stays armed through the doubted count, which writes no closing, and hits the 60.000 that
  // follows.
  failNextWrite('klerkHistory')
  // Who could try one count after the other without an official would find out what is due.
  submitCount(6000)
  await approveAs(storeHead)
  await answerConfirm('no')
  await expect.poll(() => fieldValue('klerk-input-nominal')).toBe('')
  submitCount(60_000)
  await approveAs(storeHead)
  await expect.poll(toastText).toContain('Penyimpanan perangkat penuh')
  expect([isVisible('klerk-result-section'), pos.activeShift?.status]).toEqual([false, 'OPEN'])

  // The refused write left the count in its field, so it can be sent again without typing, though
  // not without a new approval.
  click('btn-submit-klerk')
  await approveAs(storeHead)
  await untilClosed()
  expect(await stored('klerkHistory')).toMatchObject([{ supervisor: 'KEPALA TOKO Dewi (1002)' }])
})

test('the preview prints the closing that it shows, not the one saved last', async () => {
  await openDialog()
  const printer = await plugInPrinter()
  submitCount(60_000)
  await untilClosed()
  // This record was never stored, so its amount can only come from the one handed to the preview.
  openKlerkReceiptModal(normalizeKlerkRecord({ id: 'KLR-OLD', physicalCash: 12_345 }))
  expect(textOf('thermal-receipt-klerk-content')).toContain('Rp 12.345')
  click('#modal-receipt-klerk [data-pos-action="print-klerk-receipt"]')
  expect(flat(await printer.nextSlip())).toContain('KLR-OLD')

  // Replaced because the real call would open the browser's print dialog.
  const print = vi.spyOn(window, 'print').mockImplementation(() => {})
  click('[data-pos-action="print-klerk-receipt-system"]')
  expect([print.mock.calls.length, textOf('printable-receipt-container')]).toEqual([
    1,
    expect.stringContaining('KLR-OLD'),
  ])
  reprintVelKlerkById('KLR-NONE')
  expect(toastText()).toBe('Data closing klerk tidak ditemukan!')
})

test('the reprint of an older closing takes what it lacks from the records that it counted', async () => {
  // The closing has neither a number of sales nor a sum of debt payments, so the slip must work
  // them out from the records with its id. Only the cash payment of 7.000 counts, which fits
  // 60.000 + 7.000 = 67.000; the 500 paid by QRIS stays out.
  await testShop({
    klerkHistory: [{ id: 'KLR-1', shift: 'Shift 3', cashSales: 60_000, expectedCash: 67_000 }],
    transactions: [{ ...sale, klerkId: 'KLR-1' }],
    kasbonPayments: [
      { id: 'KBP-1', amount: 7000, klerkId: 'KLR-1' },
      { id: 'KBP-2', amount: 500, klerkId: 'KLR-1', paymentMethod: 'qris' },
    ],
  })
  mountPage()
  const printer = await plugInPrinter()
  reprintVelKlerkById('KLR-1')
  expect(flat(await printer.nextSlip())).toMatch(/Trx: 1.*Rp 7.000/)
})

test("finds the open sales of another cashier in this terminal's drawer", async () => {
  const other = { ...sale, cashierNik: storeHead.nik }
  // Each of the other three sales fails one condition: TRX-1 is the signed-in cashier's own, TRX-3
  // belongs to another till, and TRX-4 is already closed.
  await testShop({
    transactions: [
      sale,
      { ...other, id: 'TRX-2' },
      { ...other, id: 'TRX-3', terminalId: 'K2' },
      { ...other, id: 'TRX-4', klerkId: 'KLR-1' },
    ],
  })
  expect(getOtherCashierUnklerkedTransactionsOnTerminal().map(({ id }) => id)).toEqual(['TRX-2'])
})
