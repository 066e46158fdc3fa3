/*
 * Builds the stock part of the dashboard: a header with two levels of navigation, then the screens
 * for low stock, asset value and days of stock, followed by those for movements and the warehouse.
 * The header's upper bar chooses between inventory and warehouse, and each of these has its own
 * row of pills. The screens hold only starting texts and zeros. Figures and rows are written in
 * later by id, and the days-of-stock filters ask for a redraw by action name.
 */
import { safeHtml } from '../../domain/index.js'
import { badge, statTile } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does, segmentBar } from '../ui/controls.js'
import { movementSections } from './movements.js'
import { listCaption, listChoice, listFilters, listSearch, section } from './section.js'
import { warehouseSections } from './warehouse.js'

/**
 * The keys travel as inv-seg data, so they must stay the names that set-inv-seg knows; the texts
 * are free to change.
 */
const INVENTORY_PILLS = {
  menipis: 'Stok menipis',
  valuasi: 'Valuasi aset',
  dsi: 'Ketahanan (DSI)',
  opname: 'Stock opname',
  mutasi: 'Mutasi barang',
}
/**
 * Kept apart from the inventory pills because these keys go to another action, as gudang-seg.
 */
const WAREHOUSE_PILLS = { lpb: 'Penerimaan (LPB)', repack: 'Repacking', waste: 'Waste dan retur' }

/**
 * The header and the warehouse pills start hidden while the inventory pills do not, so inventory
 * is what shows first once the header appears. The two upper buttons carry only a stok-subtab data
 * attribute and no action through does(), so their clicks must be found by that attribute.
 */
const header = safeHtml`<header id="owner-stok-header-wrap" class="tab-header hidden">
  <h2>Stok</h2>
  ${segmentBar({ id: 'owner-stok-subtab-bar', look: 'segments', label: 'Sub-tab Stok dan Gudang' }, [
    { id: 'stok-subtab-btn-inventori', text: 'Stok & Inventori', data: { 'stok-subtab': 'inventori' } },
    { id: 'stok-subtab-btn-gudang', text: 'Pembelian & Gudang', data: { 'stok-subtab': 'gudang' } },
  ])}
  ${segmentBar(
    { id: 'owner-inventori-pills', look: 'pills' },
    Object.entries(INVENTORY_PILLS).map(([segment, text]) => ({
      text,
      ...does('set-inv-seg', { 'inv-seg': segment }),
    })),
  )}
  ${segmentBar(
    { id: 'owner-gudang-pills', look: 'pills', hidden: true },
    Object.entries(WAREHOUSE_PILLS).map(([segment, text]) => ({
      text,
      ...does('set-gudang-seg', { 'gudang-seg': segment }),
    })),
  )}
</header>`

/**
 * The limit of 5 pieces is only wording in this caption. Changing it does not change which
 * products are listed, so the text and the selection must be kept equal.
 */
const lowStock = section(
  'section-low-stock',
  safeHtml`${listCaption(
    'Stok rak 5 pcs atau kurang. Segera order ulang (PO) ke supplier agar produk favorit tidak kosong.',
    badge('0 Kritis', { id: 'low-stock-badge-count', tone: 'warn' }),
  )}
  ${cardTable(
    'low-stock-tbody',
    ['Nama Produk', 'PLU / Barcode', 'Kategori', 'Harga Modal (HPP)', 'Harga Jual', 'Sisa Stok', 'Aksi Supplier'],
    'Memuat data stok menipis...',
  )}`,
)

/**
 * Figures and changing footnotes have separate ids, so a footnote that changes is wrapped in a
 * span of its own. The one under potential sales has none, as its text is fixed.
 */
const valuation = section(
  'section-inventory-valuation',
  safeHtml`<article class="card hero">
    <div>
      <h2>Nilai modal aset barang (HPP)</h2>
      <output id="kpi-inventory-asset-cost">Rp 0</output>
      <p class="together">
        ${badge('Memuat Aset...', { id: 'kpi-inventory-sku-badge' })}<small>Uang modal tertanam di rak dan gudang</small>
      </p>
    </div>
  </article>
  <div class="tiles">
    ${statTile('Total fisik stok', '0 Pcs', { id: 'kpi-inventory-qty', foot: safeHtml`<span id="kpi-inventory-sku-count">0 Jenis Produk (SKU)</span>` })}
    ${statTile('Potensi penjualan', 'Rp 0', { id: 'kpi-inventory-asset-retail', foot: 'Jika seluruh stok terjual' })}
    ${statTile('Proyeksi laba stok', 'Rp 0', { id: 'kpi-inventory-profit-projection', tone: 'ok', foot: safeHtml`<span id="kpi-inventory-margin-projection">Potensi Margin: 0%</span>` })}
  </div>`,
)

/**
 * By the caption's formula, 20 pieces left and 14 sold in 7 days give 20 ÷ 2 = 10 days, which
 * falls under "Optimal". A product without sales has a rate of 0 and no number of days, hence its
 * own status. The period's name must follow the filter, because the rate depends on it.
 */
const daysOfStock = section(
  'section-dsi-analysis',
  safeHtml`${listFilters(
    listSearch('dsi-search-input', 'Cari nama produk atau PLU barcode...', 'render-dsi'),
    listChoice('dsi-status-filter', 'Status', 'render-dsi', {
      all: 'Semua Status',
      kritis: 'Kritis (≤ 3 Hari)',
      menipis: 'Menipis (4 - 7 Hari)',
      optimal: 'Optimal (8 - 21 Hari)',
      overstock: 'Overstock (> 21 Hari)',
      unsold: 'Belum Terjual',
    }),
    listChoice('dsi-sort-select', 'Urutan', 'render-dsi', {
      dsi_asc: 'DSI Terendah',
      dsi_desc: 'DSI Tertinggi',
      sales_desc: 'Terlaris',
      stock_asc: 'Stok Terkecil',
      stock_desc: 'Stok Terbanyak',
      name_asc: 'Nama (A-Z)',
    }),
  )}
  ${listCaption(safeHtml`Estimasi ketahanan stok: sisa stok ÷ rata-rata penjualan per hari, periode <b id="dsi-period">Hari Ini</b>.`, badge('0 Produk', { id: 'dsi-badge-count' }))}
  ${cardTable(
    'dsi-tbody',
    ['Produk', 'PLU & Kategori', 'Stok', 'Terjual', 'Laju/hari', 'DSI', 'Status Ketahanan', 'Rekomendasi / Aksi'],
    'Tidak ada data produk yang sesuai dengan filter.',
  )}`,
)

/**
 * After the header, the first five screens stand in the order of the inventory pills, from low
 * stock to movements, and the warehouse comes last.
 */
export const OWNER_INVENTORY_AUDIT_SECTIONS_SAFE_HTML = safeHtml`${header}${lowStock}${valuation}${daysOfStock}${movementSections}${warehouseSections}`
