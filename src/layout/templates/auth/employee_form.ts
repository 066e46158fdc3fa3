/*
 * Builds the employee dialog: a form for identity, PIN, role and permissions, placed in a frame
 * whose footer holds the cancel and save buttons. Title, save label and PIN marker have ids of
 * their own, so the wording can change while the form stays the same.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, pinField, textField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { rightsSwitches } from '../rights_switches.js'
import { roleField } from '../role_field.js'

/**
 * Shared by the dialog and its cancel button, so the button closes the dialog it stands in.
 */
const ID = 'modal-employee-form'

/**
 * The hidden input holds a NIK apart from the editable one, so the two can differ once the visible
 * field is changed. NIK and name are passed as required but the PIN is not; its asterisk is a
 * separate element instead. The maxlength covers the upper end of the 4-8 digits.
 */
const form = safeHtml`<form id="form-employee" class="stack" data-pos-submit="save-employee">
  <input type="hidden" id="emp-form-original-nik" />
  <div class="halves">
    ${textField({
      id: 'emp-form-nik',
      label: 'Nomor Induk Karyawan (NIK)',
      required: true,
      placeholder: 'Contoh: 1004',
      attributes: { inputmode: 'numeric', autocomplete: 'off' },
    })}
    ${pinField({
      id: 'emp-form-pin',
      label: safeHtml`PIN Kasir (4-8 digit) <em id="emp-form-pin-req-mark">*</em>`,
      placeholder: '4-8 angka',
      attributes: { maxlength: 8, autocomplete: 'new-password' },
    })}
    ${textField({
      id: 'emp-form-name',
      label: 'Nama Lengkap Karyawan',
      required: true,
      placeholder: 'Contoh: Siti Rahmawati',
      attributes: { autocomplete: 'off' },
    })}
    ${textField({
      id: 'emp-form-shift',
      label: 'Shift Kerja Bawaan',
      value: 'Shift 1',
      placeholder: 'Shift 1 / Shift 2 / Shift 3',
    })}
  </div>
  ${roleField({
    id: 'emp-form-role',
    change: 'employee-role-change',
    click: 'select-employee-role',
    argument: 'emp-role',
  })}
  ${rightsSwitches('emp-perm')}
</form>`

/**
 * The save button lies outside the form and submits it through the matching form id.
 */
export const employeeFormDialog = dialog({
  id: ID,
  layer: 9999,
  width: 'list',
  modalBackdrop: true,
  backdropClose: true,
  noPrint: true,
  title: 'Tambah Karyawan Baru',
  titleId: 'employee-modal-title',
  subtitle: 'Atur NIK, PIN, jabatan, dan hak akses otorisasi',
  body: form,
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-modal')}
    ${button(safeHtml`<span id="btn-save-employee-text">Simpan Karyawan</span>`, {
      id: 'btn-save-employee-submit',
      tone: 'primary',
      icon: 'save',
      type: 'submit',
      form: 'form-employee',
    })}`,
})
