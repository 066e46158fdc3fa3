import { findProduct, type ProductRecord } from '../domain/index.js'
import { callGlobal } from '../globals.js'
import { showAppConfirmDialog } from '../shell/dialogs/confirm_dialog.js'
import { toast } from '../shell/notices/toast.js'
import { refreshProductScreens } from '../shell/product_screens.js'
import { type Guard, hasRight, withRight } from '../shell/rights.js'
import { pos } from '../store/state/pos.js'
import { ensureStoreScopedId } from '../store/state/scoped_ids.js'
import type { StockMutationRequest } from '../store/stock/move_stock.js'
import type { ProductFields } from '../store/stock/product_fields.js'
import { STOCK_RESET } from '../sync/stock/shelf_stock.js'

/** Finds a product also by the id that it had when a screen drew it, before the store's id was put into that. */
export function productById(id: string): ProductRecord | undefined {
  if (!id) return undefined
  return findProduct(pos.products, id) ?? findProduct(pos.products, ensureStoreScopedId(pos, id))
}

/**
 * What the user has changed in a form about a stored product. The rest may be newer by now than what the form was
 * filled with: a delivery sets the cost, another till the price.
 */
export function changedFields<Fields extends ProductFields>(
  typed: Fields,
  filled: Fields | undefined,
): Partial<Fields> {
  const changed: Partial<Fields> = { ...typed }
  if (!typed.id || typed.id !== filled?.id) return changed
  for (const field in typed) if (typed[field] === filled[field]) delete changed[field]
  return changed
}

/** The active product, other than the edited one, that is sold by this barcode, as a piece or as a pack. */
export function barcodeHolder(code: string, edited: ProductRecord | undefined): ProductRecord | undefined {
  if (!code) return undefined
  return pos.products.find(
    ({ id, isActive, barcode, wholesaleBarcode, barcodeDus }) =>
      isActive && id !== edited?.id && [barcode, wholesaleBarcode, barcodeDus].includes(code),
  )
}

export function withProductRight(texts: Omit<Guard, 'action'>, run: Parameters<typeof withRight>[1]): Promise<void> {
  return withRight({ action: 'MANAGE_PRODUCTS', ...texts }, run)
}

/** For the steps that no supervisor can approve. Without the right, it says so. */
export function mayChangeCatalog(step: string): boolean {
  const may = hasRight('MANAGE_PRODUCTS')
  if (!may) toast(`Akses ditolak: ${step} memerlukan otorisasi Pejabat Toko.`, 'error')
  return may
}

/** Changed copies that the next sync takes along. */
export function changedCopies(products: readonly ProductRecord[], change: Partial<ProductRecord>): ProductRecord[] {
  const updatedAt = new Date().toISOString()
  return products.map((product) => ({ ...product, ...change, updatedAt, synced: false }))
}

/** Sets their stock to 0. For all tills that is a count: an older one must not bring the stock back. */
export function emptied(products: readonly ProductRecord[], reason: string): StockMutationRequest[] {
  return products
    .filter(({ stock }) => stock !== 0)
    .map(({ id, stock }) => ({
      type: 'ADJUST',
      productId: id,
      qty: -stock,
      newStockExact: 0,
      counted: 0,
      reason: STOCK_RESET + reason,
    }))
}

/** Writes the products and redraws. False, with the reason on the screen, when nothing was written. */
export async function saveProductChanges(products: readonly ProductRecord[], syncDelayMs = 1500): Promise<boolean> {
  const saved = await pos.saveRecords({ products })
  if (!saved.success) {
    toast(saved.error, 'error')
    return false
  }
  refreshProductScreens()
  callGlobal('triggerBackgroundSync', syncDelayMs)
  return true
}

/**
 * Answers how many were written. A deleted product is only inactive: old sales still name it, and a removed one would
 * come back with the next pull.
 */
export async function setProductsActive(ids: readonly string[], isActive: boolean): Promise<number> {
  const listed = new Set(pos.products.map(({ id }) => id))
  const wanted = new Set(ids.map((id) => (listed.has(id) ? id : ensureStoreScopedId(pos, id))))
  const products = pos.products.filter(({ id }) => wanted.has(id))
  return (await saveProductChanges(changedCopies(products, { isActive }))) ? products.length : 0
}

/** Whether the user agreed and the product is gone. `code` is how the question names its barcode. */
export async function confirmAndDelete({ id, name }: ProductRecord, code: string): Promise<boolean> {
  const isConfirmed = await showAppConfirmDialog({
    title: 'Hapus produk ini?',
    message: `Apakah Anda yakin ingin menghapus produk "${name}" (${code}) dari katalog toko?`,
    confirmLabel: 'Ya, hapus',
    variant: 'danger',
  })
  return isConfirmed && (await setProductsActive([id], false)) > 0
}

export async function reactivateProduct(id: string): Promise<void> {
  const product = productById(id)
  if (product && (await setProductsActive([product.id], true)) > 0) {
    toast(`Produk "${product.name}" berhasil diaktifkan kembali!`)
  }
}
