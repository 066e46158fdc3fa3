/*
 * Builds the camera scanner of the till, where products are scanned in a row and paid for from the
 * same dialog. From top to bottom it holds the multi-scan switch, the camera picture, manual entry
 * and the last product with its amount, while the footer shows the running total. The markup holds
 * starting values only; the ids mark what changes with each scan.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, iconButton, switchField, textField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { badge, card, item } from '../../../markup/records.js'
import { cameraCover, scanGuide } from './camera_view.js'

/**
 * The switch starts on and its note says so; if one starting value changes, the other has to
 * follow.
 */
const multiScan = safeHtml`<div id="pos-scanner-multiscan-card">${switchField({
  id: 'chk-pos-multi-scan',
  text: 'Mode Multi-Scan',
  note: safeHtml`<span id="pos-scanner-status-text">MODE MULTI-SCAN AKTIF • SIAP PINDAI BERUNTUN</span>`,
  checked: true,
  change: 'toggle-pos-scanner-multiscan',
})}</div>`

/**
 * The feedback strip starts hidden and has the status role, so screen readers can announce a scan
 * without the focus moving. The guide gets ids here, which the plain barcode dialog does without.
 */
const camera = safeHtml`<div class="camera-view">
  <div id="pos-camera-scanner-reader"></div>
  ${scanGuide('pos-scanner-laser-box', 'pos-scanner-reticle')}
  <div id="pos-scan-feedback" class="scan-feedback hidden" role="status">
    ${icon('check')}<span id="pos-scan-feedback-text">+1 Produk Berhasil Masuk</span>
  </div>
  ${cameraCover('pos-camera-scanner-loading', 'Menyiapkan kamera...')}
</div>`

/**
 * Enter and the search button use the same name, but it is looked up in two tables, one for keys
 * and one for clicks. It has to exist in both.
 */
const manualEntry = textField({
  id: 'pos-manual-barcode-input',
  label: 'Input Barcode / Nama Produk Manual',
  placeholder: 'Ketik barcode atau nama barang...',
  enter: 'pos-manual-barcode-input',
  attributes: { autocomplete: 'off' },
  actions: button('Cari', { tone: 'quiet', icon: 'search', click: 'pos-manual-barcode-input' }),
})

/**
 * The empty alt marks the picture as decoration, since the name beside it already tells the
 * product.
 */
const lastProduct = item({
  picture: safeHtml`<img id="pos-last-scanned-thumb" alt="" />`,
  title: safeHtml`<span id="pos-last-scanned-name">Belum ada produk yang discan</span>`,
  lines: [
    safeHtml`Barcode: <span id="pos-last-scanned-barcode">-</span> · <span id="pos-last-scanned-cat">Umum</span>`,
  ],
  figure: safeHtml`<span id="pos-last-scanned-price">Rp 0</span>`,
  figureNote: safeHtml`Stok: <span id="pos-last-scanned-stock">-</span> <span id="pos-last-scanned-unit">Pcs</span>`,
})

/**
 * Both stepper buttons send one action and differ only in delta, -1 or 1. Their labels give screen
 * readers words in place of the bare signs.
 */
const lastScanned = card(
  safeHtml`${lastProduct}
  <div id="pos-last-scanned-stepper-box" class="amount-line">
    <span>Jumlah dipindai</span>
    <div class="stepper">
      ${button('−', { label: 'Kurangi jumlah', click: 'change-pos-last-scanned-qty', data: { delta: -1 } })}
      <output id="pos-last-scanned-qty">1</output>
      ${button('+', { label: 'Tambah jumlah', click: 'change-pos-last-scanned-qty', data: { delta: 1 } })}
    </div>
  </div>`,
  { id: 'pos-last-scanned-card' },
)

/**
 * Written out by hand, so its action, label and pressed state have to be kept up here rather than
 * through the button helpers. The span with the id lets the icon be exchanged inside the button.
 */
const torch = safeHtml`<button type="button" id="btn-pos-scanner-torch" class="icon-btn" data-tone="quiet"
  aria-pressed="false" aria-label="Nyalakan atau matikan senter" title="Nyalakan/Matikan Senter"
  data-pos-action="toggle-pos-scanner-torch"><span id="icon-pos-scanner-torch">${icon('torch')}</span></button>`

/**
 * At 99999 it lies far above the checkout at 50, so it has to be gone before a checkout can be
 * seen. Batal and the ✕ name the same close action.
 */
export const cashierCameraDialog = dialog({
  id: 'modal-pos-camera-scanner',
  layer: 99999,
  width: 'list',
  phone: 'bottom',
  modalBackdrop: true,
  onScan: 'sell',
  noPrint: true,
  title: safeHtml`<span id="pos-camera-scanner-title">Pemindai Barcode Kamera</span>
    ${badge('POS', { id: 'pos-camera-mode-badge', tone: 'brand' })}`,
  subtitle: safeHtml`<span id="pos-camera-scanner-subtitle">Arahkan kamera ke barcode kemasan produk</span>`,
  headerActions: safeHtml`
    ${iconButton('switch-camera', 'Ganti kamera depan atau belakang', {
      title: 'Ganti Kamera (Depan/Belakang)',
      click: 'switch-pos-scanner-camera',
    })}${torch}
    ${iconButton('close', 'Tutup', { click: 'close-pos-camera-scanner' })}`,
  body: safeHtml`<div class="scanner">
    ${multiScan}${camera}${manualEntry}${lastScanned}
    <small class="field-note"><em>Ketik barcode manual jika kemasan produk lecek atau barcode berminyak.</em></small>
  </div>`,
  footerId: 'pos-scanner-cart-bar',
  footer: safeHtml`
    ${button('Batal', { id: 'pos-scanner-close-btn', size: 'l', click: 'close-pos-camera-scanner' })}
    ${button(
      safeHtml`Bayar [F12] <output id="pos-scanner-live-total">Rp 0</output> <small id="pos-scanner-live-count">(0 pcs)</small>`,
      { id: 'pos-scanner-pay-btn', tone: 'pay', size: 'l', click: 'finish-pos-scanning-pay' },
    )}`,
})
