/*
 * Prints the shop's documents: each job picks the record it was given or, for most kinds, the
 * latest one in the store, and describes its slip, its messages and its name. A common runner then
 * lays the slip out for the host's paper, sends the bytes and reports the outcome as a toast.
 * Settings, store and printer are reached through the host. The jobs for slips, reports and labels
 * answer true only if the host says that the bytes were sent, and turn errors of layout or sending
 * into false.
 */
import { messageOf, STORAGE_KEYS, toPlainRecord } from '../../domain/index.js'
import { readStorageItem } from '../../store/disk/key_value.js'
import { wasAskedForPrinterToday } from '../connect_prompt.js'
import { columnsOf } from '../escpos/paper.js'
import { Fields, firstFilled } from '../fields.js'
import { layoutDailyRecap, layoutSalesReport } from '../layouts/day_summaries.js'
import { fitsAsBarcode, labelCodeOf, layoutNativeLabel } from '../layouts/product_label.js'
import { layoutTestPage } from '../layouts/test_page.js'
import type { PrintDispatchHost, PrintJobMeta } from './print_job.js'
import { cashDropSlip, closingSlip, lpbSlip, receiptSlip, repackSlip, returSlip } from './record_slips.js'
import { dailyRecapTotals, salesReportTotals } from './report_totals.js'

export type Printable = object | null | undefined

/**
 * Success says only that the test was started. Whether it was printed shows in the toast that
 * follows.
 */
export interface TestPrintResult {
  success: true
  mode: string
  paper: string
}

interface Job {
  meta: PrintJobMeta
  /**
   * Shown only when the host answers true.
   */
  sent: string
  /** The error's message follows. */
  failed: string
  /**
   * Called by the runner rather than by the job, so that an error in the layout ends in the
   * failure toast.
   */
  layout: (paper: string) => Uint8Array
}

export async function printReceiptJob(host: PrintDispatchHost, data?: Printable, isAuto = false): Promise<boolean> {
  // Stands before the search for a record, so an automatic print that is switched off ends without
  // any warning.
  if (isAuto && !host.isAutoPrintEnabled()) return false
  // The sale in progress goes before the last completed one.
  const sale = data ?? host.getPos().currentTransaction ?? host.getPos().lastCompletedTransaction
  if (!sale) return nothingToPrint(host, 'Data transaksi tidak ditemukan untuk dicetak.')
  // The substitute id names only the print job; the slip is laid out from the sale itself.
  return runJob(host, {
    meta: { id: idOf(sale, 'invoiceNumber', 'id') || 'TRX-001', type: 'receipt', isAuto },
    sent: '✅ Struk transaksi berhasil dikirim ke printer!',
    failed: 'Gagal mencetak struk: ',
    layout: (paper) => receiptSlip(sale, paper),
  })
}

/**
 * Unlike the receipt, it doesn't look at the automatic printing setting. Here isAuto only decides
 * whether a printer may be asked for.
 */
export async function printReturJob(host: PrintDispatchHost, record?: Printable, isAuto = false): Promise<boolean> {
  const retur = record ?? host.getPos().currentRetur
  if (!retur) return nothingToPrint(host, 'Data retur tidak ditemukan untuk dicetak.')
  return runJob(host, {
    meta: { id: idOf(retur, 'id') || 'RET', type: 'retur', ...unasked(isAuto) },
    sent: '✅ Bukti retur berhasil dicetak!',
    failed: 'Gagal cetak retur: ',
    // The store is fetched when the layout runs, not when the job is described.
    layout: (paper) => returSlip(retur, paper, host.getPos()),
  })
}

export async function printKlerkJob(host: PrintDispatchHost, record?: Printable): Promise<boolean> {
  const closing = record ?? host.getPos().currentKlerk
  if (!closing) return nothingToPrint(host, 'Data klerk shift tidak ditemukan.')
  return runJob(host, {
    meta: { id: idOf(closing, 'id') || 'KLR', type: 'klerk' },
    sent: '✅ Laporan klerk shift berhasil dicetak!',
    failed: 'Gagal cetak klerk: ',
    layout: (paper) => closingSlip(closing, paper, host.getPos()),
  })
}

export async function printLpbJob(host: PrintDispatchHost, record?: Printable, isAuto = false): Promise<boolean> {
  const lpb = record ?? host.getPos().currentLpb
  if (!lpb) return nothingToPrint(host, 'Data LPB tidak ditemukan.')
  return runJob(host, {
    meta: { id: idOf(lpb, 'invoiceNumber', 'id') || 'LPB', type: 'lpb', ...unasked(isAuto) },
    sent: '✅ Bukti LPB berhasil dicetak!',
    failed: 'Gagal cetak LPB: ',
    layout: (paper) => lpbSlip(lpb, paper, host.getPos()),
  })
}

/**
 * The store isn't searched for a repacking, so the caller has to pass the record.
 */
export async function printRepackJob(host: PrintDispatchHost, repack: Printable): Promise<boolean> {
  if (!repack) return nothingToPrint(host, 'Data repacking tidak ditemukan untuk dicetak.')
  return runJob(host, {
    meta: { id: idOf(repack, 'id') || 'RPK', type: 'repack' },
    sent: '✅ Bukti repacking berhasil dicetak!',
    failed: 'Gagal cetak repacking: ',
    layout: (paper) => repackSlip(repack, paper, host.getPos()),
  })
}

export async function printCashDropJob(host: PrintDispatchHost, record?: Printable, isAuto = false): Promise<boolean> {
  const drop = record ?? host.getPos().currentCashDrop
  if (!drop) return nothingToPrint(host, 'Data setor kas tidak ditemukan.')
  return runJob(host, {
    meta: { id: idOf(drop, 'id') || 'CDP', type: 'cashdrop', ...unasked(isAuto) },
    sent: '✅ Bukti setor kas berhasil dicetak!',
    failed: 'Gagal cetak setor kas: ',
    layout: (paper) => cashDropSlip(drop, paper, host.getPos()),
  })
}

export function printSalesReportJob(host: PrintDispatchHost, data?: Printable): Promise<boolean> {
  return runJob(host, {
    meta: { id: 'sales_report', type: 'report' },
    sent: '✅ Laporan penjualan shift berhasil dicetak!',
    failed: 'Gagal cetak laporan penjualan: ',
    // Given data passes through the totals as well, so a bare list of sales is enough. Without
    // data the figures come from the store.
    layout: (paper) => layoutSalesReport(salesReportTotals(toPlainRecord(data), host.getPos()), paper),
  })
}

export function printDailyRecapJob(host: PrintDispatchHost, data?: Printable): Promise<boolean> {
  return runJob(host, {
    meta: { id: 'daily_recap', type: 'recap' },
    sent: '✅ Rekap harian kasir berhasil dicetak!',
    failed: 'Gagal cetak rekap kasir: ',
    // Here given data is laid out as it is, and must already hold the totals. The store is added
    // up only when there is none.
    layout: (paper) => layoutDailyRecap(data ?? dailyRecapTotals(host.getPos()), paper),
  })
}

/** The kind and the number of copies come in either order. Copies are printed pass by pass: A, B, A, B. */
export async function printLabelsJob(
  host: PrintDispatchHost,
  products?: readonly object[] | null,
  ...kindAndCopies: [(string | number | undefined)?, (string | number | undefined)?]
): Promise<boolean> {
  if (!products?.length) return nothingToPrint(host, 'Pilih minimal 1 produk untuk mencetak label.')
  // Only the word 'sticker' chooses stickers; any other kind, such as 'tag', prints shelf labels.
  const kind = kindAndCopies.includes('sticker') ? 'sticker' : 'shelf'
  // Takes the first argument that is a number: 2.9 gives 2, while 0, a negative or a missing count
  // gives 1. A count passed as text isn't seen.
  const copies = Math.max(1, Math.trunc(kindAndCopies.find((each) => typeof each === 'number') || 1))
  const { settings, license } = host.getPos()
  const oldName = readStorageItem(STORAGE_KEYS.LEGACY_OWNER_STORE_NAME)
  // Blank names are skipped, so an empty setting falls through to the licence, then to the name
  // stored under the older key.
  const storeName = firstFilled(settings.storeName, license?.clientName, license?.storeName, oldName, 'TOKO RETAIL')
  // A name on the product itself wins. The products are copied, so the caller's objects stay
  // unchanged.
  const named = products.map((each) => ({ ...each, storeName: new Fields(each).text('storeName') || storeName }))
  const isSent = await runJob(host, {
    meta: { id: 'labels', type: 'label' },
    sent: `✅ Cetak ${products.length * copies} label (${kind === 'sticker' ? 'Stiker Barcode' : 'Label Harga'}) selesai!`,
    failed: 'Gagal cetak label: ',
    // All labels go out as one job. Each product is laid out once, and the bytes of the whole pass
    // are then repeated.
    layout: (paper) =>
      repeated(
        named.flatMap((product) => [...layoutNativeLabel(product, paper, kind)]),
        copies,
      ),
  })
  const columns = columnsOf(host.getPaperWidth())
  // Measures the same code that the label prints. It counts products, not copies: one long code on
  // three copies is reported as 1.
  const unfit = named.filter((product) => !fitsAsBarcode(labelCodeOf(new Fields(product)), columns)).length
  // After a failed job only the failure is shown, as nothing was printed as text either.
  if (isSent && unfit > 0) {
    host.showToast(`${unfit} kode terlalu panjang untuk barcode di kertas ini, dicetak sebagai teks.`, 'warning')
  }
  return isSent
}

/** Answers at once, while the page is still being sent. */
export function printTestJob(host: PrintDispatchHost): TestPrintResult {
  // Deliberately not awaited. The runner catches errors of layout and sending itself, so they
  // don't surface as an unhandled rejection.
  void runJob(host, {
    meta: { id: 'test_print', type: 'test' },
    sent: '✅ Uji cetak printer berhasil dikirim!',
    failed: 'Uji cetak gagal: ',
    layout: layoutTestPage,
  })
  return { success: true, mode: host.getDriverMode(), paper: host.getPaperWidth() }
}

/** A slip that follows a save may ask for a printer, once a day. */
function unasked(isAuto: boolean): Pick<PrintJobMeta, 'isAuto'> {
  // False lets the job ask for a printer. A slip after a save is therefore marked automatic only
  // if the question was already put today; one printed by hand never is.
  return { isAuto: isAuto && wasAskedForPrinterToday() }
}

async function runJob(host: PrintDispatchHost, { meta, sent, failed, layout }: Job): Promise<boolean> {
  try {
    // The layout is complete before sending starts, so a broken record leaves no half slip at the
    // printer. The await has to stay inside the try, or a rejected send would escape the catch.
    const isSent = await host.sendBytesToPrinter(layout(host.getPaperWidth()), meta)
    // When the host answers false, no toast is added here.
    if (isSent) host.showToast(sent, 'success')
    return isSent
  } catch (error) {
    host.showToast(failed + messageOf(error), 'error')
    return false
  }
}

function nothingToPrint(host: PrintDispatchHost, message: string): false {
  host.showToast(message, 'warning')
  return false
}

/**
 * Takes the first key whose text isn't blank, and gives an empty text if there is none, which is
 * why callers add a substitute with ||.
 */
function idOf(record: object, ...keys: string[]): string {
  return new Fields(record).text(...keys)
}

function repeated(pass: readonly number[], times: number): Uint8Array {
  const bytes = new Uint8Array(pass.length * times)
  // A pass of 100 bytes printed twice is written at 0 and at 100. An empty pass makes an empty
  // array, so the loop ends at once although its step is 0.
  for (let at = 0; at < bytes.length; at += pass.length) bytes.set(pass, at)
  return bytes
}
