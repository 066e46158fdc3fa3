/*
 * Empties the shop's catalogue or only its stocks, at the press of a button in the import dialog.
 * Both actions check the right, ask the user, wait for the products to load and then share one
 * function that writes all stocks to zero. Clearing also switches the products off, here first and
 * then on the backend. The work answers true when done, and false after a denial, a "no" or a
 * failed write.
 */
import { attempt } from '../../attempt.js'
import type { ProductRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { refreshProductScreens } from '../../shell/product_screens.js'
import { activeProducts } from '../../store/state/active_products.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { changedCopies, emptied, mayChangeCatalog } from '../product_changes.js'
import { deactivateBackendProducts } from './backend_catalog.js'
import { workThenClose } from './import_dialog.js'

const CLEAR_QUESTION = `🗑️ KONFIRMASI PENGOSONGAN KATALOG:

Apakah Anda yakin ingin menghapus SELURUH produk di kasir Anda?

Katalog toko akan menjadi kosong (0 Produk) sehingga Anda bisa mengimpor daftar barang Anda sendiri. Tindakan ini tidak dapat dibatalkan!`

const RESET_QUESTION = `🔄 RESET SELURUH STOK TOKO MENJADI 0:

Apakah Anda yakin ingin mengatur stok seluruh produk toko menjadi 0?

Katalog produk (barcode, nama, harga) TETAP AMAN. Stok fisik akan diisi secara sah melalui menu '📦 Mutasi LPB'. Lanjutkan?`

export function clearAllStoreProducts(): Promise<void> {
  return workThenClose('[data-pos-action="clear-all-store-products"]', 'Mengosongkan...', async () => {
    // The right is checked first, so whoever lacks it is never asked.
    if (!mayChangeCatalog('pengosongan katalog') || !confirm(CLEAR_QUESTION)) return false
    // The write is built from the products in memory; before they are loaded it would miss some.
    await pos.loaded.products
    // Products are switched off, not deleted, so a later import can find them again. If this write
    // fails, the backend is left alone.
    if (!(await emptyStocks('katalog dikosongkan', { isActive: false }))) return false
    // Waited for: a late answer would switch off what the next import has just sent.
    await attempt('[CloudImport] Gagal menonaktifkan produk di server:', deactivateBackendProducts)
    toast('🗑️ Seluruh katalog produk toko telah dikosongkan.', 'info', 4000)
    return true
  })
}

export function resetAllProductStocksToZero(): Promise<void> {
  return workThenClose('[data-pos-action="reset-all-product-stocks"]', 'Mereset stok...', async () => {
    if (!mayChangeCatalog('reset stok') || !confirm(RESET_QUESTION)) return false
    await pos.loaded.products
    if (!(await emptyStocks('reset stok'))) return false
    toast('✅ Seluruh stok produk berhasil di-reset menjadi 0. Siap menerima LPB.', 'success', 5000)
    return true
  })
}

/** All stocks, in one write with this change of the products on offer. */
async function emptyStocks(reason: string, change?: Partial<ProductRecord>): Promise<boolean> {
  // Only products on offer get the change, but the stocks of inactive ones are emptied too: a
  // hidden product with 1 piece gets a movement of -1. Otherwise it would come back with old
  // stock.
  const saved = await saveStockDocument(() => ({
    records: { products: change ? changedCopies(activeProducts(), change) : [] },
    requests: emptied(pos.products, reason),
    skipCloudSync: true,
  }))
  if (!saved.success) {
    toast(saved.error, 'error')
    return false
  }
  refreshProductScreens()
  // Asked for only after a successful write, which itself went out with skipCloudSync.
  callGlobal('triggerBackgroundSync', 1500)
  return true
}

/**
 * Adds no products; it only shows the notice.
 */
export function loadStarterPackProducts(): void {
  toast('ℹ️ Fitur produk contoh telah dinonaktifkan untuk edisi operasional toko resmi.', 'info', 4000)
}
