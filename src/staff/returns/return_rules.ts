import {
  addedTaxOn,
  calculateReturnRefund,
  findProduct,
  type ProductRecord,
  type ReturnLine,
  type ReturnRecord,
  sumBy,
  type TransactionLine,
  type TransactionRecord,
  toTrimmedText,
} from '../../domain/index.js'

/** Goods that come back, as the dialog or an embedder names them. */
export interface ReturnItem extends Partial<ReturnLine> {
  returnQty?: number
  unitPrice?: number
  refundSubtotal?: number
}

export interface ReturnRequest {
  invoiceNumber?: string | undefined
  items?: readonly ReturnItem[]
  reason?: string | undefined
  /** Not asked: a refund is cash, as far as no debt takes it. */
  refundMethod?: string | undefined
  originalPaymentMethod?: string
  authorizedBy?: string | undefined
}

export interface Refund {
  totalRefund: number
  pointsToReverse: number
}

type NamedItem = Pick<ReturnItem, 'id' | 'productId' | 'barcode' | 'name'>

/** By its whole number, else the newest sale whose number contains the text. */
export function findTransactionForRetur(
  query: string | undefined,
  sales: readonly TransactionRecord[],
): TransactionRecord | undefined {
  const wanted = fold(query)
  if (wanted === '') return undefined
  return (
    sales.find((sale) => numbersOf(sale).includes(wanted)) ??
    sales.find((sale) => numbersOf(sale).some((number) => number.includes(wanted)))
  )
}

export function saleNumber({ id, invoiceNumber }: TransactionRecord): string {
  return id || invoiceNumber
}

export function lineKey({ id, productId, barcode }: TransactionLine): string {
  return id || productId || barcode || ''
}

export function returnsOfSale(sale: TransactionRecord, returns: readonly ReturnRecord[]): ReturnRecord[] {
  const numbers = numbersOf(sale)
  return returns.filter(({ originalTrxId, originalInvoiceId, invoiceNumber }) =>
    [originalTrxId, originalInvoiceId, invoiceNumber].some((number) => numbers.includes(fold(number))),
  )
}

/** How much of a line was sold, how much of it is back, and how much may still come back. */
export function standingOf(line: TransactionLine, earlier: readonly ReturnRecord[]) {
  const sold = line.qty || 1
  const sameGoods = earlier.flatMap(({ items }) => items).filter((item) => isSameItem(item, line))
  const returned = withoutFloatDust(sumBy(sameGoods, ({ qty }) => qty))
  return { sold, returned, remaining: Math.max(0, withoutFloatDust(sold - returned)) }
}

/** From one piece on, or a typed part of one, to what is left. */
export function clampQuantity(wanted: number, remaining: number): number {
  return Math.min(remaining, wanted > 0 ? wanted : 1)
}

/** What is wrong with a request whatever its sale. */
export function faultOfItems(items: readonly ReturnItem[]): string | undefined {
  if (items.length === 0) return 'Pilih minimal 1 item barang yang diretur!'
  const faulty = items.find((item) => !(Number.isFinite(quantityOf(item)) && quantityOf(item) > 0))
  return faulty && `Jumlah retur "${faulty.name || faulty.id}" harus lebih dari 0.`
}

/** Several items that mean one line of the sale count together. */
export function faultAgainstSale(
  items: readonly ReturnItem[],
  sale: TransactionRecord,
  earlier: readonly ReturnRecord[],
): string | undefined {
  if (sale.items.length === 0) return undefined
  const taken = new Map<TransactionLine, number>()
  for (const item of items) {
    const line = soldLineOf(item, sale)
    if (!line) return `Item "${item.name || item.id}" tidak ditemukan pada transaksi #${saleNumber(sale)}.`
    const { remaining } = standingOf(line, earlier)
    const total = withoutFloatDust((taken.get(line) ?? 0) + quantityOf(item))
    if (total > remaining) {
      return `Jumlah retur "${line.name || item.name}" melebihi sisa item yang dapat diretur (sisa: ${remaining} pcs).`
    }
    taken.set(line, total)
  }
  return undefined
}

export function toReturnLine(
  item: ReturnItem,
  sale: TransactionRecord | undefined,
  products: readonly ProductRecord[],
): Required<ReturnLine> {
  const sold = sale && soldLineOf(item, sale)
  const product = productOf({ ...sold, ...item }, products)
  const productId = sold?.productId || product?.id || item.productId || item.id || ''
  const qty = quantityOf(item)
  const price = item.price ?? item.unitPrice ?? sold?.price ?? 0
  const subtotal = item.subtotal ?? item.refundSubtotal ?? price * qty
  return {
    id: item.id || productId,
    productId,
    barcode: item.barcode || sold?.barcode || '',
    name: item.name || sold?.name || 'Produk',
    unit: item.unit || sold?.unit || 'PCS',
    qty,
    price,
    costPrice: item.costPrice || sold?.costPrice || product?.costPrice || 0,
    subtotal,
    tax: sale ? addedTaxOn(subtotal, sale) : 0,
  }
}

/** Older sales have the barcode for a line's id. */
export function productOf(item: NamedItem, products: readonly ProductRecord[]): ProductRecord | undefined {
  return (
    findProduct(products, item.productId) ??
    findProduct(products, item.id, item.barcode) ??
    findProduct(products, undefined, item.id)
  )
}

/** What the lines give back after the sale's discounts; without a sale, what they cost. */
export function refundOf(
  lines: readonly ReturnLine[],
  sale: TransactionRecord | undefined,
  earlier: readonly ReturnRecord[],
): Refund {
  if (!sale) return { totalRefund: grossOf(lines), pointsToReverse: 0 }
  const alreadyRefundedAmount = sumBy(earlier, ({ totalRefund }) => totalRefund)
  const shareOf = (goods: readonly ReturnLine[]) =>
    calculateReturnRefund({
      returnedItemsGross: grossOf(goods),
      trxSubtotal: sale.subtotal || sale.grandTotal || grossOf(goods),
      trxDiscountAmount: sale.discountAmount,
      trxPointDiscount: sale.pointDiscount,
      trxPayableAmount: sale.payableAmount,
      alreadyRefundedAmount,
      trxEarnedPoints: sale.memberPoints,
    })
  const { netRefund, pointsToReverse } = shareOf(lines)
  // Each share is rounded, so two halves of one point would be two points.
  const pointsLeft = sale.memberPoints - sumBy(earlier, ({ items }) => shareOf(items).pointsToReverse)
  const back = withoutFloatDust(sumBy([...lines, ...earlier.flatMap(({ items }) => items)], ({ qty }) => qty))
  // The last goods bring back all that is left, or rounded shares would leave a debt of one Rupiah.
  const isWhole = back > 0 && back >= withoutFloatDust(sumBy(sale.items, ({ qty }) => qty || 1))
  const totalRefund = isWhole ? Math.max(0, sale.payableAmount - alreadyRefundedAmount) : netRefund
  return { totalRefund, pointsToReverse: Math.max(0, Math.min(pointsToReverse, pointsLeft)) }
}

export function matchesReturn(record: ReturnRecord, filter: string): boolean {
  const sale = record.originalTrxId || record.invoiceNumber || record.originalInvoiceId
  return [record.id, sale, record.reason].some((text) => fold(text).includes(fold(filter)))
}

function soldLineOf(item: NamedItem, sale: TransactionRecord): TransactionLine | undefined {
  return sale.items.find((line) => isSameItem(item, line))
}

function isSameItem(a: NamedItem, b: NamedItem): boolean {
  const [idsOfA, idsOfB] = [idsOf(a), idsOf(b)]
  if (idsOfA.some((id) => idsOfB.includes(id))) return true
  if (a.barcode && a.barcode === b.barcode) return true
  return (idsOfA.length === 0 || idsOfB.length === 0) && fold(a.name) !== '' && fold(a.name) === fold(b.name)
}

function idsOf({ productId, id }: NamedItem): string[] {
  return [productId, id].map(toTrimmedText).filter(Boolean)
}

function numbersOf({ id, invoiceNumber }: TransactionRecord): string[] {
  return [id, invoiceNumber].map(fold).filter(Boolean)
}

function quantityOf({ returnQty, qty }: ReturnItem): number {
  return Number(returnQty ?? qty)
}

function grossOf(lines: readonly ReturnLine[]): number {
  return sumBy(lines, ({ subtotal }) => subtotal)
}

function withoutFloatDust(quantity: number): number {
  return Math.round(quantity * 1e6) / 1e6
}

function fold(text: string | undefined): string {
  return toTrimmedText(text).toLowerCase()
}
