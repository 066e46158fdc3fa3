/*
 * Builds the stock count dialog, in which physical shelf counts are set against the computer's
 * stock. A search field sits above running totals and a table to be filled through so-table-body,
 * and the footer sends the adjustment action.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { cameraSearch } from '../../../markup/product_search.js'
import { emptyState, figureCaption, plainTableFrame } from '../../../markup/records.js'

const ID = 'modal-stock-opname'

/**
 * Rows need seven cells in this order, with the physical count fifth, between the computer's stock
 * and the difference.
 */
const CAPTIONS = [
  'No',
  'PLU / Barcode',
  'Nama Produk',
  figureCaption('Stok Komputer'),
  'Hitungan Fisik Rak',
  'Selisih',
  figureCaption('Nilai Rupiah'),
]

/**
 * The empty state follows the table as a sibling, so it is in the markup even when the table has
 * rows.
 */
export const olderStockOpnameDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'table',
  modalBackdrop: true,
  noPrint: true,
  title: 'Stock Opname Toko (Penyesuaian Fisik vs Komputer)',
  subtitle: 'Ketik hasil hitungan fisik di rak toko, lalu klik Eksekusi Penyesuaian (Otorisasi OWNER/KEPALA TOKO).',
  body: safeHtml`
    ${cameraSearch('so-search-input')}
    <div class="running-totals">
      <span>Selisih Plus: <output id="so-summary-plus">+0 pcs</output></span>
      <span>Selisih Minus (Hilang): <output id="so-summary-minus">-0 pcs</output></span>
      <span>Nilai Selisih: <output id="so-summary-nominal">Rp 0</output></span>
    </div>
    ${plainTableFrame(CAPTIONS, 'so-table-body')}
    ${emptyState('Produk tidak ditemukan', 'Coba nama atau barcode lain.', { icon: 'search' })}`,
  footer: safeHtml`
    ${closeButton('Batal [ESC]', ID, 'close-modal')}
    ${button('Eksekusi Penyesuaian SO [OWNER/KEPALA TOKO]', {
      tone: 'primary',
      icon: 'checklist',
      click: 'execute-stock-adjustment',
    })}`,
})
