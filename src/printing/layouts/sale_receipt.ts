/*
 * Lays out the receipt a customer gets for a sale. One writer passes from the head through the
 * sold items, the totals, the payment, the member's points and the footer, each part adding its
 * rows in that order. The payment part differs for a sale on credit, which shows a down payment
 * and the remaining debt instead of money tendered and change. Amounts come from the record, and
 * payableOf settles what is due after points for both the totals and the credit part.
 */
import { formatRupiahSimple, isKasbonPaymentMethod, readSaleDetails, taxName } from '../../domain/index.js'
import { EscPosWriter } from '../escpos/escpos_writer.js'
import { Fields } from '../fields.js'
import { money, storeNameOf, writeItem } from './slip_parts.js'

const DEFAULT_FOOTER = 'Terima kasih atas kunjungan Anda.\nBarang yang dibeli tidak dapat ditukar.'

export function layoutSaleReceipt(data: object, paper = '58mm'): Uint8Array {
  const sale = new Fields(data)
  const slip = new EscPosWriter(paper)
  writeHead(slip, sale)
  for (const item of sale.list('items')) writeSoldItem(slip, item)
  writeTotals(slip, sale, `${taxName(readSaleDetails(data))}:`)
  if (isKasbonPaymentMethod(sale.text('paymentMethod'))) writeCredit(slip, sale)
  else writeTender(slip, sale)
  writeMember(slip, sale)
  slip.horizontalRule('=').alignCenter()
  // Each line of the footer becomes a paragraph of its own, so line breaks in the store's text are
  // kept and long lines still wrap.
  for (const line of (sale.text('receiptFooter') || DEFAULT_FOOTER).split('\n')) slip.paragraph(line.trim())
  return slip.feedAndCut().getBytes()
}

function writeHead(slip: EscPosWriter, sale: Fields): void {
  const phone = sale.text('storePhone')
  slip.alignCenter().bold().paragraph(storeNameOf(sale)).bold(false)
  // An empty phone number stays empty through the `&&`, so no bare "Telp:" is printed.
  for (const line of [sale.text('storeTagline'), sale.text('storeAddress'), phone && `Telp: ${phone}`]) {
    if (line) slip.paragraph(line)
  }
  // "14.05.33" becomes "14:05". A sale without a time shows its date in the same place.
  const time = sale.text('time').replaceAll('.', ':').slice(0, 5) || sale.text('date')
  slip.horizontalRule('=').alignLeft()
  slip.fittingRow(`No: ${sale.text('invoiceNumber')}`, time)
  slip.fittingRow(`Kasir: ${sale.text('cashierName')}`, `Meja: ${sale.text('terminalSlot') || 'K1'}`)
  slip.horizontalRule()
}

function writeSoldItem(slip: EscPosWriter, item: Fields): void {
  const tier = item.text('tier')
  // Tier A and a missing tier go unmarked, while tier B gives "10 x 3.200 [B]".
  const mark = tier === '' || tier === 'A' ? '' : ` [${tier}]`
  const reckoning = `${item.amount('qty')} x ${formatRupiahSimple(item.amount('price'))}${mark}`
  writeItem(slip, item.text('name'), reckoning, item.amount('subtotal'))
}

function writeTotals(slip: EscPosWriter, sale: Fields, taxLabel: string): void {
  // These rows are left out unless their amount is above 0. The tax row is informative when the
  // tax is included: the total isn't computed from the rows here.
  const [discount, points, tax] = [sale.amount('discountAmount'), sale.amount('pointDiscount'), sale.amount('tax')]
  slip.horizontalRule().fittingRow('Subtotal:', money(sale.amount('subtotal')))
  if (discount > 0) slip.fittingRow(`${sale.text('discountLabel') || 'Diskon'}:`, `-${money(discount)}`)
  if (tax > 0) slip.fittingRow(taxLabel, money(tax))
  slip
    .bold()
    .fittingRow('TOTAL:', money(sale.amount('grandTotal')))
    .bold(false)
  // Points are a way to pay, so they come off below the total; what is left is what the customer was asked for.
  if (points <= 0) return
  slip
    .fittingRow('Potongan Poin:', `-${money(points)}`)
    .bold()
    .fittingRow('Setelah Poin:', money(payableOf(sale)))
    .bold(false)
}

function payableOf(sale: Fields): number {
  // A recorded payable amount wins, even if it is 0. Otherwise 30000 with 1000 in points gives
  // 29000, and points beyond the total give 0 rather than a negative amount.
  return Math.max(0, sale.given('payableAmount') ?? sale.amount('grandTotal') - sale.amount('pointDiscount'))
}

function writeTender(slip: EscPosWriter, sale: Fields): void {
  slip.fittingRow(`Bayar (${sale.text('paymentMethod')}):`, money(sale.amount('cashTendered')))
  slip.fittingRow('Kembali:', money(sale.amount('changeAmount')))
}

function writeCredit(slip: EscPosWriter, sale: Fields): void {
  const owed = payableOf(sale)
  // Kept between 0 and what is owed, so the debt printed below can't be negative: 80000 down on
  // 50000 counts as 50000 and leaves 0.
  const downPayment = Math.min(owed, Math.max(0, sale.given('kasbonDp', 'cashTendered') ?? 0))
  const dueDate = sale.text('kasbonDueDate')
  slip.fittingRow(`DP Tunai (${sale.text('paymentMethod')}):`, money(downPayment))
  slip
    .bold()
    .fittingRow('Sisa Piutang:', money(owed - downPayment))
    .bold(false)
  if (dueDate) slip.fittingRow('Jatuh Tempo:', dueDate)
}

function writeMember(slip: EscPosWriter, sale: Fields): void {
  const member = sale.part('member')
  const name = sale.text('memberName') || member.text('name')
  // Without a name the whole block is left out, points included.
  if (!name) return
  // A 0 on the sale falls through to the member's own figure here, whereas the balance below uses
  // `??`, so a balance of 0 given on the sale stands.
  const redeemed = sale.amount('pointsRedeemed') || member.amount('pointsRedeemed')
  const earned = sale.amount('memberPoints') || member.amount('pointsEarned')
  const balance = sale.given('memberTotalPoints') ?? member.amount('totalPoints')
  // "Member:" and a space take 8 columns, which leaves 24 for the name on 58 mm paper.
  slip.horizontalRule().fittingRow('Member:', name.slice(0, slip.columnWidth - 8))
  if (redeemed > 0) slip.fittingRow('Poin Ditukar:', `-${formatRupiahSimple(redeemed)} Poin`)
  if (earned > 0) slip.fittingRow('Poin Didapat:', `+${formatRupiahSimple(earned)} Poin`)
  slip.fittingRow('Saldo Poin:', `${formatRupiahSimple(balance)} Poin`)
}
