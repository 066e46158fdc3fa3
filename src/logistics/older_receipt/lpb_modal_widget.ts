/*
 * Keeps a small goods receipt in memory and books it directly into the shop's state. Lines are
 * gathered with addItem, the header fields are set from outside, and saveLpbDoc builds the record,
 * raises stock, files the receipt, starts the writes and then resets the widget. The exported
 * instance is shared by its importers, so they work on the same lines and header.
 */
import {
  findProduct,
  formatDateIso,
  formatTimeIso,
  generateNumericCode,
  generateScopedDocumentId,
  type LpbLine,
  type LpbRecord,
  type ProductRecord,
  resolveCurrentStoreId,
  STORE_SENTINELS,
  sumReceivedValue,
  toPositiveAmount,
} from '../../domain/index.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import { leadingNumber } from '../common/stock_text.js'
import { priced } from '../receipt/draft_rules.js'
import { receiptOf } from '../receipt/receipt_rules.js'
import { MUTATION_DIALOG } from './older_dialog.js'
import { withItem } from './older_rules.js'

/** A goods receipt for embedders. It changes stock past the ledger and writes no movements; no screen saves with it. */
export class LpbModalWidget {
  items: LpbLine[] = []
  supplierName = ''
  invoiceNumber = ''
  notes = ''
  date = ''

  /**
   * A manual text goes to generateScopedDocumentId. Otherwise the day is used without its dashes:
   * 2026-04-01 gives INV-20260401- followed by the generated code.
   */
  static generateInvoiceNumber(date: Date | null = null, manual = ''): string {
    if (manual.trim()) return generateScopedDocumentId('INV', '', manual)
    return `INV-${formatDateIso(date).replaceAll('-', '')}-${generateNumericCode(4)}`
  }

  /**
   * An article already listed keeps its first cost, and the cost passed later is ignored.
   * Quantities are floored and raised to at least 1, so adding 2 at 4000 and then 0 at 9000 gives
   * 3 at 4000, or 12000. Passing null as cost takes the product's own cost, or priceA when that is
   * empty.
   */
  addItem(product?: ProductRecord | null, qty = 1, cost: number | null = 0): LpbLine[] | null {
    if (!product) return null
    const { id, barcode, name, unit, costPrice, priceA } = product
    const listed = this.items.find(({ productId }) => productId === id)
    const unitCost = listed?.costPrice ?? toPositiveAmount(cost ?? (costPrice || priceA))
    const item = { productId: id, barcode, name: name || 'Produk', unit: unit || 'pcs' }
    this.items = withItem(this.items, priced(item, Math.max(1, Math.floor(leadingNumber(qty))), unitCost))
    return this.items
  }

  getTotalAmount(): number {
    return sumReceivedValue(this.items)
  }

  /**
   * Assigns a new array, so an array handed out earlier by addItem doesn't change. An unknown id
   * leaves the lines as they were.
   */
  removeItem(productId: string): LpbLine[] {
    this.items = this.items.filter((item) => item.productId !== productId)
    return this.items
  }

  reset(): void {
    this.items = []
    this.supplierName = ''
    this.notes = ''
    this.invoiceNumber = LpbModalWidget.generateInvoiceNumber()
    this.date = formatDateIso()
  }

  /** Answers before the write has ended; the toast waits for it. */
  saveLpbDoc(): LpbRecord {
    if (this.items.length === 0) throw new Error('Daftar barang LPB masih kosong!')
    // Built before the stock changes and before reset, which clears the fields that it reads.
    const receipt = this.#receipt(new Date())
    for (const { productId, barcode, qty, costPrice } of this.items) {
      const product = findProduct(pos.products, productId, barcode)
      // A line whose product isn't found stays on the receipt but moves no stock. A cost of 0
      // leaves the product's present cost alone.
      if (product) Object.assign(product, { stock: product.stock + qty, costPrice: costPrice || product.costPrice })
    }
    pos.lpbRecords.unshift(receipt)
    pos.lpbHistory = [receipt, ...(pos.lpbHistory ?? [])]
    pos.currentLpb = receipt
    // The two writes run together, and the toast appears when both report success.
    void Promise.all([pos.saveProducts(), pos.saveLpbRecords()]).then((saves) => {
      if (saves.every(({ success }) => success)) toast(`Faktur ${receipt.id} berhasil disimpan & stok diperbarui!`)
    })
    // reset swaps in a new items array instead of emptying the old one, so lines already given to
    // the receipt survive.
    this.reset()
    return receipt
  }

  saveLpb(): { success: true; doc: LpbRecord } {
    return { success: true, doc: this.saveLpbDoc() }
  }

  open(): void {
    openModal(MUTATION_DIALOG)
  }

  close(): void {
    closeModal(MUTATION_DIALOG)
  }

  /**
   * One id serves as both document id and invoice number. The time and createdAt come from the
   * moment of saving, even when the date was set earlier.
   */
  #receipt(now: Date): LpbRecord {
    const id = this.invoiceNumber || LpbModalWidget.generateInvoiceNumber(now)
    const header = {
      id,
      invoiceNo: id,
      storeId: resolveCurrentStoreId(pos.settings.storeId, STORE_SENTINELS.GUEST),
      date: this.date || formatDateIso(now),
      time: formatTimeIso(now),
      supplierName: this.supplierName || 'Supplier Umum',
      paymentType: 'TUNAI',
      note: this.notes,
      operator: pos.currentUser?.name || pos.settings.cashierName || 'Admin Toko',
      createdAt: now.toISOString(),
    }
    return receiptOf(header, this.items)
  }
}

export const lpbModalWidget = new LpbModalWidget()
