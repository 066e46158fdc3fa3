/*
 * Takes one product or the ticked ones out of the catalog, and brings one back. A removal runs in
 * two stages: the outer function asks for the product right and hands the inner one over as a
 * callback, and the inner one asks for confirmation before anything changes. The shared selection
 * is touched only after a change has gone through.
 */
import { selectedInventoryIds } from '../../printing/labels/label_selection.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import {
  confirmAndDelete,
  mayChangeCatalog,
  productById,
  reactivateProduct,
  setProductsActive,
  withProductRight,
} from '../product_changes.js'
import { clearInventorySelection, getSelectedInventoryIdList } from './inventory_selection.js'

export function deleteProduct(id: string): Promise<void> {
  const prompt = 'Otorisasi Menghapus Produk dari Master Barang (Khusus Pejabat Toko)'
  const refusal = 'Akses ditolak: menghapus produk memerlukan izin kelola produk.'
  return withProductRight({ prompt, refusal }, () => executeDeleteProduct(id))
}

export async function executeDeleteProduct(id: string): Promise<void> {
  const product = productById(id)
  if (!product || !(await confirmAndDelete(product, `PLU: ${product.barcode}`))) return
  selectedInventoryIds.delete(product.id)
  toast(`Produk "${product.name}" berhasil dihapus dari katalog`, 'info')
}

export async function executeBatchDeleteProducts(): Promise<void> {
  // The ids are fixed before the right is asked for, so the count in the prompt and the products
  // handed on come from the same list.
  const ids = getSelectedInventoryIdList()
  if (ids.length === 0) return toast('Pilih minimal satu produk untuk dihapus', 'warning')
  const prompt = `Otorisasi Menghapus ${ids.length} Produk (Khusus Pejabat Toko)`
  const refusal = 'Akses ditolak: hapus massal produk memerlukan izin kelola produk.'
  await withProductRight({ prompt, refusal }, () => runBatchDeleteProducts(ids))
}

export async function runBatchDeleteProducts(ids?: readonly string[] | null): Promise<void> {
  if (!ids?.length) return
  const isConfirmed = await showAppConfirmDialog({
    title: `Hapus ${ids.length} produk terpilih?`,
    message: `Apakah Anda yakin ingin menghapus ${ids.length} produk yang dipilih dari katalog toko? Produk akan dibersihkan dari tampilan kasir & inventaris toko.`,
    confirmLabel: 'Ya, hapus',
    variant: 'danger',
  })
  // A declined dialog and a change that reports 0 products end the same way: the ticks stay and no
  // success is announced. The notice uses this count, not the number of ids asked for.
  const count = isConfirmed ? await setProductsActive(ids, false) : 0
  if (count === 0) return
  clearInventorySelection()
  toast(`${count} produk berhasil dihapus dari katalog!`)
}

export async function restoreProduct(id: string): Promise<void> {
  if (mayChangeCatalog('pemulihan produk')) await reactivateProduct(id)
}
