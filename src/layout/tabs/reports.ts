/*
 * Builds the markup of the sales report tab from static pieces: a toolbar with the period filter,
 * a foldable stock valuation, tiles with key figures, the bestsellers and a run of history tables.
 * No report data is read here; the figures start at zero or with a loading text, and their ids are
 * where real values can be put. Clicks are expressed as action names with data. The pieces are put
 * together once, at load time, in reportsTab.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button, type Content } from '../../markup/controls.js'
import { tabBar } from '../../markup/dialog.js'
import { badge, card, emptyState, figureCaption, statTile, type TextCaption, tableFrame } from '../../markup/records.js'

/**
 * Pairs of filter key and caption. The const assertion keeps the keys as literals, so removing
 * '30days' here makes the search for the preselected tab below fail to compile.
 */
const PERIODS = [
  ['today', 'Hari Ini'],
  ['7days', '7 Hari'],
  ['30days', '30 Hari'],
  ['all', 'Semua'],
] as const

/**
 * Each period becomes a pill whose key serves as tab name, as data and in its id, so '7days' gives
 * filter-report-7days. The preselected pill is looked up by key and not by a fixed number:
 * '30days' is at index 2 now and may move without harm. The caption of the censor button sits in a
 * span with its own id, so it can be changed without touching the icon.
 */
const tools = safeHtml`<div class="toolbar">
  ${tabBar(
    'report-period',
    PERIODS.map(([filter, text]) => ({
      text,
      id: `filter-report-${filter}`,
      click: 'set-report-filter',
      tab: filter,
      data: { filter },
    })),
    'pills',
    PERIODS.findIndex(([filter]) => filter === '30days'),
  )}
  ${button(safeHtml`<span id="btn-toggle-financial-censor-text">Buka Sensor Angka</span>`, {
    id: 'btn-toggle-financial-censor',
    icon: 'lock',
    click: 'toggle-financial-censor',
  })}
  ${button('Export Excel', { icon: 'spreadsheet', click: 'export-transactions-excel' })}
  ${button('Cetak Laporan', {
    icon: 'printer',
    title: 'Cetak ringkasan laporan penjualan ke printer thermal',
    click: 'print-current-sales-report',
  })}
  ${button('Dashboard Online', {
    id: 'btn-open-owner-dashboard-reports',
    icon: 'chart',
    click: 'open-owner-dashboard',
  })}
</div>`

/**
 * The bar is a single button that shows three sums even while the details are folded. Its
 * aria-expanded is false because the content starts hidden; whatever opens the content has to
 * change both, or screen readers are told the wrong state. The aria-controls value must stay equal
 * to the id of the content.
 */
const valuation = safeHtml`<section class="card valuation">
  <button type="button" aria-expanded="false" aria-controls="report-valuation-content"${controlAttributes({
    click: 'toggle-valuation-accordion',
  })}>
    <strong>Valuasi Inventori Toko (Real-Time):</strong>
    <output id="rep-val-bar-hpp">Modal: Memuat...</output>
    <output id="rep-val-bar-retail">Jual: Memuat...</output>
    <output id="rep-val-bar-profit">Laba: Memuat...</output>
    <span>Rincian Lengkap <span id="report-valuation-chevron">▼</span></span>
  </button>
  <div id="report-valuation-content" class="stack hidden">
    <div class="heading">
      <h3>Rincian Valuasi Aset Inventori Toko (Real-Time Stok &amp; Rupiah)</h3>
      ${badge('Memuat SKU...', { id: 'rep-val-badge-sku' })}
    </div>
    <div class="tiles">
      ${statTile('Nilai Modal Aset Barang (HPP)', 'Rp 0', {
        id: 'rep-val-card-hpp',
        foot: twoNotes('Modal Tertanam di Rak', 'Modal Fisik'),
      })}
      ${statTile('Total Fisik Stok Barang', '0 Pcs', {
        id: 'rep-val-card-qty',
        foot: twoNotes(safeHtml`<span id="rep-val-card-sku">0 Jenis Produk (SKU)</span>`, 'Toko & Gudang'),
      })}
      ${statTile('Potensi Nilai Penjualan', 'Rp 0', {
        id: 'rep-val-card-retail',
        foot: twoNotes('Jika Semua Stok Terjual', 'Gross Retail'),
      })}
      ${statTile('Proyeksi Laba dari Stok', 'Rp 0', {
        id: 'rep-val-card-profit',
        foot: twoNotes(safeHtml`<span id="rep-val-card-margin">Estimasi Margin 0%</span>`, 'Profit Toko'),
      })}
    </div>
  </div>
</section>`

/**
 * Puts two short notes into the foot of a tile. It has to remain a function declaration:
 * valuation, further up, calls it while the module loads, and a constant declared down here would
 * not be ready by then. A note may be plain text or markup, which lets a caller give one of them
 * an id.
 */
function twoNotes(first: Content, second: Content): SafeHtml {
  return safeHtml`<span class="two-notes"><span>${first}</span><span>${second}</span></span>`
}

/**
 * Written out by hand because this tile is itself a button: it opens the goods receipt dialog on
 * its history tab. The button for a new receipt in the table further down opens the same dialog
 * with 'form' instead.
 */
const goodsReceipts = safeHtml`<button type="button" class="stat"${controlAttributes({
  title: 'Klik untuk membuka riwayat LPB lengkap',
  click: 'open-vel-modal',
  data: { 'modal-id': 'vel-modal-lpb', 'lpb-tab': 'history' },
})}>
  <span>Penerimaan (LPB) <kbd class="wide-only">F7 ↗</kbd></span>
  <output id="report-total-lpb-val">Rp 0</output>
  <small id="report-total-lpb-count">0 Dokumen Masuk</small>
</button>`

/**
 * Sales, refunds and net turnover stand in the order of the sum that the captions describe: with
 * sales of 100.000 and refunds of 10.000 the net tile would be 90.000. The stock count and profit
 * tiles have a second id in their foot, for a detail that changes apart from the main figure.
 */
const figures = safeHtml`<div class="tiles">
  ${statTile('Omzet Kotor', 'Rp 0', { id: 'report-total-omzet-gross', foot: 'Total Penjualan' })}
  ${statTile('Retur & Refund', 'Rp 0', { id: 'report-total-refund', foot: 'Pengembalian Uang' })}
  ${statTile('Omzet Bersih (Net)', 'Rp 0', { id: 'report-total-omzet', foot: 'Omzet - Retur' })}
  ${statTile('Total Modal (HPP)', 'Rp 0', { id: 'report-total-cost', foot: 'Harga Beli Bersih' })}
  ${statTile('Selisih Stock Opname', 'Rp 0', {
    id: 'report-total-so-diff',
    foot: safeHtml`<span id="report-so-detail">Audit Fisik (0 pcs)</span>`,
  })}
  ${statTile('Laba Bersih Toko', 'Rp 0', {
    id: 'report-total-profit',
    foot: safeHtml`Margin: <span id="report-avg-margin">0%</span> (Net SO)`,
  })}
  ${statTile('Struk Transaksi', '0', { id: 'report-total-transactions', foot: 'Volume Penjualan' })}
  ${goodsReceipts}
</div>`

/**
 * The list starts empty and is directly followed by its empty state. Keep the two side by side if
 * the markup is rearranged, as the same pairing is used for the tables below.
 */
const bestsellers = card(
  safeHtml`<div id="top-snacks-container" class="list"></div>${emptyState('Belum ada produk terjual pada periode ini', '', { icon: 'chart' })}`,
  { heading: 'Top 10 Produk Terlaris' },
)

/**
 * What sets one history table apart from the next. The action is optional, and bodyId names the
 * table body that receives the rows, so it must be unique in the page.
 */
interface History {
  title: string
  action?: SafeHtml
  captions: readonly TextCaption[]
  bodyId: string
  empty: string
}

/**
 * The order here is the order on the page. Captions define the columns, so adding or moving one
 * calls for the same change in the rows written into that body; figureCaption marks the columns
 * that hold amounts or quantities. The sales table has no action, as its entries come from the
 * till and not from a form opened here.
 */
const HISTORIES: readonly History[] = [
  {
    title: 'Riwayat Struk Penjualan Kasir (30 Hari Terakhir)',
    captions: [
      'No. Struk',
      'Waktu',
      'Kasir',
      'Rincian Barang',
      figureCaption('Total Bayar'),
      figureCaption('Laba'),
      'Metode',
      'Aksi',
    ],
    bodyId: 'transactions-table-body',
    empty: 'Belum ada penjualan pada periode ini',
  },
  {
    title: 'Riwayat Retur Penjualan',
    action: button('+ Retur Baru', { click: 'open-retur-modal' }),
    captions: [
      'No. Retur',
      'No. Struk Asal',
      'Waktu',
      'Alasan Retur',
      figureCaption('Refund'),
      'Status',
      'Kasir',
      'Aksi',
    ],
    bodyId: 'returns-table-body',
    empty: 'Belum ada retur penjualan',
  },
  {
    title: 'Riwayat Stock Opname (Audit Fisik Rak vs Komputer)',
    action: button('+ SO Toko [F6]', { click: 'open-vel-modal', data: { 'modal-id': 'vel-modal-so' } }),
    captions: [
      'No. SO / Ref',
      'Waktu',
      'Nama Produk & PLU',
      'Status Selisih',
      figureCaption('Selisih Fisik'),
      'Catatan / Alasan',
      'Pejabat Pengesah',
    ],
    bodyId: 'so-history-table-body',
    empty: 'Belum ada stock opname',
  },
  {
    title: 'Riwayat Klerk / Closing Shift Kasir (Rekonsiliasi Kas Laci)',
    action: button('+ Klerk Shift [F8]', { click: 'open-klerk-modal' }),
    captions: [
      'No. Klerk',
      'Waktu Closing',
      'Kasir & Shift',
      figureCaption('Modal Awal'),
      figureCaption('Tunai Komputer'),
      figureCaption('Fisik Laci'),
      figureCaption('Selisih'),
      'Status',
      'Aksi',
    ],
    bodyId: 'klerk-history-table-body',
    empty: 'Belum ada closing shift',
  },
  {
    title: 'Riwayat Penerimaan Barang Masuk (LPB per Supplier)',
    action: button('+ Terima LPB [F7]', {
      click: 'open-vel-modal',
      data: { 'modal-id': 'vel-modal-lpb', 'lpb-tab': 'form' },
    }),
    captions: [
      'No. LPB',
      'Waktu',
      'Supplier',
      'No. Faktur',
      'Bayar',
      'Item / Qty',
      figureCaption('Total Nilai'),
      'Aksi',
    ],
    bodyId: 'report-lpb-table-body',
    empty: 'Belum ada penerimaan barang',
  },
]

/**
 * Turns each description into a card of heading, table and empty state. A missing action becomes
 * an empty string, so the heading of the sales table holds just its title.
 */
const histories = HISTORIES.map(({ title, action, captions, bodyId, empty }) =>
  card(safeHtml`
    <div class="heading"><h3>${title}</h3>${action ?? ''}</div>
    ${tableFrame(captions, bodyId)}${emptyState(empty, '', { icon: 'document' })}`),
)

/**
 * The list of history cards is inserted as an array, so a further entry in HISTORIES shows up here
 * by itself.
 */
export const reportsTab = safeHtml`<section id="tab-reports" class="tab-page hidden">
  <header class="tab-heading">
    <h2>Laporan Penjualan &amp; Laba Rugi</h2>
    <p>Analisis pendapatan 30 hari penuh, modal HPP, dan ranking produk terlaris.</p>
  </header>
  ${tools}${valuation}${figures}${bestsellers}${histories}
</section>`
