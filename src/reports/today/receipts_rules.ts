import { isPaymentKind, kindOfPayment, type PaymentKind, type TransactionRecord } from '../../domain/index.js'

const MOST_RECEIPTS = 50

/** The pills: all receipts, or those of one kind of payment. */
export type ReceiptMethod = 'all' | PaymentKind

export function toReceiptMethod(text: string): ReceiptMethod {
  const name = text.trim().toLowerCase()
  return isPaymentKind(name) ? name : 'all'
}

/** The newest receipts that fit the pill and the search. It stops at fifty, so a long history isn't walked. */
export function findReceipts(
  sales: readonly TransactionRecord[],
  pill: ReceiptMethod,
  search: string,
): TransactionRecord[] {
  const query = search.trim().toLowerCase()
  const found: TransactionRecord[] = []
  for (const sale of sales) {
    const method = sale.paymentMethod || 'tunai'
    const texts = [sale.id, sale.cashier, sale.memberName ?? '', method, String(sale.grandTotal)]
    const fits = pill === 'all' || kindOfPayment(method) === pill
    if (fits && texts.some((text) => text.toLowerCase().includes(query))) found.push(sale)
    if (found.length === MOST_RECEIPTS) break
  }
  return found
}
