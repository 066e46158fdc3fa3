/*
 * Builds two dialogs around leaving a store account. The first shows the account with a logout
 * button; the second asks for unsynchronised local data to be sent before logout and holds a PIN
 * field and a forced way out. Both are fixed markup made when the module loads: ids mark the parts
 * whose text or visibility can change, and each control names an action that the event tables look
 * up.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, iconButton, pinField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { badge, figureRow, message, notice } from '../../../markup/records.js'

/**
 * The dashes and the badge texts are only what the page starts with; the ids mark the places for
 * the real values.
 */
const account = safeHtml`<div class="list">
  <strong id="acc-info-store-name" class="lead">Toko Kasir</strong>
  ${badge('Akun toko aktif dan terverifikasi cloud', { tone: 'ok' })}
</div>
<div>
  ${figureRow('ID Toko', '-', { id: 'acc-info-store-id' })}
  ${figureRow('WhatsApp Pemilik', '-', { id: 'acc-info-store-wa' })}
  <div class="row"><span>Status Cloud</span>${badge('Tersinkron', { id: 'acc-info-sync-badge', tone: 'ok' })}</div>
</div>`

export const storeAccountDialog = dialog({
  id: 'modal-store-account-info',
  layer: 9998,
  closedOnLanding: true,
  noPrint: true,
  close: 'close-store-account-modal',
  title: 'Akun toko',
  subtitle: 'Informasi akun dan logout toko',
  body: safeHtml`${account}
    ${notice(
      safeHtml`<strong>Proteksi keamanan toko.</strong> Akun dan database toko ini terikat pada sistem kasir perangkat ini. Untuk berganti akun toko, silakan gunakan tombol Keluar / Logout di bawah.`,
      { icon: 'shield' },
    )}
    ${button('Keluar / Logout dari toko ini', { tone: 'danger', icon: 'exit', click: 'logout-store-account' })}`,
  footer: button('Tutup informasi toko', { click: 'close-store-account-modal' }),
})

/**
 * The wrapper starts hidden, so the dialog opens without a PIN field. The label text sits in a
 * span of its own and can be reworded without touching the label that names the field.
 */
const pin = safeHtml`<div id="sync-guard-pin-wrap" class="hidden">${pinField({
  id: 'sync-guard-pin-input',
  label: safeHtml`<span id="sync-guard-pin-label">PIN Toko</span>`,
  placeholder: 'Masukkan PIN...',
  enter: 'submit-sync-guard-pin',
})}</div>`

/**
 * At 100020 it stands above every other dialog of the page, the login gate at 99999 included. The
 * button that deletes local data starts hidden beside its quiet toggle, which leaves synchronising
 * as the one prominent choice. The ✕ and Batal name the same action, so both leave by one road.
 */
export const syncGuardDialog = dialog({
  id: 'modal-store-sync-guard',
  layer: 100020,
  guard: 'top',
  phone: 'bottom',
  noPrint: true,
  attributes: { 'data-sync-guard-modal': 'true' },
  title: 'Data Belum Tersinkron',
  titleId: 'sync-guard-title',
  subtitle: safeHtml`<span id="sync-guard-subtitle">Sinkronkan data lokal terlebih dahulu agar tidak hilang saat logout.</span>`,
  headerActions: iconButton('close', 'Tutup dialog', { click: 'close-store-sync-guard' }),
  body: safeHtml`
    <div id="sync-guard-pending-list" class="notice bullets hidden" data-tone="warn"></div>
    ${pin}${message('sync-guard-status', 'info')}`,
  footer: safeHtml`
    ${button('Opsi darurat Owner', {
      id: 'btn-sync-guard-toggle-emergency',
      tone: 'quiet',
      click: 'toggle-sync-guard-emergency',
    })}
    ${button('Batal', { click: 'close-store-sync-guard' })}
    ${button('Paksa Logout (Hapus Data Lokal)', {
      id: 'btn-sync-guard-emergency',
      tone: 'danger',
      hidden: true,
      click: 'force-logout-store-account',
    })}
    ${button('Sinkronkan Sekarang', { id: 'btn-sync-guard-primary', tone: 'primary', click: 'sync-guard-primary' })}`,
})
