/*
 * Plays whole returns through the mounted dialog: choosing a sale, ticking lines, typing
 * quantities, getting approval and saving. Results are read from the page, the printed slip and
 * the store, in some cases after a reload to prove that they were written. Most tests share one
 * sale and a store head, who needs no further approval. The first and the last start with the
 * default user instead, to show where the right is asked for.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import type { ShopOptions } from '../../../test/support/device.js'
import { slowRealKeys } from '../../../test/support/keyboard.js'
import {
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import {
  failNextWrite,
  kopi,
  member,
  mie,
  reloadShop,
  stored,
  storeHead,
  testShop,
} from '../../../test/support/shop.js'
import { openReturModal, processVelRetur } from './return_dialog.js'

const SUBMIT = '[data-pos-action="process-vel-retur"]'
const items = [
  { productId: kopi.id, name: kopi.name, price: 5000, qty: 3 },
  { productId: mie.id, name: mie.name, price: 3500, qty: 2 },
]
const sale = { id: 'TRX-1', items, subtotal: 22_000, grandTotal: 22_000, memberId: member.id, memberPoints: 22 }

async function openDialog(options: ShopOptions = {}) {
  const shop = await testShop({
    user: storeHead,
    transactions: [sale],
    members: [{ ...member, points: 30 }],
    ...options,
  })
  mountPage()
  openReturModal()
  return shop
}

test('a cashier takes goods back with the store head, and the rest of the line stays returnable', async () => {
  await testShop({ transactions: [sale], products: [{ ...kopi, stock: -5 }] })
  mountPage()
  const printer = await plugInPrinter()
  openReturModal()
  // A line starts at one piece, so this step makes it two coffees, even before the line is ticked.
  click('[data-idx="0"][data-delta="1"]')
  click('vel-retur-check-0')
  click('vel-retur-check-1')
  fill('vel-retur-qty-1', 9)
  // The 9 is cut to the two noodles sold, so the refund is 2 × 5,000 + 2 × 3,500 = 17,000.
  expect([fieldValue('vel-retur-qty-1'), textOf('vel-retur-total-refund')]).toEqual(['2', 'Rp 17.000'])

  click(SUBMIT)
  expect(await approveAs(storeHead)).toBe('Otorisasi Retur Struk TRX-1 (Refund Tunai)')
  expect(flat(await printer.nextSlip())).toContain('Rp 17.000')
  expect(isVisible('vel-modal-retur')).toBe(false)
  expect(textOf('returns-table-body')).toMatch(/TRX-1.*••••••.*Tunai.*Sari/)

  const { pos } = await reloadShop()
  expect(pos.returns).toMatchObject([{ authorizedBy: 'KEPALA TOKO Dewi (1002)', totalRefund: 17_000 }])
  // The noodles have left the catalogue since: their movement is booked all the same.
  expect([pos.products[0]?.stock, pos.mutations.map(({ qty }) => qty)]).toEqual([-3, [2, 2]])
  openReturModal('TRX-1')
  // Of three coffees one can still be returned. Both noodles are back, so their line can't be
  // ticked again.
  expect(textOf('vel-retur-items-container')).toMatch(/× Rp 5.000 \(Sisa: 1\).*Sudah Diretur \(2\/2\)/)
  expect(element('vel-retur-check-1')).toBeDisabled()
})

test('a customer without a receipt is found by the time and the first goods', async () => {
  const chocolate = { productId: 'P-9', name: 'Cokelat', price: 1000, qty: 1 }
  await openDialog({ transactions: [{ ...sale, date: '2026-12-05', time: '14:05', items: [...items, chocolate] }] })
  // Only the first two goods are named; the third is counted as "+1".
  expect(textOf('vel-retur-recent-chips')).toBe('#TRX-1 · Rp 22.000 5 Des 2026, 14.05 · Kopi A, Mie C +1')
})

// A dot followed by three digits groups thousands: 1.000 is 1000 pieces, at 100 each Rp 100.000.
// The 2.000 exceeds the 1500 sold and counts as 1500.
test.each([
  ['1.000', '1000', 'Rp 100.000'],
  ['1.250', '1250', 'Rp 125.000'],
  ['2.000', '1500', 'Rp 150.000'],
  // A slip that is mended at once.
  ['99999{Backspace}{Backspace}', '999', 'Rp 99.900'],
])('of 1500 pieces, a quantity typed as %s is %s', async (keys, qty, refund) => {
  const line = { productId: kopi.id, name: kopi.name, price: 100, qty: 1500 }
  await openDialog({ transactions: [{ id: 'TRX-1', items: [line], subtotal: 150_000, grandTotal: 150_000 }] })
  click('vel-retur-check-0')
  slowRealKeys()
  // Control+A selects the quantity already there, so the typed keys replace it instead of being
  // appended.
  await userEvent.type(element('vel-retur-qty-0'), `{Control>}a{/Control}${keys}`)
  // The refund is right while the field still has focus, but the field's own text is compared only
  // after Tab. Were it cut to 1500 during typing, the two backspaces of the last row would leave
  // 15 instead of 999.
  expect(textOf('vel-retur-total-refund')).toBe(refund)
  await userEvent.tab()
  expect(fieldValue('vel-retur-qty-0')).toBe(qty)
})

// A dot with a single digit after it is a fraction, not a group of thousands. The text stays as
// typed, so the user sees what was refused.
test.each(['1.5', '0.5'])('%s of a piece is refused in words, and nothing is booked', async (typed) => {
  await openDialog()
  click('vel-retur-check-1')
  slowRealKeys()
  await userEvent.type(element('vel-retur-qty-1'), `{Control>}a{/Control}${typed}`)
  click(SUBMIT)
  expect(toastText()).toBe(`Mie C: jumlah ${typed.replace('.', ',')} tidak bisa dicatat. Harap masukkan angka bulat!`)
  expect([fieldValue('vel-retur-qty-1'), await stored('returns')]).toEqual([typed, []])
})

test('a refund that pays off a debt names only the cash to hand out, and is saved once for two presses', async () => {
  // Of 22,000 owed, 20,000 was paid down, so 2,000 is open. One coffee refunds 5,000: 2,000
  // settles the debt and 3,000 is cash.
  await openDialog({ kasbonRecords: [{ id: 'KBN-1', trxId: 'TRX-1', principalAmount: 22_000, dpAmount: 20_000 }] })
  click('vel-retur-check-0')
  click(SUBMIT)
  // Pressed again before the first save is awaited. The lists compared below must match in length,
  // so a second return or payment would fail the test.
  click(SUBMIT)
  await expect
    .poll(toastText)
    .toBe('↩️ Retur Sukses! Refund Tunai Rp 3.000 dicatat & stok kembali. Potong kasbon Rp 2.000.')
  const { pos } = await reloadShop()
  expect(pos).toMatchObject({
    returns: [{ cashRefundAmount: 3000, kasbonCreditAmount: 2000 }],
    kasbonRecords: [{ status: 'PAID' }],
    kasbonPayments: [{ amount: 2000 }],
    members: [{ points: 25 }],
  })
})

test('the money to hand out is shown after the discount and the debt, as it will be saved', async () => {
  // The discount of 2,200 on 22,000 is a tenth, so one coffee loses 500 of its 5,000. The open
  // debt of 19,800 - 17,800 = 2,000 comes off next, which leaves 2,500 in cash.
  await openDialog({
    transactions: [{ ...sale, discountAmount: 2200, grandTotal: 19_800 }],
    kasbonRecords: [{ id: 'KBN-1', trxId: 'TRX-1', principalAmount: 19_800, dpAmount: 17_800 }],
  })
  click('vel-retur-check-0')
  expect(['total-refund', 'refund-terms', 'cash-refund'].map((id) => textOf(`vel-retur-${id}`))).toEqual([
    'Rp 5.000',
    '· Potongan & pajak -Rp 500 · Potong kasbon -Rp 2.000',
    'Rp 2.500',
  ])
  click(SUBMIT)
  await expect.poll(toastText).toContain('Refund Tunai Rp 2.500')
})

test('a refused write changes and prints nothing, and the selection stays for another try', async () => {
  const { pos } = await openDialog()
  const printer = await plugInPrinter()
  click('vel-retur-check-0')
  // Only the members' write is made to fail, yet the return and the stock movement must not be
  // stored either.
  failNextWrite('members')
  click(SUBMIT)
  await expect.poll(toastText).toBe('⚠️ Gagal menyimpan retur dan stok. Retur tidak diproses.')
  expect([pos.returns, await stored('returns'), await stored('mutations'), printer.slips()]).toEqual([[], [], [], []])

  // Nothing is ticked again: the selection has survived the failure, and the second try books it.
  // The member's 30 points drop to 25 for the 5,000 refunded.
  click(SUBMIT)
  await printer.nextSlip()
  expect([pos.products.find(({ id }) => id === kopi.id)?.stock, pos.members[0]?.points]).toEqual([13, 25])
})

test('after a number that finds nothing, the sale loaded before is not refunded', async () => {
  await openDialog()
  // A sale is loaded but no line is ticked, so this message differs from the one at the end, where
  // the failed search has taken the sale away.
  click(SUBMIT)
  expect(toastText()).toBe('Centang minimal 1 item produk yang akan diretur!')
  click('vel-retur-check-0')
  fill('vel-retur-invoice-input', 'TRX-9')
  element('vel-retur-invoice-input').focus()
  press('Enter')
  await expect.poll(toastText).toBe('⚠️ Transaksi "trx-9" tidak ditemukan di riwayat penjualan!')
  click(SUBMIT)
  expect(toastText()).toBe('Harap cari dan pilih transaksi yang ingin diretur!')
})

// Capitals don't matter, as "KADAL" finds "Kadaluarsa". The typed "<b>" has to appear as text and
// not become an element.
test('the history is searched by number and reason', async () => {
  await openDialog({ returns: [{ id: 'RET-1', originalTrxId: 'TRX-7', reason: 'Kadaluarsa', totalRefund: 5000 }] })
  click('vel-retur-tab-btn-history')
  fill('vel-retur-history-search', 'KADAL')
  expect(textOf('vel-retur-history-tbody')).toMatch(/RET-1.*TRX-7 -Rp 5.000/)
  fill('vel-retur-history-search', '<b>')
  expect(textOf('vel-retur-history-tbody')).toContain('Belum ada riwayat retur untuk "<b>"')
})

test("an embedder's request needs the right itself", async () => {
  const { pos } = await testShop({ transactions: [sale] })
  mountPage()
  // The request carries no price; the 5,000 refunded comes from the sale. The same request is
  // refused first and accepted once the store head is signed in.
  const request = { trxId: 'TRX-1', items: [{ productId: kopi.id, qty: 1 }] }
  expect(await processVelRetur(request)).toMatchObject({
    success: false,
    message: expect.stringMatching(/^Akses ditolak/),
  })
  pos.saveCurrentUser({ ...storeHead })
  expect(await processVelRetur(request)).toMatchObject({ success: true, retur: { totalRefund: 5000 } })
})
