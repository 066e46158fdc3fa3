/*
 * Drives the ledger of store credit on a real page, from the buttons down to the stored records.
 * Each case starts with openLedger, which fills a shop, mounts the page and opens the dialog. The
 * cases then press buttons or call submitPayment directly, and compare the page, the records in
 * memory and those in storage. Payments that are still under way are held as promises, so that a
 * case can act in between.
 */
import { expect, it, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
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
import { failNextWrite, stored, storeHead, testShop, withPowerCut } from '../../../test/support/shop.js'
import { formatLocalIsoDate } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { velKasbonModalWidget as ledger } from './kasbon_dialog.js'

/**
 * Today, since the figure for what was paid today goes by this date.
 */
const date = formatLocalIsoDate()
/**
 * Takes a single digit, as the zero before it is fixed. All of these records count as synced,
 * which makes the ones a test adds easy to tell apart.
 */
const madeOn = (day: number) => ({ createdAt: `2026-01-0${day}T03:00:00.000Z`, synced: true, cloudSynced: true })
/**
 * Joko owes 100,000 - 30,000 = 70,000 and Tini, who is overdue, 30,000. Adi has paid his 9000 with
 * 4000 and 5000, and Wati's debt is void.
 */
const shop: ShopOptions = {
  user: storeHead,
  shift: { shift: '2' },
  transactions: [{ id: 'TRX-1', items: [{ name: 'Beras', qty: 1, price: 100_000 }], paymentMethod: 'KASBON' }],
  kasbonRecords: [
    {
      ...madeOn(4),
      id: 'JOKO',
      trxId: 'TRX-1',
      memberName: 'Joko',
      memberPhone: '085711112222',
      principalAmount: 100_000,
      dpAmount: 30_000,
    },
    {
      ...madeOn(3),
      id: 'TINI',
      trxId: 'TRX-9',
      memberName: 'Tini',
      memberPhone: '0812333',
      principalAmount: 30_000,
      dueDate: '2026-01-10',
    },
    // Its stored status is behind its payments.
    { ...madeOn(2), id: 'ADI', memberName: 'Adi', principalAmount: 9000, dueDate: '2026-01-10', status: 'OPEN' },
    { ...madeOn(1), id: 'BATAL', memberName: 'Wati', principalAmount: 5000, status: 'VOID' },
  ],
  kasbonPayments: [
    { ...madeOn(4), id: 'P1', kasbonId: 'JOKO', amount: 30_000, isDp: true, date },
    { ...madeOn(3), id: 'P2', kasbonId: 'ADI', amount: 4000, paymentMethod: 'qris', date },
    { ...madeOn(2), id: 'P3', kasbonId: 'ADI', amount: 5000, paymentMethod: 'retur_credit', date },
  ],
}

const card = (id: string) => `[data-kasbon-card-id="${id}"]`
/**
 * The same actions stand on several cards, so the button is sought within the card of one debt.
 */
const clickOn = (id: string, action: string) => click(`${card(id)} [data-pos-action="kasbon-${action}"]`)
const listed = () => [...element('vel-kasbon-list').querySelectorAll('.debt strong')].map(textOf)

/** Without a line, so that no payment waits for the other tills, and none of their news is written meanwhile. */
async function openLedger(options: ShopOptions = {}) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // A list given in the options replaces the shop's whole list and is not added to it.
  await testShop({ ...shop, ...options })
  mountPage()
  // The ledger is one object for all tests, so a filter chosen in one would still hold in the
  // next.
  Object.assign(ledger, { activeFilter: 'active', searchQuery: '', supervisorAuthorized: false })
  callGlobal('openVelModal', 'vel-modal-kasbon')
}

it('sums up, filters and searches by what the payments leave', async () => {
  await openLedger()
  // The debt is 70,000 + 30,000. Of the payments dated today just Adi's 4000 by qris counts as
  // paid today: the down payment and the credit for returned goods do not.
  expect(['debt', 'overdue', 'paid-today'].map((name) => textOf(`vel-kasbon-kpi-${name}`))).toEqual([
    'Rp 100.000',
    '1 akun',
    'Rp 4.000',
  ])
  expect(textOf(card('JOKO'))).toContain('Sisa piutang Rp 70.000 Tagihan Rp 100.000 Terbayar (incl. DP) Rp 30.000')
  const under = (filter: string) => {
    click(`vel-kasbon-filter-${filter}`)
    return listed()
  }
  // Runs in this order, so "all" stays chosen for the search below. The void debt turns up under
  // that filter alone.
  expect(['active', 'overdue', 'paid', 'all'].map(under)).toEqual([
    ['Joko CICIL', 'Tini JATUH TEMPO'],
    ['Tini JATUH TEMPO'],
    ['Adi LUNAS'],
    ['Joko CICIL', 'Tini JATUH TEMPO', 'Adi LUNAS', 'Wati BELUM LUNAS'],
  ])
  // The blank in front and the small letters check that the search text is trimmed and that case
  // does not matter.
  fill('vel-kasbon-search', ' trx-9')
  expect(listed()).toEqual(['Tini JATUH TEMPO'])
})

it('takes one instalment of two presses, then the rest, and keeps both through a power cut', async () => {
  await openLedger()
  await withPowerCut(async () => {
    clickOn('JOKO', 'open-pay')
    fill('vel-kasbon-pay-amount', 20_000)
    // Both calls start before either has ended. The second is refused, so 70,000 - 20,000 leaves
    // 50,000 and not 30,000.
    await Promise.all([ledger.submitPayment(), ledger.submitPayment()])
    expect(toastText()).toBe('Joko: Pembayaran Rp 20.000 tercatat (sisa Rp 50.000).')

    clickOn('JOKO', 'open-pay')
    // Typed so that the button for the full amount has something to overwrite.
    fill('vel-kasbon-pay-amount', 1)
    clickOn('JOKO', 'pay-full')
    fill('vel-kasbon-pay-method', 'qris')
    clickOn('JOKO', 'submit-pay')
    await expect.poll(toastText).toBe('Joko: Pembayaran Rp 50.000 tercatat (LUNAS).')
    expect(listed()).toEqual(['Tini JATUH TEMPO'])
  })
  // The shop's own payments are synced, which leaves the two new ones. Sorting by amount makes the
  // comparison independent of their order in memory.
  const taken = pos.kasbonPayments.filter(({ synced }) => !synced).sort((a, b) => a.amount - b.amount)
  expect(taken).toMatchObject([
    {
      amount: 20_000,
      paymentMethod: 'cash',
      note: 'Cicilan kasbon',
      shift: 'Shift 2',
      cashierNik: '1002',
      klerkId: null,
    },
    { amount: 50_000, paymentMethod: 'qris', note: 'Pelunasan kasbon', trxId: 'TRX-1' },
  ])
  // 30,000 + 20,000 + 50,000 make up the principal, so the debt is paid and has to be sent again.
  expect(pos.kasbonRecords[0]).toMatchObject({ id: 'JOKO', status: 'PAID', synced: false, cloudSynced: false })
})

it('shows that a payment is under way, and leaves the form that is opened for another customer meanwhile', async () => {
  await openLedger()
  clickOn('JOKO', 'open-pay')
  fill('vel-kasbon-pay-amount', 20_000)
  // Not awaited yet: the busy button and the change to Tini's form must happen while this payment
  // is running.
  const paying = ledger.submitPayment()
  expect(textOf('btn-kasbon-pay')).toContain('Mencatat')
  clickOn('TINI', 'open-pay')
  fill('vel-kasbon-pay-amount', 7000)
  expect(await paying).toMatchObject({ success: true, payment: { kasbonId: 'JOKO', amount: 20_000 } })
  expect(element(card('TINI')).contains(element('vel-kasbon-pay-panel'))).toBe(true)
  // The end of Joko's payment redraws the list, and what was typed for Tini has to survive that.
  expect(fieldValue('vel-kasbon-pay-amount')).toBe('7.000')
})

it('offers no payment again that was recorded after its form had been left', async () => {
  await openLedger()
  clickOn('JOKO', 'open-pay')
  expect(textOf('vel-kasbon-pay-panel')).toMatch(/Nominal bayar Joko.*Simpan Pembayaran Joko/)
  fill('vel-kasbon-pay-amount', 20_000)
  const paying = ledger.submitPayment()
  // Leaves the form before the payment has ended, so its typed 20,000 could otherwise come back as
  // a draft.
  press('Escape')
  await paying
  callGlobal('openVelModal', 'vel-modal-kasbon')
  clickOn('JOKO', 'open-pay')
  // The field offers what remains, 70,000 - 20,000.
  expect(fieldValue('vel-kasbon-pay-amount')).toBe('50.000')
})

// The first two amounts fail the check of the amount, and their field is marked as faulty. The
// third is within the 70,000 and gets as far as the failing write, so its field stays unmarked.
it.each([
  ['', 'Nominal pembayaran harus lebih dari Rp 0.', 'true'],
  ['80.000', 'Nominal melebihi sisa piutang (Rp 70.000).', 'true'],
  ['5.000', 'Penyimpanan perangkat penuh. Data tidak tersimpan.', null],
])('records nothing of "%s" on a full device', async (amount, message, isFaulty) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await openLedger()
  clickOn('JOKO', 'open-pay')
  fill('vel-kasbon-pay-amount', amount)
  failNextWrite('kasbonRecords')
  expect(await ledger.submitPayment()).toEqual({ success: false, message })
  // Payment and debt are saved together, so a failed write of the debt must leave no new payment
  // either, in memory or in storage.
  expect([pos.kasbonPayments.length, (await stored('kasbonPayments')).length]).toEqual([3, 3])
  const field = element('vel-kasbon-pay-amount')
  expect([fieldValue(field), field.ariaInvalid]).toEqual([amount, isFaulty])
})

it('takes payments from a cashier only with an approval', async () => {
  // This cashier lacks the right to store credit, so the same call succeeds only once the store
  // head has approved.
  await openLedger({ user: { ...storeHead, nik: '1005', role: 'KASIR', pin: '5555', canKasbon: false } })
  const pay = () => ledger.submitPayment({ kasbonId: 'TINI', amount: 1000 })
  expect((await pay()).success).toBe(false)
  await approveAs(storeHead)
  expect((await pay()).success).toBe(true)
})

// Cash goes into the drawer and needs an open shift; a transfer does not.
it.each([
  ['cash', false],
  ['transfer', true],
])('without a shift, an instalment by %s is taken: %s', async (paymentMethod, success) => {
  await openLedger()
  pos.activeShift = null
  expect(await ledger.submitPayment({ kasbonId: 'TINI', amount: 1000, paymentMethod })).toMatchObject({ success })
})

it('shows and takes nothing while nobody is signed in', async () => {
  await openLedger()
  pos.saveCurrentUser(null)
  expect(ledger.openModal()).toBe(false)
  expect(await ledger.submitPayment({ kasbonId: 'TINI', amount: 1000 })).toMatchObject({ success: false })
})

it('opens the payment of a debt far down in a long ledger', async () => {
  // The first portion stays below 100 cards and the rest follow later.
  const debts = Array.from({ length: 300 }, (_, index) => ({ id: `D-${index}`, principalAmount: 5000 }))
  await openLedger({ kasbonRecords: debts })
  const cards = () => element('vel-kasbon-list').childElementCount
  expect(cards()).toBeLessThan(100)
  await expect.poll(cards).toBe(300)
  clickOn('D-200', 'open-pay')
  expect(document.activeElement?.id).toBe('vel-kasbon-pay-amount')
})

it('reminds by WhatsApp and shows the receipt, where there is a number and a sale', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await openLedger()
  // His number, 0812333, becomes 62812333 with the country code: 8 digits, fewer than the 10
  // required. His sale TRX-9 is not among the shop's transactions.
  clickOn('TINI', 'send-wa')
  expect(toastText()).toBe('Nomor WhatsApp pelanggan belum valid.')
  clickOn('TINI', 'print-trx')
  expect(toastText()).toBe('Struk transaksi tidak ditemukan di perangkat ini.')

  clickOn('JOKO', 'send-wa')
  // The s flag lets the pattern run across the line breaks of the message.
  expect(decodeURIComponent(String(open.mock.lastCall?.[0]))).toMatch(/6285711112222.*PENGINGAT TAGIHAN KASBON.*Beras/s)
  clickOn('JOKO', 'print-trx')
  expect(isVisible('modal-receipt')).toBe(true)
})
