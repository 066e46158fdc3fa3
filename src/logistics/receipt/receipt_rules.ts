import {
  DAYS_TO_ENTER_ANEW,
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

const NOTE_SEPARATOR = ' | '
const DAY_MS = 86_400_000

/**
 * Numbers belong to their supplier, and are one in any spelling: "INV-77", "inv-77" and "77". Entered without a
 * supplier, a number may be anybody's.
 */
export function isSameInvoice(stored: LpbRecord, entered: ReceiptHeader): boolean {
  if (plainNumber(stored, entered.storeId) !== plainNumber(entered, entered.storeId)) return false
  const suppliers = [entered, stored].map(({ supplierName }) => plainText(supplierName || UNNAMED_SUPPLIER))
  return suppliers.includes(plainText(UNNAMED_SUPPLIER)) || suppliers[0] === suppliers[1]
}

/** The voided invoices that this may be, each with all of its receipts. Whether it is, only people know. */
export function awaitingReplacement(
  entered: LpbRecord,
  receipts: readonly LpbRecord[],
  now = Date.now(),
): LpbRecord[][] {
  const since = formatDateIso(now - DAYS_TO_ENTER_ANEW * DAY_MS)
  const awaited = receipts.filter(
    (each) =>
      isCancelledRecord(each) && voidDayOf(each) >= since && !receipts.some((other) => takesPlaceOf(other, each)),
  )
  const mayBe = (receipt: LpbRecord) =>
    isSameInvoice(receipt, entered) || receipt.items.some((item) => isAmong(entered.items, item))
  // Without a supplier, a number may be anybody's: that is asked about on its own.
  const isSame = (each: LpbRecord, first: LpbRecord) =>
    isSameInvoice(each, first) && plainText(each.supplierName) === plainText(first.supplierName)
  return awaited
    .map((first) => awaited.filter((each) => isSame(each, first)))
    .filter((invoice, index) => invoice[0] === awaited[index] && invoice.some(mayBe))
}

/** The mark in the note of a receipt that is entered in the place of a voided one. The other tills read it. */
export function replacementNote({ id }: LpbRecord): string {
  return `Pengganti faktur ${id}`
}

function takesPlaceOf({ note }: LpbRecord, voided: LpbRecord): boolean {
  return note.split(NOTE_SEPARATOR).includes(replacementNote(voided))
}

function isAmong(items: readonly LpbLine[], { productId, barcode }: LpbLine): boolean {
  return items.some((item) => item.productId === productId || (barcode !== '' && item.barcode === barcode))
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

/** When its goods came. What takes the place of voided receipts came with the first of them. */
export function deliveredAt(
  receipt: LpbRecord,
  receipts: readonly LpbRecord[],
  mutations: readonly StockMutationRecord[],
): string {
  const came = mutations.find(({ lpbId, type }) => lpbId === receipt.id && type === 'IN_SUPPLIER')
  if (came) return came.timestamp
  // Of what the other till has entered, only the receipts are known here.
  const others = receipts.filter(({ id }) => id !== receipt.id)
  const voided = others.filter((each) => takesPlaceOf(receipt, each))
  const [first = receipt.createdAt] = voided.map((each) => deliveredAt(each, others, mutations)).sort()
  return first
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
  const mark = `[DIBATALKAN] Oleh ${operator} (${formatDateIso(now)})`
  return {
    ...receipt,
    status: 'VOID',
    voidedAt: now.toISOString(),
    voidedBy: operator,
    note: joinNotes(mark, receipt.note),
    synced: false,
    cloudSynced: false,
  }
}

/** The day stands in the note alone once the receipt has been stored. */
function voidDayOf({ note }: LpbRecord): string {
  return /^\[DIBATALKAN\] .*?\((\d{4}-\d\d-\d\d)\)/.exec(note)?.[1] ?? ''
}

export function joinNotes(...notes: readonly string[]): string {
  return notes.filter(Boolean).join(NOTE_SEPARATOR)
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
