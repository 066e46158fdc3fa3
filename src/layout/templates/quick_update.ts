/*
 * Defines the app update dialog with loading texts in place of the version, build badge and
 * release notes, each under its own id so that the real values can be written in later.
 */
import { safeHtml } from '../../domain/index.js'
import { button, iconButton } from '../../markup/controls.js'
import { dialog } from '../../markup/dialog.js'
import { icon } from '../../markup/icons.js'
import { badge, notice } from '../../markup/records.js'

/**
 * The download icon is part of the label instead of being passed as the icon option, because both
 * icon and text need their own span and id to be swapped separately. The close icon and the Nanti
 * button share one action, so both ways out behave alike.
 */
export const quickUpdateDialog = dialog({
  id: 'quick-update-modal',
  layer: 70,
  phone: 'card',
  title: 'Pembaruan Velmoran Duzud',
  subtitle: 'Versi baru siap dipasang',
  headerActions: iconButton('close', 'Tutup pembaruan', { click: 'close-quick-update-modal' }),
  body: safeHtml`
    <div class="heading">
      <span>Versi Tersedia <strong id="quick-update-ver-label">Memuat...</strong></span>
      ${badge('Memeriksa...', { id: 'quick-update-build-badge', tone: 'info' })}
    </div>
    <section class="stack">
      <h3>Apa yang baru di versi ini?</h3>
      <div id="quick-update-changelog">Sedang mengambil catatan rilis pembaruan...</div>
    </section>
    ${notice('Data transaksi, kasir, dan inventori toko Anda tetap aman & tersimpan saat pembaruan dipasang.', {
      tone: 'ok',
      icon: 'shield',
    })}`,
  footer: safeHtml`
    ${button('Nanti', { click: 'close-quick-update-modal' })}
    ${button(
      safeHtml`<span id="quick-update-btn-icon">${icon('download')}</span>
        <span id="quick-update-btn-text">Perbarui Sekarang</span>`,
      { id: 'quick-update-submit-btn', tone: 'primary', click: 'download-apk-update' },
    )}`,
})
