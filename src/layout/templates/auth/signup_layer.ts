/*
 * Builds the signup layer from three panels: the choice of a Google account, the store details
 * that complete a Google signup, and a form that signs up through a WhatsApp code instead. All of
 * them are in the page from the start, and just the first is visible. The two forms have separate
 * ids and submit actions, so neither reads the fields of the other.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, phoneField, pinField, textField } from '../../../markup/controls.js'
import { helpLink, layerHeading, layerLink } from './store_login_parts.js'

/**
 * Uses the same start-google-auth action as the login layer; the google-mode value, signup here
 * and login there, tells the two apart.
 */
const chooseAccount = safeHtml`<div id="signup-google-step-1" class="stack">
  ${button('Daftar dengan Google', {
    id: 'btn-google-signup',
    tone: 'primary',
    size: 'l',
    click: 'start-google-auth',
    data: { 'google-mode': 'signup' },
  })}
  <p class="field-note">Setelah akun Google terverifikasi, lengkapi <strong>Nama Toko</strong>, <strong>No. WhatsApp</strong>, dan <strong>PIN 6 digit</strong> untuk mengaktifkan kasir.</p>
</div>`

/**
 * Follows once Google has confirmed the account. The email is shown as text, with a dash until it
 * is filled in, and cannot be edited here; Ganti cancels this signup instead. Enter in the PIN
 * field, the last one, submits like the button.
 */
const completeStore = safeHtml`<div id="signup-google-step-2" class="stack hidden">
  <div class="item">
    <div class="item-text"><small>Email Google Terverifikasi</small><strong id="google-signup-email-display">-</strong></div>
    ${button('Ganti', { click: 'cancel-google-signup' })}
  </div>
  ${textField({ id: 'google-signup-store-name', label: 'Nama Toko', placeholder: 'Contoh: Toko Berkah Mandiri' })}
  ${phoneField({
    id: 'google-signup-store-wa',
    label: 'Nomor WhatsApp Owner',
    placeholder: '08xxxxxxxxxx',
    note: 'Digunakan untuk login alternatif offline, identitas toko, dan layanan bantuan.',
    attributes: { inputmode: 'numeric' },
  })}
  ${pinField({
    id: 'google-signup-store-pin',
    label: 'Buat PIN Kasir (6 digit)',
    placeholder: '••••••',
    enter: 'submit-google-complete-signup',
    attributes: { maxlength: 8, autocomplete: 'new-password' },
  })}
  ${button('Aktifkan Toko & Mulai Kasir', {
    id: 'btn-google-complete-signup',
    tone: 'primary',
    size: 'l',
    click: 'submit-google-complete-signup',
  })}
</div>`

/**
 * Asks for the same three things as the Google form, but here the number receives the activation
 * code, so it has to be one that can get WhatsApp messages. The button's text sits in a span with
 * its own id, so the wording can change without replacing the button or its hooks.
 */
const withoutGoogle = safeHtml`<div id="signup-manual-form-wrap" class="stack hidden">
  ${textField({ id: 'signup-store-name', label: 'Nama Toko', placeholder: 'Contoh: Green Store Pekalongan' })}
  ${phoneField({
    id: 'signup-store-wa',
    label: 'Nomor WhatsApp Owner',
    placeholder: '08xxxxxxxxxx',
    note: 'Kode OTP verifikasi aktivasi kasir akan dikirim ke nomor ini.',
    attributes: { inputmode: 'numeric' },
  })}
  ${pinField({
    id: 'signup-store-pin',
    label: 'Buat PIN Kasir (6 digit)',
    placeholder: '••••••',
    note: 'PIN ini digunakan untuk login kasir sehari-hari dan membuka Portal Owner.',
    attributes: { maxlength: 8, autocomplete: 'new-password' },
  })}
  ${button(safeHtml`<span id="btn-submit-signup-text">Daftar via OTP WhatsApp</span>`, {
    id: 'btn-submit-signup',
    tone: 'primary',
    size: 'l',
    click: 'submit-direct-signup',
  })}
</div>`

/**
 * The panels stand side by side in one section, so a change of step is made by moving the hidden
 * class between them while the heading, the login link and the help link stay in place.
 */
export const signupLayer = safeHtml`<section id="auth-layer-signup" class="stack hidden">
  ${layerHeading('Daftar Toko Baru', 'Daftar cepat dan aman menggunakan akun Google Anda.')}
  ${chooseAccount}${completeStore}${withoutGoogle}
  <p class="ask">Sudah memiliki akun? ${layerLink('Masuk di sini', 'login')}</p>
  ${helpLink('signup')}
</section>`
