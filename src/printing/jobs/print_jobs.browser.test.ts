/*
 * Drives the print jobs in a browser page against a test shop and a simulated printer, and
 * compares the text of the slips and the toasts with what a user should get. A test sets up the
 * shop and the printer first, then prints through the service, a global or a click. The slip texts
 * are mostly flattened before they are matched, so the patterns see one run of text instead of
 * lines.
 */
import { expect, test, vi } from 'vitest'
import { approveAs, click, element, mountPage, toastText } from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { cashier, kopi, owner, testShop } from '../../../test/support/shop.js'
import { tradingDay } from '../../../test/support/trading_day.js'
import { normalizeCashDropRecord } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { switchTab } from '../../shell/frame/tabs.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { printerService } from '../printer_service.js'

// The item has no name and no quantity, and the sale has no subtotal, payment or method: the slip
// has to fill in all of these.
test('a bare sale is completed from the store and the cashier', async () => {
  await testShop({ settings: { storeAddress: 'Jl. Melati 5' } })
  mountPage()
  const printer = await plugInPrinter()
  await printerService.printReceiptUniversal({
    id: 'TRX-9',
    cashier: 'KASIR',
    items: [{ price: 4000 }],
    grandTotal: 4000,
  })
  expect(toastText()).toBe('✅ Struk transaksi berhasil dikirim ke printer!')
  // Without a payment the sale counts as cash paid exactly, 4.000 of 4.000, so the change is 0.
  // The pattern is tied to the start of the slip but not to its end.
  expect(flat(await printer.nextSlip())).toMatch(
    /^Toko Uji Jl. Melati 5 =+ No: TRX-9 \d\d:\d\d Kasir: Sari Meja: K1 -+ Item 1 x 4.000 Rp 4.000 -+ Subtotal: Rp 4.000 TOTAL: Rp 4.000 Bayar \(TUNAI\): Rp 4.000 Kembali: Rp 0 =+ Terima kasih atas kunjungan Anda/,
  )
})

test('no record, automatic printing off, or a record that breaks its layout: nothing is printed', async () => {
  await testShop({ settings: { autoPrintReceipt: false } })
  const printer = await plugInPrinter()
  mountPage()
  // The second argument marks the print as automatic. With the setting off it ends before anything
  // is looked up or shown, hence the empty toast.
  expect([await printerService.printReceiptUniversal({ id: 'TRX-1' }, true), toastText()]).toEqual([false, ''])
  // Asked for by hand, a missing record does get a warning.
  expect([await printerService.printKlerkReceiptUniversal(), toastText()]).toEqual([
    false,
    'Data klerk shift tidak ditemukan.',
  ])
  // An object without a prototype has no toString, so turning it into text throws. The job must
  // answer false and put the error's message behind its own words; the dot demands at least one
  // character of it.
  expect(await printerService.printReturReceiptUniversal({ date: Object.create(null) })).toBe(false)
  expect(toastText()).toMatch(/^Gagal cetak retur: ./)
  // None of the three attempts may have reached the printer.
  expect(printer.slips()).toEqual([])
})

test('slips carry the store’s name on the paper of the settings', async () => {
  const { pos } = await testShop({ settings: { paperWidth: '80mm', storeAddress: 'Jl. Melati 5' } })
  const printer = await plugInPrinter()
  // The cash drop is put into the store by hand, because the next call prints without a record.
  pos.currentCashDrop = normalizeCashDropRecord({ id: 'CDR-1', amount: 5000 })
  await printerService.printCashDropReceiptUniversal()
  await printerService.printLpbReceiptUniversal({ storeName: 'Nama Lama' })
  await printerService.printReturReceiptUniversal({ storeName: 'Nama Lama' })
  await printerService.printRepackReceiptUniversal({})
  // Keeps what stands before the first rule. The pattern wants exactly 48 characters between
  // spaces, so a slip laid out for 32 columns would stay whole and fail. The return keeps the name
  // in its record, while the goods receipt takes that of the settings.
  expect(printer.slips().map((slip) => flat(slip).split(/ [-=]{48} /)[0])).toEqual([
    'Toko Uji BUKTI SETOR KAS (CASH DROP)',
    'Toko Uji BUKTI PENERIMAAN BARANG (LPB)',
    'Nama Lama BUKTI RETUR PENJUALAN',
    'TOKO UJI Jl. Melati 5',
  ])
})

// Each step saves a document the way the screens do and then prints without a record, so the store
// must already hold the new one.
test('without a record, the document that was made last is printed', async () => {
  const items = [{ productId: kopi.id, name: kopi.name, price: 5000, qty: 3 }]
  await testShop({ user: owner, products: [kopi], transactions: [{ id: 'TRX-1', items, grandTotal: 15_000 }] })
  mountPage()
  const printer = await plugInPrinter()
  const nextSlip = async () => flat(await printer.nextSlip())

  await lookup('cashierOpsModalWidget')?.saveCashDrop(5000)
  await printerService.printCashDropReceiptUniversal()
  expect(await nextSlip()).toMatch(/SETOR KAS.+Rp 5.000/)

  await lookup('cashierOpsModalWidget')?.processRetur({
    invoiceNumber: 'TRX-1',
    items: [{ productId: kopi.id, qty: 1 }],
  })
  // Saving the return has printed it once. The reprint without a record must be the same slip to
  // the letter.
  const returnSlip = await nextSlip()
  await printerService.printReturReceiptUniversal()
  expect(await nextSlip()).toBe(returnSlip)

  callGlobal('selectLogisticsProduct', kopi.id, 'lpb')
  await callGlobal('executeSaveVelLpb')
  // The same check for a goods receipt that is saved from the logistics screen.
  const receiptSlip = await nextSlip()
  await printerService.printLpbReceiptUniversal()
  expect(await nextSlip()).toBe(receiptSlip)

  // Two pieces at 4.000 make the 8.000 expected below, which tells this receipt from the one
  // before.
  lookup('lpbModalWidget')?.addItem(kopi, 2, 4000)
  lookup('lpbModalWidget')?.saveLpb()
  await printerService.printLpbReceiptUniversal()
  expect(await nextSlip()).toContain('Rp 8.000')

  await klerkRepository.saveClosing(7000)
  await printerService.printKlerkReceiptUniversal()
  expect(await nextSlip()).toContain('Rp 7.000')
})

test('a report of a list of sales splits them by method', async () => {
  await testShop()
  const printer = await plugInPrinter()
  const transactions = [
    { paymentMethod: 'KASBON', grandTotal: 100_000, kasbonDp: 30_000 },
    { paymentMethod: 'KASBON', grandTotal: 100_000, kasbonDp: 100_000 },
    { paymentMethod: 'CASH+POIN', grandTotal: 6000, payableAmount: 5000 },
    { paymentMethod: 'POIN', grandTotal: 400 },
    { paymentMethod: 'EDC', grandTotal: 2000 },
    { paymentMethod: 'DEBIT', grandTotal: 7000 },
  ]
  await printerService.printSalesReportUniversal({ transactions, date: '1 Jul' })
  // Net is 100.000 + 100.000 + 5.000 + 400 + 2.000 + 7.000 = 214.400, as the sale paid partly with
  // points counts with its payable amount. Cash is the 30.000 down payment plus 5.000, and EDC and
  // debit make 9.000 of transfers. A down payment as large as its sale isn't counted, so the debt
  // is 70.000 + 100.000.
  expect(flat(await printer.nextSlip())).toMatch(
    /Tgl: 1 Jul .* 6 Transaksi .* BERSIH: Rp 214.400 .*Cash\): Rp 35.000 \(incl. DP Kasbon\): Rp 30.000 Transfer Bank: Rp 9.000 Piutang Kasbon: Rp 170.000 =/,
  )
})

test('a report without data is of today', async () => {
  await testShop(tradingDay())
  mountPage()
  const printer = await plugInPrinter()
  await printerService.printSalesReportUniversal()
  // The methods add up to 48.000 + 30.000 + 15.000 + 50.000 = 143.000, and the return of 5.000
  // leaves 138.000 net. Collected debts have lines of their own and aren't part of that.
  expect(flat(await printer.nextSlip())).toMatch(
    /Kasir: Budi .* 5 Transaksi .* BERSIH: Rp 138.000 .*Cash\): Rp 48.000 .*Kasbon\): Rp 20.000 .*Kasbon: \+Rp 10.000 Pelunasan Kasbon Bank: \+Rp 5.000 QRIS: Rp 30.000 Transfer Bank: Rp 15.000 Piutang Kasbon: Rp 50.000 Retur Penjualan: -Rp 5.000 .*KAS LACI INI: Rp 130.000/,
  )
})

test.for(['printSalesReport', 'printShiftReportReceipt', 'printDailyRecapReceipt'] as const)(
  '%s gives a cashier the takings only with an approval',
  async (name) => {
    await testShop({ ...tradingDay(), user: cashier })
    mountPage()
    const printer = await plugInPrinter()
    // Not awaited, since the report waits for the approval that the next line gives.
    callGlobal(name)
    expect(await approveAs(owner)).toContain('Otorisasi Cetak')
    expect(flat(await printer.nextSlip())).toContain('OMZET BERSIH: Rp 138.000')
    // One approval gives one slip, not a second copy.
    expect(printer.slips()).toHaveLength(1)
  },
)

test('the paper and the driver that the settings tab chooses are those of the next print', async () => {
  await testShop({ user: owner })
  mountPage()
  const printer = await plugInPrinter()
  // Replaced so that no real dialog opens and the calls can be counted.
  const print = vi.spyOn(window, 'print').mockImplementation(() => {})
  switchTab('tab-settings')
  click('[data-expand="true"]')
  click('paper-size-80mm')
  await expect.poll(toastText).toContain('diatur ke: 80mm')
  printerService.testPrint()
  expect(await printer.nextSlip()).toContain('80mm (48 Kolom)')

  click('printer-mode-system')
  await expect.poll(toastText).toContain('diatur ke: Dialog Sistem')
  await printerService.printReceiptUniversal({ id: 'TRX-1' })
  // The receipt went to the system's dialog: one call of print, and still only the test page at
  // the printer.
  expect([print.mock.calls.length, printer.slips().length]).toEqual([1, 1])
  callGlobal('printClosingSheet', { id: 'KLR-1' })
  // A rule of 48 characters shows that the closing sheet, too, follows the paper chosen above.
  expect(element('printable-receipt-container').textContent).toContain('='.repeat(48))
})

// The kind and the count are accepted in either order. A missing count and a count of 0 both give
// one label.
test.for([
  [[2, 'sticker'], '2 label (Stiker Barcode)'],
  [['sticker', 2], '2 label (Stiker Barcode)'],
  [['sticker'], '1 label (Stiker Barcode)'],
  [[0, 'tag'], '1 label (Label Harga)'],
] as const)('labels with %j', async ([[first, second], printed]) => {
  await testShop()
  mountPage()
  const printer = await plugInPrinter()
  await printerService.printLabelsNativeFast([kopi], first, second)
  expect(toastText()).toBe(`✅ Cetak ${printed} selesai!`)
  // Reads the number at the start of the expected text, '2 label' giving 2. With a single product
  // that is also the number of copies.
  expect(printer.slips()).toHaveLength(Number.parseInt(printed, 10))
})
