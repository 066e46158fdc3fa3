/*
 * Builds the product master dialog, which switches between a searchable list and the product
 * editor. The list panel is defined here and the editor panel is imported; both sit in the body,
 * with the editor hidden. Each view also has its own footer part, so a tab switch has to change
 * panel and buttons together, which the `shows` lists express by naming two ids per tab. Entering
 * the editor goes through an action for a new product, while going back is a plain tab switch.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog, footerPart, tabBar } from '../../../markup/dialog.js'
import { productSearch } from '../../../markup/product_search.js'
import { emptyState } from '../../../markup/records.js'
import { productEditor } from './product_editor.js'

const ID = 'vel-modal-products'

/**
 * The list container starts with a loading message that the first rendering replaces. The cloud
 * strip is hidden until there are cloud products to count, which also keeps its delete button out
 * of sight.
 */
const list = safeHtml`<div id="prod-tab-content-list" class="stack">
  ${productSearch('products')}
  <div class="heading">
    <span id="vel-products-total-count">0 Produk Aktif</span>
    ${button(safeHtml`<span id="btn-open-vel-master-data-label">Impor &amp; Cloud</span>`, {
      id: 'btn-open-vel-master-data',
      icon: 'database',
      title: 'Kelola Katalog Cloud FMCG, Impor & Ekspor Excel',
      click: 'open-vel-modal',
      data: { 'modal-id': 'vel-modal-master-data' },
    })}
  </div>
  <div id="vel-cloud-fmcg-strip" class="strip hidden">
    <p>Aktif: <strong id="vel-cloud-fmcg-count">0 produk Cloud</strong><span> · produk manual aman</span></p>
    ${button('Hapus Cloud', { tone: 'danger', click: 'clear-cloud-master-products' })}
  </div>
  <div id="vel-products-list-container" class="list">
    ${emptyState('Memuat Katalog Produk...', '', { icon: 'boxes' })}
  </div>
</div>`

/**
 * The add button uses the same action as the form tab, so both ways into the editor start a new
 * product.
 */
const listFooter = safeHtml`
  ${closeButton('Tutup', ID, 'close-vel-modal')}
  ${button('Label harga', {
    icon: 'tag',
    title: 'Buka Cetak Label Harga Rak / Stiker Barcode',
    click: 'open-batch-print',
    data: { mode: 'shelf' },
  })}
  ${button('+ Produk', { tone: 'primary', click: 'new-vel-product-form' })}`

/**
 * Both save buttons trigger `save-vel-product` and differ in the `print` flag, so validation and
 * storing need to exist once. Cancel returns to the list without closing the dialog. The direct
 * print button starts hidden, as a new product has no saved record to print from.
 */
const editorFooter = safeHtml`
  ${button('Batal', { click: 'switch-product-modal-tab', data: { tab: 'list' } })}
  ${button('Cetak label', {
    id: 'btn-vel-prod-direct-print',
    hidden: true,
    icon: 'tag',
    title: 'Cetak label harga / stiker barcode untuk produk ini',
    click: 'print-current-vel-product-label',
  })}
  ${button('Simpan & cetak', {
    id: 'btn-vel-prod-save-print',
    icon: 'printer',
    title: 'Simpan data produk dan langsung buka pop-up cetak label',
    click: 'save-vel-product',
    data: { print: true },
  })}
  ${button('Simpan', {
    id: 'btn-vel-prod-save',
    tone: 'primary',
    icon: 'save',
    click: 'save-vel-product',
    data: { print: false },
  })}`

/**
 * The ids in `shows` must match the panel ids and the two `footerPart` ids. The starting
 * visibility agrees with the first tab: list and list footer visible, editor and editor footer
 * hidden. Changing the default tab means changing all four.
 */
export const productsDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'list',
  title: 'Master produk',
  subtitle: 'Katalog SKU dan harga bertingkat A / B / C',
  tabs: tabBar('products', [
    {
      text: 'Daftar produk',
      id: 'prod-tab-btn-list',
      click: 'switch-product-modal-tab',
      tab: 'list',
      shows: ['prod-tab-content-list', 'vel-prod-list-footer-buttons'],
    },
    {
      text: 'Tambah produk',
      id: 'prod-tab-btn-form',
      click: 'new-vel-product-form',
      tab: 'form',
      shows: ['prod-tab-content-form', 'vel-prod-form-footer-buttons'],
    },
  ]),
  body: safeHtml`${list}${productEditor}`,
  footer: safeHtml`
    ${footerPart('vel-prod-list-footer-buttons', listFooter)}
    ${footerPart('vel-prod-form-footer-buttons', editorFooter, { hidden: true })}`,
})
