import { safeHtml } from '../../domain/index.js'
import { searchField } from '../../markup/controls.js'
import { cardTable } from '../ui/card_table.js'
import { does, onInput, segmentBar } from '../ui/controls.js'
import { listCaption, section } from './section.js'
import { NO_SALES } from './summary.js'

const SEGMENTS = { struk: 'Struk', retur: 'Retur', klerk: 'Klerk', top10: 'Top 10' }
const SEARCH = 'Cari nomor, kasir, atau produk'

const header = safeHtml`<header id="owner-tx-header-wrap" class="tab-header hidden">
  <h2>Transaksi</h2>
  ${segmentBar(
    { id: 'owner-tx-seg-bar', look: 'segments', label: 'Segmen transaksi' },
    Object.entries(SEGMENTS).map(([segment, text]) => ({ text, ...does('set-tx-seg', { 'tx-seg': segment }) })),
  )}
  <div id="owner-tx-search-wrap">
    ${searchField({ id: 'owner-tx-search', label: SEARCH, placeholder: SEARCH, ...onInput('filter-tx-search') })}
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

const topTen = section(
  'section-top10-products',
  safeHtml`${listCaption('Produk dengan kuantitas penjualan tertinggi pada periode aktif.')}
    <div id="top-products-list" class="card ranking"><p>${NO_SALES}</p></div>`,
)

export const transactionSections = safeHtml`${header}${receipts}${topTen}`
