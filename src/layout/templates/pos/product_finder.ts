import { safeHtml } from '../../../domain/index.js'
import { button, searchField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'

const ID = 'modal-find-product'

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
    })}
    <div id="find-product-list" class="list"></div>`,
  footer: safeHtml`
    <p class="footer-status">Klik atau Enter untuk menambah ke keranjang</p>
    ${button('Selesai Memilih →', { tone: 'primary', click: 'close-modal', data: { 'modal-id': ID } })}`,
})
