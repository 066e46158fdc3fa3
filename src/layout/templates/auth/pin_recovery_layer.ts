/*
 * Builds the layer for setting a new PIN with a one-time code. The first step asks for the code by
 * email or WhatsApp; the second takes the code and the new PIN together and submits them in one
 * action. Both steps are in the page from the start, with the second hidden, and each channel has
 * its own field, button and request action.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, phoneField, pinField, textField } from '../../../markup/controls.js'
import { tabBar } from '../../../markup/dialog.js'
import { message } from '../../../markup/records.js'
import { emailFallback, helpLink, layerHeading, layerLink, pinToggle } from './store_login_parts.js'

/**
 * The wrapper starts hidden, so at first the user sees the email panel without a choice of
 * channel. The channel is passed as the tab value and as data; its value is whatsapp, although the
 * ids shorten it to wa.
 */
const channels = safeHtml`<div id="forgot-pin-channel-tabs" class="hidden">${tabBar(
  'forgot-pin',
  [
    {
      text: 'Via Email',
      id: 'btn-forgot-tab-email',
      click: 'switch-forgot-channel',
      tab: 'email',
      data: { channel: 'email' },
      shows: ['forgot-pin-email-panel'],
    },
    {
      text: 'Via WhatsApp',
      id: 'btn-forgot-tab-wa',
      click: 'switch-forgot-channel',
      tab: 'whatsapp',
      data: { channel: 'whatsapp' },
      shows: ['forgot-pin-wa-panel'],
    },
  ],
  'pills',
)}</div>`

/**
 * The default channel, visible from the start. Enter and the button request the code through the
 * same action.
 */
const byEmail = safeHtml`<div id="forgot-pin-email-panel" class="stack">
  ${textField({
    id: 'forgot-pin-email-input',
    label: 'Email Google Terdaftar',
    placeholder: 'toko@gmail.com',
    enter: 'request-forgot-pin-email-otp',
    attributes: { type: 'email', autocomplete: 'email' },
  })}
  ${button('Kirim Kode OTP ke Email', {
    id: 'btn-send-forgot-email-otp',
    tone: 'primary',
    size: 'l',
    click: 'request-forgot-pin-email-otp',
  })}
</div>`

/**
 * Hidden by a class and also by aria-hidden, so showing this panel means clearing both; with the
 * attribute left on, screen readers would skip a visible form.
 */
const byWhatsApp = safeHtml`<div id="forgot-pin-wa-panel" class="stack hidden" aria-hidden="true">
  ${phoneField({
    id: 'forgot-pin-phone-input',
    label: 'Nomor WhatsApp Toko',
    placeholder: '08xxxxxxxxxx',
    enter: 'request-forgot-pin-otp',
    attributes: { inputmode: 'numeric' },
  })}
  ${button('Kirim Kode OTP WhatsApp', {
    id: 'btn-send-forgot-otp',
    tone: 'primary',
    size: 'l',
    click: 'request-forgot-pin-otp',
  })}
</div>`

/**
 * Serves both channels, so its wording has to fit the one in use: the banner speaks of email by
 * default and has an id through which it can be changed. The code field has no Enter action, while
 * Enter in the PIN field, which comes last, submits both values like the primary button.
 */
const newPin = safeHtml`<div id="forgot-pin-step-2" class="stack hidden">
  ${message('forgot-wa-offline-alert', 'warn')}
  <p id="forgot-wa-sent-banner" class="notice" data-tone="ok">Kode OTP 6-digit telah dikirim ke email Anda. Cek Kotak Masuk atau Spam.</p>
  ${textField({
    id: 'forgot-otp-input',
    label: 'Kode OTP 6-Digit',
    placeholder: '------',
    attributes: { maxlength: 6, inputmode: 'numeric', autocomplete: 'one-time-code' },
  })}
  ${pinField({
    id: 'forgot-new-pin-input',
    label: 'PIN Baru (6 digit angka)',
    placeholder: '••••••',
    enter: 'submit-reset-pin-with-otp',
    attributes: { maxlength: 8, autocomplete: 'new-password' },
    actions: pinToggle('pin-toggle-icon'),
  })}
  ${button('Simpan PIN Baru & Masuk', {
    id: 'btn-submit-new-pin',
    tone: 'primary',
    size: 'l',
    click: 'submit-reset-pin-with-otp',
  })}
  ${button('Kirim Ulang OTP', { id: 'btn-resend-forgot-otp', click: 'resend-forgot-pin-otp' })}
  ${layerLink('Ganti Nomor', 'forgot-pin')}
</div>`

/**
 * The first step wraps the channel tabs and both panels, so hiding that one element clears the
 * whole step. The heading, the email fallback and the help link stand outside both steps and are
 * not affected by the change from one to the other.
 */
export const pinRecoveryLayer = safeHtml`<section id="auth-layer-forgot-pin" class="stack hidden">
  ${layerLink('← Kembali ke Login', 'login')}
  ${layerHeading(
    'Pemulihan PIN Kasir',
    'Masukkan Email Google toko yang terdaftar untuk menerima kode OTP 6-digit pemulihan PIN melalui email.',
  )}
  <div id="forgot-pin-step-1" class="stack">${channels}${byEmail}${byWhatsApp}</div>
  ${newPin}
  ${emailFallback('forgot-otp-email-fallback-container', 'btn-forgot-otp-via-email', 'request-forgot-pin-via-email')}
  ${helpLink('forgot-pin')}
</section>`
