/*
 * Sets one product's stock to a counted figure and builds a document that describes the change.
 * The call looks the product up in pos.products, builds the document while the old stock is still
 * there, changes the product in place, puts the document at the head of the history in memory and
 * starts the save. It returns without waiting for that save, so success tells only of the change
 * in memory; a caller that needs the stored outcome awaits saved.
 */
import {
  findProduct,
  formatDateIso,
  formatTimeIso,
  generateScopedDocumentId,
  type ProductRecord,
  resolveCurrentStoreId,
  toPositiveAmount,
} from '../../domain/index.js'
import { isLeftToTill, TILL_ONLY } from '../../store/disk/owner_session.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { pos } from '../../store/state/pos.js'
import { calculateItemDifference } from './count_rules.js'

export interface SingleAdjustment {
  productId: string
  physicalStock: number
  reason?: string
  userNik?: string
}

/**
 * Derived from the builder, so a field added to documentOf reaches callers without a second
 * declaration to keep in step.
 */
export type StockOpnameDocument = ReturnType<typeof documentOf>

/** The count of one product, for embedders. It changes stock past the ledger, and its document is never stored. */
export class StockOpnameService {
  static instance: StockOpnameService | undefined

  readonly calculateItemDifference = calculateItemDifference

  static getInstance(): StockOpnameService {
    StockOpnameService.instance ??= new StockOpnameService()
    return StockOpnameService.instance
  }

  executeSingleAdjustment(asked: SingleAdjustment): {
    success: boolean
    message: string
    record?: StockOpnameDocument
    /** The answer comes when the list is changed; this tells whether the device has stored it. */
    saved?: Promise<SaveResult>
  } {
    if (isLeftToTill('Stock Opname')) return { success: false, message: TILL_ONLY }
    const product = findProduct(pos.products, asked.productId)
    if (!product) return { success: false, message: 'Produk tidak ditemukan.' }
    // The old stock is copied out here because the message and the status need it after the
    // product has been overwritten.
    const [before, count] = [product.stock, toPositiveAmount(asked.physicalStock)]
    // Must come before the product is changed: documentOf reads product.stock as systemStock, and
    // after the assignment it would find the count there and record no difference.
    const record = documentOf(product, { ...asked, physicalStock: count }, new Date())
    Object.assign(product, { stock: count, synced: false, updatedAt: record.createdAt })
    pos.stockOpnameHistory = [record, ...(pos.stockOpnameHistory ?? [])]
    const { status } = calculateItemDifference(before, count)
    const message = `Stok "${product.name}" berhasil disesuaikan dari ${before} menjadi ${count} (${status}).`
    return { success: true, message, record, saved: pos.saveProducts() }
  }
}

export const stockOpnameService = StockOpnameService.getInstance()

function documentOf(product: ProductRecord, { physicalStock, reason = '', userNik }: SingleAdjustment, now: Date) {
  const { id, barcode, name, unit, stock, costPrice, price } = product
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  const result = calculateItemDifference(stock, physicalStock, costPrice)
  // A missing reason stays an empty note on the item, while the document's own notes fall back to
  // a standard text.
  const item = { productId: id, barcode, name: name || 'Produk', unit: unit || 'pcs', costPrice, notes: reason }
  return {
    id: generateScopedDocumentId('SO', storeId),
    storeId,
    date: formatDateIso(now),
    time: formatTimeIso(now),
    items: [{ ...item, systemStock: stock, physicalStock, ...result }],
    totalItems: 1,
    totalCostDiff: result.nominalDifference,
    totalSellDiff: result.difference * price,
    userNik: userNik || pos.currentUser?.nik || '1001',
    operator: pos.currentUser?.name || 'Pejabat Toko',
    notes: reason || 'Penyesuaian stok mandiri',
    createdAt: now.toISOString(),
    synced: false,
  }
}
