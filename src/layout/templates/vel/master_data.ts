/*
 * Builds the dialog for managing the product catalogue as three cards: loading a ready-made
 * catalogue from the cloud, importing a spreadsheet and exporting one. The cards share one layout
 * function and differ only in text and buttons. There are no tabs and no input fields, so the work
 * starts from the buttons' actions.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import type { ControlAttributes } from '../../../markup/attributes.js'
import { button, group } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { INVENTED_BRANDS } from '../../../markup/invented_brands.js'
import { badge, card } from '../../../markup/records.js'

const ID = 'vel-modal-master-data'

/**
 * Extends the control attributes so that a card can also be given an id or similar attributes next
 * to its content.
 */
interface Task extends ControlAttributes {
  title: string
  subtitle: string
  mark: string
  /**
   * Plain text is enough for most cards, while SafeHtml allows markup such as the emphasis in the
   * cloud card.
   */
  text: string | SafeHtml
  buttons: SafeHtml
}

/**
 * The five content fields are taken out by name and whatever remains goes to the card as its
 * attributes. For the cloud card that is just the id, for the other two nothing. Since title is
 * taken out, it becomes the heading and does not reach the card as an attribute.
 */
function taskCard({ title, subtitle, mark, text, buttons, ...control }: Task): SafeHtml {
  return card(
    safeHtml`<div class="heading"><div><h3>${title}</h3><small>${subtitle}</small></div>${badge(mark)}</div>
    <p class="field-note">${text}</p>${buttons}`,
    control,
  )
}

/**
 * The product count is repeated in the subtitle, the mark and the button label, so a new figure
 * has to be entered in all three.
 */
const cloudCatalog = taskCard({
  id: 'vel-card-cloud-fmcg',
  title: '1. Katalog master cloud (FMCG)',
  subtitle: '1.060+ produk duzud siap pakai, stok awal 0',
  mark: '1.060+ SKU',
  text: safeHtml`Isi otomatis barcode 899... snack, mie, minuman &amp; sembako tanpa input manual. Bisa dibersihkan 1 klik kapan saja — <strong>produk buatan sendiri 100% aman.</strong> ${INVENTED_BRANDS}`,
  buttons: group(
    button('Tarik 1.060+ produk', {
      id: 'btn-pull-fmcg-master',
      icon: 'cloud-download',
      click: 'import-cloud-fmcg-directly',
    }),
    button('Hapus produk cloud', { tone: 'danger', icon: 'delete', click: 'clear-cloud-master-products' }),
  ),
})

const fileImport = taskCard({
  title: '2. Impor file Excel (.xlsx / .csv)',
  subtitle: 'Unggah dari penyimpanan HP / komputer',
  mark: 'Lokal',
  text: 'Masukkan puluhan atau ratusan produk sekaligus dari spreadsheet.',
  buttons: group(
    button('Buka menu impor Excel', { icon: 'upload', click: 'open-import-from-master-data' }),
    button('Format', {
      icon: 'spreadsheet',
      title: 'Unduh Contoh Format File Excel',
      click: 'download-product-template',
    }),
  ),
})

const fileExport = taskCard({
  title: '3. Ekspor katalog ke Excel',
  subtitle: 'Unduh master produk aktif toko',
  mark: 'Cadangan',
  text: 'Simpan katalog master, barcode, HPP, dan harga A/B/C ke file .xlsx.',
  buttons: group(button('Unduh master produk (.xlsx)', { icon: 'download', click: 'export-products-excel' })),
})

/**
 * The layer is 65, where the other dialogs in this folder shown here use 60.
 */
export const masterDataDialog = dialog({
  id: ID,
  layer: 65,
  title: 'Kelola master data',
  subtitle: 'Impor Excel, ekspor, dan katalog cloud',
  body: safeHtml`${cloudCatalog}${fileImport}${fileExport}`,
  footer: closeButton('Tutup', ID, 'close-vel-modal'),
})
