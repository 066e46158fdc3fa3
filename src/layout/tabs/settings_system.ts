/*
 * Builds two settings sections, one about the application and one for backup and restore. The
 * first is put together from four pieces declared above it: identity, update card, helpdesk
 * contacts and cashier guide. Name, version and build come from APP_CONFIG and are written into
 * the text as the module loads, so a later change to them needs fresh markup.
 */
import { APP_CONFIG, deployment, safeHtml } from '../../domain/index.js'
import { button, fileButton, group, phoneField, textField } from '../../markup/controls.js'
import { icon } from '../../markup/icons.js'
import { badge, card } from '../../markup/records.js'
import { guideBox, saveButton, settingSection } from './settings_section.js'

/**
 * Read once here and reused in the identity block, the update text and the section badge, which
 * keeps the three in agreement.
 */
const { APP_NAME, APP_VERSION, APP_BUILD } = APP_CONFIG

const identity = safeHtml`<div class="identity">
  <img src="icon.svg" width="56" height="56" alt="" />
  <div>
    <strong id="about-display-app-name">${APP_NAME}</strong>
    <p id="about-display-version-build">Versi: <b>${APP_VERSION}</b> • Build: <b>${APP_BUILD}</b></p>
  </div>
</div>
<div class="halves">
  ${card(
    safeHtml`<div>
      <strong id="about-display-dev-name">${deployment.developerName}</strong><p>Retail Software Architecture</p>
    </div>`,
    { heading: 'Tim Pengembang' },
  )}
  ${card(safeHtml`<div><strong>Real-Time Cloud &amp; Offline-First</strong><p>Auto-Sync 30 Detik Aktif</p></div>`, {
    heading: 'Arsitektur Sistem',
  })}
</div>`

/**
 * The ids end in sec, while the similar card in the about dialog uses modal, so both can stand in
 * one page without duplicate ids. Icon and label of the check button sit in separate spans, so
 * either can be changed without replacing the other.
 */
const update = card(
  safeHtml`
    <p id="update-status-desc-sec">${APP_NAME} ${APP_VERSION} (Build ${APP_BUILD}) terpasang &amp; aktif.</p>
    <div id="update-action-container-sec" class="btn-group">
      ${button(
        safeHtml`<span id="btn-check-update-icon-sec">${icon('refresh')}</span>
          <span id="btn-check-update-text-sec">Periksa Pembaruan</span>`,
        { id: 'btn-check-update-sec', click: 'check-apk-update' },
      )}
      ${button('Unduh APK', { icon: 'download', click: 'download-apk-update' })}
    </div>`,
  {
    heading: safeHtml`Pembaruan Aplikasi Kasir (APK) ${badge('Versi Terkini', { id: 'update-badge-status-sec', tone: 'ok' })}`,
  },
)

/**
 * The two buttons do different things: the first fires the same contact action as the about
 * dialog, the second saves the form.
 */
const helpdesk = card(
  safeHtml`
    <div class="columns">
      ${phoneField({
        id: 'setting-helpdesk-wa',
        label: 'Nomor WhatsApp Bantuan Toko',
        placeholder: `Contoh: ${deployment.placeholderWhatsApp}`,
      })}
      ${textField({
        id: 'setting-helpdesk-email',
        label: 'Email Dukungan Teknis',
        placeholder: 'Contoh: bantuan@tokoanda.id',
        attributes: { type: 'email' },
      })}
    </div>
    <div class="form-end">
      ${button('Tes Chat WhatsApp Bantuan', { icon: 'message', click: 'contact-helpdesk-wa' })}
      ${saveButton('Simpan Kontak')}
    </div>`,
  {
    heading: safeHtml`Konfigurasi Kontak Bantuan / Helpdesk Toko ${badge('Dapat disesuaikan oleh Toko')}`,
  },
)

/**
 * Text for the guide only; editing a row here changes what is displayed, not what the key does.
 * The const assertion makes each row a fixed pair for the destructuring below.
 */
const SHORTCUTS = [
  ['F1', 'Cari produk'],
  ['F2', 'Kolom pencarian'],
  ['F3', 'Retur'],
  ['F4', 'Tunda keranjang'],
  ['F5', 'Batalkan item'],
  ['F6', 'Stock opname'],
  ['F7', 'Terima barang'],
  ['F8', 'Tutup shift'],
  ['F9', 'Sinkronkan data'],
  ['F10', 'Laporan shift'],
  ['F11', 'Uji pemindai'],
  ['F12', 'Bayar'],
] as const

/**
 * The ordered list takes its numbers from the position in this array, so inserting a step
 * renumbers those after it.
 */
const SHIFT_STEPS = [
  'Hitung modal awal di laci, lalu buka shift.',
  'Pindai barang, atau ketik namanya di kolom pencarian.',
  'Isi nomor HP pelanggan langganan sebelum menutup belanjaan.',
  'Terima pembayaran dan serahkan struknya.',
  'Di akhir shift, hitung uang laci dan cetak struk penutupan.',
]

/**
 * The mapped arrays go to safeHtml unjoined, which keeps each entry as SafeHtml; Array.join would
 * flatten them into one plain string.
 */
const guide = card(
  safeHtml`
    <ul class="shortcuts">${SHORTCUTS.map(([key, text]) => safeHtml`<li><kbd>${key}</kbd>${text}</li>`)}</ul>
    <ol class="steps">${SHIFT_STEPS.map((step) => safeHtml`<li>${step}</li>`)}</ol>`,
  { heading: 'Panduan Pengoperasian Kasir & Shortcut Keyboard' },
)

/**
 * With version 1.2.0 and build 7 the badge would read 1.2.0 (b7). The release notes element is
 * left empty and needs its content put in by id.
 */
export const aboutSection = settingSection({
  id: 'sec-about',
  icon: 'info',
  title: 'Tentang Aplikasi, Versi & Panduan Kasir',
  badgeId: 'about-badge-version',
  badge: `${APP_VERSION} (b${APP_BUILD})`,
  body: safeHtml`${identity}${update}<div id="about-display-release-notes" class="card bullets"></div>${helpdesk}${guide}`,
})

/**
 * The accept value narrows the file picker to .json but proves nothing about a chosen file's
 * content. The full dialog opens through open-vel-modal, a different action from the open-modal
 * used for attendance.
 */
export const backupSection = settingSection({
  id: 'sec-backup',
  icon: 'database',
  title: 'Cadangkan & Pulihkan Data (JSON)',
  badgeId: 'badge-backup-status',
  badge: 'Offline JSON',
  body: safeHtml`
    ${guideBox(
      'Cadangan & Pemulihan Data Toko (JSON)',
      'Simpan seluruh data toko ke satu file, atau pulihkan dari file yang pernah disimpan.',
    )}
    ${group(
      button('Cadangkan Data (Backup JSON)', { tone: 'primary', icon: 'download', click: 'download-database-backup' }),
      fileButton('Pulihkan Data (Restore File)', { accept: '.json', change: 'restore-database-backup' }),
    )}
    <div class="heading">
      <small>Format cadangan: Standar JSON Velmoran Duzud</small>
      ${button('Buka Dialog Backup Lengkap ›', {
        tone: 'quiet',
        click: 'open-vel-modal',
        data: { 'modal-id': 'vel-modal-backup' },
      })}
    </div>`,
})
