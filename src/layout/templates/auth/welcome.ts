/*
 * Builds the greeting with the accounts a store starts with and the advice to change the cashiers'
 * PIN. The texts are put together once, when the module loads, with the default PIN taken from the
 * deployment settings.
 */
import { deployment, safeHtml } from '../../../domain/index.js'
import { button } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { badge, card, figureRow, notice } from '../../../markup/records.js'

const accounts = card(safeHtml`
  <p id="welcome-store-info-text">Akun operasional bawaan toko Anda</p>
  <div>
    <div class="row">
      <span>Owner (NIK 1000)</span>
      ${badge('PIN Rahasia (cek WA)', { id: 'welcome-owner-pin-badge', tone: 'brand' })}
    </div>
    <div class="row"><span>Kasir 1-3 (NIK 1001-3)</span>${badge(`PIN Bawaan: ${deployment.defaultCashierPin}`)}</div>
    ${figureRow('ID Toko', 'STR-XXXX', { id: 'welcome-meta-store-id', rowId: 'welcome-store-meta-box', strong: true })}
  </div>
  <small class="field-note">PIN Owner menggunakan PIN rahasia saat pendaftaran (cek WhatsApp).</small>`)

/**
 * Reads the same setting as the badge in the accounts card, so the two places cannot show
 * different PINs.
 */
const changePins = notice(
  safeHtml`Disarankan segera ganti PIN bawaan Kasir 1-3 (${deployment.defaultCashierPin}) di menu <strong>VEL</strong>, lalu <strong>Karyawan</strong>.`,
  { tone: 'warn', icon: 'warning' },
)

/**
 * Closing and "Mulai Buka Kasir" share the welcome-dismiss action, so whatever has to happen on
 * leaving belongs there; only the guide button takes another road.
 */
export const welcomeDialog = dialog({
  id: 'modal-welcome-onboarding',
  layer: 9999,
  keptOpenOn: 'escape',
  modalBackdrop: true,
  noPrint: true,
  class: 'fills-phone',
  phone: 'card',
  close: 'welcome-dismiss',
  emblem: '!',
  title: 'Selamat Datang',
  subtitle: 'Akun bawaan dan langkah pertama',
  body: safeHtml`<h3 class="lead">Selamat Datang di Velmoran Duzud!</h3>${accounts}${changePins}`,
  footer: safeHtml`
    ${button('Baca Panduan Penggunaan', { click: 'welcome-guide-open' })}
    ${button('Mulai Buka Kasir', { tone: 'primary', click: 'welcome-dismiss' })}`,
})
