/*
 * Builds a complete goods receipt from loose input, such as a form, a backend row or stored JSON,
 * and turns it back into a row or plain data. All input goes through the constructor, which
 * accepts several names for a field and fills the gaps with defaults. The totals are settled there
 * once: changing `items` afterwards doesn't update them. Validation is a separate step that the
 * conversions don't perform.
 */
import { DOCUMENT_PREFIXES } from '../base/constants.js'
import { formatDateIso, formatTimeIso } from '../base/dates.js'
import { amountOf, buildRecord, filledText, parseRecordList, positiveAmountOf, presentText } from '../base/fields.js'
import { generateDocumentId } from '../base/ids.js'
import type { ModelValidationResult } from '../base/model_validation.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'
import { type LpbLine, sumReceivedQty, sumReceivedValue } from './goods_receipt_record.js'

/**
 * The id of a line is passed on as it came, whatever its type; `productId` is the text to work
 * with.
 */
export interface LpbModelLine extends Omit<LpbLine, 'id' | 'price' | 'sellPrice'> {
  id?: unknown
}

/**
 * Leaves out the getters and methods, which the spread in `toJSON` doesn't copy either.
 */
type LpbData = Omit<LpbModel, 'totalAmount' | 'receivedAt' | 'validate' | 'toDatabaseRow' | 'toJSON'>

export class LpbModel {
  id: string
  storeId: string
  date: string
  time: string
  supplierName: string
  invoiceNo: string
  paymentType: string
  note: string
  operator: string
  items: LpbModelLine[]
  totalItems: number
  totalQty: number
  totalValue: number
  createdAt: string

  /**
   * The order matters: `invoiceNo` falls back on the id, and the totals fall back on the lines
   * already read. One `now` serves all time fields, so they can't straddle midnight.
   */
  constructor(input: unknown = {}) {
    const record = toPlainRecord(input)
    const now = new Date()
    // An invoice number is taken as the id before a new one is generated. One such as "F-77" then
    // fails in `validate`, which demands the receipt prefix.
    this.id =
      presentText(record, ['id', 'invoiceNo', 'invoiceNumber', 'supplierInvoiceNo', 'invoice_no']) ||
      generateDocumentId('INBOUND_LOGISTICS')
    this.storeId = presentText(record, ['storeId', 'store_id']) || resolveCurrentStoreId()
    this.date = filledText(record, ['date'], formatDateIso(now))
    this.time = filledText(record, ['time'], formatTimeIso(now))
    this.supplierName = presentText(record, ['supplierName', 'supplier_name', 'supplier'], 'Supplier Umum')
    this.invoiceNo = filledText(record, ['invoiceNo', 'invoice_no', 'invoiceNumber', 'supplierInvoiceNo'], this.id)
    this.paymentType = filledText(record, ['paymentType', 'payment_type'], 'TUNAI').toUpperCase()
    this.note = presentText(record, ['note', 'notes'])
    this.operator = filledText(record, ['operator', 'cashier'], 'Operator Gudang')
    this.items = parseRecordList(record.items).map(readLine)
    this.totalItems = amountOf(record, ['totalItems', 'total_items'], this.items.length)
    this.totalQty = amountOf(record, ['totalQty', 'total_qty'], sumReceivedQty(this.items))
    // The sum over the lines is only the fallback; a total in the input wins even where it
    // differs.
    this.totalValue = amountOf(
      record,
      ['totalValue', 'total_value', 'totalAmount', 'total_cost'],
      sumReceivedValue(this.items),
    )
    this.createdAt = presentText(record, ['createdAt', 'created_at'], now.toISOString())
  }

  static fromDatabaseRow(row: unknown): LpbModel {
    return new LpbModel(row)
  }

  static fromJSON(json: unknown): LpbModel {
    return new LpbModel(json)
  }

  get totalAmount(): number {
    return this.totalValue
  }

  /**
   * Falls back on the local date and time when `createdAt` is empty; that text carries no time
   * zone.
   */
  get receivedAt(): string {
    return this.createdAt || `${this.date}T${this.time}`
  }

  /**
   * Gathers every fault instead of stopping at the first, and throws nothing. It reads the current
   * fields, so changes made after construction count.
   */
  validate(): ModelValidationResult {
    const errors: string[] = []
    if (!this.id.startsWith(DOCUMENT_PREFIXES.INBOUND_LOGISTICS)) {
      errors.push('Format ID faktur penerimaan tidak valid (wajib diawali INV)')
    }
    if (this.supplierName === '') errors.push('Nama supplier wajib diisi')
    if (this.items.length === 0) errors.push('Daftar barang masuk tidak boleh kosong')
    for (const [index, line] of this.items.entries()) {
      // Either a product id or a name is enough to identify a line.
      if (!line.productId && !line.name) errors.push(`Item ke-${index + 1} tidak memiliki identitas produk`)
      // `readLine` lets no quantity below 1 through, so this catches lines that were changed
      // later.
      if (line.qty <= 0) errors.push(`Item "${line.name}" kuantiti harus lebih dari 0`)
    }
    return { isValid: errors.length === 0, errors }
  }

  /**
   * An empty note is stored as null. The row holds the same `items` array as the model, not a
   * copy.
   */
  toDatabaseRow() {
    return {
      id: this.id,
      store_id: this.storeId,
      date: this.date,
      time: this.time,
      supplier_name: this.supplierName,
      invoice_no: this.invoiceNo,
      payment_type: this.paymentType,
      note: this.note || null,
      operator: this.operator,
      items: this.items,
      total_items: this.totalItems,
      total_qty: this.totalQty,
      total_value: this.totalValue,
      created_at: this.createdAt,
    }
  }

  /**
   * The copy is shallow: `items` stays shared with the model.
   */
  toJSON(): LpbData {
    // The keys come in the order in which the fields are declared.
    return { ...this }
  }
}

function readLine(line: PlainRecord): LpbModelLine {
  // A missing quantity or one of 0 counts as one piece, so { quantity: 0, hpp: 1000 } gets the
  // subtotal 1000.
  const qty = Math.max(1, amountOf(line, ['qty', 'quantity'], 1))
  const costPrice = positiveAmountOf(line, ['costPrice', 'cost_price', 'cost', 'hpp'])
  return buildRecord<LpbModelLine>({
    id: line.id,
    productId: presentText(line, ['productId', 'product_id', 'id']),
    barcode: presentText(line, ['barcode']),
    name: filledText(line, ['name', 'productName'], 'Barang'),
    unit: filledText(line, ['unit'], 'pcs'),
    qty,
    costPrice,
    subtotal: amountOf(line, ['subtotal'], qty * costPrice),
  })
}
