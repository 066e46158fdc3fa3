/*
 * Builds the payment part of the settings form as fixed markup, evaluated once when the module
 * loads. Three cards, for Midtrans credentials, the shop's own QRIS image and the bank account,
 * are made first and then placed together in one foldable section. They have to stand above that
 * section, because a const read before its declaration throws. Nothing here holds the shop's
 * values; the fields start from labels, placeholders and action names.
 */
import { safeHtml } from '../../domain/index.js'
import { fileButton, selectField, textField } from '../../markup/controls.js'
import { badge, card } from '../../markup/records.js'
import { guideBox, saveButton, settingSection } from './settings_section.js'

/**
 * The heading is a safeHtml template because it carries a badge, while the other two cards pass
 * plain strings. The server key is masked as a password field, and new-password tells the browser
 * not to offer a stored login for it; the client key stays readable while typing.
 */
const midtrans = card(
  safeHtml`
    <div class="columns">
      ${selectField({
        id: 'setting-midtrans-env',
        label: 'Lingkungan Midtrans',
        choices: [
          { value: 'SANDBOX', text: 'Sandbox (Mode Uji Coba)' },
          { value: 'PRODUCTION', text: 'Production (Transaksi Riil)' },
        ],
      })}
      ${textField({
        id: 'setting-midtrans-client-key',
        label: 'Client Key Midtrans',
        required: true,
        placeholder: 'SB-Mid-client-xxxxxxxxxxxx',
        attributes: { autocomplete: 'off' },
      })}
      ${textField({
        id: 'setting-midtrans-server-key',
        label: 'Server Key Midtrans',
        required: true,
        placeholder: 'SB-Mid-server-xxxxxxxxxxxx',
        attributes: { type: 'password', autocomplete: 'new-password' },
      })}
    </div>
    <small class="field-note">Kedua key ada di dashboard Midtrans, menu Settings, lalu Access Keys.</small>`,
  {
    id: 'div-setting-midtrans',
    heading: safeHtml`Konfigurasi Kredensial Midtrans Snap ${badge('Fee 0.7% MDR')}`,
  },
)

/**
 * The card starts hidden, and inside it the image starts hidden with the placeholder text showing,
 * since the image has no source yet. A picture can come in two ways, each with its own action:
 * choosing a file or typing a URL. The inputmode only suggests an on-screen keyboard and does not
 * check what is typed.
 */
const staticQris = card(
  safeHtml`<div class="static-qris">
    <div class="code-frame">
      <img id="preview-qris-img" class="hidden" alt="Gambar QRIS toko" />
      <div id="preview-qris-placeholder">Belum ada gambar QRIS toko diunggah.</div>
    </div>
    <div class="stack">
      ${fileButton('Upload File Gambar QRIS Toko', {
        id: 'setting-qris-file',
        accept: 'image/*',
        change: 'handle-qris-image-upload',
      })}
      ${textField({
        id: 'setting-qris-image-url',
        label: 'Atau masukkan URL gambar QRIS:',
        placeholder: 'https://',
        input: 'update-qris-preview-url',
        attributes: { inputmode: 'url' },
      })}
      ${textField({
        id: 'setting-qris-merchant-name',
        label: 'Nama Merchant / Toko di QRIS',
        placeholder: 'Contoh: TOKO BERKAH JAYA',
      })}
    </div>
  </div>`,
  {
    id: 'div-setting-static-qris',
    hidden: true,
    heading: 'QRIS Statis Toko Sendiri (DANA Bisnis / BCA / GoPay Usaha)',
  },
)

/**
 * Unlike the two cards above, this one gets no id of its own and no hidden flag. The numeric
 * inputmode asks for a digit keypad without making the field a number input, so an account number
 * such as 0123 keeps its leading zero.
 */
const bank = card(
  safeHtml`<div class="columns">
    ${textField({ id: 'setting-bank-name', label: 'Nama Bank', placeholder: 'BCA / Mandiri / BRI' })}
    ${textField({
      id: 'setting-bank-account-no',
      label: 'Nomor Rekening',
      placeholder: 'Contoh: 1234567890',
      attributes: { inputmode: 'numeric' },
    })}
    ${textField({
      id: 'setting-bank-account-holder',
      label: 'Atas Nama Rekening',
      placeholder: 'Contoh: Sari Wulandari',
    })}
  </div>`,
  { heading: 'Rekening Transfer Bank Toko (Ditampilkan saat Pelanggan Pilih Transfer)' },
)

/**
 * MIDTRANS is the first QRIS choice, and the starting markup agrees with it: the Midtrans card is
 * visible and the static one hidden. Keep both in step when reordering the choices. The outer
 * template exists to append two hidden inputs after the fold, outside its content.
 */
export const paymentSection = safeHtml`${settingSection({
  id: 'sec-payment-gateway',
  icon: 'card',
  title: 'Payment Gateway Midtrans & QRIS Kasir',
  badgeId: 'badge-payment-gateway',
  badge: 'Midtrans Snap',
  headerId: 'setting-container-payment-gateway',
  body: safeHtml`
    ${guideBox(
      'Payment Gateway Non-Tunai & QRIS Kasir',
      'Pilih asal kode QRIS di layar bayar, lalu isi rekening untuk transfer bank.',
    )}
    ${selectField({
      id: 'setting-qris-mode',
      label: 'Mode Pembayaran QRIS di Kasir',
      change: 'qris-mode-change',
      choices: [
        {
          value: 'MIDTRANS',
          text: 'Midtrans Snap (QRIS Dinamis Otomatis per Transaksi - DANA, GoPay, ShopeePay, OVO)',
        },
        {
          value: 'STATIC',
          text: 'QRIS Statis Toko (Gunakan Gambar QRIS Toko Sendiri - DANA Bisnis, BCA, GoPay Usaha)',
        },
        { value: 'SIMULATION', text: 'Mode Simulasi / Bawaan Kasir (Testing Cepat)' },
      ],
    })}
    ${midtrans}${staticQris}${bank}
    <div class="form-end">${saveButton('Simpan Pengaturan Pembayaran')}</div>`,
})}
<input type="hidden" id="setting-supabase-url" />
<input type="hidden" id="setting-supabase-key" />`
