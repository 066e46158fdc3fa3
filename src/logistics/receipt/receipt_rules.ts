import {
  formatDateIso,
  generateMillisecondId,
  isCancelledRecord,
  type LpbLine,
  type LpbRecord,
  receiptVoidNote,
  type StockMutationRecord,
  sumReceivedQty,
  sumReceivedValue,
} from '../../domain/index.js'
import type { StockMutationRequest } from '../../store/stock/move_stock.js'

export type ReceiptHeader = Omit<LpbRecord, 'items' | 'totalItems' | 'totalQty' | 'totalValue' | 'synced'>

/** A receipt just voided. These three fields are gone after a reload; its note goes on telling of the void. */
export interface VoidedReceipt extends LpbRecord {
  status: 'VOID'
  voidedAt: string
  voidedBy: string
}

export const UNNAMED_SUPPLIER = 'Distributor'
export const COUNTED_SINCE = 'Stok yang sudah dihitung sejak barang datang tidak berubah.'

/**
 * Numbers belong to their supplier, and are one in any spelling: "INV-77", "inv-77" and "77". Entered without a
 * supplier, a number may be anybody's.
 */
export function isSameInvoice(stored: LpbRecord, entered: ReceiptHeader): boolean {
  if (plainNumber(stored, entered.storeId) !== plainNumber(entered, entered.storeId)) return false
  const suppliers = [entered, stored].map(({ supplierName }) => plainText(supplierName || UNNAMED_SUPPLIER))
  return suppliers.includes(plainText(UNNAMED_SUPPLIER)) || suppliers[0] === suppliers[1]
}

/** The voided receipt that is entered anew, which is done once. */
export function replacedBy(entered: LpbRecord, receipts: readonly LpbRecord[]): LpbRecord | undefined {
  // What came before it, and happens to be the same goods, leaves the voided number free.
  const isOlder = (other: LpbRecord, voided: LpbRecord) =>
    isSameInvoice(voided, entered) && other.createdAt < voided.createdAt
  const isReplaced = (voided: LpbRecord) =>
    receipts.some((other) => !isCancelledRecord(other) && isInPlaceOf(other, voided) && !isOlder(other, voided))
  return receipts.find((each) => isCancelledRecord(each) && isInPlaceOf(entered, each) && !isReplaced(each))
}

/**
 * On the day of the void. Later, its number is that of another delivery. And where the number or the supplier was the
 * mistake, all its goods come again.
 */
function isInPlaceOf(entered: LpbRecord, voided: LpbRecord): boolean {
  if (!voided.note.includes(voidDay(entered.date))) return false
  return isSameInvoice(voided, entered) || goodsOf(entered) === goodsOf(voided)
}

function goodsOf({ items }: LpbRecord): string {
  return items
    .map(({ productId, qty }) => `${productId} ${qty}`)
    .sort()
    .join()
}

/** The id, or the id with a number behind it where another supplier's receipt has it. */
export function unusedId(id: string, receipts: readonly LpbRecord[]): string {
  const taken = new Set(receipts.map((receipt) => receipt.id))
  let free = id
  for (let count = 2; taken.has(free); count++) free = `${id}-${count}`
  return free
}

export function receiptOf(header: ReceiptHeader, items: LpbLine[]): LpbRecord {
  const totals = { totalItems: items.length, totalQty: sumReceivedQty(items), totalValue: sumReceivedValue(items) }
  return { ...header, items, ...totals, synced: false }
}

/** By id first, then by invoice number: the older dialog lets two receipts have one number. */
export function findReceipt(receipts: readonly LpbRecord[], key: string): LpbRecord | undefined {
  return receipts.find(({ id }) => id === key) ?? receipts.find(({ invoiceNo }) => invoiceNo === key)
}

export function receivedQty({ totalQty, items }: LpbRecord): number {
  return totalQty || sumReceivedQty(items)
}

/** When its goods came, which for an invoice that is entered anew is long before that. */
export function deliveredAt({ id, createdAt }: LpbRecord, mutations: readonly StockMutationRecord[]): string {
  return mutations.find(({ lpbId, type }) => lpbId === id && type === 'IN_SUPPLIER')?.timestamp ?? createdAt
}

export function deliveryOf(item: LpbLine, receipt: ReceiptHeader, note: string): StockMutationRequest {
  return { ...movementOf(item, receipt), type: 'IN_SUPPLIER', qty: item.qty, subtotalRupiah: item.subtotal, note }
}

/** Corrections, which unlike a count's shortage take nothing off the profit. They are as old as the delivery. */
export function reversalsOf(receipt: LpbRecord, operator: string, countedAt: string): StockMutationRequest[] {
  const idStem = generateMillisecondId('MUT-VOID')
  return receipt.items
    .filter(({ qty }) => qty > 0)
    .map((item, index) => ({
      ...movementOf(item, receipt),
      id: `${idStem}-${index}`,
      type: 'ADJUST',
      qty: -item.qty,
      countedAt,
      reason: `Batal LPB ${receipt.id} (Koreksi salah input)`,
      note: `${receiptVoidNote(receipt.id)}-${item.qty} ${item.unit || 'pcs'}) oleh ${operator}`,
    }))
}

export function voided(receipt: LpbRecord, operator: string, now: Date): VoidedReceipt {
  const mark = `[DIBATALKAN] Oleh ${operator} ${voidDay(formatDateIso(now))}`
  return {
    ...receipt,
    status: 'VOID',
    voidedAt: now.toISOString(),
    voidedBy: operator,
    note: receipt.note ? `${mark} | ${receipt.note}` : mark,
    synced: false,
    cloudSynced: false,
  }
}

function voidDay(date: string): string {
  return `(${date})`
}

function movementOf({ productId, barcode, name, costPrice }: LpbLine, receipt: ReceiptHeader): StockMutationRequest {
  return {
    productId,
    barcode,
    productName: name,
    costPrice,
    // What has been sold before a void is missing until the receipt is entered anew, and a floor would forget it.
    allowNegative: true,
    lpbId: receipt.id,
    invoiceNo: receipt.invoiceNo || receipt.id,
    supplierName: receipt.supplierName || UNNAMED_SUPPLIER,
  }
}

function plainNumber({ invoiceNo, id }: Pick<LpbRecord, 'invoiceNo' | 'id'>, storeId: string): string {
  const number = plainText(invoiceNo || id).replace(/^(INV-)+/, '')
  return number.startsWith(`${storeId}-`) ? number.slice(storeId.length + 1) : number
}

function plainText(text: string): string {
  return text.replace(/\s+/g, '').toUpperCase()
}
