/*
 * Renders the card that offers the last automatic backup for a restore, with its time and the
 * number of products and sales in it.
 */
import {
  formatDottedTime,
  formatShortDate,
  type PlainRecord,
  type SafeHtml,
  safeHtml,
  toPlainRecord,
} from '../../domain/index.js'
import { button } from '../../markup/controls.js'
import { badge, card } from '../../markup/records.js'

/** "10 Nov 2026, 12.05"; nothing for what is no time. */
export function backupTime(stamp: unknown): string | undefined {
  // Date.parse gives NaN for text that is no date, so the formatters below get only stamps that
  // can be parsed.
  if (typeof stamp !== 'string' || Number.isNaN(Date.parse(stamp))) return undefined
  return `${formatShortDate(stamp)}, ${formatDottedTime(stamp)}`
}

export function snapshotCard({ backupDate, prodCount, trxCount, data }: PlainRecord): SafeHtml {
  const { products, transactions } = toPlainRecord(data)
  // A noted count wins, even a 0. Only null or undefined falls back to the list's length, and to 0
  // where there is no list.
  const count = (noted: unknown, list: unknown) => noted ?? (Array.isArray(list) ? list.length : 0)
  return card(safeHtml`
    <div class="heading"><h3>📦 Cadangan Terakhir Terdeteksi</h3>${badge(backupTime(backupDate) ?? 'Tersimpan')}</div>
    <p class="field-note">Isi: ${count(prodCount, products)} SKU • ${count(trxCount, transactions)} Transaksi</p>
    ${button('⚡ Pulihkan Otomatis (1-Klik Tanpa Cari File)', { click: 'restore-auto-snapshot' })}`)
}
