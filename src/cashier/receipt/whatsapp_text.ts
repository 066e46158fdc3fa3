/*
 * Writes a receipt as plain text for a WhatsApp chat and normalizes the phone number it goes to.
 * whatsAppText lists the lines in their final order, with a falsy value for whatever doesn't
 * apply, and drops those before joining. For store credit it also consults the ledger, so
 * instalments paid since the sale are counted.
 */
import {
  calculateKasbonBalance,
  digitsOf,
  formatRupiah,
  groupThousands,
  isKasbonPaymentMethod,
  type KasbonPaymentRecord,
  type KasbonRecord,
  taxName,
} from '../../domain/index.js'
import type { ReceiptData } from './receipt_data.js'

/**
 * Just the two lists that the text needs, so a caller can pass the whole state and a test a bare
 * object.
 */
export interface Ledger {
  kasbonRecords: readonly KasbonRecord[]
  kasbonPayments: readonly KasbonPaymentRecord[]
}

/** A line that doesn't apply is left out. */
type Lines = (string | false | undefined)[]

const RULE = '-'.repeat(32)

/** The receipt as a chat message, where stars mark bold and underscores italic. A debt is shown as it stands today. */
export function whatsAppText(receipt: ReceiptData, ledger: Ledger): string {
  const { storeTagline, storePhone, discountAmount, pointDiscount, tax = 0 } = receipt
  const lines: Lines = [
    `*${(receipt.storeName || 'VELMORAN DUZUD').toUpperCase()}*`,
    storeTagline && `_${storeTagline}_`,
    receipt.storeAddress,
    storePhone && `Telp: ${storePhone}`,
    RULE,
    `No: *${receipt.invoiceNumber}*`,
    `Waktu: ${receipt.date} ${receipt.time}`,
    `Kasir: ${receipt.cashierName} (Meja ${receipt.terminalSlot})`,
    RULE,
    ...receipt.items.flatMap(({ name, qty, price, subtotal }) => [
      name,
      `  ${qty} x ${formatRupiah(price)} = *${formatRupiah(subtotal)}*`,
    ]),
    RULE,
    `Subtotal: ${formatRupiah(receipt.subtotal)}`,
    discountAmount > 0 && `${receipt.discountLabel || 'Diskon'}: -${formatRupiah(discountAmount)}`,
    tax > 0 && `${taxName(receipt)}: ${formatRupiah(tax)}`,
    `*TOTAL: ${formatRupiah(receipt.grandTotal)}*`,
    pointDiscount > 0 && `Potongan Poin: -${formatRupiah(pointDiscount)}`,
    pointDiscount > 0 && `*Setelah Poin: ${formatRupiah(receipt.payableAmount)}*`,
    ...(isKasbonPaymentMethod(receipt.paymentMethod) ? creditLines(receipt, ledger) : paymentLines(receipt)),
    ...(receipt.memberName ? memberLines(receipt) : []),
    RULE,
    receipt.receiptFooter || 'Terima kasih atas kunjungan Anda.',
  ]
  // Empty strings go too, so a store without an address leaves no blank line.
  return lines.filter(Boolean).join('\n')
}

/** A number that doesn't begin with 0 may be a foreign one, and stays as it is. */
export function normalizeWhatsAppPhone(phone: unknown): string {
  // Only the first zero is replaced: 0812 becomes 62812, and 62812 stays.
  return digitsOf(phone).replace(/^0/, '62')
}

function paymentLines({ paymentMethod, cashTendered, changeAmount }: ReceiptData): Lines {
  return [`Bayar (${paymentMethod}): ${formatRupiah(cashTendered)}`, `Kembali: ${formatRupiah(changeAmount)}`]
}

function creditLines(receipt: ReceiptData, { kasbonRecords, kasbonPayments }: Ledger): Lines {
  const { invoiceNumber, payableAmount } = receipt
  // Without the check, a receipt that has no number would take over a debt with an empty trxId.
  const debt = kasbonRecords.find(({ trxId }) => invoiceNumber !== '' && trxId === invoiceNumber)
  // The receipt's own down payment goes before that of the debt record, and the cash tendered
  // comes last. A 0 counts as given, and the result stays between 0 and the payable amount.
  const dp = Math.min(payableAmount, Math.max(0, receipt.kasbonDp ?? debt?.dpAmount ?? receipt.cashTendered))
  // The paid total of a known debt includes the down payment. Without a record, the figures of the
  // sale itself have to do.
  const { paidTotal, remaining } = debt
    ? calculateKasbonBalance(debt, kasbonPayments)
    : { paidTotal: dp, remaining: payableAmount - dp }
  // An empty date on the receipt gives way to that of the debt, and one of mere spaces is trimmed
  // to nothing and left out.
  const dueDate = (receipt.kasbonDueDate || debt?.dueDate)?.trim()
  const note = (receipt.kasbonNote || debt?.note)?.trim()
  return [
    `DP Tunai (${receipt.paymentMethod}): ${formatRupiah(dp)}`,
    paidTotal > dp && `Total Terbayar: ${formatRupiah(paidTotal)}`,
    remaining > 0 ? `*Sisa Piutang: ${formatRupiah(remaining)}*` : '*Status Kasbon: LUNAS*',
    dueDate && `Jatuh Tempo: ${dueDate}`,
    note && `Catatan: ${note}`,
  ]
}

/**
 * Brings its own rule, so that a receipt without a member doesn't get two rules in a row.
 */
function memberLines({ memberName, pointsRedeemed, memberPoints, memberTotalPoints }: ReceiptData): Lines {
  return [
    RULE,
    `Member: *${memberName}*`,
    pointsRedeemed > 0 && `Poin Ditukar: -${groupThousands(pointsRedeemed)} Poin`,
    memberPoints > 0 && `Poin Diperoleh: +${groupThousands(memberPoints)} Poin`,
    `Saldo Poin: *${groupThousands(memberTotalPoints)} Poin*`,
  ]
}
