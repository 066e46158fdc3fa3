/*
 * Adds the built-in FMCG catalog to the store's products and takes it out again. Both entry points
 * ask for the product right and then run the exported worker, which does not check it itself. Each
 * worker loads what it needs, asks the user, works on the products in `pos` and writes through
 * `saveProductChanges`. They share a stored flag that asks the sync to sweep catalog rows: a
 * removal sets it, an installation takes it away.
 */
import { resolveCurrentStoreId, STORAGE_KEYS } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { INVENTED_BRANDS } from '../../markup/invented_brands.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { closeVelModal, isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { whileBusy } from '../../shell/page_elements.js'
import { removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { ensureStoreScopedId } from '../../store/state/scoped_ids.js'
import { changedCopies, saveProductChanges, withProductRight } from '../product_changes.js'
import { planInstallation } from './install_rules.js'
import { isMasterCatalogProduct, loadFmcgCatalog, loadFmcgCatalogNameMap } from './master_catalog.js'

const DIALOG = 'vel-modal-master-data'

export function importCloudFmcgCatalogDirectly(button?: HTMLElement | null): Promise<void> {
  const prompt = 'Otorisasi Impor Katalog Master FMCG (Khusus Pejabat Toko)'
  const refusal = 'Akses ditolak: impor katalog FMCG memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, () => pullCatalog(button))
}

export function clearCloudMasterProducts(): Promise<void> {
  const prompt = 'Otorisasi Hapus Katalog Cloud FMCG (Khusus Pejabat Toko)'
  const refusal = 'Akses ditolak: membersihkan katalog FMCG memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, removeCatalog)
}

/**
 * Errors end here in the console, so the promise resolves even when the import failed; callers
 * cannot tell from it whether products were added.
 */
export async function pullCatalog(button?: HTMLElement | null): Promise<void> {
  try {
    await (button ? whileBusy(button, 'Menarik Katalog FMCG...', installCatalog) : installCatalog())
  } catch (error) {
    console.error('Gagal impor katalog cloud:', error)
  }
}

async function installCatalog(): Promise<void> {
  const entries = await loadFmcgCatalog()
  if (entries.length === 0) return toast('Gagal memuat katalog FMCG dari data lokal/cloud.', 'error')
  const isConfirmed = await showAppConfirmDialog({
    title: `Tarik ${entries.length} produk katalog?`,
    message: `Sistem akan menambahkan ${entries.length} produk retail & snack Indonesia ke katalog toko Anda dengan stok awal 0 (aman, tidak mengganggu stok fisik toko Anda). ${INVENTED_BRANDS}`,
    confirmLabel: 'Ya, tarik katalog',
    variant: 'primary',
  })
  if (!isConfirmed) return

  // The plan compares barcodes with the loaded products. Without this wait, ones the store already
  // sells would count as new.
  await pos.loaded.products
  const { added, present } = planInstallation(entries, {
    products: pos.products,
    storeId: resolveCurrentStoreId(pos.settings.storeId),
    scopedId: (id) => ensureStoreScopedId(pos, id),
  })
  // With nothing to add, the save is skipped but the flag still goes. A failed save has shown its
  // own message and leaves flag and dialog as they were.
  if (added.length > 0 && !(await saveProductChanges(added))) return
  // While the flag stands, the sync would switch off the catalog rows just added.
  removeStorageItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY)
  const kept = `${present} barcode sudah ada sebelumnya`
  toast(`Berhasil menambahkan ${added.length} produk FMCG ke toko! (${kept})`, 'success', 5000)
  closeDialog()
}

export async function removeCatalog(): Promise<void> {
  const [names] = await Promise.all([loadFmcgCatalogNameMap(), pos.loaded.products])
  // A function, because the list is read twice: for the question, and again after the answer, when
  // products may have changed.
  const catalogProducts = () => pos.products.filter((product) => isMasterCatalogProduct(product, names))
  const found = catalogProducts().length
  if (found === 0) {
    askBackendToSweep()
    callGlobal('triggerBackgroundSync', 300)
    return toast(
      'Tidak ditemukan produk bawaan katalog cloud lokal. Menyinkronkan pembersihan sisa katalog cloud di server...',
      'info',
    )
  }
  const isConfirmed = await showAppConfirmDialog({
    title: 'Bersihkan produk unduhan cloud?',
    message: `Ditemukan ${found} produk katalog bawaan cloud FMCG. Produk manual Anda dijamin 100% aman.`,
    confirmLabel: 'Ya, bersihkan',
    variant: 'danger',
  })
  if (!isConfirmed) return

  // The products stay stored as inactive, so a later installation can bring them back by barcode.
  const removed = changedCopies(catalogProducts(), { isActive: false })
  if (!(await saveProductChanges(removed, 500))) return
  askBackendToSweep()
  toast(`${removed.length} produk bawaan cloud berhasil dibersihkan!`, 'info', 5000)
  closeDialog()
}

/** The backend may hold catalog rows that this device never had; the sync switches them off while the flag stands. */
function askBackendToSweep(): void {
  writeStorageItem(STORAGE_KEYS.CLEAR_FMCG_DIRTY, 'true')
}

/** Closes only an open dialog: the till and the product list offer its steps too, and must keep their focus. */
function closeDialog(): void {
  if (isShown(DIALOG)) closeVelModal(DIALOG)
}
