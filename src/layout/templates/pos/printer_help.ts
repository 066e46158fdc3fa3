/*
 * Builds a help dialog that explains three ways to connect a thermal printer: USB cable, Web
 * Bluetooth on a computer, and Android. The text is static; apart from closing, two buttons act,
 * one switching to cable mode and one copying a browser address.
 */
import { safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge, card } from '../../../markup/records.js'

const ID = 'modal-printer-help'

const usbCable = card(safeHtml`
  <div class="heading"><h3>1. Kabel USB di PC / Laptop</h3>${badge('Paling stabil', { tone: 'ok' })}</div>
  <p>Sambungkan printer ke komputer dengan kabel USB, lalu pilih printer dari daftar yang muncul. Tidak perlu pairing dan tidak terputus di tengah antrean.</p>
  ${button('Beralih ke Mode Kabel USB Sekarang', { icon: 'usb', click: 'switch-usb-cable-mode' })}`)

/**
 * The settings address is shown as text with a copy button because browsers refuse to open such
 * internal pages from a link on a website. The button passes no address along, so a change to the
 * text must be matched where copy-bluetooth-flag-url is handled.
 */
const webBluetooth = card(safeHtml`
  <h3>2. Aktifkan Web Bluetooth di Chrome PC / Laptop</h3>
  <ol class="steps">
    <li>Nyalakan Bluetooth komputer dan printer.</li>
    <li>
      Buka alamat ini di tab baru Chrome:
      <span class="copy-line">
        <code>chrome://flags/#enable-web-bluetooth</code>
        ${button('Salin Alamat', { icon: 'copy', click: 'copy-bluetooth-flag-url' })}
      </span>
    </li>
    <li>Ubah pilihan <strong>Web Bluetooth</strong> menjadi <strong>Enabled</strong>.</li>
    <li>Tekan <strong>Relaunch</strong> supaya Chrome dibuka ulang.</li>
    <li>Kembali ke kasir, lalu hubungkan printer dari menu Bluetooth.</li>
  </ol>`)

/**
 * BLE and Classic printers get separate steps because Web Bluetooth reaches BLE devices, so
 * Classic ones go through a printing app.
 */
const android = card(safeHtml`
  <h3>3. HP dan Tablet Android</h3>
  <ul class="steps">
    <li>Buka halaman kasir di Chrome, bukan di browser bawaan aplikasi lain.</li>
    <li><strong>Printer BLE:</strong> tekan tombol hubungkan printer, lalu pilih nama printer.</li>
    <li><strong>Printer Bluetooth Classic:</strong> pasang aplikasi cetak RawBT, sambungkan printer di sana, lalu pilih jalur RawBT di setting printer kasir.</li>
  </ul>`)

export const printerHelpDialog = dialog({
  id: ID,
  layer: 50,
  width: 'list',
  modalBackdrop: true,
  noPrint: true,
  title: 'Panduan Koneksi Printer RUV Mini Thermal',
  subtitle: 'Solusi lengkap cetak ke printer thermal',
  body: safeHtml`<p>Berlaku untuk printer thermal 58 mm seperti RUV FP-2000C, Panda PRJ-58D, dan Zjiang ZJ-5802.</p>
    ${usbCable}${webBluetooth}${android}`,
  footer: closeButton('Tutup Panduan', ID, 'close-modal'),
})
