/*
 * Builds the markup that stands between an owner and the dashboard: the PIN gate, the store
 * selector, the cloud settings dialog and the notice for a failed load. All of it is fixed HTML
 * put together once, when the module loads, so anything that varies is an empty or hidden element
 * with an id for page code to fill or show. Controls carry action names through does() or data
 * attributes instead of handlers. Two ways of hiding are mixed here, the "hidden" class on
 * wrappers and notices and the hidden option on buttons and links, and whatever reveals an element
 * must undo the one it was given.
 */
import { PAGE_ADDRESSES, safeHtml } from '../../domain/index.js'
import { button, linkButton, pinField, textField } from '../../markup/controls.js'
import { dialog, overlay } from '../../markup/dialog.js'
import { icon } from '../../markup/icons.js'
import { badge, notice } from '../../markup/records.js'
import { cornerClose, does } from '../ui/controls.js'

/**
 * The query is appended with its own "?", so PAGE_ADDRESSES.CASHIER must not carry a query
 * already. The shell's links to the till use this same address.
 */
export const TILL_ADDRESS = `${PAGE_ADDRESSES.CASHIER}?from=owner`

/**
 * One field takes an email, a phone number or a store ID, so capitalising and spell checking are
 * off, which would otherwise alter or underline a valid entry. It sits in a wrapper that starts
 * hidden, so a gate that never reveals it asks for the PIN alone.
 */
const storeField = textField({
  id: 'owner-store-id-input',
  label: safeHtml`Email Google / No. WA / ID Toko <small>wajib login web</small>`,
  placeholder: 'toko@gmail.com / 0812... / STR-1234',
  data: { 'owner-enter': 'focus-pin-input' },
  attributes: { autocomplete: 'off', autocapitalize: 'none', spellcheck: 'false' },
})

/**
 * The form around this field is novalidate, so required and pattern do not stop a submit; whatever
 * answers submit-pin-auth can receive an empty or non-digit value. Only maxlength still limits
 * what is typed.
 */
const pinInput = pinField({
  id: 'owner-pin-input',
  label: 'PIN COS / Owner',
  placeholder: '••••',
  // As long as the longest that an owner can choose at the till.
  attributes: { maxlength: 8, pattern: '[0-9]*', required: true },
})

/** The form says by itself what is missing, in the page's language. */
const pinGate = overlay(
  { id: 'modal-owner-pin-gate', layer: 1000, guard: 'gate', phone: 'card', class: 'gate' },
  safeHtml`<section role="dialog" aria-modal="true" aria-labelledby="owner-pin-title">
    <header>
      <span class="emblem">${icon('lock')}</span>
      <h2 id="owner-pin-title">Portal Owner Toko ${badge('RESTRICTED', { tone: 'brand' })}</h2>
      <p id="owner-pin-instruction-text"></p>
      <p id="owner-pin-store-badge-wrap" class="hidden">${icon('store')}<b id="owner-pin-store-badge-text"></b></p>
    </header>
    <form data-owner-submit="submit-pin-auth" novalidate>
      <div id="owner-store-id-field-wrap" class="hidden">${storeField}</div>
      ${pinInput}
      <p id="owner-pin-error" class="notice hidden" role="alert" data-tone="bad">${icon('alert')}<span id="owner-pin-error-text"></span></p>
      ${button('Buka Dashboard', { id: 'btn-submit-owner-pin', type: 'submit', tone: 'primary', size: 'l' })}
      ${button('Masuk dengan Google', { id: 'btn-owner-google-login', hidden: true, ...does('owner-google-login') })}
      ${linkButton('Kembali ke Kasir POS', TILL_ADDRESS, { id: 'btn-login-back-kasir', tone: 'quiet', hidden: true, ...does('transition-instant') })}
    </form>
    <footer>${icon('shield')}Proteksi otorisasi Chief of Store (COS)</footer>
  </section>`,
)

/**
 * This field stands in no form, so Enter would do nothing by itself; its owner-enter hook names
 * the same action as the "Tampilkan" button, and the two must stay equal.
 */
const storeSelector = dialog({
  id: 'modal-owner-store-selector',
  layer: 70,
  phone: 'card',
  title: 'Pilih Toko Kasir',
  headerActions: cornerClose('modal-owner-store-selector'),
  subtitle: 'Masukkan ID Toko (Store ID) untuk memuat data transaksi dan laporan kasir toko Anda.',
  body: textField({
    id: 'input-select-store-id',
    label: 'ID Toko (Store ID)',
    placeholder: 'contoh: STR-6916',
    data: { 'owner-enter': 'apply-selected-store' },
  }),
  footer: safeHtml`${button('Batal', does('close-store-selector'))}
    ${button('Tampilkan', { tone: 'primary', ...does('apply-selected-store') })}`,
})

/**
 * The key field borrows the PIN field but sets inputmode to text, because a key holds letters that
 * a numeric phone keyboard could not type.
 */
const backendSettings = dialog({
  id: 'modal-owner-settings',
  layer: 70,
  phone: 'card',
  title: 'Konfigurasi Cloud Supabase',
  headerActions: cornerClose('modal-owner-settings'),
  subtitle: 'Hubungkan halaman owner ini langsung ke database cloud toko Anda.',
  body: safeHtml`
    ${textField({ id: 'owner-supabase-url', label: 'Project URL Supabase', required: true, placeholder: 'https://proyek-anda.supabase.co' })}
    ${pinField({ id: 'owner-supabase-key', label: 'Anon Public Key (API Key)', required: true, placeholder: 'eyJhbGciOi...', attributes: { inputmode: 'text' } })}
    ${notice('Pengaturan disimpan aman di browser perangkat ini. Data transaksi dan stok ditarik realtime dari Supabase.')}`,
  footer: safeHtml`${button('Batal', does('close-modal', { 'modal-id': 'modal-owner-settings' }))}
    ${button('Simpan dan hubungkan', { tone: 'primary', ...does('save-supabase-settings') })}`,
})

/**
 * The gate has layer 1000 against 70 for the other two, which share a layer.
 */
export const accessDialogs = safeHtml`${backendSettings}${storeSelector}${pinGate}`

/**
 * The text goes into the inner div, so that writing a message leaves the icon and the retry button
 * in place.
 */
export const loadNotice = safeHtml`<div id="owner-load-notice" class="notice hidden" role="status" data-tone="warn">
  ${icon('offline')}<div id="owner-load-notice-text"></div>${button('Coba lagi', does('refresh-dashboard'))}
</div>`
