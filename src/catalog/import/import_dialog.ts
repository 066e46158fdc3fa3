/*
 * Runs the product import dialog: opens it behind a rights check, turns a chosen file into a
 * preview or fetches a ready package, and hands the rows on to be stored. Rows of a file wait in
 * the preview until executeLocalImport collects them, while those of a package are reviewed and
 * applied without one. Both ways pass through workThenClose, so they can't overlap, and the dialog
 * closes only when the work answers true. The user let in at opening stays in `admitted` until
 * endImport clears it, and importRows compares it with the current user to choose how the rows are
 * applied.
 */
import { messageOf } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, selectTab, whileBusy } from '../../shell/page_elements.js'
import { SingleSave } from '../../shell/single_save.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { loadFmcgCatalog } from '../master/master_catalog.js'
import { withProductRight } from '../product_changes.js'
import { applyProductsToStore, importProducts } from './apply_import.js'
import { fetchBackendCatalog } from './backend_catalog.js'
import { packageOf } from './catalog_packages.js'
import { readProductFile } from './import_file.js'
import {
  COMMIT,
  chosenRows,
  clearImportPreview,
  importMode,
  renderImportPreview,
  reviewNewProducts,
} from './import_preview.js'
import { type ReviewedRow, reviewRows } from './import_review.js'
import type { ProductImportRow } from './import_row.js'
import type { ImportRow } from './import_rules.js'
import { asPurchases, seemsPurchaseList } from './purchase_list.js'

export const IMPORT_DIALOG = 'modal-import-products'

const NO_CATALOG =
  'Katalog master cloud belum tersedia atau koneksi offline. Anda tetap bisa impor via file Excel/CSV lokal.'

/**
 * One guard for files and packages alike: while either import runs, starting another does nothing.
 */
const importing = new SingleSave()

/** Who was let into the dialog, by their own right or an official's PIN: that covers what they import from it. */
let admitted: string | undefined

export function openImportModal(): Promise<void> {
  const prompt = 'Otorisasi Impor Produk ke Master Barang (Khusus Pejabat Toko)'
  // The callback sets `admitted`, so it gets a value only once the right has been granted. Without
  // a current user it stays undefined, which importRows counts as not admitted.
  return withProductRight({ prompt }, () => {
    executeOpenImportModal()
    admitted = pos.currentUser?.nik
  })
}

/**
 * Starts from the local tab with an empty preview, so no rows of an earlier file are left to
 * import. The stock is refreshed without waiting, and the dialog is open meanwhile.
 */
export function executeOpenImportModal(): void {
  switchImportTab('local')
  clearImportPreview()
  openModal(IMPORT_DIALOG)
  void freshStock()
}

export function closeImportModal(): void {
  closeModal(IMPORT_DIALOG)
}

/**
 * Ends the admission together with the preview. From here on importRows goes through
 * applyProductsToStore, until openImportModal admits someone again.
 */
export function endImport(): void {
  admitted = undefined
  clearImportPreview()
}

export function switchImportTab(tab: string): void {
  selectTab('import', tab === 'cloud' ? 'cloud' : 'local')
}

export async function handleProductFileUpload(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  if (!file) return
  try {
    const reading = await readProductFile(file)
    // Worked out before the error is looked at, because a first sheet without products is just
    // when the user needs to hear of the other sheets.
    const unread = reading.unread ? unreadText(reading.unread) : ''
    if ('error' in reading) return toast(`${reading.error} ${unread}`.trim(), 'warning')
    // asMeant compares the rows with the shop's products, so these have to be loaded first.
    await pos.loaded.products
    renderImportPreview(await asMeant(reading.rows))
    if (unread) toast(unread, 'warning', 8000)
  } catch (error) {
    console.error('Gagal membaca file produk:', error)
    toast(`Terjadi kegagalan saat memproses file: ${messageOf(error)}`, 'error')
  }
}

/** Dismissed, the question leaves the shop's selling prices as they are. */
async function asMeant(rows: readonly ProductImportRow[]): Promise<readonly ProductImportRow[]> {
  if (!seemsPurchaseList(rows, pos.products)) return rows
  const areSellingPrices = await showAppConfirmDialog({
    title: 'Jual barang dengan harga di file ini?',
    message: 'Sebagian besar harganya lebih dekat ke harga beli barang Anda daripada ke harga jualnya.',
    cancelLabel: 'Bukan, harga beli',
    confirmLabel: 'Ya, harga jual',
  })
  return areSellingPrices ? rows : asPurchases(rows)
}

function unreadText(sheets: readonly string[]): string {
  return `Hanya lembar pertama yang dibaca. Simpan "${sheets.join('", "')}" sebagai file tersendiri untuk mengimpornya.`
}

export async function executeLocalImport(): Promise<void> {
  reviewNewProducts()
  const { rows, leftOut } = chosenRows()
  if (rows.length === 0) return toast('Pilih file katalog barang terlebih dahulu!', 'warning')
  await workThenClose(`#${COMMIT}`, 'Mengimpor...', () => importRows(rows, 'File', leftOut))
}

export function fetchAndApplyCloudCatalog(category = 'all'): Promise<void> {
  // The category stands inside a quoted attribute selector, where a quote or backslash of its own
  // would break the selector; hence the escaping.
  return workThenClose(`[data-category="${CSS.escape(category)}"]`, 'Memasang paket...', async () => {
    try {
      const fetched = await fetchBackendCatalog()
      // An empty answer from the backend falls back on the master catalogue. Only if that is empty
      // too does the user get the warning, and the answer false keeps the dialog open.
      const catalog = fetched.length > 0 ? fetched : await loadFmcgCatalog()
      const { rows, label } = packageOf(category, catalog)
      // The await matters: without it, a rejection from importPackage would bypass the catch below
      // and no message would appear.
      if (catalog.length > 0) return await importPackage(rows, label)
      toast(NO_CATALOG, 'warning')
    } catch (error) {
      console.error('Gagal impor paket master cloud:', error)
      toast(`Terjadi kesalahan saat memproses data master: ${messageOf(error)}`, 'error')
    }
    return false
  })
}

/** Nobody has looked at the rows of a package, so what is doubtful stays as the shop has it. */
async function importPackage(rows: readonly ImportRow[], label: string): Promise<boolean> {
  await pos.loaded.products
  const reviewed = reviewRows(rows, pos.products)
  // Splits the rows in two: of 40 rows with 3 in doubt, 37 are imported, and 3 are passed on as
  // left out and counted in the message.
  const [sure, doubtful] = [reviewed.filter(({ doubt }) => !doubt), reviewed.filter(({ doubt }) => doubt)]
  const isDone = await importRows(rowsOf(sure), label, rowsOf(doubtful))
  if (isDone && doubtful.length > 0) {
    toast(`${doubtful.length} produk paket tidak dipasang, karena jauh berbeda dari data toko Anda.`, 'warning', 8000)
  }
  return isDone
}

function rowsOf(reviewed: readonly ReviewedRow<ImportRow>[]): ImportRow[] {
  return reviewed.map(({ row }) => row)
}

/**
 * The dialog changes the catalogue in one way at a time, and says so on the button that the selector finds.
 * The work answers whether the dialog has done its job.
 */
export async function workThenClose(selector: string, text: string, work: () => Promise<boolean>): Promise<void> {
  if (importing.isRunning) return
  await importing.run(async () => {
    const button = byId(IMPORT_DIALOG).querySelector<HTMLElement>(selector)
    // The button is drawn anew before thousands of rows keep the page busy.
    const paintedWork = () => new Promise((resume) => setTimeout(resume, 20)).then(work)
    // Without a matching button the work starts at once, with neither busy text nor the short
    // pause for painting.
    if (await (button ? whileBusy(button, text, paintedWork) : work())) closeImportModal()
  })
}

async function importRows(
  rows: readonly ImportRow[],
  source: string,
  leftOut: readonly ImportRow[] = [],
): Promise<boolean> {
  // The check for undefined is needed because with nobody admitted and nobody signed in both sides
  // would be equal. Comparing with the current user also ends the admission when someone else
  // takes over the till while the dialog is open.
  const isAdmitted = admitted !== undefined && admitted === pos.currentUser?.nik
  const apply = isAdmitted ? importProducts : applyProductsToStore
  const { error } = await apply(rows, importMode(), source, leftOut)
  return error === undefined
}
