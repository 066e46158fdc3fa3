/*
 * Builds the transactions part of the owner page: a header with segments and a search field,
 * followed by receipts, returns, shifts and the best sellers. It is fixed markup made once at
 * load, in which the lists hold only their "nothing yet" text. Rows are meant to replace that text
 * later, found by the id of the table body or list.
 */
import { safeHtml } from '../../domain/index.js'
import { badge } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does, segmentBar } from '../ui/controls.js'
import { listCaption, listSearch, section } from './section.js'
import { shiftsSection } from './shifts.js'
import { NO_SALES } from './summary.js'

/**
 * The order counts: `Object.entries` keeps it for the buttons, and `segmentBar` marks the first
 * one, `struk`, as chosen. The keys travel as `tx-seg`, the texts are only shown.
 */
const SEGMENTS = { struk: 'Struk', retur: 'Retur', klerk: 'Klerk', top10: 'Top 10' }

const header = safeHtml`<header id="owner-tx-header-wrap" class="tab-header hidden">
  <h2>Transaksi</h2>
  ${segmentBar(
    { id: 'owner-tx-seg-bar', look: 'segments', label: 'Segmen transaksi' },
    Object.entries(SEGMENTS).map(([segment, text]) => ({ text, ...does('set-tx-seg', { 'tx-seg': segment }) })),
  )}
  <div id="owner-tx-search-wrap">
    ${listSearch('owner-tx-search', 'Cari nomor, kasir, atau produk', 'filter-tx-search')}
  </div>
</header>`

const receipts = section(
  'section-live-feed',
  cardTable(
    'live-transactions-tbody',
    ['No. Struk', 'Waktu', 'Kasir', 'Rincian Belanja', 'Total', 'Laba', 'Metode'],
    'Belum ada transaksi pada periode ini.',
  ),
)

const returns = section(
  'section-returns-history',
  safeHtml`${listCaption('Pengembalian barang dan refund dana terverifikasi kasir.', badge('0 Retur', { id: 'returns-badge-count' }))}
  ${cardTable(
    'returns-tbody',
    ['No. Retur', 'No. Struk Asal', 'Waktu', 'Alasan Retur', 'Total Refund', 'Status Stok', 'Kasir'],
    'Tidak ada riwayat retur penjualan pada periode ini.',
  )}`,
)

/**
 * A plain list instead of a card table, starting with the same sentence as the best sellers in the
 * summary.
 */
const topTen = section(
  'section-top10-products',
  safeHtml`${listCaption('Produk dengan kuantitas penjualan tertinggi pada periode aktif.')}
    <div id="top-products-list" class="card ranking"><p>${NO_SALES}</p></div>`,
)

export const OWNER_CHARTS_AND_FEED_SAFE_HTML = safeHtml`${header}${receipts}${returns}${shiftsSection}${topTen}`
