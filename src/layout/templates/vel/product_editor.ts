/*
 * Builds the form for adding or editing a product, exported as a fragment and not as a dialog of
 * its own. It joins a photo block, the main details, a manual stock correction card and the
 * imported tier prices under one hidden panel. Hidden inputs at the top hold the product id, image
 * data and stock, which have no visible field here. The panel's id lets a surrounding tab bar show
 * it, and the actions named on the fields and buttons do the work.
 */
import { INITIAL_CATEGORIES, safeHtml } from '../../../domain/index.js'
import { attributes } from '../../../markup/attributes.js'
import {
  button,
  fileButton,
  iconButton,
  numberField,
  priceField,
  selectField,
  textField,
} from '../../../markup/controls.js'
import { photoPlaceholder } from '../../../markup/photo_placeholder.js'
import { catalogCamera } from '../../../markup/product_search.js'
import { badge, card, figureRow } from '../../../markup/records.js'
import { tierPrices } from './tier_prices.js'

/**
 * Skips the first entry of the shared list and collects the rest into a new array, so
 * `INITIAL_CATEGORIES` itself is untouched. This relies on position: from `[a, b, c]` it keeps
 * `[b, c]`, so putting a new entry at the front of the shared list would change which one is left
 * out.
 */
const [, ...GENERAL_CATEGORIES] = INITIAL_CATEGORIES
/**
 * These strings are offered as category choices next to the shared ones, under a heading of their
 * own. Changing the wording here does not change products already stored with the old text.
 */
const SNACK_CATEGORIES = [
  'Keripik & Kerupuk',
  'Kacang & Biji-bijian',
  'Basreng & Pedas',
  'Bolu & Roti Kering',
  'Bahan Baku & Bal Curah',
]
const UNITS = ['Pcs', 'Bks', 'Pack', 'Renceng', 'Botol', 'Kaleng', 'Dus', 'Bal', 'Kg', 'Liter']

/**
 * The last entry separates value from text: the clerk sees a hint to look at the note, while the
 * value handed on is `Penyesuaian stok manual`, which still reads well in a stock record.
 */
const CORRECTION_REASONS = [
  'Salah input LPB',
  'Input stok awal toko',
  'Koreksi hitung manual',
  { value: 'Penyesuaian stok manual', text: 'Lainnya (lihat catatan)' },
]

/**
 * There are two file inputs, one inside the gallery button and a hidden one for the camera, and
 * both name the action `vel-product-image-upload`, so a picture takes the same route from either
 * source. The camera input is written by hand because it needs `capture="environment"`, which asks
 * a phone for its rear camera. As it is hidden, something else has to open it, which is why the
 * camera button has a click action.
 */
const photo = safeHtml`<div class="photo">
  <img id="vel-prod-image-preview" src="${photoPlaceholder('FOTO')}" alt="Preview" />
  <div>
    <p><strong>Foto produk (auto-kompresi)</strong> ${badge('Hemat Storage', { id: 'vel-prod-image-badge', tone: 'ok' })}</p>
    <small id="vel-prod-image-info" class="field-note">Ukuran gambar dioptimalkan otomatis maks ~20 KB</small>
  </div>
  <div class="btn-group">
    ${fileButton('Galeri', {
      id: 'vel-prod-file-input',
      accept: 'image/*',
      icon: 'image',
      change: 'vel-product-image-upload',
    })}
    ${button('Kamera', {
      icon: 'camera',
      title: 'Ambil foto produk via kamera HP/Webcam',
      click: 'trigger-vel-product-camera',
    })}
    ${button('Reset', { tone: 'quiet', title: 'Hapus foto produk', click: 'clear-vel-product-image' })}
  </div>
  <input type="file" id="vel-prod-camera-input" class="hidden" accept="image/*" capture="environment"
    data-pos-change="vel-product-image-upload" />
</div>`

/**
 * Autocomplete is off for both barcode fields, so browser suggestions do not get in the way of
 * scanned or typed codes. The cost field reports its input at once so that markups derived from it
 * can follow. Carton size starts at 2, since a carton of one would equal the single unit; with 24
 * entered, scanning the carton code is meant to sell 24 units.
 */
const details = safeHtml`<div class="halves">
  ${textField({
    id: 'vel-prod-barcode',
    label: 'Barcode / SKU',
    required: true,
    placeholder: 'Scan / ketik barcode...',
    code: 'barcode',
    attributes: { autocomplete: 'off' },
    actions: safeHtml`${catalogCamera('product-form', 'Scan Barcode Kamera')}${iconButton('dice', 'Acak barcode', {
      title: 'Acak Barcode Otomatis',
      click: 'randomize-vel-prod-barcode',
    })}`,
  })}
  ${selectField({
    id: 'vel-prod-category',
    label: 'Kategori produk',
    choices: [
      { heading: '— Kategori Duzud Umum (FMCG) —', choices: GENERAL_CATEGORIES },
      { heading: '— Kategori Camilan & Olahan Khusus —', choices: SNACK_CATEGORIES },
    ],
  })}
  <div class="full">${textField({
    id: 'vel-prod-name',
    label: 'Nama produk',
    required: true,
    placeholder: 'Nama produk lengkap dengan varian / ukuran...',
  })}</div>
  ${priceField({
    id: 'vel-prod-cost',
    label: 'Harga beli HPP',
    required: true,
    prefix: 'Rp',
    placeholder: '0',
    input: 'sync-vel-prod-markup-from-cost',
  })}
  ${selectField({ id: 'vel-prod-unit', label: 'Satuan', choices: UNITS })}
  ${textField({
    id: 'vel-prod-carton-barcode',
    label: 'Barcode dus',
    optional: true,
    placeholder: 'Scan / ketik barcode dus...',
    code: 'barcode',
    attributes: { autocomplete: 'off' },
  })}
  ${numberField({
    id: 'vel-prod-carton-qty',
    label: 'Isi per dus',
    optional: true,
    placeholder: 'cth 24',
    note: 'Scan barcode dus di kasir menjual sebanyak ini.',
    attributes: { min: 2, step: 1, inputmode: 'numeric' },
  })}
</div>`

/**
 * The stock field is deliberately blank at first: blank means leave the stock alone, while 0 is a
 * real correction to an empty shelf, which is why `min` is 0. Code reading it must tell the two
 * apart before converting to a number. The card starts hidden and is labelled for the owner, so it
 * has to be revealed explicitly.
 */
const stockCorrection = card(
  safeHtml`
  <div class="heading"><h3>Koreksi stok manual</h3>${badge('Khusus Owner · Non-Profit', { tone: 'warn' })}</div>
  ${figureRow('Stok sistem saat ini:', '0 Pcs', { id: 'vel-prod-current-stock-badge' })}
  <div class="halves">
    ${numberField({
      id: 'vel-prod-stock-edit',
      label: 'Stok baru (kosongkan jika tidak ubah)',
      placeholder: '0',
      attributes: { min: 0, step: 1, inputmode: 'numeric' },
    })}
    ${selectField({ id: 'vel-prod-stock-reason', label: 'Alasan koreksi stok', choices: CORRECTION_REASONS })}
  </div>
  <div class="field-box"><input type="text"${attributes({
    id: 'vel-prod-stock-note',
    'aria-label': 'Catatan koreksi stok',
    placeholder: 'Catatan tambahan (opsional, misal No. Faktur INV-...)',
  })} /></div>
  <small class="field-note">Perubahan stok di sini tercatat di <strong>Mutasi Barang (ADJUST)</strong> dan <strong>tidak mengurangi Profit</strong> (berbeda dengan Stock Opname barang hilang).</small>`,
  { id: 'vel-prod-manual-stock-card', hidden: true },
)

/**
 * The hidden inputs carry state between opening the form and saving it, so a reset must clear them
 * along with the visible fields; a leftover `vel-prod-id` would tie new entries to the product
 * edited before. The panel id must match the `shows` entry of the tab that opens it.
 */
export const productEditor = safeHtml`<div id="prod-tab-content-form" class="stack hidden">
  <input type="hidden" id="vel-prod-id" />
  <input type="hidden" id="vel-prod-image-data" />
  <input type="hidden" id="vel-prod-stock" value="0" readonly />
  <div class="heading">
    <h3 id="vel-prod-form-heading">Tambah / Edit Master Produk</h3>
    ${button('Reset form', { tone: 'quiet', icon: 'reset', click: 'reset-vel-product-form' })}
  </div>
  ${photo}${details}${stockCorrection}${tierPrices}
</div>`
