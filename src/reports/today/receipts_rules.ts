import { isKasbonPaymentMethod, kindOfPayment, type TransactionRecord } from '../../domain/index.js'

const MOST_RECEIPTS = 50

/** What each pill keeps, by the method in lower case. */
const METHODS = {
  all: () => true,
  cash: (method) => kindOfPayment(method) === 'cash',
  qris: (method) => method.includes('qris'),
  transfer: (method) => /transfer|edc|debit/.test(method),
  kasbon: isKasbonPaymentMethod,
} satisfies Record<string, (method: string) => boolean>

export type ReceiptMethod = keyof typeof METHODS

export function toReceiptMethod(text: string): ReceiptMethod {
  const name = text.trim().toLowerCase()
  return isReceiptMethod(name) ? name : 'all'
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
    const method = sale.paymentMethod.toLowerCase() || 'tunai'
    const texts = [sale.id, sale.cashier, sale.memberName ?? '', method, String(sale.grandTotal)]
    if (METHODS[pill](method) && texts.some((text) => text.toLowerCase().includes(query))) found.push(sale)
    if (found.length === MOST_RECEIPTS) break
  }
  return found
}

function isReceiptMethod(name: string): name is ReceiptMethod {
  return Object.hasOwn(METHODS, name)
}
