/*
 * Builds the layer where a WhatsApp number is confirmed with a six-digit code. The number, the
 * alerts and the countdown are placeholders with ids, to be filled while the layer is in use. From
 * here the user can verify, ask for a new code, go back to signup to change the number, or fall
 * back to email.
 */
import { safeHtml } from '../../../domain/index.js'
import { controlAttributes } from '../../../markup/attributes.js'
import { button } from '../../../markup/controls.js'
import { message } from '../../../markup/records.js'
import { emailFallback, helpLink, layerHeading, layerLink } from './store_login_parts.js'

/**
 * Spread into a hand-written input that has no visible label, so the label text is given here with
 * the other hooks. Enter runs the same action as the verify button.
 */
const codeInput = controlAttributes({
  id: 'otp-input',
  class: 'code-input',
  label: 'Kode OTP 6 digit',
  enter: 'submit-verify-otp',
})

/**
 * The resend button starts both hidden and disabled while the countdown text is in view, so
 * offering it takes undoing both.
 */
export const otpLayer = safeHtml`<section id="auth-layer-otp" class="stack hidden">
  ${layerHeading(
    'Verifikasi WhatsApp',
    safeHtml`Masukkan 6 digit kode OTP yang telah dikirim ke: <strong id="otp-target-display">+62 812-xxxx-xxxx</strong>`,
  )}
  ${message('otp-wa-offline-alert', 'warn')}
  <div class="field-box">
    <input type="text"${codeInput} maxlength="6" inputmode="numeric" autocomplete="one-time-code" placeholder="------" />
  </div>
  ${message('otp-feedback')}
  ${button('Verifikasi dan Buka Kasir', {
    id: 'btn-verify-otp',
    tone: 'primary',
    size: 'l',
    click: 'submit-verify-otp',
  })}
  <p id="otp-timer-text" class="ask">Kirim ulang dalam <output id="otp-countdown">60s</output></p>
  ${button('Kirim Ulang Kode', { id: 'btn-resend-otp', hidden: true, disabled: true, click: 'resend-signup-otp' })}
  ${layerLink('Ganti Nomor', 'signup')}
  ${emailFallback('otp-email-fallback-container', 'btn-otp-via-email', 'request-otp-via-email')}
  ${helpLink('otp')}
</section>`
