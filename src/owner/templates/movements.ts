/*
 * Builds two screens on stock changes: the history of physical counts, and the wider list of goods
 * moving in and out. The second has a search, a type choice and an order choice, and all three
 * name render-mutations, so one redraw has to read them together. Both are exported as a single
 * piece, which the stock page places among its own sections.
 */
import { safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { badge } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does } from '../ui/controls.js'
import { listCaption, listChoice, listFilters, listSearch, section } from './section.js'

/**
 * The keys become the option values and the texts only what is shown, so a text can change freely
 * while a key cannot. 'all' must stay first, since listChoice starts on the first entry.
 */
const TYPES = {
  all: 'Semua Mutasi',
  IN_SUPPLIER: 'Masuk LPB',
  IN_REPACK: 'Masuk Repack',
  OUT_REPACK: 'Keluar Repack',
  OUT_SALE: 'Penjualan POS',
  RETURN_SALE: 'Retur Penjualan',
  SO_PLUS: 'Koreksi SO (+)',
  SO_MINUS: 'Koreksi SO (-)',
  OUT_DAMAGE: 'Rusak / Waste',
  OUT_SUPPLIER_RETURN: 'Retur Supplier',
  IN_SUPPLIER_REPLACEMENT: 'Ganti Supplier',
  ADJUST: 'Koreksi Manual / Batal LPB (Non-Laba)',
}

/**
 * date_desc comes first and is therefore the order at the start; moving another entry to the top
 * would change that default.
 */
const ORDERS = {
  date_desc: 'Terbaru',
  date_asc: 'Terlama',
  qty_desc: 'Qty Terbesar',
  qty_asc: 'Qty Terkecil',
  name_asc: 'Nama (A-Z)',
}

/**
 * This list has no filters of its own, so the empty text speaks of the period alone.
 */
const counts = section(
  'section-so-history',
  safeHtml`${listCaption('Catatan audit fisik berkala dan koreksi selisih stok.', badge('0 Penyesuaian', { id: 'so-badge-count' }))}
  ${cardTable(
    'so-history-tbody',
    ['No. SO / Ref', 'Waktu', 'Nama Produk & PLU', 'Status Selisih', 'Selisih', 'Catatan', 'Disahkan'],
    'Belum ada riwayat Stock Opname pada periode ini.',
  )}`,
)

/**
 * The template below puts no space before these attributes, so they must bring their own. The chip
 * starts hidden and unpressed.
 */
const chip = controlAttributes({ id: 'mutations-adjust-audit-chip', hidden: true, ...does('toggle-mutations-adjust') })

/**
 * The chip and the badge go to listCaption as one piece, because it takes a single count. They
 * have separate ids, so the number of manual corrections and the number of all movements can be
 * updated apart.
 */
const movements = section(
  'section-mutations-history',
  safeHtml`${listFilters(
    listSearch('mutations-search-input', 'Cari produk, barcode, no ref, atau operator...', 'render-mutations'),
    listChoice('mutations-type-filter', 'Jenis mutasi', 'render-mutations', TYPES),
    listChoice('mutations-sort-select', 'Urutan', 'render-mutations', ORDERS),
  )}
  ${listCaption(
    'Arus keluar-masuk stok: LPB, penjualan, retur, opname, dan koreksi manual.',
    safeHtml`<button type="button" aria-pressed="false"${chip}>0 Koreksi Manual</button>${badge('0 Mutasi', { id: 'mutations-badge-count' })}`,
  )}
  ${cardTable(
    'mutations-history-tbody',
    [
      'No. Ref / Mutasi',
      'Waktu',
      'Jenis Mutasi',
      'Nama Produk & Barcode',
      'Jumlah Qty',
      'Keterangan / Alasan',
      'Petugas / Operator',
    ],
    'Belum ada riwayat mutasi barang pada filter ini.',
  )}`,
)

/**
 * Counts come before movements, the same order as the "opname" and "mutasi" pills of the stock
 * header.
 */
export const movementSections = safeHtml`${counts}${movements}`
