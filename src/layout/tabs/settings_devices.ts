/*
 * Builds the settings sections for the barcode scanner and the receipt printer. Smaller pieces,
 * such as the connection methods, paper sizes and device card, are made first and then set into
 * the body of the printer section. Everything is static markup created at load time, with starting
 * states chosen to agree with each other; ids and action names are the links to the code that
 * changes them.
 */
import { safeHtml } from '../../domain/index.js'
import { button, choiceCard, fieldGroup, group, selectField, switchField } from '../../markup/controls.js'
import { badge, card, notice } from '../../markup/records.js'
import { guideBox, saveButton, settingSection } from './settings_section.js'

/**
 * The badge says that auto-enter is active and the switch starts checked, so a change of the
 * default has to touch both. Mind the wording as well: the settings search is tested to find
 * "scanner" in this section alone and "printer" only in the other one, so neither text should
 * mention the other device.
 */
export const scannerSection = settingSection({
  id: 'sec-scanner',
  icon: 'barcode',
  title: 'Scanner Barcode & Auto-Enter',
  badgeId: 'badge-scanner-mode',
  badge: 'Auto-Enter Aktif',
  body: safeHtml`
    ${guideBox(
      'Pengaturan Scanner Barcode Fisik',
      'Scanner yang mengetik seperti keyboard langsung dikenali di layar kasir, tanpa mengeklik kolom apa pun.',
    )}
    ${switchField({
      id: 'setting-scanner-auto-enter',
      text: safeHtml`Aktifkan Scanner Auto-Enter (Langsung Masuk List Belanja) ${badge('Otomatis', { tone: 'ok' })}`,
      note: 'Disarankan tetap aktif: produk masuk ke list belanja begitu barcode terbaca, tanpa menekan Enter.',
      checked: true,
      change: 'toggle-scanner-auto-enter',
    })}
    <div class="halves">
      ${card(
        safeHtml`${badge('Interseptor Scanner Aktif', { tone: 'ok' })}
          ${button('Uji Scanner [F11]', { icon: 'barcode', click: 'open-scanner-test-modal' })}`,
        { heading: 'Status Hardware Scanner' },
      )}
      ${card(
        safeHtml`<p>Kode dianggap lengkap sesaat setelah karakter terakhirnya masuk, jadi scan beruntun terbaca satu per satu.</p>`,
        { heading: 'Respon Auto-Debounce' },
      )}
    </div>
    <div class="form-end">${saveButton('Simpan Pengaturan Scanner')}</div>`,
})

/**
 * Mode, caption and note of each way to reach the printer. The mode ends up in the id, the value
 * and the data of its card, so renaming one changes what the click code receives.
 */
const DRIVERS = [
  ['bluetooth', 'Direct Web Bluetooth', 'Tanpa kabel, langsung dari browser HP, tablet, atau laptop.'],
  ['webusb', 'Direct WebUSB (Kabel USB PC / Laptop)', 'Lewat kabel USB, langsung dari browser.'],
  ['rawbt', 'Jembatan RawBT Android', 'Lewat aplikasi RawBT di HP atau tablet Android.'],
  ['system', 'Dialog Sistem OS', 'Lewat dialog cetak komputer, juga untuk menyimpan PDF.'],
] as const

/**
 * Width, caption, tag and note per paper size. The notes tell the cashier what the choice means
 * for a line: about 32 characters on the narrow roll against 48 on the wide one.
 */
const PAPERS = [
  ['58mm', '58mm (Standar POS Kasir)', 'Paling Umum', 'Lebar cetak 48 mm, sekitar 32 karakter per baris.'],
  ['80mm', '80mm (Lebar / Supermarket)', 'Auto-Cutter', 'Lebar cetak 72 mm, sekitar 48 karakter per baris.'],
] as const

/**
 * Used twice, in the Bluetooth notice and on the device card, and therefore given no id, which
 * would otherwise occur twice in the page.
 */
const helpButton = button('Panduan', { icon: 'help', click: 'open-modal', data: { 'modal-id': 'modal-printer-help' } })

/**
 * The cards share one name, which makes them a radio group where one choice replaces another.
 * Bluetooth is checked at the start; for it the id is printer-mode-bluetooth and the data is
 * mode=bluetooth.
 */
const drivers = fieldGroup(
  'Metode Koneksi Printer Kasir:',
  safeHtml`<div class="halves">${DRIVERS.map(([mode, text, note]) =>
    choiceCard({
      id: `printer-mode-${mode}`,
      name: 'printer-driver-mode',
      value: mode,
      text,
      note,
      checked: mode === 'bluetooth',
      change: 'change-printer-driver-mode',
      data: { mode },
    }),
  )}</div>`,
)

/**
 * The badge in the heading repeats the checked size, 58mm with 32 characters. It is separate text
 * with its own id, so it has to be updated whenever the choice changes.
 */
const papers = fieldGroup(
  safeHtml`Ukuran Kertas Struk Thermal (Kabel USB &amp; Bluetooth): ${badge('Kertas: 58mm (32 Karakter)', { id: 'badge-paper-width' })}`,
  safeHtml`<div class="halves">${PAPERS.map(([width, text, tag, note]) =>
    choiceCard({
      id: `paper-size-${width}`,
      name: 'printer-paper-size',
      value: width,
      text: safeHtml`${text} ${badge(tag)}`,
      note,
      checked: width === '58mm',
      change: 'change-paper-width',
      data: { width },
    }),
  )}</div>`,
)

/**
 * Hidden at first, to be shown where the browser offers no Web Bluetooth. It gives the cashier a
 * way on at once: switch to the cable or open the guide.
 */
const noBluetooth = notice(
  safeHtml`<strong>Web Bluetooth Belum Aktif di Browser Ini</strong>
    <p>Pakai kabel USB, atau ikuti panduan untuk mengaktifkannya.</p>
    ${group(button('Pakai Kabel USB', { icon: 'usb', click: 'switch-usb-cable-mode' }), helpButton)}`,
  { id: 'printer-bt-unsupported-banner', tone: 'warn', icon: 'warning', hidden: true },
)

/**
 * Starts in the state without a printer: the name reads "Tidak ada" and the disconnect button is
 * hidden. Connecting has to change the name, the description and the buttons together.
 */
const device = card(
  safeHtml`
    <div>
      <strong id="printer-connected-name">Tidak ada</strong>
      <p id="printer-connected-desc">Pilih metode koneksi, lalu hubungkan printer.</p>
    </div>
    ${group(
      button('Hubungkan Bluetooth', {
        id: 'btn-connect-bluetooth',
        icon: 'bluetooth',
        click: 'universal-connect-printer',
      }),
      button('Putus', { id: 'btn-disconnect-bluetooth', hidden: true, click: 'universal-disconnect-printer' }),
      button('Test Cetak Kertas', { id: 'btn-test-print-receipt', icon: 'printer', click: 'test-print-receipt' }),
      helpButton,
    )}`,
  { heading: 'Perangkat Terhubung' },
)

/**
 * The pieces follow the order in which a cashier sets up a printer: method, paper, device, then
 * printing habits. The Bluetooth notice stands right below the methods it refers to. Three feed
 * lines are preselected, and the auto-print switch starts on; unlike the scanner switch, neither
 * names a change action. The badge starts as "Belum Terhubung", in agreement with the device card.
 */
export const printerSection = settingSection({
  id: 'sec-printer',
  icon: 'printer',
  title: 'Printer Thermal (ESC/POS)',
  badgeId: 'printer-connection-badge',
  badge: 'Belum Terhubung',
  body: safeHtml`
    ${guideBox(
      'Koneksi Printer Thermal Struk Kasir (ESC/POS)',
      'Pilih metode koneksi, hubungkan perangkat, lalu pastikan dengan satu cetakan percobaan.',
    )}
    ${drivers}${noBluetooth}${papers}${device}
    ${switchField({
      id: 'setting-auto-print-receipt',
      text: 'Auto-Print Saat Bayar Selesai',
      note: 'Struk otomatis tercetak seketika kasir selesai memproses pembayaran.',
      checked: true,
    })}
    ${selectField({
      id: 'setting-printer-feed-lines',
      label: 'Dorong Kertas (Feed Lines)',
      note: 'Jarak baris kosong di akhir struk agar mudah disobek.',
      choices: [
        { value: '2', text: '2 Baris' },
        { value: '3', text: '3 Baris (Standar)', selected: true },
        { value: '4', text: '4 Baris' },
        { value: '5', text: '5 Baris' },
      ],
    })}
    <div class="form-end">${saveButton('Simpan Pengaturan Printer')}</div>`,
})
