/*
 * Builds the dialog in which a cashier tries out a barcode scanner. The left half explains the
 * connection and the steps; the right half holds a barcode to shoot, the field that receives the
 * scan and a result box that stays hidden until there is a result to show. A scanner of this kind
 * types like a keyboard, which is why a plain text field can serve as the target.
 */
import { generateCode128SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, textField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { badge, figureRow, notice } from '../../../markup/records.js'

const ID = 'modal-scanner-test'

/**
 * Used for both the drawn bars and the digits printed under them, so the two cannot drift apart.
 * The product name in the caption is separate text and must be changed by hand.
 */
const SAMPLE_BARCODE = '8992775210115'

const STEPS = [
  'Pastikan scanner sudah dicolokkan ke USB (biasanya berbunyi beep saat terhubung).',
  'Tembakkan sinar laser ke salah satu barcode contoh di bawah, atau ke kemasan snack fisik di meja Anda.',
  'Hasil deteksi langsung muncul beserta kecepatan hardware scanner.',
]

const driver = notice(
  safeHtml`<strong>Driver Scanner: Plug and Play (HID Keyboard)</strong>
    <p>Scanner otomatis dikenali sebagai keyboard berkecepatan tinggi oleh sistem operasi dan browser.</p>`,
  { tone: 'ok', icon: 'usb' },
)

const instructions = safeHtml`<section class="stack">
  <h3>Cara mengetes scanner Anda</h3>
  <ol class="steps">${STEPS.map((step) => safeHtml`<li>${step}</li>`)}</ol>
</section>`

/**
 * Drawn as Code 128 straight into the markup, so no image has to be fetched.
 */
const sample = safeHtml`<figure class="barcode-sample">
  <figcaption>Contoh barcode toko (bisa ditembak dari layar)</figcaption>
  ${generateCode128SafeHtml(SAMPLE_BARCODE, { height: 40 })}
  <strong>${SAMPLE_BARCODE}</strong><small>(Basreng Pedas Daun Jeruk 100g)</small>
</figure>`

/**
 * Autocomplete is off so that the browser's suggestions from earlier scans do not cover the field
 * or get in the way of the typed code.
 */
const target = textField({
  id: 'scanner-test-input',
  label: 'Target pemindaian (otomatis menangkap tembakan scanner)',
  placeholder: 'Arahkan laser scanner dan tembak barcode...',
  attributes: { autocomplete: 'off' },
})

/**
 * The 15 ms badge is only starting text, and the three figures start empty, so all four need fresh
 * values before the box is revealed. With aria-live set to polite, a screen reader announces
 * changes without interrupting.
 */
const result = safeHtml`<section id="scanner-test-result-box" class="card hidden" aria-live="polite">
  <div class="heading">
    <h3>STATUS: TERDETEKSI</h3>${badge('15 ms', { id: 'scanner-test-speed', tone: 'ok' })}
  </div>
  <div>
    ${figureRow('Kode barcode :', '', { id: 'scanner-test-code' })}
    ${figureRow('Nama produk :', '', { id: 'scanner-test-product' })}
    ${figureRow('Harga jual :', '', { id: 'scanner-test-price' })}
  </div>
</section>`

/**
 * The closing button uses the general close-modal action, which learns from modal-id which dialog
 * is meant; hence the shared ID constant.
 */
export const scannerTestDialog = dialog({
  id: ID,
  layer: 50,
  width: 'list',
  phone: 'card',
  modalBackdrop: true,
  onScan: 'test',
  noPrint: true,
  title: 'Uji Coba dan Deteksi Scanner Barcode',
  subtitle: 'Deteksi scanner kabel USB, wireless dongle, dan Bluetooth',
  body: safeHtml`<div class="halves">
    <div class="stack">${driver}${instructions}</div>
    <div class="stack">${sample}${target}${result}</div>
  </div>`,
  footer: safeHtml`
    <p class="footer-status">Shortcut kasir: <strong>F2</strong> langsung fokus ke scanner.</p>
    ${button('Selesai & Ke Kasir', { tone: 'primary', click: 'close-modal', data: { 'modal-id': ID } })}`,
})
