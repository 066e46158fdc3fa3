/*
 * Builds the product search dialog, where typing sends the search action and results belong in the
 * empty list below the field.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, searchField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { tellsMarkOf } from '../../../shell/marked_row.js'

const ID = 'modal-find-product'
/**
 * Shared by the list's id and by tellsMarkOf on the search field, so both keep naming the same
 * element if the id changes.
 */
const LIST = 'find-product-list'

export const productFinderDialog = dialog({
  id: ID,
  layer: 50,
  onScan: 'pick',
  width: 'list',
  modalBackdrop: true,
  noPrint: true,
  title: '[F1] Cari Seluruh Produk Toko',
  subtitle: 'Pencarian cepat katalog barang & barcode PLU',
  body: safeHtml`
    ${searchField({
      id: 'find-product-query',
      label: 'Cari produk',
      placeholder: 'Ketik nama produk / barcode...',
      input: 'render-quick-find-products',
      attributes: tellsMarkOf(LIST),
    })}
    <div id="${LIST}" class="list"></div>`,
  footer: safeHtml`
    <p class="footer-status">Klik atau Enter untuk menambah ke keranjang</p>
    ${button('Selesai Memilih →', { tone: 'primary', click: 'close-modal', data: { 'modal-id': ID } })}`,
})
