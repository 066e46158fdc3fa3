import {
  formatDottedTimeWithSeconds,
  formatNumericDate,
  type SafeHtml,
  safeHtml,
  sanitizeImageUrl,
} from '../../domain/index.js'

/** The card for the counter, as the system's print dialog prints it. */
export function qrisCard(storeName: string, nmid: string, imageSource: unknown): SafeHtml {
  const address = sanitizeImageUrl(imageSource)
  return safeHtml`<div class="qris-card">
    <strong>QRIS PEMBAYARAN TOKO<br />${storeName.toUpperCase()}</strong>
    <p>NMID: ${nmid}</p>
    <p>${address ? safeHtml`<img src="${address}" alt="QRIS" />` : '[QRIS STANDAR PEMBAYARAN]'}</p>
    <p>Scan QRIS di atas menggunakan<br />M-Banking / E-Wallet Anda</p>
    <div>Dicetak: ${formatNumericDate()}, ${formatDottedTimeWithSeconds()}</div>
  </div>`
}
