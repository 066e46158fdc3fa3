/*
 * Builds one constant piece of markup as the module loads, so nothing in it varies with the sale.
 * The search field and the container for its results are tied together by one exported id, which
 * stands both on the container and in the field's attributes. The container starts empty and
 * hidden.
 */
import { safeHtml } from '../../domain/index.js'
import { iconButton, searchField } from '../../markup/controls.js'
import { tellsMarkOf } from '../../shell/marked_row.js'

export const DROPDOWN = 'pos-live-search-dropdown'

/** The search box at the head of the till, with the list that opens below it. */
export const productGridMarkup = safeHtml`<div id="product-grid-root">
  ${searchField({
    id: 'pos-barcode-search',
    label: 'Cari produk atau scan barcode',
    placeholder: 'Scan barcode / ketik nama produk',
    // Reached by its key; the Tab order is left to what is done with a sale.
    attributes: { tabindex: -1, ...tellsMarkOf(DROPDOWN) },
    actions: safeHtml`<kbd>F1</kbd>
      ${iconButton('boxes', 'Buka katalog produk', {
        id: 'btn-pos-show-all-products',
        title: 'Buka Katalog Produk (List & Grid)',
      })}
      ${iconButton('camera', 'Scan barcode dengan kamera', {
        id: 'btn-pos-camera-scan',
        title: 'Scan Barcode Kamera HP / Webcam',
      })}`,
  })}
  <div id="${DROPDOWN}" class="hidden"></div>
  <div class="product-sheet-ground"></div>
</div>`
