/*
 * Saves the product form, together with a stock correction if a count was typed. The right is
 * settled first, then the fields are checked one after another, and the first problem stops the
 * save with a message at its field. Only then are the changed fields and the correction handed
 * over as one stock document. Draft, screens and dialog are touched after that has succeeded, so a
 * failed save leaves the form as it was.
 */
import type { EmployeeRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { endDraftOf } from '../../shell/dialogs/drafts.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, refuse, warn, whileBusy } from '../../shell/page_elements.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { barcodeHolder, changedFields, productById } from '../product_changes.js'
import { filledProduct, PRODUCT_FORM, readProductForm } from './editor_form.js'
import { EDITOR_DIALOG, switchProductModalTab } from './editor_list.js'
import { cartonRefusal, correctionRequest } from './editor_rules.js'
import { countedStock } from './stock_field.js'

const SAVING: Guard = {
  action: 'MANAGE_PRODUCTS',
  prompt: 'Otorisasi Menyimpan / Edit Data Master Produk',
  refusal: 'Akses ditolak: mengelola master produk memerlukan izin atau otorisasi Pejabat Toko.',
}

const CORRECTING_STOCK: Guard = {
  action: 'MANUAL_STOCK_ADJUST',
  prompt: 'Otorisasi Koreksi Stok Manual Produk (Khusus OWNER)',
  refusal: 'Koreksi stok manual hanya diizinkan dengan otorisasi OWNER.',
}

export function saveVelProduct(print = false): Promise<void> {
  // A typed count asks for the stock right in place of the ordinary one, even when other fields
  // have changed too.
  const guard = isManualStockChangeRequested() ? CORRECTING_STOCK : SAVING
  return withRight(guard, (approver) => executeSaveVelProduct(print, approver))
}

export function isManualStockChangeRequested(): boolean {
  return countedStock() !== undefined
}

export async function executeSaveVelProduct(print = false, approver?: EmployeeRecord | null): Promise<void> {
  // The approver goes on record before the user who is signed in; the cashier name and 'Owner'
  // serve only when neither has a name.
  const operator = approver?.name || pos.currentUser?.name || pos.settings.cashierName || 'Owner'
  await whileBusy('btn-vel-prod-save', 'Menyimpan...', () => checkAndSave(print, operator))
}

export function printCurrentVelProductLabel(): void {
  const product = productById(readText('vel-prod-id'))
  if (product) printLabel(product.id)
  else toast('Pilih atau simpan produk terlebih dahulu sebelum mencetak label!', 'warning')
}

async function checkAndSave(print: boolean, operator: string): Promise<void> {
  // The lookups by id and barcode below need the products to be loaded.
  await pos.loaded.products
  const fields = readProductForm()
  const { name, barcode, barcodeDus, dusQty } = fields
  if (!barcode) return warn('Harap masukkan Barcode / SKU produk!', 'vel-prod-barcode')
  if (!name) return warn('Harap masukkan Nama Produk!', 'vel-prod-name')
  if (fields.priceA <= 0) return warn('Harap masukkan Harga Eceran (Harga A) lebih dari 0!', 'vel-prod-price-a')
  // The product being edited is passed along so that its own barcode does not count as taken.
  const holder = barcodeHolder(barcode, productById(fields.id))
  if (holder) return refuse(`Barcode ${barcode} sudah digunakan oleh "${holder.name}"!`, 'vel-prod-barcode')
  const unclear = cartonRefusal(fields, barcode, barcodeHolder(barcodeDus, productById(fields.id)))
  if (unclear) return refuse(...unclear)
  const count = countedStock()
  // Without a count the figure is 0, which passes both checks below.
  const { figure = 0 } = count ?? {}
  if (figure < 0) return warn('Stok baru tidak boleh kurang dari 0!', 'vel-prod-stock-edit')
  if (!Number.isInteger(figure)) return warn('Stok baru harus berupa angka bulat!', 'vel-prod-stock-edit')
  const why = { reason: readText('vel-prod-stock-reason'), note: readText('vel-prod-stock-note'), operator }
  // Compared before the waits that follow, because filling the form again replaces filledProduct.
  // Fields that were not edited stay out of the save, so they do not overwrite newer values.
  const changed = changedFields(fields, filledProduct)
  if (count) await freshStock()

  let corrected = ''
  const saved = await saveStockDocument(({ correct }) => {
    // Looked up again here, after the waits; an id that finds no product is passed on as an empty
    // one.
    const product = correct({ ...changed, id: productById(fields.id)?.id ?? '' })
    // A carton's code and its pieces are one entry.
    const isRepacked = 'barcodeDus' in changed || 'dusQty' in changed
    // If only the quantity went from 12 to 24, the code is written with it. When neither the form
    // nor the product has a carton code, nothing is added.
    if (isRepacked && (barcodeDus || product.barcodeDus)) Object.assign(product, { barcodeDus, dusQty })
    // Reckoned here, since a sale that was still being written has left the shelf too.
    if (!count || count.now === product.stock) return {}
    // The stock is set to count.now, while the request keeps the typed figure and its time as the
    // count itself.
    const to = count.now
    corrected = ` & stok dikoreksi (${product.stock} → ${to})`
    return {
      requests: [
        correctionRequest(product, {
          ...why,
          from: product.stock,
          to,
          countedAt: count.typedAt,
          counted: count.figure,
        }),
      ],
    }
  })
  // Stops before the draft is ended, so what was typed is still there for another try.
  if (!saved.success) return toast(saved.error, 'error')

  endDraftOf(PRODUCT_FORM, fields.id)
  refreshProductScreens()
  const [product] = saved.products
  // Printing closes the whole dialog, so the switch back to the list is skipped on this path.
  if (print && product) {
    printLabel(product.id)
    return toast(`Produk "${name}" disimpan${corrected}. Membuka cetak label...`)
  }
  // On a slow line, the next product may be in the form by now.
  if (readText('vel-prod-id') === fields.id) switchProductModalTab('list')
  // The id read at the start tells an edit from a new product, whatever the form holds by now.
  if (fields.id) toast(`Perubahan produk "${name}"${corrected} berhasil disimpan!`)
  else toast(`Master Produk "${name}" berhasil ditambahkan! (Stok awal 0, masuk via LPB)`)
}

function printLabel(id: string): void {
  closeVelModal(EDITOR_DIALOG)
  callGlobal('openSinglePrintModal', id)
}
