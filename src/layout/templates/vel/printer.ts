/*
 * Builds the receipt printer dialog: connection status, choice of print path, connect buttons for
 * that path, paper width and an automatic printing switch. The markup is fixed when the module
 * loads and describes one consistent starting state, namely Bluetooth, 58 mm and not connected.
 * That state is spread over several fragments, so a change of default has to be made in all of
 * them. Later changes reach the elements through their ids and the named click actions.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, fieldGroup, keys, switchField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge, card, figureRow, notice } from '../../../markup/records.js'

const ID = 'vel-modal-printer'

/**
 * The first item of a pair goes into the button id and the `driver` data value, the second is the
 * visible text. Renaming a key therefore changes what the select action receives.
 */
const DRIVERS = [
  ['bluetooth', 'Bluetooth BLE'],
  ['webusb', 'Direct WebUSB'],
  ['rawbt', 'RawBT Android'],
  ['system', 'Sistem OS'],
] as const

const PAPERS = [
  ['58', '58 mm', '32 kolom standar'],
  ['80', '80 mm', '48 kolom lebar'],
] as const

/**
 * The texts repeat the defaults chosen further down: `Bluetooth BLE` matches the pressed driver
 * button and `58mm (32 Kolom)` the pressed paper button.
 */
const status = card(safeHtml`
  <div class="heading">
    <div class="together">
      <span id="vel-printer-status-dot" class="dot"></span>
      <strong id="vel-printer-device-name">Belum Terhubung</strong>
    </div>
    ${badge('TERPUTUS', { id: 'vel-printer-status-badge' })}
  </div>
  <div>
    ${figureRow('Jalur:', 'Bluetooth BLE', { id: 'vel-printer-mode-text' })}
    ${figureRow('Format:', '58mm (32 Kolom)', { id: 'vel-printer-paper-text' })}
  </div>`)

/**
 * Exactly one button starts pressed, because `bluetooth` occurs once in `DRIVERS`. For `rawbt` the
 * loop yields the id `vel-driver-btn-rawbt` and passes `driver: 'rawbt'` to the shared action.
 */
const drivers = fieldGroup(
  'Jalur printer',
  keys(
    2,
    ...DRIVERS.map(([driver, text]) =>
      button(text, {
        id: `vel-driver-btn-${driver}`,
        pressed: driver === 'bluetooth',
        click: 'select-vel-printer-driver',
        data: { driver },
      }),
    ),
  ),
)

/**
 * Hidden at first because USB is not the default path. The disconnect button carries its own
 * hidden flag, so showing this group does not reveal it; it needs a separate step once a device is
 * connected.
 */
const usb = safeHtml`<div id="vel-printer-webusb-actions" class="btn-group hidden">
  ${button('Pilih dan sambungkan printer USB', { icon: 'usb', click: 'connect-usb-printer' })}
  ${button('Putuskan koneksi USB', {
    id: 'vel-printer-btn-disconnect-usb',
    tone: 'danger',
    hidden: true,
    click: 'disconnect-usb-printer',
  })}
</div>`

/**
 * The one connection group visible at the start, in line with the default driver. Its disconnect
 * button is hidden separately, just as in the USB group.
 */
const bluetooth = safeHtml`<div id="vel-printer-bluetooth-actions" class="btn-group">
  ${button('Cari dan sambungkan printer Bluetooth', { icon: 'bluetooth', click: 'connect-bluetooth-printer' })}
  ${button('Putuskan koneksi Bluetooth', {
    id: 'vel-printer-btn-disconnect',
    tone: 'danger',
    hidden: true,
    click: 'disconnect-bluetooth-printer',
  })}
</div>`

/**
 * Takes the place of connect buttons for the `system` driver, where the browser's own print dialog
 * picks the printer.
 */
const system = notice(
  safeHtml`<strong>Mode dialog cetak sistem browser aktif</strong>
    <p>Struk dicetak lewat popup cetak sistem. Cocok untuk printer kabel USB standar atau simpan file PDF.</p>`,
  { id: 'vel-printer-system-info', hidden: true, tone: 'info' },
)

/**
 * The key is a bare number but the action gets it with a unit: `80` gives the id
 * `vel-paper-80-btn` and the data value `80mm`. Code that compares widths must use the form with
 * the unit.
 */
const papers = fieldGroup(
  'Lebar kertas thermal',
  keys(
    2,
    ...PAPERS.map(([width, text, note]) =>
      button(text, {
        id: `vel-paper-${width}-btn`,
        note,
        pressed: width === '58',
        click: 'select-vel-paper-width',
        data: { width: `${width}mm` },
      }),
    ),
  ),
)

/**
 * All the driver-specific blocks go into the body together, so choosing a driver means toggling
 * their visibility, not rebuilding the dialog.
 */
export const printerDialog = dialog({
  id: ID,
  layer: 60,
  title: 'Setting printer kasir',
  subtitle: 'Bluetooth BLE, USB, dan lebar kertas',
  body: safeHtml`${status}${drivers}${usb}${bluetooth}${system}${papers}
    ${switchField({
      id: 'vel-printer-autoprint-toggle',
      text: 'Cetak otomatis struk',
      note: 'Langsung cetak saat transaksi selesai (matikan untuk hemat kertas)',
      change: 'toggle-vel-autoprint',
    })}`,
  footer: safeHtml`
    ${closeButton('Tutup', ID, 'close-vel-modal')}
    ${button('Panduan', { icon: 'help', click: 'open-modal', data: { 'modal-id': 'modal-printer-help' } })}
    ${button('Tes cetak sampel struk', { tone: 'primary', icon: 'receipt', click: 'test-print-receipt' })}`,
})
