/*
 * Builds the dialog shown when the shop's cashier is already active elsewhere, offering to move
 * the session here with the owner's PIN. The choice is between leaving, through the header icon or
 * the footer button, and submitting the PIN form.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, iconButton, pinField } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { badge, item, message } from '../../../markup/records.js'

/**
 * The submit button stands in the footer, outside the form, and reaches it only through the form
 * attribute; both must keep the id form-sq-owner-pin. The device name and time are starting texts
 * in spans with their own ids, so they can be replaced without touching the row. The pattern
 * accepts digits alone: 12a4 fails the browser's check.
 */
export const duplicateTabDialog = dialog({
  id: 'modal-duplicate-instance',
  layer: 99999,
  guard: 'gate',
  phone: 'card',
  class: 'fills-phone',
  noPrint: true,
  emblem: 'T',
  title: 'Kasir sedang aktif di tempat lain',
  subtitle: 'Pindahkan sesi ke perangkat ini dengan PIN Owner',
  headerActions: iconButton('close', 'Tutup', { title: 'Tutup & Masuk Toko Lain', click: 'session-guard-close-tab' }),
  body: safeHtml`
    ${badge('1 Toko = 1 Kasir', { id: 'sq-modal-sub-badge', tone: 'brand' })}
    <div>
      <h3 class="lead">Pindahkan Kasir ke Perangkat Ini</h3>
      <p id="sq-modal-desc" class="field-note">Toko ini sedang aktif melayani transaksi di perangkat lain. Untuk menjaga keamanan uang kas dan catatan stok, kasir hanya bisa aktif di satu perangkat.</p>
    </div>
    ${item({
      picture: icon('smartphone'),
      title: 'Perangkat yang sedang aktif',
      lines: [
        safeHtml`<span id="sq-active-dev-name">Tab Kasir Lain di Komputer Ini</span>`,
        safeHtml`<span id="sq-active-dev-time">Aktif di browser ini</span>`,
      ],
    })}
    <form id="form-sq-owner-pin" class="stack" data-pos-submit="sq-owner-pin">
      ${pinField({
        id: 'sq-owner-pin-input',
        label: 'Buka di Perangkat Ini (Masukkan PIN Owner):',
        placeholder: 'Ketik 6 digit PIN Owner',
        attributes: { maxlength: 8, pattern: '[0-9]*' },
      })}
      ${message('sq-pin-error-msg')}
    </form>`,
  footer: safeHtml`
    ${button('Batal / Masuk Toko Lain', { id: 'sq-btn-close-tab', click: 'session-guard-close-tab' })}
    ${button('Pindahkan Kasir ke Perangkat Ini', {
      id: 'sq-btn-submit-pin',
      tone: 'primary',
      type: 'submit',
      form: 'form-sq-owner-pin',
    })}`,
})
