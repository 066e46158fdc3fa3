/*
 * Builds the login layer of the store sign-in, which offers two ways in: a Google account, or a
 * store identifier together with a PIN. The markup holds no logic, just the action names and ids
 * that handlers work with, and its links lead on to PIN recovery and signup.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, pinField, textField } from '../../../markup/controls.js'
import { helpLink, layerHeading, layerLink, pinToggle } from './store_login_parts.js'

/**
 * Unlike the signup, OTP and recovery sections, this one has no hidden class, so it is the layer
 * that shows first. Enter in the PIN field and the primary button share login-with-store-pin;
 * Enter in the identifier field has an action of its own.
 */
export const loginLayer = safeHtml`<section id="auth-layer-login" class="stack">
  ${layerHeading(
    'Selamat Datang',
    'Masuk ke akun toko Anda (Google, No. WhatsApp, Email, atau ID Toko) untuk memulai transaksi.',
  )}
  ${button('Masuk dengan Google', { id: 'btn-google-login', click: 'start-google-auth', data: { 'google-mode': 'login' } })}
  <p class="divider">atau masuk dengan PIN</p>
  ${textField({
    id: 'act-store-id-input',
    label: 'Email Google / No. WhatsApp / ID Toko',
    placeholder: 'toko@gmail.com / 0812... / STR-1234',
    enter: 'focus-or-login-pin',
    attributes: { autocomplete: 'off' },
  })}
  ${pinField({
    id: 'act-store-pin-input',
    label: 'PIN Kasir (6 digit)',
    placeholder: '••••••',
    enter: 'login-with-store-pin',
    attributes: { maxlength: 8, autocomplete: 'new-password' },
    actions: pinToggle('btn-toggle-pin-text'),
  })}
  <p class="after-field">${layerLink('Lupa PIN?', 'forgot-pin')}</p>
  ${button('Masuk ke Kasir', {
    id: 'btn-submit-pin-login',
    tone: 'primary',
    size: 'l',
    click: 'login-with-store-pin',
  })}
  <p class="ask">Belum punya akun toko? ${layerLink('Daftar Sekarang', 'signup')}</p>
  ${helpLink('login')}
</section>`
