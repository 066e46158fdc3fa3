import { read, utils } from '@e965/xlsx'
import { expect, test, vi } from 'vitest'
import { catchDownloads, chooseFile } from '../../test/support/files.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../test/support/page.js'
import { flat, plugInPrinter } from '../../test/support/printer.js'
import {
  beginReload,
  cashier,
  gula,
  kopi,
  mie,
  owner,
  product,
  shiftOf,
  stored,
  testShop,
} from '../../test/support/shop.js'
import { tradingDay } from '../../test/support/trading_day.js'
import { formatLocalIsoDate } from '../domain/index.js'
import { callGlobal } from '../globals.js'
import { switchTab } from '../shell/frame/tabs.js'
import { resetFinancialsTempUnlock } from '../staff/approval/financial_censor.js'
import { pos } from '../store/state/pos.js'
import { reportsAnalyticsModalWidget } from './today/reports_widget.js'

/*
 * The day by hand. Sales 10 + 30 + 70 + 20 + 15 = 145 thousand, less 2 in points and 5 refunded: 138.
 * Their profit 3 + 4 + 22 + 4 + 2 = 35, less 1.5 for the return, 4.8 counted short, 3.5 written off, 6 spent: 19.2.
 * The drawer: 100 + 48 in cash + 10 of an instalment + 8 from a supplier - 5 refunded - 25 dropped - 6 spent = 130.
 */

async function openShop(options = tradingDay()) {
  await testShop(options)
  resetFinancialsTempUnlock()
  mountPage()
  callGlobal('setReportFilter', '30days')
}

function expectTexts(texts: Record<string, string>): void {
  expect(Object.fromEntries(Object.keys(texts).map((id) => [id, textOf(id)]))).toEqual(texts)
}

async function sheetsOf(file: File) {
  const { Sheets } = read(await file.arrayBuffer())
  return Object.fromEntries(Object.entries(Sheets).map(([name, sheet]) => [name, utils.sheet_to_json(sheet)]))
}

test('the tab shows the period and prints it', async () => {
  await openShop()
  const printer = await plugInPrinter()
  switchTab('tab-reports')
  expectTexts({ 'report-total-omzet': 'Rp 145.000', 'report-total-transactions': '6 Struk (31 pcs)' })

  click('filter-report-today')
  expectTexts({
    'report-total-omzet-gross': 'Rp 145.000',
    'report-total-refund': 'Rp 5.000',
    'report-total-omzet': 'Rp 138.000',
    'report-total-cost': 'Rp 104.500',
    'report-total-so-diff': '- Rp 4.800',
    'report-so-detail': 'Audit Fisik: -2 pcs (1 SO)',
    'report-total-profit': 'Rp 19.200',
    'report-avg-margin': '14%',
    'report-total-lpb-val': 'Rp 24.000',
    'report-total-lpb-count': '1 Dokumen Masuk',
    'rep-val-bar-profit': 'Laba +Rp 130.000 (30.6%)',
    'top-snacks-container': '#1 Mie C 20 pcs (Rp 70.000) #2 Kopi A 6 pcs (Rp 30.000) #3 Gula B 3 pcs (Rp 45.000)',
  })
  expect(textOf('transactions-table-body')).toContain('Kopi A (4) Rp 18.000 Poin -Rp 2.000 +Rp 4.000 CASH+POIN')
  expect(textOf('so-history-table-body')).toContain('Kurang -2 pcs')
  expect(textOf('report-lpb-table-body')).toMatch(/CV Maju F-2 .* 1 SKU \/ 10 pcs Rp 24.000 .* Rp 13.000/)

  click('[data-pos-action="print-current-sales-report"]')
  expect(flat(await printer.nextSlip())).toMatch(
    /Struk: 5 .*BERSIH: Rp 138.000 .*Tunai \(Cash\): Rp 48.000 .*QRIS: Rp 30.000 .*Kasbon: Rp 50.000/,
  )
})

test('a goods receipt voided from the tab is marked there, and counted no more', async () => {
  await openShop()
  switchTab('tab-reports')
  click('#report-lpb-table-body [data-pos-action="show-lpb-detail-modal"]')
  click('#lpb-detail-body [data-pos-action="void-vel-lpb"]')
  await answerConfirm('yes')
  await expect.poll(() => textOf('report-total-lpb-count')).toBe('0 Dokumen Masuk')
  expect(textOf('report-lpb-table-body').match(/DIBATALKAN/g)).toHaveLength(2)
})

test("the recap in the small hours knows the evening's cash of the open shift", async () => {
  const today = formatLocalIsoDate()
  const yesterday = formatLocalIsoDate(new Date(Date.now() - 86_400_000))
  const openedAt = `${yesterday}T22:00:00+07:00`
  const open = { cashierNik: owner.nik, klerkId: null }
  await openShop({
    user: owner,
    shift: { openedAt },
    transactions: [
      { ...open, id: 'TRX-K1-2', date: today, grandTotal: 5000 },
      { ...open, id: 'TRX-K1-1', date: yesterday, createdAt: openedAt, grandTotal: 80_000 },
    ],
    cashDrops: [{ id: 'CDR-1', date: yesterday, timestamp: openedAt, shiftOpenedAt: openedAt, amount: 20_000 }],
  })
  callGlobal('openVelModal', 'vel-modal-recap')
  expectTexts({
    'vel-recap-drawer-cash': 'Rp 165.000',
    'vel-recap-drawer-note': '(Termasuk modal kasir Rp 100.000)',
  })
})

test("the recap and today's report say what is the other till's, and which cash the last shift has handed in", async () => {
  const date = formatLocalIsoDate()
  const open = { date, cashierNik: owner.nik, klerkId: null }
  const sale = (terminalId: string, grandTotal: number) => ({
    ...open,
    id: `TRX-${terminalId}-1`,
    terminalId,
    grandTotal,
  })
  await openShop({
    user: owner,
    klerkHistory: [
      // Of 60,000 that came in, 5,000 lay in the float already.
      { id: 'KLR-1', terminal: 'K1', cashInFloat: 5000, expectedCash: 55_000, physicalCash: 54_000 },
      { id: 'KLR-2', terminal: 'K2', expectedCash: 900 },
    ],
    transactions: [sale('K1', 5000), sale('K2', 7000), { ...sale('K1', 80_000), id: 'TRX-K1-2', klerkId: 'KLR-1' }],
    cashDrops: [{ id: 'CDR-1', amount: 20_000, klerkId: 'KLR-1' }],
    kasbonPayments: [
      { id: 'KBP-1', terminalId: 'K2', date, amount: 400 },
      { id: 'KBP-2', date, amount: 30_000, paymentMethod: 'qris' },
    ],
  })
  callGlobal('openVelModal', 'vel-modal-recap')
  expectTexts({
    'vel-recap-drawer-cash': 'Rp 105.000',
    'vel-recap-drawer-note':
      '(Termasuk modal kasir Rp 100.000. Di luar laci ini: setoran shift yang sudah ditutup Rp 54.000 dan kas kasir lain Rp 7.400)',
    'vel-recap-kasbon-bankin': '+Rp 30.000',
  })
  callGlobal('openVelModal', 'vel-modal-report')
  const note = 'Menurut data kasir K1. Termasuk penjualan kasir lain Rp 7.000, tanpa pengeluarannya.'
  expectTexts({ 'vel-recap-till-note': note, 'vel-report-till-note': note })
})

test('the recap knows the float that the last shift has left, and that its refunds came out of it', async () => {
  const made = { date: formatLocalIsoDate(), klerkId: 'KLR-1' }
  await openShop({
    user: owner,
    shift: null,
    klerkHistory: [
      { id: 'KLR-1', terminal: 'K1', closingNumber: 1, initialCash: 150_000, cashRefundShortfall: 30_000 },
    ],
    transactions: [{ ...made, id: 'TRX-1', grandTotal: 10_000 }],
    returns: [{ ...made, id: 'RET-1', totalRefund: 40_000 }],
  })
  for (const shift of [null, shiftOf(owner, { initialCash: 120_000 })]) {
    Object.assign(pos, { activeShift: shift })
    callGlobal('initVelRecapModal')
    expectTexts({
      'vel-recap-drawer-cash': 'Rp 120.000',
      'vel-recap-drawer-note': '(Termasuk modal kasir Rp 120.000)',
    })
  }
})

test("the tab takes the cost of the other till's sale from its lines, whatever points have paid", async () => {
  const items = [{ name: 'Teh', price: 10_000, costPrice: 6000, qty: 1 }]
  const amounts = { subtotal: 10_000, grandTotal: 10_000, pointDiscount: 3000, profit: 1000 }
  await openShop({ user: owner, transactions: [{ id: 'TRX-K2-1', date: formatLocalIsoDate(), items, ...amounts }] })
  switchTab('tab-reports')
  expectTexts({ 'report-total-cost': 'Rp 6.000' })
})

test("today's report and the recap show the day, and their slips say the same", async () => {
  await openShop()
  const printer = await plugInPrinter()
  callGlobal('openVelModal', 'vel-modal-report')
  expectTexts({
    'vel-report-net-turnover': 'Rp 138.000',
    'vel-report-net-profit': '+Rp 19.200',
    'vel-report-profit-margin': 'Margin Laba: 13.9%',
    'vel-report-cash-sales': 'Rp 48.000 (2 nota)',
    'vel-report-cash-dp-note': 'Tunai murni Rp 28.000 + DP kasbon Rp 20.000',
    'vel-report-qris-sales': 'Rp 45.000 (2 nota)',
    'vel-report-kasbon-sales': 'Rp 50.000 (1 nota)',
    'vel-report-refunds': '-Rp 5.000',
    'vel-report-top-products': '1. Mie C 20 terjual 2. Kopi A 6 terjual 3. Gula B 3 terjual',
  })
  expect(element('vel-report-kasbon-bar').style.width).toBe('35%')
  click('[data-pos-action="print-vel-shift-report"]')
  expect(flat(await printer.nextSlip())).toMatch(
    /BERSIH: Rp 138.000 .*Kasbon: \+Rp 10.000 .*Transfer Bank: Rp 15.000 .*Retur Penjualan: -Rp 5.000/,
  )

  callGlobal('openVelModal', 'vel-modal-recap')
  expectTexts({
    'vel-recap-cash-in': 'Rp 48.000',
    'vel-recap-qris-in': 'Rp 30.000',
    'vel-recap-transfer-in': 'Rp 15.000',
    'vel-recap-kasbon-cashin': '+Rp 10.000',
    'vel-recap-supret-cashin': '+Rp 8.000',
    'vel-recap-points-cut': '-Rp 2.000',
    'vel-recap-cashdrop-cut': '-Rp 25.000',
    'vel-recap-expense-drawer-cut': '-Rp 6.000',
    'vel-recap-expense-owner-info': 'Rp 50.000',
    'vel-recap-drawer-cash': 'Rp 130.000',
  })
  const recap = /BERSIH: Rp 138.000 .*EDC: Rp 15.000 .*Retur Penjualan: -Rp 5.000 .*KAS LACI: Rp 130.000/
  click('[data-pos-action="print-vel-daily-recap"]')
  expect(flat(await printer.nextSlip())).toMatch(recap)
  void callGlobal('printDailyRecapUniversal')
  expect(flat(await printer.nextSlip())).toMatch(recap)
})

test.each([
  [{ initialCash: 0 }, 0],
  [null, 200_000],
])('with the shift %j the recap starts from %i', async (shift, cash) => {
  await openShop({ user: owner, shift })
  callGlobal('initVelRecapModal')
  expect(reportsAnalyticsModalWidget.computeTodayDailyRecapSummary().drawerCash).toBe(cash)
  expect(isVisible('vel-recap-kasbon-row')).toBe(false)
})

test('right after the start, a report waits for the sales that the mirror lacks', async () => {
  await openShop()
  localStorage.setItem('drovi_pos_transactions', '[]')
  await beginReload()
  callGlobal('initVelReportModal')
  await expect.poll(() => textOf('vel-report-trx-count')).toBe('5 Transaksi Selesai')
})

test('the workbook has the period and every debt, with money as numbers', async () => {
  await openShop()
  const downloads = catchDownloads()
  callGlobal('setReportFilter', 'today')
  await callGlobal('exportTransactionsToExcel')
  const file = await downloads.next()
  const sheets = await sheetsOf(file)

  expect(file.name).toBe(`Laporan_Transaksi_Velmoran_${formatLocalIsoDate()}.xlsx`)
  expect(Object.values(sheets).map(({ length }) => length)).toEqual([5, 5, 1, 3, 1, 3, 6])
  expect(Object.keys(sheets['Rekap Penjualan']?.[0] ?? {}).join()).toBe(
    'No Struk,Tanggal,Waktu,Kasir,Shift,Total Item,Subtotal (Rp),Diskon (Rp),Grand Total (Rp),Total Modal HPP (Rp),Laba Bersih (Rp),Metode Bayar,DP Kasbon (Rp),Piutang Kasbon (Rp),Jatuh Tempo,Potongan Poin (Rp),Kelompok Bayar',
  )
  expect(sheets['Rekap Penjualan']?.[2]).toMatchObject({
    'Grand Total (Rp)': 70_000,
    'Total Modal HPP (Rp)': 48_000,
    'Laba Bersih (Rp)': 22_000,
    'DP Kasbon (Rp)': 20_000,
    'Piutang Kasbon (Rp)': 50_000,
    'Jatuh Tempo': '2099-01-01',
  })
  expect(sheets['Rincian Piutang Kasbon']).toMatchObject([
    { 'Cicilan Masuk (Rp)': 15_000, 'Total Terbayar (Rp)': 35_000, 'Sisa Piutang (Rp)': 35_000, Status: 'CICIL' },
  ])
  expect(sheets['Laba Bersih']?.at(-1)).toEqual({ Keterangan: 'Laba bersih', 'Jumlah (Rp)': 19_200 })
})

test('a cashier finds no amount on the tab, in a dialog or in a file until the owner approves', async () => {
  await openShop({ ...tradingDay(), user: cashier })
  const downloads = catchDownloads()
  switchTab('tab-reports')
  click('[data-pos-action="toggle-valuation-accordion"]')
  expect(textOf('tab-reports')).not.toMatch(/Rp ?-?\d|\d%/)
  expectTexts({ 'report-total-transactions': '6 Struk (31 pcs)', 'rep-val-card-qty': '113 Pcs' })

  // Without a spreadsheet library the export is the CSV.
  vi.stubGlobal('XLSX', { utils: {} })
  await callGlobal('executeExportTransactionsToExcel')
  const csv = await (await downloads.next()).text()
  expect(csv.match(/^--- .* ---$/gm)).toHaveLength(4)
  expect(csv).toContain('"Rina, ""Bu RT""","",***,***,***,***,***,"2099-01-01","CICIL"')
  expect(csv.match(/"DIBATALKAN"/g)).toHaveLength(1)
  expect(csv).not.toMatch(/,\d{4,}[,\n]/)

  await callGlobal('exportTransactionsCSV')
  await approveAs(owner)
  expect(await (await downloads.next()).text()).toContain('"Shift 1",4,20000,0,2000,20000,18000,14000,4000,"CASH+POIN"')
  expect(textOf('report-total-profit')).toBe('🔒 ••••••')

  callGlobal('initVelRecapModal')
  expect(isVisible('vel-modal-recap')).toBe(false)
  await approveAs(owner)
  await expect.poll(() => textOf('vel-recap-drawer-cash')).toBe('Rp 130.000')
  click('#vel-modal-recap [data-pos-action="close-vel-modal"]')

  click('btn-toggle-financial-censor')
  await approveAs(owner)
  await expect.poll(() => textOf('report-total-profit')).toBe('Rp 21.400')
  expect(textOf('returns-table-body')).toContain('-Rp 5.000')
  expect(textOf('klerk-history-table-body')).toContain('Rp 6.500')
})

test("the receipt history dates all but today's receipts", async () => {
  const transactions = [
    { id: 'TRX-B', date: formatLocalIsoDate(), time: '09:15', cashier: 'Sari' },
    { id: 'TRX-A', date: '2025-12-31', time: '00:30', cashier: 'Sari', createdAt: '2025-12-30T17:30:00.000Z' },
  ]
  await openShop({ transactions })
  callGlobal('openVelModal', 'vel-modal-receipts')
  const lines = [...element('vel-receipts-list-container').querySelectorAll('small')].map((line) => line.textContent)
  expect(lines).toEqual(['09.15 · Sari · 0 item', '31 Des 2025, 00.30 · Sari · 0 item'])
})

test('the receipt history keeps its pill while it is searched, and opens a receipt', async () => {
  await openShop()
  callGlobal('openVelModal', 'vel-modal-receipts')
  const rows = () => element('vel-receipts-list-container').querySelectorAll('.item').length
  expect(rows()).toBe(6)
  click('[data-pos-action="filter-vel-receipts-method"][data-method="cash"]')
  fill('vel-receipts-search-input', '70000')
  expect(textOf('vel-receipts-list-container')).toContain('Tidak ada transaksi yang cocok dengan "70000".')
  click('#vel-modal-receipts [data-pos-action="clear-target-input"]')
  expect(rows()).toBe(3)
  click('#vel-receipts-list-container [data-pos-action="open-receipt-modal"]')
  await expect.poll(() => textOf('modal-receipt')).toContain('Kopi A')
})

test.each([
  ['xlsx', undefined, owner],
  ['csv', { utils: {} }, { ...cashier, canManageProducts: true }],
])('the product export as %s, imported again, changes nothing', async (kind, library, user) => {
  const coffee = { ...kopi, name: 'Kopi "A",\n20 g', barcode: '0089' }
  const byHand = { ...mie, autoSwitchTier: false, hasWholesale: false }
  const withoutCode = product('Merica', { barcode: '', costPrice: 45.125, price: 60, priceA: 60 })
  await openShop({ user, products: [coffee, gula, byHand, withoutCode] })
  const before = await stored('products')
  const downloads = catchDownloads()
  vi.stubGlobal('XLSX', library)
  await callGlobal('exportProductsToExcel')
  const file = await downloads.next()
  expect(file.name).toBe(`Master_Produk_Velmoran_${formatLocalIsoDate()}.${kind}`)
  if (library) expect(await file.text()).not.toContain('13000')

  callGlobal('executeOpenImportModal')
  chooseFile('import-file-input', file)
  await expect.poll(() => isVisible('import-preview-box')).toBe(true)
  await callGlobal('executeLocalImport')
  expect(toastText()).toContain('0 SKU baru (Stok 0), 4 SKU diperbarui')
  expect(await stored('products')).toEqual(before)
})
