/*
 * Builds the dialog for managing shop staff, with a list tab and a form tab. The form combines
 * identity fields with the shared role field and rights switches, which are told apart from other
 * uses by the ids and prefix passed in. Each tab shows one panel and one footer button, so adding
 * is offered beside the list and saving beside the form. The close button is in neither `shows`
 * list and stays in place.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, pinField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'
import { badge } from '../../../markup/records.js'
import { rightsSwitches } from '../rights_switches.js'
import { roleField } from '../role_field.js'

const ID = 'vel-modal-staff'

/**
 * The count badge and the rows are separate elements, so rendering the list has to update both or
 * they disagree.
 */
const list = safeHtml`<div id="staff-tab-content-list" class="stack">
  <div class="heading"><h3>Personil Toko Aktif</h3>${badge('0 Personil', { id: 'vel-staff-count-badge' })}</div>
  <div id="vel-staff-list-container" class="list"></div>
</div>`

/**
 * The employee number is a text field with a numeric keypad, as it identifies a person and is not
 * calculated with. `maxlength` 8 matches the upper bound in the PIN label. `vel-staff-role` is
 * given twice, as the field's id and as the argument of the click action, so the two must be
 * renamed together. `vel-perm` is the prefix for the rights switches, and code reading them
 * depends on it.
 */
const form = safeHtml`<div id="staff-tab-content-form" class="stack hidden">
  <div class="columns">
    ${textField({
      id: 'vel-staff-nik',
      label: 'Nomor Induk Karyawan (NIK)',
      required: true,
      placeholder: 'Contoh: 1004',
      attributes: { inputmode: 'numeric', autocomplete: 'off' },
    })}
    ${pinField({
      id: 'vel-staff-pin',
      label: 'PIN Kasir (4-8 digit)',
      required: true,
      placeholder: '4-8 angka',
      attributes: { maxlength: 8 },
    })}
  </div>
  ${textField({
    id: 'vel-staff-name',
    label: 'Nama Lengkap Karyawan',
    required: true,
    placeholder: 'Contoh: Rina Wulandari',
    attributes: { autocomplete: 'off' },
  })}
  ${roleField({
    id: 'vel-staff-role',
    change: 'vel-staff-role-change',
    click: 'select-vel-staff-role',
    argument: 'vel-staff-role',
  })}
  ${rightsSwitches('vel-perm')}
</div>`

/**
 * `shows` names single buttons here and not footer parts, so the save button starts with its own
 * `hidden` flag to match the list tab being first. The form tab and the add button share
 * `new-vel-staff-form`, so both lead to a form for a new person.
 */
export const staffDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'Karyawan dan hak akses',
  subtitle: 'Personil toko dan 9 otorisasi mandiri kasir',
  tabs: tabBar('staff', [
    {
      text: 'Daftar karyawan',
      id: 'staff-tab-btn-list',
      click: 'switch-staff-modal-tab',
      tab: 'list',
      shows: ['staff-tab-content-list', 'btn-vel-staff-add'],
    },
    {
      text: 'Tambah karyawan',
      id: 'staff-tab-btn-form',
      click: 'new-vel-staff-form',
      tab: 'form',
      shows: ['staff-tab-content-form', 'btn-vel-staff-save'],
    },
  ]),
  body: safeHtml`${list}${form}`,
  footer: safeHtml`
    ${closeButton('Tutup', ID, 'close-vel-modal')}
    ${button('+ Tambah karyawan', { id: 'btn-vel-staff-add', tone: 'primary', click: 'new-vel-staff-form' })}
    ${button('Simpan karyawan', {
      id: 'btn-vel-staff-save',
      tone: 'primary',
      icon: 'save',
      hidden: true,
      click: 'save-vel-employee',
    })}`,
})
