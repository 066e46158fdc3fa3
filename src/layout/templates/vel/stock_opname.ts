/*
 * Builds the markup of a dialog with two panes, one for entering physical counts of several
 * products and one for reading past counts. Both panes sit in one body, and each tab lists by id
 * the elements that belong to it. The lists are empty here and the counters stand at zero, so
 * whatever fills them has to find them by these ids. Buttons carry action names instead of
 * handlers.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, textField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'
import { productSearch } from '../../../markup/product_search.js'

const ID = 'vel-modal-so'

/**
 * The pane that is open at first. Its context 'so' goes to the product search and to the catalog
 * button alike, so both have to change together.
 */
const form = safeHtml`<div id="so-tab-content-form" class="stack count-form">
  ${productSearch('so')}
  <div class="heading">
    <h3>Daftar item di-SO (<span id="so-items-count-label">0 produk</span>)</h3>
    ${button('+ Tambah item', { click: 'toggle-logistics-catalog', data: { context: 'so' } })}
  </div>
  <div id="so-items-list" class="list"></div>
  ${textField({
    id: 'so-notes',
    label: 'Catatan penyesuaian',
    optional: true,
    placeholder: 'Misalnya: audit rak snack sore, susut fisik',
    attributes: { 'aria-label': 'Catatan SO' },
  })}
</div>`

/**
 * Starts hidden because the form's tab comes first; without the class both panes would show at
 * opening.
 */
const history = safeHtml`<div id="so-tab-content-history" class="stack hidden">
  <p class="field-note">Audit fisik vs sistem, urut dari yang terbaru.</p>
  <div id="so-history-container" class="list"></div>
</div>`

/**
 * The footer's id stands under the form's tab but not under the history's, as there is nothing to
 * save while reading. It must equal `footerId`.
 */
export const stockOpnameDialog = dialog({
  id: ID,
  layer: 60,
  onScan: 'pick',
  width: 'list',
  title: 'Stock opname',
  subtitle: 'Cocokkan stok fisik beberapa produk sekaligus dengan sistem',
  tabs: tabBar('so', [
    {
      text: 'Input fisik',
      id: 'so-tab-btn-form',
      click: 'switch-vel-so-tab',
      tab: 'form',
      shows: ['so-tab-content-form', 'so-modal-footer'],
    },
    {
      text: 'Riwayat SO',
      id: 'so-tab-btn-history',
      click: 'switch-vel-so-tab',
      tab: 'history',
      shows: ['so-tab-content-history'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footerId: 'so-modal-footer',
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button(safeHtml`<span id="so-save-btn-label">Simpan hasil SO (0 produk)</span>`, {
      id: 'btn-save-vel-so',
      tone: 'primary',
      icon: 'save',
      click: 'save-vel-so',
    })}`,
})
