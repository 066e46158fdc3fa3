/*
 * Builds the about dialog of the cashier screen, with one tab for application details and one for
 * the usage guide. The information tab is composed from five blocks declared first: identity,
 * connectivity, update status, release notes and helpdesk. The guide panel starts hidden and
 * empty, so its content has to be supplied separately.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, iconButton } from '../../../markup/controls.js'
import { dialog, tabBar } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { badge, card, item } from '../../../markup/records.js'
import { supportLink } from './support_link.js'

/**
 * Becomes the bullet list under the release heading, in this order. The heading names a version
 * and build of its own, so change both together.
 */
const RELEASE_NOTES = [
  'Kasbon pelanggan dengan uang muka, jatuh tempo, dan cicilan.',
  'Harga bertingkat A, B, dan C yang mengikuti jumlah belanja.',
  'Cetak label harga dan stiker barcode dari satu layar.',
  'Transaksi offline tersinkron otomatis begitu internet kembali.',
]

/**
 * Version and build are literals here, unlike the settings section that reads APP_CONFIG. The
 * build number also appears in the update card and in the release notes heading.
 */
const application = safeHtml`<div class="identity">
  <img src="icons/icon-192.png?v=379" alt="Velmoran Duzud" width="56" height="56" />
  <div>
    <strong id="mockup-about-name">Velmoran Duzud</strong>
    <p id="mockup-about-ver">Versi <strong>v1.4.7</strong> • Build <strong>339</strong></p>
  </div>
</div>`

const connectivity = item({
  picture: icon('cloud'),
  title: 'Konektivitas',
  lines: [safeHtml`<span id="mockup-about-arch">Cloud dan Offline-First</span>`, 'Auto-Sync 30 detik aktif'],
})

/**
 * The check and download actions are the same ones the settings card uses, but the ids end in
 * modal. Code that shows the progress of a check therefore has to address the two sets of elements
 * separately.
 */
const update = card(safeHtml`
  <div class="heading">
    <h3>Status update APK</h3>${badge('Versi terkini', { id: 'update-badge-status-modal', tone: 'ok' })}
  </div>
  <p id="update-status-desc-modal">Velmoran Duzud Build 339 terpasang &amp; aktif.</p>
  <div id="update-action-container-modal" class="btn-group">
    ${button(
      safeHtml`<span id="btn-check-update-icon-modal">${icon('refresh')}</span><span id="btn-check-update-text-modal">Periksa pembaruan</span>`,
      { id: 'btn-check-update-modal', click: 'check-apk-update' },
    )}
    ${button('Unduh APK', { icon: 'download', click: 'download-apk-update' })}
  </div>`)

/**
 * The inner element has its own id around both heading and list, so replacing its content replaces
 * the two together.
 */
const releaseNotes = card(safeHtml`<div id="mockup-about-notes" class="bullets">
  <strong>Pembaruan Rilis v1.4.7 (Build 339):</strong>
  <ul>${RELEASE_NOTES.map((note) => safeHtml`<li>${note}</li>`)}</ul>
</div>`)

/**
 * Uses supportLink instead of a plain button but fires the same contact action as the test button
 * in the helpdesk settings.
 */
const helpdesk = card(safeHtml`
  <div class="heading"><h3>Bantuan dan dukungan teknis</h3>${badge('Helpdesk siaga', { tone: 'ok' })}</div>
  <p>Jika mengalami kendala teknis saat jam operasional toko, hubungi tim support resmi toko via WhatsApp.</p>
  ${supportLink('Hubungi WhatsApp Helpdesk Toko', {
    id: 'mockup-about-wa-link',
    icon: 'message',
    click: 'contact-helpdesk-wa',
  })}`)

/**
 * Each tab names the panel it shows by id, so renaming a panel means changing its shows entry as
 * well. The starting state is the info panel visible and the guide panel carrying the hidden
 * class. The close icon and the footer button fire the same dedicated action, not the general
 * close-modal.
 */
export const aboutDialog = dialog({
  id: 'mockup-about-modal',
  layer: 9999,
  width: 'list',
  noPrint: true,
  title: 'Tentang Velmoran Duzud & Panduan',
  subtitle: 'Informasi sistem dan panduan penggunaan kasir',
  headerActions: iconButton('close', 'Tutup', { click: 'close-mockup-about-modal' }),
  tabs: tabBar('about', [
    {
      text: 'Tentang Aplikasi',
      id: 'tab-btn-about-info',
      click: 'switch-mockup-about-tab',
      tab: 'info',
      shows: ['panel-about-info'],
    },
    {
      text: 'Panduan Penggunaan',
      id: 'tab-btn-about-guide',
      click: 'switch-mockup-about-tab',
      tab: 'guide',
      shows: ['panel-about-guide'],
    },
  ]),
  body: safeHtml`
    <div id="panel-about-info" class="stack">${application}${connectivity}${update}${releaseNotes}${helpdesk}</div>
    <div id="panel-about-guide" class="stack hidden"></div>`,
  footer: button('Tutup', { click: 'close-mockup-about-modal' }),
})
