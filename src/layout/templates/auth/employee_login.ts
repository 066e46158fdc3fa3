/*
 * Builds the sign-in overlay, which holds two sheets: choosing an employee with a PIN, then
 * choosing a shift and counting the opening cash. The first sheet starts visible and the second
 * hidden, so moving on means swapping the two inside the same overlay. The shift and cash tables
 * feed the second sheet.
 */
import { safeHtml } from '../../../domain/index.js'
import {
  button,
  choiceCard,
  fieldGroup,
  iconButton,
  keys,
  moneyField,
  pinField,
  selectField,
} from '../../../markup/controls.js'
import { overlay, sheet } from '../../../markup/dialog.js'
import { badge, message, notice } from '../../../markup/records.js'

/**
 * Starts hidden inside the sign-in form. The wrapper carries the id and the hidden class, so the
 * notice with its takeover button appears and disappears as one.
 */
const lockedDrawer = safeHtml`<div id="login-locked-cashier-alert" class="hidden">${notice(
  safeHtml`<div class="list">
    <strong>Shift Aktif dan Memiliki Transaksi</strong>
    <p id="login-locked-cashier-text">Kasir ini memiliki transaksi aktif yang belum di-Klerk. Wajib login kembali dengan NIK ini untuk menyelesaikan shift (Klerk [F8]) sebelum kasir lain dapat masuk.</p>
    ${button('Otorisasi Pejabat Toko (Owner atau Kepala Toko ambil alih)', { click: 'unlock-cashier-override' })}
  </div>`,
  { tone: 'warn', icon: 'lock' },
)}</div>`

/**
 * The sole starting choice is an empty, disabled placeholder, so employees have to be added to the
 * list before anyone can be picked.
 */
const signIn = sheet({
  id: 'modal-login-view-step1',
  titleId: 'employee-login-title',
  title: 'Login Kasir & Staf - Velmoran Duzud',
  subtitle: 'Langkah 1: Pilih NIK & Masukkan PIN Karyawan',
  body: safeHtml`<form id="form-employee-login" class="stack" data-pos-submit="employee-login-auth">
    ${lockedDrawer}
    ${selectField({
      id: 'login-employee-nik',
      label: 'Pilih Pengguna Toko (NIK)',
      required: true,
      choices: [{ value: '', text: '-- Pilih Karyawan Toko --', selected: true, disabled: true }],
    })}
    ${pinField({
      id: 'login-employee-pin',
      label: 'PIN Keamanan',
      required: true,
      placeholder: 'Masukkan PIN (4-8 digit)',
      attributes: { maxlength: 8 },
    })}
    ${message('login-error-msg')}
  </form>`,
  footer: safeHtml`
    ${button('Panduan Penggunaan Kasir', { tone: 'quiet', icon: 'help', click: 'open-welcome-user-guide' })}
    ${button('Masuk Aplikasi', { id: 'btn-employee-login-submit', tone: 'primary', type: 'submit', form: 'form-employee-login' })}`,
})

/**
 * The three shifts of eight hours cover the day without a gap, and the third runs past midnight.
 * The value is the bare number; the word Shift is added when the card is drawn.
 */
const SHIFTS = [
  ['1', '07:00-15:00'],
  ['2', '15:00-23:00'],
  ['3', '23:00-07:00'],
] as const

/**
 * Pairs of label and amount in rupiah. Without the const assertion both destructured parts would
 * have the type string | number.
 */
const OPENING_CASH = [
  ['Rp 0', 0],
  ['Rp 100rb', 100_000],
  ['Rp 200rb', 200_000],
  ['Rp 500rb', 500_000],
] as const

/**
 * There is no form here, so Enter in the cash field goes through press-target to the button named
 * in target-id; that id must match the confirm button in the footer. The field starts at 200.000,
 * the same amount as the third quick button, and shift 1 starts checked. The close icon and the
 * standby button fire the same action, while changing cashier reuses the lock action of the exit
 * dialog.
 */
const openShift = sheet({
  id: 'modal-login-view-step2',
  hidden: true,
  titleId: 'open-shift-title',
  title: 'Buka Shift & Modal Laci',
  subtitle: 'Langkah 2: Tentukan Shift & Hitung Uang Laci Kasir',
  headerActions: iconButton('close', 'Tutup, masuk mode standby', { click: 'close-shift-modal-to-standby' }),
  body: safeHtml`
    <div class="heading">
      <span>
        Kasir Bertugas: <strong id="step2-cashier-label">-</strong>
        ${badge('KASIR', { id: 'step2-role-badge', tone: 'brand' })}
      </span>
      ${button('Ganti kasir', { tone: 'quiet', click: 'confirm-exit-to-lock' })}
    </div>
    ${fieldGroup(
      safeHtml`Pilih Shift Kerja <em>*</em>`,
      safeHtml`<div class="shift-choices">${SHIFTS.map(([value, hours]) =>
        choiceCard({ name: 'shift-choice', value, text: `Shift ${value}`, note: hours, checked: value === '1' }),
      )}</div>`,
    )}
    ${moneyField({
      id: 'step2-initial-cash',
      label: 'Modal Awal Uang Laci Kasir (Float)',
      required: true,
      value: '200.000',
      note: '* Modal awal ini disisihkan untuk kembalian shift dan tidak dihitung sebagai uang setoran klerk.',
      input: 'format-rupiah-input',
      enter: 'press-target',
      data: { 'target-id': 'btn-confirm-open-shift' },
    })}
    ${keys(4, ...OPENING_CASH.map(([text, amount]) => button(text, { click: 'set-quick-initial-cash', data: { amount } })))}`,
  footer: safeHtml`
    ${button('Masuk Mode Standby (Buka Shift Nanti)', { click: 'close-shift-modal-to-standby' })}
    ${button('Buka Kasir dan Mulai Jualan', { id: 'btn-confirm-open-shift', tone: 'primary', click: 'confirm-open-shift' })}`,
})

/**
 * The attendance settings open this overlay by its id. Its layer is 9998, one below the 9999 of
 * the employee form and the first-time setup.
 */
export const employeeLoginDialog = overlay(
  { id: 'modal-employee-login', layer: 9998, guard: 'sign-in', modalBackdrop: true, noPrint: true },
  safeHtml`${signIn}${openShift}`,
)
