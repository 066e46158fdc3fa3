/*
 * Builds the warehouse sections of the owner page: goods receipts, repacks, and waste with
 * supplier claims. The first two share one pattern, a search with a date range above a caption
 * with a count and a card table. The third puts three tiles above two tabs, each with a table in
 * its own pane. All of it is made once at load with zeros and empty texts, and the ids are what
 * later updates hold on to.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { iconButton } from '../../markup/controls.js'
import { tabBar } from '../../markup/dialog.js'
import { badge } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does, onChange } from '../ui/controls.js'
import { dayFirstDateField } from '../ui/date_field.js'
import { listCaption, listFilters, listSearch, section, taggedTile } from './section.js'

/**
 * Derives every id and action from `list`: `lpb` gives the fields `lpb-history-search`,
 * `lpb-filter-from` and `lpb-filter-to`, which all ask for `render-lpb`. Limiting `list` to two
 * literals lets the compiler check the composed name against the known render actions.
 */
function documentSearch(list: 'lpb' | 'repack', name: string, placeholder: string): SafeHtml {
  // `day('from', 'dari')` makes the field `lpb-filter-from` with the caption "LPB dari tanggal
  // (tgl/bln/th)". The English word goes into the id, the Indonesian one into the caption.
  const day = (end: string, word: string) =>
    dayFirstDateField(`${list}-filter-${end}`, `${name} ${word} tanggal (tgl/bln/th)`, onChange(`render-${list}`))
  return listFilters(
    listSearch(`${list}-history-search`, placeholder, `render-${list}`),
    safeHtml`<div class="day-range">${day('from', 'dari')}<span>s/d</span>${day('to', 'sampai')}</div>`,
  )
}

/**
 * The detail card below the table is a single hidden shell with an empty title and body, to be
 * filled for one receipt at a time. Its close button carries `hide-lpb-detail-inline`.
 */
const goodsReceipts = section(
  'section-lpb-history',
  safeHtml`${documentSearch('lpb', 'LPB', 'Cari supplier, no. faktur, atau no. LPB...')}
  ${listCaption('Daftar penerimaan barang masuk supplier. Ketuk kartu untuk detail item.', badge('0 Dokumen LPB', { id: 'lpb-history-badge' }))}
  ${cardTable(
    'lpb-history-tbody',
    ['No. LPB', 'Tanggal', 'Supplier', 'No. Faktur', 'Pembayaran', 'SKU', 'Qty', 'Total Nilai', 'Operator'],
    'Tidak ada dokumen LPB yang cocok.',
  )}
  <article id="lpb-detail-inline" class="card hidden">
    <header class="heading"><span id="lpb-detail-inline-title"></span>${iconButton('close', 'Tutup', does('hide-lpb-detail-inline'))}</header>
    <div id="lpb-detail-inline-body" class="document"></div>
  </article>`,
)

const repacks = section(
  'section-repack-history',
  safeHtml`${documentSearch('repack', 'Repack', 'Cari produk asal, hasil, barcode, atau operator...')}
  ${listCaption(
    'Konversi stok dari bal atau dus ke produk eceran. Nilai HPP dipindahkan ke produk hasil, jadi laba toko tidak berubah.',
    badge('0 Repack', { id: 'repack-history-badge' }),
  )}
  ${cardTable(
    'repack-history-tbody',
    [
      'No. Repack',
      'Tanggal & Waktu',
      'ASAL (Bal/Dus)',
      'HASIL (Eceran)',
      'HPP Baru / Pcs',
      'Total nilai',
      'Catatan',
      'Operator',
    ],
    'Tidak ada dokumen repack yang cocok.',
  )}`,
)

/**
 * Ties a tab to its pane by id: `wasteTab('retur', …, 'owner-sup-claims-pane-table')` gets the
 * button id `owner-waste-tab-btn-retur` and sends `retur` as `waste-tab`. The pane id has to equal
 * that of a div in the section below.
 */
function wasteTab(tab: string, text: string, pane: string) {
  return {
    tab,
    text,
    shows: [pane],
    id: `owner-waste-tab-btn-${tab}`,
    ...does('switch-waste-tab', { 'waste-tab': tab }),
  }
}

/**
 * Of the two panes only the claims start hidden, in step with the waste tab coming first; change
 * the order of the tabs and the `hidden` class has to move too. Tile texts without an id, such as
 * "Laba toko tidak berkurang", are fixed.
 */
const wasteAndClaims = section(
  'section-waste-returns-monitoring',
  safeHtml`<div class="tagged-tiles">
    ${taggedTile('Beban waste', badge('Potong Laba', { tone: 'bad' }), {
      figure: { id: 'owner-waste-total-loss', text: 'Rp 0' },
      foot: { id: 'owner-waste-total-qty', text: '0 Pcs dimusnahkan fisik' },
    })}
    ${taggedTile('Menunggu ganti', badge('0 Klaim', { id: 'owner-sup-claims-badge', tone: 'warn' }), {
      figure: { id: 'owner-sup-claims-pending-total', text: '0 Klaim (Rp 0)' },
      foot: { text: 'Laba toko tidak berkurang' },
    })}
    ${taggedTile('Klaim selesai', badge('Tuntas', { tone: 'ok' }), {
      figure: { id: 'owner-sup-claims-completed-total', text: '0 Klaim Selesai' },
      foot: { id: 'owner-sup-claims-completed-meta', text: 'Tukar barang & potong faktur/uang' },
    })}
  </div>
  ${tabBar('owner-waste', [
    wasteTab('waste', 'Pemusnahan (Waste)', 'owner-waste-pane-table'),
    wasteTab('retur', 'Retur ke supplier', 'owner-sup-claims-pane-table'),
  ])}
  <div id="owner-waste-pane-table">${cardTable(
    'owner-waste-tbody',
    [
      'Tgl & Waktu',
      'Produk Dimusnahkan',
      'Qty',
      'HPP Satuan',
      'Total Kerugian Modal',
      'Alasan / BAP',
      'Petugas / Auth',
    ],
    'Belum ada catatan pemusnahan barang.',
  )}</div>
  <div id="owner-sup-claims-pane-table" class="hidden">${cardTable(
    'owner-sup-claims-tbody',
    [
      'Tgl Retur',
      'Distributor / Supplier',
      'Produk Diretur',
      'Qty',
      'Nilai Klaim',
      'Kompensasi',
      'Status Klaim',
      'Petugas',
    ],
    'Belum ada klaim retur supplier tercatat.',
  )}</div>`,
)

export const warehouseSections = safeHtml`${goodsReceipts}${repacks}${wasteAndClaims}`
