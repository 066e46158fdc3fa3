/*
 * Writes the message that tells a customer how a debt on store credit stands. The amounts come
 * from calculateKasbonBalance, and small helpers supply the lines for the store, the goods and the
 * instalments. These are put in order in one array, from which empty entries are dropped before
 * joining. The text is only returned; sending it is up to the caller.
 */
import { amountOf, filledText, toTrimmedText } from '../base/fields.js'
import { formatRupiah } from '../base/money.js'
import { type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import type { StoreSettings } from '../shop/settings.js'
import { calculateKasbonBalance, type KasbonPaymentRecord, type KasbonRecord, paymentsOf } from './kasbon.js'

const RULE = '-'.repeat(30)

/**
 * Several stored names share a label: "edc" is shown as a transfer. The keys are in small letters,
 * as the lookup expects.
 */
const METHOD_LABELS = new Map([
  ['cash', 'Tunai'],
  ['tunai', 'Tunai'],
  ['qris', 'QRIS'],
  ['transfer', 'Transfer'],
  ['edc', 'Transfer'],
  ['retur_credit', 'Potongan Retur'],
])

/** The WhatsApp message on a debt: a reminder while money is owed, then the proof that it is paid. */
export function buildKasbonReminderText(
  account: KasbonRecord,
  payments: readonly KasbonPaymentRecord[] = [],
  sale?: unknown,
  store: StoreSettings = {},
): string {
  const { principal, dpAmount, paidTotal, remaining, isOverdue } = calculateKasbonBalance(account, payments)
  // Decides heading, total and closing sentence together, so that they can't contradict each
  // other.
  const isPaidOff = remaining === 0
  const owed = formatRupiah(remaining)
  // An optional line is an empty text, null or false when it has nothing to say, and the filter at
  // the end removes it. A blank line can't be added as an empty text for the same reason.
  return [
    ...storeLines(store),
    RULE,
    isPaidOff ? '*BUKTI LUNAS KASBON*' : '*PENGINGAT TAGIHAN KASBON*',
    `Pelanggan : ${account.memberName}`,
    `No. Struk : ${account.trxId || account.id}`,
    `Tgl Nota  : ${account.date} ${account.time}`.trimEnd(),
    account.dueDate && `Jatuh Tempo: ${account.dueDate}${isOverdue ? ' (LEWAT TEMPO)' : ''}`,
    ...itemLines(sale),
    RULE,
    '*Rincian Pembayaran:*',
    `Total Tagihan : ${formatRupiah(principal)}`,
    dpAmount > 0 && `DP Tunai      : ${formatRupiah(dpAmount)}`,
    ...instalmentLines(paymentsOf(account, payments)),
    `Total Terbayar: ${formatRupiah(paidTotal)}`,
    isPaidOff ? '*Status       : LUNAS*' : `*Sisa Piutang : ${owed}*`,
    account.note && `Catatan: ${account.note}`,
    RULE,
    isPaidOff
      ? 'Terima kasih, tagihan kasbon Anda telah lunas.'
      : `Mohon kesediaannya untuk melunasi sisa tagihan sebesar ${owed}. Terima kasih.`,
  ]
    .filter(Boolean)
    .join('\n')
}

function storeLines(store: StoreSettings) {
  const [tagline, address, phone] = [store.storeTagline, store.storeAddress, store.storePhone].map(toTrimmedText)
  return [
    `*${filledText(store, ['storeName'], 'Toko').toUpperCase()}*`,
    tagline && `_${tagline}_`,
    address,
    phone && `Telp/WA: ${phone}`,
  ]
}

/**
 * Brings its own rule, so a message without goods doesn't show two in a row.
 */
function itemLines(sale: unknown): string[] {
  const { items } = toPlainRecord(sale)
  return Array.isArray(items) && items.length > 0
    ? [RULE, '*Rincian Belanja:*', ...items.map((item) => itemLine(toPlainRecord(item)))]
    : []
}

function itemLine(item: PlainRecord): string {
  // A missing quantity or a zero counts as one piece.
  const qty = amountOf(item, ['qty']) || 1
  const price = amountOf(item, ['price'])
  // A subtotal in the sale goes first; otherwise 2 x 45,000 gives 90,000.
  const subtotal = amountOf(item, ['subtotal'], qty * price)
  return `- ${filledText(item, ['name'], 'Produk')} (${qty} x ${formatRupiah(price)}) = ${formatRupiah(subtotal)}`
}

function instalmentLines(payments: readonly KasbonPaymentRecord[]): string[] {
  // The down payment has a line of its own above and is left out here. The filter also makes a new
  // array, so the sort doesn't touch the caller's.
  const instalments = payments
    .filter((payment) => !payment.isDp)
    .sort((a, b) => paidAt(a).localeCompare(paidAt(b)))
    .map(({ date, paymentMethod, amount }, index) => {
      // Numbered after sorting, so 1 is the oldest instalment.
      return `  ${index + 1}. ${date} (${describeKasbonPaymentMethod(paymentMethod)}): ${formatRupiah(amount)}`
    })
  return instalments.length > 0 ? ['Riwayat Cicilan:', ...instalments] : []
}

function paidAt(payment: KasbonPaymentRecord): string {
  // ISO times sort correctly as text. A bare date comes before a time on the same day, because it
  // is the shorter beginning of it.
  return payment.createdAt || payment.date
}

/**
 * An empty method counts as cash and gives "Tunai". A name without a label is shown in capitals,
 * as "voucher" becomes "VOUCHER".
 */
export function describeKasbonPaymentMethod(method: string): string {
  const name = toTrimmedText(method).toLowerCase() || 'cash'
  return METHOD_LABELS.get(name) ?? name.toUpperCase()
}
