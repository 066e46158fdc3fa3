/*
 * Builds the dialog in which the cashier on duty changes their own PIN. The markup is assembled
 * once, when the module loads, from a user card, a three-field form and an empty state, and then
 * passed to `dialog`. Form and empty state sit side by side in the body and the empty state starts
 * hidden, so showing the right one is left to code that finds them by id.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, pinField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { badge, emptyState, item, notice } from '../../../markup/records.js'

const ID = 'vel-modal-pin'

/**
 * Tuple order is id, label, placeholder, and the rows appear in this order. `as const` keeps them
 * as fixed triples, so the destructuring in `form` gets three strings.
 */
const FIELDS = [
  ['vel-self-pin-old', 'PIN saat ini', 'Masukkan PIN saat ini'],
  ['vel-self-pin-new', 'PIN baru (4 - 8 angka)', 'Masukkan PIN baru'],
  ['vel-self-pin-confirm', 'Konfirmasi PIN baru', 'Ketik ulang PIN baru'],
] as const

const user = item({
  id: 'vel-self-pin-user-card',
  picture: safeHtml`<strong id="vel-self-pin-avatar">K</strong>`,
  title: safeHtml`<span id="vel-self-pin-name">Kasir</span>`,
  lines: [safeHtml`<span id="vel-self-pin-nik">NIK: -</span>`],
  actions: badge('KASIR', { id: 'vel-self-pin-role' }),
})

/**
 * The three fields share one Enter action, so that action has to work out from the focused field
 * whether to move on or save. `maxlength` 8 matches the upper bound in the new PIN's label.
 */
const form = safeHtml`<div id="vel-self-pin-form" class="stack">
  ${FIELDS.map(([id, label, placeholder]) =>
    pinField({ id, label, placeholder, enter: 'focus-or-save-self-pin', attributes: { maxlength: 8 } }),
  )}
  ${notice(
    'PIN digunakan untuk login shift kasir dan otorisasi mandiri sesuai hak akses Anda. Jangan berikan PIN kepada orang lain.',
    { icon: 'shield' },
  )}
</div>`

/**
 * Counterpart of `vel-self-pin-form`: when this block is shown the form should be hidden, since
 * both are always in the body.
 */
const nobody = safeHtml`<div id="vel-self-pin-no-user" class="hidden">
  ${emptyState(
    'Belum ada kasir yang login saat ini.',
    'Silakan lakukan login kasir terlebih dahulu untuk mengganti PIN pribadi Anda.',
    { icon: 'user' },
  )}
</div>`

/**
 * `keptOpenOn` names the backdrop, so a stray click beside the dialog does not throw away a
 * half-typed PIN.
 */
export const ownPinDialog = dialog({
  id: ID,
  layer: 60,
  keptOpenOn: 'backdrop',
  title: 'Ganti PIN saya',
  subtitle: 'PIN pribadi kasir yang sedang bertugas',
  body: safeHtml`${user}${form}${nobody}`,
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Simpan PIN baru', {
      id: 'vel-self-pin-submit-btn',
      tone: 'primary',
      icon: 'key',
      click: 'save-vel-self-pin',
    })}`,
})
