/*
 * Turns completed receipt data into the HTML of a paper slip, from the store's header through
 * items, totals and payment to points and footer. receiptMarkup lays out the whole and leaves the
 * repeated or conditional parts to helpers that return SafeHtml, so that the pieces nest in one
 * template. A row that doesn't apply becomes an empty string.
 */
import {
  formatRupiah,
  groupThousands,
  isKasbonPaymentMethod,
  type SafeHtml,
  safeHtml,
  taxName,
} from '../../domain/index.js'
import type { ReceiptData, ReceiptLine } from './receipt_data.js'

const RULE = safeHtml`<hr />`

/** The receipt on the screen and for the system's print dialog. */
export function receiptMarkup(receipt: ReceiptData): SafeHtml {
  const { storeTagline, storeAddress, storePhone, discountAmount, pointDiscount, tax = 0 } = receipt
  // The time is cut to hours and minutes with colons, so 09.30.15 becomes 09:30. An empty time
  // gives way to the date.
  return safeHtml`<div class="sale-slip">
    <header>
      <b>${receipt.storeName}</b>
      ${storeTagline && safeHtml`<i>${storeTagline}</i>`}
      ${storeAddress && safeHtml`<span>${storeAddress}</span>`}
      ${storePhone && safeHtml`<span>Telp: ${storePhone}</span>`}
    </header>
    ${line(`No: ${receipt.invoiceNumber}`, receipt.time.replaceAll('.', ':').slice(0, 5) || receipt.date)}
    <p>Kasir: ${receipt.cashierName}</p>
    ${RULE}${receipt.items.map(itemLines)}${RULE}
    ${discountAmount > 0 ? line('Diskon Promo:', `-${formatRupiah(discountAmount)}`) : ''}
    ${tax > 0 ? line(`${taxName(receipt)}:`, formatRupiah(tax)) : ''}
    <section>
      ${boldLine('TOTAL:', formatRupiah(receipt.grandTotal))}
      ${pointDiscount > 0 ? line('Potongan Poin:', `-${formatRupiah(pointDiscount)}`) : ''}
      ${pointDiscount > 0 ? boldLine('Setelah Poin:', formatRupiah(receipt.payableAmount)) : ''}
      ${isKasbonPaymentMethod(receipt.paymentMethod) ? creditLines(receipt) : paymentLines(receipt)}
    </section>
    ${receipt.memberName ? memberLines(receipt) : ''}
    ${RULE}<footer>${receipt.receiptFooter.trim()}</footer>
  </div>`
}

function itemLines({ name, qty, price, subtotal }: ReceiptLine): SafeHtml {
  // The subtotal is taken from the data and not worked out again from qty and price.
  return safeHtml`<p><b>${name}</b></p>${line(`${qty} x ${formatRupiah(price)}`, safeHtml`<b>${formatRupiah(subtotal)}</b>`)}`
}

function paymentLines({ paymentMethod, cashTendered, changeAmount }: ReceiptData): SafeHtml[] {
  return [line(`Bayar (${paymentMethod}):`, formatRupiah(cashTendered)), line('Kembali:', formatRupiah(changeAmount))]
}

function creditLines({ paymentMethod, payableAmount, cashTendered, kasbonDp, kasbonDueDate }: ReceiptData): SafeHtml {
  // Keeps the down payment between 0 and the payable amount, so the rest is never below zero. With
  // 100.000 payable and no kasbonDp, 30.000 tendered leaves 70.000, and 120.000 tendered counts as
  // 100.000 and leaves 0. A kasbonDp of 0 counts as given.
  const dp = Math.min(payableAmount, Math.max(0, kasbonDp ?? cashTendered))
  return safeHtml`${line(`DP Tunai (${paymentMethod}):`, formatRupiah(dp))}
    ${boldLine('Sisa Piutang:', formatRupiah(payableAmount - dp))}
    ${kasbonDueDate ? line('Jatuh Tempo:', kasbonDueDate) : ''}`
}

/**
 * The balance is shown for a member even at zero, the redeemed and earned points only above it.
 */
function memberLines(receipt: ReceiptData): SafeHtml {
  const { memberName, pointsRedeemed, memberPoints, memberTotalPoints } = receipt
  return safeHtml`${RULE}${line('Member:', memberName ?? '')}
    ${pointsRedeemed > 0 ? line('Poin Ditukar:', `-${groupThousands(pointsRedeemed)} Poin`) : ''}
    ${memberPoints > 0 ? line('Poin Diperoleh:', `+${groupThousands(memberPoints)} Poin`) : ''}
    ${boldLine('Saldo Poin:', `${groupThousands(memberTotalPoints)} Poin`)}`
}

function line(left: string, right: string | SafeHtml): SafeHtml {
  return safeHtml`<p><span>${left}</span> <span>${right}</span></p>`
}

function boldLine(left: string, right: string): SafeHtml {
  return safeHtml`<p><b>${left}</b> <b>${right}</b></p>`
}
