/*
 * Runs the sales section of the owner's dashboard in a real browser, from the records handed to
 * showDashboard to the text a reader sees. The tests cover paging and search, the sums of a credit
 * sale, finding a sale by id, the receipt's heading, shift closings, returns and attendance. They
 * work through clicks and filters as an owner would, calling the view directly only where a button
 * has gone stale. Whatever a test changes outside the dashboard, such as storage or the server
 * clock, it puts back itself.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import {
  chooseFilters,
  click,
  daysAgo,
  debtOf,
  fieldValue,
  fill,
  isVisible,
  kopi,
  mie,
  openSection,
  rowsOf,
  STORE_ID,
  saleOf,
  showDashboard,
  textOf,
} from '../../../../test/support/owner_page.js'
import {
  normalizeAttendanceRecord,
  normalizeKlerkRecord,
  normalizeReturnRecord,
  STORAGE_KEYS,
} from '../../../domain/index.js'
import { removeStorageItem, writeStorageItem } from '../../../store/disk/key_value.js'
import { readAnswerTime } from '../../../sync/connection/server_clock.js'
import { viewReceiptDetailByRef } from './receipts.js'

const LIST = 'live-transactions-tbody'
const receipt = () => textOf('#receipt-detail-content')

// A fixed window size keeps the layout, and with it what is visible and clickable, the same for
// each test.
beforeEach(() => page.viewport(1366, 768))

test('receipts come forty at a time, and the search looks into their lines', () => {
  // 41 sales of one product and a single one of another make 42, so two are left over after the
  // first forty.
  showDashboard({ transactions: [...Array.from({ length: 41 }, () => saleOf(kopi, 1)), saleOf(mie, 2)] })
  openSection('section-live-feed')
  // The last row isn't a sale but the one that offers more.
  expect(rowsOf(LIST).at(-1)).toContain('Menampilkan 40 dari 42 transaksi (2 lainnya)')
  click(`#${LIST} [data-load-more="all"]`)
  expect(rowsOf(LIST)).toHaveLength(42)
  // The upper case shows that the search ignores case, and the product's name is found in the
  // sale's lines.
  fill('#owner-tx-search', mie.name.toUpperCase())
  expect(rowsOf(LIST)).toEqual([expect.stringContaining(`1 item: ${mie.name}`)])
  fill('#owner-tx-search', '')
  // Forty sales and the row that offers more: changing the search has folded the list again,
  // although all 42 had been unfolded before.
  expect(rowsOf(LIST)).toHaveLength(41)
})

test('a credit sale with points and a discount adds up on its card and on its receipt', () => {
  // Twenty at 5.000 make 100.000. Less the 5.000 discount that is the grand total of 95.000, and
  // less 10.000 in points it is 85.000 to pay. With 25.000 handed over, 60.000 stays owed.
  const paid = {
    discountAmount: 5000,
    grandTotal: 95_000,
    pointDiscount: 10_000,
    pointsRedeemed: 1000,
    cashTendered: 25_000,
  }
  // The cost of 4.500 each comes to 90.000 for twenty, which is 5.000 more than the 85.000 paid,
  // so the sale shows a loss. The debt record adds the due date.
  showDashboard({
    transactions: [
      saleOf({ ...kopi, name: 'Kopi', costPrice: 4500 }, 20, {
        id: 'TRX-A',
        paymentMethod: 'KASBON+POIN',
        storeName: 'Toko <b>',
        ...paid,
      }),
    ],
    kasbonRecords: [debtOf('A', { dueDate: '2030-08-05' })],
  })
  openSection('section-live-feed')
  expect(rowsOf(LIST)[0]).toContain(
    'Rp 85.000 KASBON+POIN Poin -Rp 10.000 DP Rp 25.000 · Sisa Rp 60.000 1 item: Kopi · Laba -Rp 5.000',
  )
  click(`#${LIST} button`)
  // The store's name holds a tag on purpose: it must come out as text, in capitals, and not as
  // bold type.
  expect(receipt()).toMatch(/^TOKO <B> Bukti Struk Transaksi Kasir No Struk TRX-A /)
  expect(receipt()).toContain(
    [
      'Metode KASBON + POIN Kopi 20 x 5.000 100.000 Subtotal Rp 100.000 Diskon Promo -Rp 5.000',
      'Tukar Poin (1.000 Poin) -Rp 10.000 TOTAL DIBAYAR Rp 85.000 DP Tunai (Masuk Kas) Rp 25.000',
      'Sisa Piutang Kasbon Rp 60.000 Jatuh Tempo 05 Agt 2030 Estimasi Laba Bersih -Rp 5.000',
    ].join(' '),
  )
})

test('a sale is found by its id when another has taken its place', () => {
  showDashboard({ transactions: [saleOf(kopi, 1, { id: 'NEW' }), saleOf(mie, 1, { id: 'OLD', date: daysAgo(3) })] })
  openSection('section-live-feed')
  // Neither the place nor the id leads to a sale, so the sheet must stay closed.
  viewReceiptDetailByRef(5, 'NONE')
  expect(isVisible('#modal-receipt-detail')).toBe(false)
  // Place 0 isn't where the sale OLD stands, as the newer one is listed first, so the id has to
  // win.
  viewReceiptDetailByRef(0, 'OLD')
  expect(receipt()).toContain('No Struk OLD')
})

// The sale belongs to STORE_ID in both cases. Settings of the same store lend their name and
// tagline; those of another give neither, so the fallback name is followed directly by "Bukti".
test.each([
  [STORE_ID, /^TOKO SEBELAH Murah Bukti/],
  ['STR-9999', /^POS KASIR RETAIL Bukti/],
])('the settings of the till of %s head only its own receipts', (storeId, head) => {
  writeStorageItem(STORAGE_KEYS.SETTINGS, JSON.stringify({ storeId, storeName: 'Toko Sebelah', storeTagline: 'Murah' }))
  // Storage outlives the test, and settings left behind would head the receipts of later ones.
  // Registered before the first expectation, so it runs even if that fails.
  onTestFinished(() => removeStorageItem(STORAGE_KEYS.SETTINGS))
  showDashboard({ transactions: [saleOf(kopi, 1)] })
  openSection('section-live-feed')
  // Clicks the row itself rather than its button, as both open the receipt.
  click(`#${LIST} > tr`)
  expect(receipt()).toMatch(head)
})

test('the till narrows the closings, but not the returns', () => {
  const date = daysAgo(0)
  // KLK-1 counts as much cash as expected and balances; KLK-2 has 495.000 where 500.000 was
  // expected, so it is 5.000 short. The return names no till.
  showDashboard({
    maxTerminals: 2,
    returns: [normalizeReturnRecord({ id: 'RET-1', date, totalRefund: 5000, restocked: false, reason: 'Bocor' })],
    klerkHistory: [
      normalizeKlerkRecord({ id: 'KLK-1', date, terminalSlot: 'K1', expectedCash: 1000, physicalCash: 1000 }),
      normalizeKlerkRecord({ id: 'KLK-2', date, terminalSlot: 'K2', expectedCash: 500_000, physicalCash: 495_000 }),
    ],
  })
  openSection('section-klerk-history')
  expect(rowsOf('klerk-history-tbody')[0]).toMatch(/SEIMBANG .* Selisih kas: \+Rp 0 /)
  chooseFilters('[data-terminal="K2"]')
  expect(rowsOf('klerk-history-tbody')).toEqual([expect.stringMatching(/SELISIH KURANG .* Selisih kas: Rp -5\.000 /)])
  // K2 is still chosen here, yet the return shows.
  openSection('section-returns-history')
  expect(rowsOf('returns-tbody')).toEqual([expect.stringContaining('Rp 5.000 Non-Restok Alasan: Bocor')])
})

test("today's closings show on a device whose clock is a year behind", () => {
  // Passes on a time the way the app learns it, from the date header of an answer.
  const hear = (time: Date) => readAnswerTime(new Response('', { headers: { date: time.toUTCString() } }), Date.now())
  const today = new Date(Date.now() + 365 * 86_400_000)
  hear(today)
  onTestFinished(() => hear(new Date()))
  // The closing carries only createdAt, a year ahead of the device. It counts as today's only if
  // the period follows the server's time.
  showDashboard({ klerkHistory: [normalizeKlerkRecord({ id: 'KLK-1', createdAt: today.toISOString() })] })
  openSection('section-klerk-history')
  expect(rowsOf('klerk-history-tbody')).toEqual([expect.stringContaining('KLK-1')])
})

test('attendance falls back to everyone, shows 120 shifts and exports them all', async () => {
  const clockIn = (nik: string, days: number) =>
    normalizeAttendanceRecord({ nik, name: `N${nik}`, date: daysAgo(days), time: '07:00' })
  // 130 people clocked in today and one, 1001, three days ago, so 1001 is within the seven days
  // but not within today.
  showDashboard({
    attendance: [...Array.from({ length: 130 }, (_, index) => clockIn(`${2000 + index}`, 0)), clockIn('1001', 3)],
  })
  openSection('section-klerk-history')
  click('#owner-klerk-tab-btn-attendance')
  chooseFilters('#filter-btn-7days')
  fill('#owner-att-employee-filter', '1001')
  expect(rowsOf('owner-attendance-tbody')).toEqual([expect.stringContaining('Masuk: 07:00 Pulang: — Durasi: Berjalan')])

  chooseFilters('#filter-btn-today')
  // The employee chosen has no shift today, so the filter goes back to everyone instead of leaving
  // an empty table.
  expect([fieldValue('#owner-att-employee-filter'), textOf('#owner-att-kpi-active')]).toEqual(['all', '130 Kasir'])
  // The table stops at 120 rows, while the figure above it counts all 130.
  expect(rowsOf('owner-attendance-tbody')).toHaveLength(120)

  const saved = vi.spyOn(URL, 'createObjectURL')
  click('[data-owner-action="export-attendance-csv"]')
  // A search that nobody matches leaves nothing to export, so the second click must give a message
  // and no file.
  fill('#owner-tx-search', 'nobody')
  click('[data-owner-action="export-attendance-csv"]')
  expect(textOf('#owner-toast-container p')).toBe('Tidak ada data presensi pada periode ini untuk diekspor.')
  const files = await Promise.all(saved.mock.calls.map(([file]) => (file instanceof Blob ? file.text() : '')))
  // One file only, with a heading and 130 shifts: the export isn't cut at 120 as the table is.
  expect(files.map((text) => text.split('\n').length)).toEqual([131])
})
