/*
 * Builds the dialog in which an officer of the store approves a restricted action with a PIN. The
 * fields stand in a form in the body while the approving button stands in the footer, joined to
 * the form by its id.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, iconButton, pinField, selectField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { message, notice } from '../../../markup/records.js'

/**
 * Renaming the form means changing the button's form option too, or the click submits nothing.
 * AUTO is the only choice in the markup, so the browser preselects it and a PIN is enough to begin
 * with. The restricted action reads "-" until its name is written in.
 */
export const supervisorApprovalDialog = dialog({
  id: 'modal-supervisor-auth',
  layer: 9999,
  modalBackdrop: true,
  noPrint: true,
  title: 'Otorisasi Pejabat Toko',
  subtitle: 'Wajib NIK & PIN Pejabat (OWNER / KEPALA TOKO)',
  headerActions: iconButton('close', 'Tutup', { click: 'cancel-supervisor-auth' }),
  body: safeHtml`
    ${notice(safeHtml`Aksi ini dibatasi: <strong id="auth-action-description">-</strong>`, { tone: 'warn', icon: 'lock' })}
    <form id="form-supervisor-auth" class="stack" data-pos-submit="supervisor-auth">
      ${selectField({
        id: 'auth-supervisor-nik',
        label: 'Pilih Pejabat Toko (OWNER / KEPALA TOKO)',
        choices: [{ value: 'AUTO', text: 'Verifikasi Cepat (Cukup Masukkan PIN Pejabat)' }],
      })}
      ${pinField({
        id: 'auth-supervisor-pin',
        label: 'PIN Pejabat Toko',
        required: true,
        placeholder: 'Ketik PIN Pejabat',
        attributes: { maxlength: 8 },
      })}
      ${message('auth-error-msg')}
    </form>`,
  footer: safeHtml`
    ${button('Batal', { click: 'cancel-supervisor-auth' })}
    ${button('Verifikasi & Setujui', {
      id: 'btn-supervisor-approve',
      tone: 'primary',
      type: 'submit',
      form: 'form-supervisor-auth',
    })}`,
})
