/*
 * Builds the chat text of a sale and opens WhatsApp with it. The number is settled before the sale
 * is looked up, and a missing number or sale ends in a warning.
 */
import { openWhatsApp } from '../../shell/device/open_whatsapp.js'
import { toast } from '../../shell/notices/toast.js'
import { focusField, readText } from '../../shell/page_elements.js'
import { transactionRepository } from '../../store/repositories/transaction_repository.js'
import { pos } from '../../store/state/pos.js'
import { completeReceipt } from './complete_receipt.js'
import { normalizeWhatsAppPhone, whatsAppText } from './whatsapp_text.js'

const SHORTEST_NUMBER = 9

export function buildWhatsAppReceiptText(sale: object): string {
  // pos serves as the ledger, since it holds both lists of debts and instalments.
  return whatsAppText(completeReceipt(sale), pos)
}

/** Without arguments: the receipt on the screen, to the number below it. */
export async function sendReceiptToWhatsApp(phone?: string, saleId?: string): Promise<void> {
  const number = normalizeWhatsAppPhone(phone) || normalizeWhatsAppPhone(readText('receipt-wa-phone'))
  // Counted after normalizing, when a leading 0 has already become the two digits 62.
  if (number.length < SHORTEST_NUMBER) {
    toast('📱 Masukkan nomor WhatsApp pelanggan terlebih dahulu!', 'warning')
    focusField('receipt-wa-phone')
    return
  }
  const sale = (saleId && (await transactionRepository.getTransactionById(saleId))) || pos.lastCompletedTransaction
  if (sale) openWhatsApp(number, buildWhatsAppReceiptText(sale))
  else toast('Data struk transaksi tidak ditemukan!', 'warning')
}
