/*
 * Builds two separate dialogs: one to find and register members, the other to set how loyalty
 * points are earned and redeemed. In the first, a list and a registration form share the body and
 * take turns being visible. In the second, the fields that make up the rule report changes to one
 * shared action, which keeps a worked simulation in step with them.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { attributes, controlAttributes } from '../../../markup/attributes.js'
import {
  button,
  fieldGroup,
  numberField,
  phoneField,
  priceField,
  searchField,
  textField,
} from '../../../markup/controls.js'
import { closeButton, dialog, partFooter } from '../../../markup/dialog.js'
import { figureRow, notice } from '../../../markup/records.js'
import { tillSettingsNote } from './till_settings_note.js'

/**
 * A close button must be given the id of the dialog it stands in, so ID belongs to the member list
 * and RULES_ID to the rules. Swapping them would point a button at the other dialog.
 */
const ID = 'vel-modal-member'
const RULES_ID = 'vel-modal-member-rules'

const list = safeHtml`<div id="vel-member-list-box" class="stack">
  <div class="search-line">
    ${searchField({
      id: 'vel-member-search-input',
      code: 'number',
      label: 'Cari member',
      placeholder: 'Ketik No. HP atau nama member...',
      input: 'search-vel-members',
    })}
    ${button('Member baru', { icon: 'user-add', click: 'open-vel-member-form' })}
  </div>
  <div id="vel-member-list-container" class="list"></div>
</div>`

/**
 * Takes the place of the list inside the same dialog, so its cancel button closes only the form,
 * while the dialog's own footer closes the whole dialog. Points exist twice, as a visible figure
 * and as a hidden input holding the number, and both must be set together when an existing member
 * is loaded.
 */
const form = safeHtml`<div id="vel-member-form-box" class="stack hidden">
  <div class="heading">
    <h3 id="vel-member-form-title">Pendaftaran Member Baru</h3>
    ${button('Tutup form', { tone: 'quiet', icon: 'close', click: 'close-vel-member-form' })}
  </div>
  ${textField({
    id: 'vel-member-input-name',
    label: 'Nama lengkap pelanggan',
    required: true,
    placeholder: 'Contoh: Ibu Sari',
    attributes: { autocomplete: 'off' },
  })}
  ${phoneField({
    id: 'vel-member-input-phone',
    code: 'number',
    label: 'Nomor WhatsApp / HP',
    required: true,
    placeholder: '08xxxxxxxxxx',
  })}
  ${figureRow('Poin loyalitas (otomatis)', '0 Poin', { id: 'vel-member-display-points' })}
  <input type="hidden" id="vel-member-input-points" value="0" />
  ${partFooter(safeHtml`
    ${button('Batal', { click: 'close-vel-member-form' })}
    ${button('Simpan member', { tone: 'primary', icon: 'save', click: 'save-vel-member' })}`)}
</div>`

export const membersDialog = dialog({
  id: ID,
  layer: 60,
  width: 'list',
  title: 'Database member',
  subtitle: 'Cari member, saldo poin, dan daftar baru',
  body: safeHtml`${list}${form}`,
  footer: closeButton('Tutup', ID, 'close-vel-modal'),
})

/** One half of the sentence "Tiap belanja Rp … dapat … poin". */
function sentencePart(id: string, before: string, after: string, value: number): SafeHtml {
  const input = attributes({ type: 'number', inputmode: 'decimal', min: 1, value, 'data-thousands': true })
  // The label joins both halves around an ellipsis, giving 'dapat … poin'. Without a second half
  // the trim removes the trailing space, leaving 'Tiap belanja Rp …'. The visible words are mere
  // spans beside the input, so this label is what names the field.
  const hooks = controlAttributes({ id, label: `${before} … ${after}`.trim(), input: 'update-vel-points-sim' })
  return safeHtml`<div class="field-box">
    <span class="affix">${before}</span><input${input}${hooks} />${after ? safeHtml`<span class="affix">${after}</span>` : ''}
  </div>`
}

/**
 * By the starting values, Rp 200 of spending earns 1 point worth Rp 1. Reaching the minimum of 100
 * points thus takes Rp 20.000 of spending and gives Rp 100 off. The first three values have a
 * minimum of 1, while the redemption threshold may be 0, meaning no threshold.
 */
const rules = safeHtml`
  ${tillSettingsNote}
  ${fieldGroup(
    'Perolehan poin per belanja',
    safeHtml`<div class="columns">
      ${sentencePart('vel-points-spend-amount', 'Tiap belanja Rp', '', 200)}
      ${sentencePart('vel-points-earn-amount', 'dapat', 'poin', 1)}
    </div>`,
  )}
  ${priceField({
    id: 'vel-points-redeem-val',
    label: 'Nilai tukar poin di kasir',
    prefix: '1 poin =',
    suffix: 'rupiah potongan',
    value: 1,
    input: 'update-vel-points-sim',
    attributes: { min: 1 },
  })}
  ${numberField({
    id: 'vel-points-min-redeem',
    label: 'Minimal poin untuk ditukarkan',
    suffix: 'poin',
    value: 100,
    input: 'update-vel-points-sim',
    attributes: { min: 0, inputmode: 'numeric' },
  })}
  ${notice(safeHtml`<strong>Simulasi kasir</strong><p id="vel-points-simulation-text"></p>`, {
    tone: 'info',
    icon: 'calculator',
  })}`

/**
 * The simulation text in the body starts empty, so it has to be filled once on opening and not
 * only when a field changes.
 */
export const memberRulesDialog = dialog({
  id: RULES_ID,
  layer: 60,
  title: 'Aturan dan poin reward',
  subtitle: 'Rasio perolehan poin dan penukaran belanja',
  body: rules,
  footer: safeHtml`
    ${closeButton('Batal', RULES_ID, 'close-vel-modal')}
    ${button('Simpan aturan', { tone: 'primary', icon: 'save', click: 'save-vel-points-rules' })}`,
})
