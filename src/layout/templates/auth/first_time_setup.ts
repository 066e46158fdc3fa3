/*
 * Builds the first-run dialog that registers the shop owner's account before the cashier is used.
 * The form collects name, NIK, phone, first shift and a new PIN typed twice, and the dialog's
 * footer button submits it. The shift list and the PIN helper stand apart to keep the form
 * readable.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { button, phoneField, pinField, selectField, textField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { message, notice } from '../../../markup/records.js'

/**
 * The values include the word Shift, unlike the bare numbers of the sign-in sheet; the employee
 * form starts with the same spelling, Shift 1.
 */
const SHIFTS = [
  { value: 'Shift 1', text: 'Shift 1 (Pagi: 07:00 - 15:00)' },
  { value: 'Shift 2', text: 'Shift 2 (Siang: 15:00 - 23:00)' },
  { value: 'Shift 3', text: 'Shift 3 (Malam: 23:00 - 07:00)' },
]

/**
 * Makes a required PIN field with a show/hide button. The id is used twice, for the field and for
 * the button's target-id, so each of the two PIN fields toggles only itself.
 */
function newPinField(id: string, label: string, placeholder: string): SafeHtml {
  return pinField({
    id,
    label,
    required: true,
    placeholder,
    attributes: { maxlength: 8, autocomplete: 'new-password' },
    actions: button('Lihat', {
      tone: 'quiet',
      title: 'Tampilkan / Sembunyikan PIN',
      click: 'toggle-cos-pin-visibility',
      data: { 'target-id': id },
    }),
  })
}

/**
 * The NIK starts as 1001 and can be overwritten. Phone is the one field not passed as required, in
 * line with its optional placeholder. The two PIN fields are independent inputs, and nothing in
 * the markup compares them, so equality has to be tested when the form is submitted.
 */
const form = safeHtml`<form id="form-first-time-setup" class="stack" data-pos-submit="first-time-setup">
  <div class="heading"><h3>Selamat datang di Terminal Kasir Velmoran Duzud!</h3><small>TAHAP 1 DARI 1</small></div>
  <p>Sistem mendeteksi belum ada akun pengelola toko. Daftarkan akun <strong>COS (Chief of Store / Pemilik Toko)</strong> untuk membuka akses kasir secara penuh.</p>
  <div class="halves">
    ${textField({
      id: 'setup-cos-name',
      label: 'Nama Lengkap Pemilik / COS',
      required: true,
      placeholder: 'Contoh: Budi Santoso',
    })}
    ${textField({
      id: 'setup-cos-nik',
      label: 'NIK / ID Kasir COS',
      required: true,
      value: '1001',
      placeholder: 'Contoh: 1001',
      attributes: { inputmode: 'numeric', autocomplete: 'off' },
    })}
    ${phoneField({
      id: 'setup-cos-phone',
      label: 'No. WhatsApp / HP Toko',
      placeholder: '081234567890 (opsional)',
      attributes: { inputmode: 'tel' },
    })}
    ${selectField({ id: 'setup-cos-shift', label: 'Pilih Shift Kerja Perdana', required: true, choices: SHIFTS })}
    ${newPinField('setup-cos-pin', 'PIN Keamanan Baru (4-8 digit)', 'PIN 4-8 digit')}
    ${newPinField('setup-cos-pin-confirm', 'Konfirmasi PIN', 'Ulangi PIN')}
  </div>
  ${message('setup-cos-error-msg')}
  ${notice(
    safeHtml`<strong>Hak Otorisasi Penuh (Super Admin Toko):</strong>
      <p>Akun COS otomatis mengaktifkan semua hak otorisasi: Void [F5], Retur Struk [F3], Stock Opname [F6], Klerk Mandiri [F8], Laba Rugi &amp; HPP Toko, Kelola Karyawan, Kelola Master Produk, dan Mutasi Stok [F7].</p>`,
    { icon: 'shield' },
  )}
</form>`

/**
 * Offers no close or cancel control of its own, so submitting is the one action in the footer. The
 * button sits outside the form and depends on the matching form id.
 */
export const firstTimeSetupDialog = dialog({
  id: 'modal-first-time-setup',
  layer: 9999,
  guard: 'gate',
  width: 'list',
  modalBackdrop: true,
  noPrint: true,
  title: 'Inisialisasi Toko',
  subtitle: 'Setup awal akun Kepala Toko (COS), registrasi pemilik toko perdana',
  body: form,
  footer: button('Daftarkan dan Mulai', {
    id: 'btn-first-time-setup-submit',
    tone: 'primary',
    type: 'submit',
    form: 'form-first-time-setup',
  }),
})
