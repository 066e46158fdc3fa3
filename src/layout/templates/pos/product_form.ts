/*
 * Builds the product form dialog from fragments for photo, details, prices, wholesale terms and a
 * stock notice. They sit inside one form element whose submit action is save-product-form, while
 * the save button stands in the footer and is linked to the form by id. Hidden inputs carry the
 * product id, the image data and a stock value alongside the visible fields. The margin, image and
 * current stock displays start with fixed content and have ids for later updates.
 */
import { INITIAL_CATEGORIES, safeHtml } from '../../../domain/index.js'
import {
  button,
  fileButton,
  iconButton,
  numberField,
  priceField,
  switchField,
  textArea,
  textField,
} from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { photoPlaceholder } from '../../../markup/photo_placeholder.js'
import { badge, card } from '../../../markup/records.js'

const ID = 'modal-product-form'

/**
 * Skips the first category and suggests the rest: a list of A, B, C yields B and C. Reordering
 * INITIAL_CATEGORIES therefore changes which one is left out. The copy is taken once at load.
 */
const [, ...CATEGORIES] = INITIAL_CATEGORIES

/**
 * The gallery button and the hidden camera input both send handle-product-image-upload, so one
 * handler serves two inputs and has to read the file from the one that fired. The capture
 * attribute asks phones for the rear camera.
 */
const photo = safeHtml`<div class="photo">
  <img id="product-image-preview" src="${photoPlaceholder('PRODUK')}" alt="Preview" />
  <span id="product-image-placeholder" class="hidden">Pilih Foto</span>
  <div>
    <p><strong>Foto Produk (Auto-Kompresi Hemat Storage)</strong></p>
    <small id="image-compression-info" class="field-note"><strong>Auto-Kompresi Aktif:</strong> Foto dari kamera atau galeri otomatis diperkecil ke WebP hemat storage (~20 KB).</small>
  </div>
  <div class="btn-group">
    ${fileButton('Ambil dari Galeri', {
      id: 'product-file-input',
      accept: 'image/*',
      icon: 'image',
      change: 'handle-product-image-upload',
    })}
    ${button('Foto dari Kamera', {
      icon: 'camera',
      title: 'Ambil foto produk langsung menggunakan kamera HP / Webcam komputer',
      click: 'trigger-product-camera',
    })}
    ${button('Reset', { tone: 'quiet', click: 'clear-product-image' })}
  </div>
  <input type="file" id="product-camera-input" class="hidden" accept="image/*" capture="environment"
    data-pos-change="handle-product-image-upload" />
</div>`

/**
 * Categories are suggestions, not a closed list: the field accepts other text, and its list
 * attribute must equal the datalist id. The scan button names its own field in target-id, which
 * lets the same scanner action serve the carton barcode in wholesale.
 */
const details = safeHtml`<div class="halves">
  ${textField({
    id: 'product-form-name',
    label: 'Nama Produk',
    required: true,
    placeholder: 'Contoh: Kopi Susu Gula Aren 250ml',
  })}
  ${textField({
    id: 'product-form-category',
    label: 'Kategori',
    required: true,
    placeholder: 'Pilih / Ketik Kategori...',
    attributes: { list: 'category-suggestions' },
  })}
  <datalist id="category-suggestions">${CATEGORIES.map((name) => safeHtml`<option value="${name}"></option>`)}</datalist>
  ${textField({
    id: 'product-form-barcode',
    label: 'Barcode / No. PLU',
    required: true,
    placeholder: 'Contoh: 8991001099',
    code: 'barcode',
    actions: safeHtml`${button('Scan Barcode', {
      tone: 'quiet',
      icon: 'camera',
      title: 'Scan barcode fisik produk menggunakan kamera',
      click: 'open-barcode-scanner',
      data: { 'target-id': 'product-form-barcode' },
    })}${iconButton('dice', 'Buat kode acak untuk produk UMKM tanpa barcode pabrik', {
      click: 'generate-random-barcode',
    })}`,
  })}
  ${textField({
    id: 'product-form-unit',
    label: 'Satuan Kemasan',
    required: true,
    placeholder: 'Pcs, Botol, Bungkus, Kotak...',
    value: 'Pcs',
  })}
</div>`

/**
 * Cost and price both send update-margin-preview, since the margin needs the two together: 8000
 * and 12000 leave a profit of 4000. The margin label points at the output because a plain div
 * cannot be labelled.
 */
const prices = safeHtml`<div class="halves">
  ${priceField({
    id: 'product-form-cost',
    label: 'Harga Beli (Modal / HPP)',
    required: true,
    prefix: 'Rp',
    placeholder: '8000',
    input: 'update-margin-preview',
    attributes: { min: 0, step: 'any' },
  })}
  ${priceField({
    id: 'product-form-price',
    label: 'Harga Jual Kasir',
    required: true,
    prefix: 'Rp',
    placeholder: '12000',
    input: 'update-margin-preview',
    attributes: { min: 0, step: 'any' },
  })}
  <div class="field">
    <label for="product-margin-nominal">Estimasi Margin Laba</label>
    <div id="product-margin-preview" class="strip" data-tone="ok">
      <strong><output id="product-margin-nominal">Laba: +Rp 0</output> <output id="product-margin-pct">(0%)</output></strong>
    </div>
  </div>
  ${numberField({
    id: 'product-form-min-stock',
    label: 'Peringatan Rak Menipis (Alert)',
    required: true,
    value: 5,
    note: 'Batas minimal untuk memicu notifikasi restok PO (bukan saldo stok).',
    attributes: { min: 1, inputmode: 'numeric' },
  })}
</div>`

/**
 * The quantity minimum is 2 because a threshold of 1 would make a single piece a wholesale sale.
 * The starred fields are not passed required: they start hidden, and an empty native required
 * field would block the submit even while out of sight.
 */
const wholesale = card(safeHtml`
  ${switchField({
    id: 'product-form-has-wholesale',
    text: 'Harga Grosir Otomatis (Beli Banyak Lebih Murah)',
    note: 'Potongan harga otomatis aktif di kasir jika pembeli belanja mencapai jumlah minimal',
    change: 'toggle-product-form-wholesale',
  })}
  <div id="product-form-wholesale-fields" class="columns hidden">
    ${numberField({
      id: 'product-form-wholesale-min-qty',
      label: 'Minimal Belanja (Qty Pcs) *',
      suffix: 'Pcs',
      placeholder: 'Contoh: 12',
      attributes: { min: 2, inputmode: 'numeric' },
    })}
    ${priceField({
      id: 'product-form-wholesale-price',
      label: 'Harga Grosir per Pcs *',
      prefix: 'Rp',
      placeholder: 'Contoh: 11500',
      attributes: { min: 0, step: 'any' },
    })}
    ${textField({
      id: 'product-form-wholesale-barcode',
      label: 'Barcode Kemasan Karton/Dus (Opsional)',
      placeholder: 'Barcode kardus luar',
      code: 'barcode',
      actions: iconButton('camera', 'Scan barcode kardus dengan kamera', {
        click: 'open-barcode-scanner',
        data: { 'target-id': 'product-form-wholesale-barcode' },
      }),
    })}
  </div>`)

/**
 * Current stock is an output in a row that starts hidden, so it can be shown but not typed into.
 */
const stock = card(safeHtml`
  <div class="heading"><h3>SOP Stok Retail (Terkunci &amp; Otomatis)</h3>${badge('NON-MANUAL', { tone: 'warn' })}</div>
  <p class="field-note">Stok produk baru otomatis <strong>0</strong>. Kuantiti stok tidak bisa ditambah/dikurangi di form ini. Penambahan stok hanya dari <strong>Mutasi LPB Supplier</strong> dan <strong>Retur Kasir</strong>, pengurangan dari <strong>Transaksi Kasir</strong>, dan koreksi fisik rak hanya via <strong>Stock Opname</strong> (OWNER/KEPALA TOKO).</p>
  <div id="product-form-current-stock-info" class="row hidden">
    <span>Stok Sistem Saat Ini:</span><output id="product-form-current-stock-val">0 Pcs</output>
  </div>`)

/**
 * titleId lets the heading be replaced without rebuilding the dialog. Hidden inputs keep
 * script-written values when a form is reset, so product-form-id and product-form-image-data must
 * be cleared explicitly before a new product, or the previous one's data stays. The save button
 * lies outside the form and works through type submit plus the form option, which must equal the
 * form's id.
 */
export const productFormDialog = dialog({
  id: ID,
  layer: 50,
  onScan: 'pick',
  width: 'list',
  modalBackdrop: true,
  noPrint: true,
  title: 'Tambah Produk Baru',
  titleId: 'product-modal-title',
  subtitle: 'Lengkapi data produk, PLU, harga, dan upload foto (auto-kompres hemat storage).',
  body: safeHtml`<form id="form-product" class="stack" data-pos-submit="save-product-form">
    <input type="hidden" id="product-form-id" />
    <input type="hidden" id="product-form-image-data" />
    <input type="hidden" id="product-form-stock" value="0" />
    ${photo}${details}${prices}${wholesale}
    ${textArea({
      id: 'product-form-description',
      label: 'Deskripsi Produk (Opsional)',
      rows: 2,
      placeholder: 'Keterangan varian, spesifikasi, atau catatan khusus produk...',
    })}
    ${stock}
  </form>`,
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-modal')}
    ${button('Simpan Produk', {
      id: 'btn-save-product',
      tone: 'primary',
      icon: 'save',
      type: 'submit',
      form: 'form-product',
    })}`,
})
