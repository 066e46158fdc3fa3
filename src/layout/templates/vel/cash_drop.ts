/*
 * Builds the dialog for moving cash from the drawer to the safe, with one tab for a new deposit
 * and one for the history. The form's fields and the save button are linked by a shared button id,
 * and the tabs show or hide sections, including the footer, by id. Saving and filling the history
 * are left to the named actions.
 */
import { safeHtml } from '../../../domain/index.js'
import { button, keys, moneyField, textField } from '../../../markup/controls.js'
import { closeButton, dialog, tabBar } from '../../../markup/dialog.js'
import { notice } from '../../../markup/records.js'

const ID = 'vel-modal-cashdrop'
/**
 * Shared by the save button and the Enter handling; if the two differed, Enter would point at a
 * button that does not exist.
 */
const SUBMIT = 'btn-save-cashdrop'

/**
 * Spread into all three fields, so Enter in any of them presses the save button and takes the same
 * path as a click.
 */
const onEnter = { enter: 'press-target', data: { 'target-id': SUBMIT } } as const

/**
 * Label and amount in whole rupiah: pressing 200rb sends 200000 as its data, so the handler need
 * not parse the label.
 */
const PRESETS = [
  ['200rb', 200_000],
  ['500rb', 500_000],
  ['1jt', 1_000_000],
] as const

const form = safeHtml`<div id="cashdrop-tab-content-form" class="stack">
  ${notice(
    safeHtml`Uang tunai di laci sekarang sekitar <strong id="vel-cashdrop-drawer-cash" class="unbroken">Rp 0</strong>. Setorkan secara berkala untuk membatasi risiko.`,
    { tone: 'warn', icon: 'warning' },
  )}
  ${moneyField({ id: 'vel-cashdrop-amount', label: 'Nominal setoran ke brankas', ...onEnter })}
  ${keys(3, ...PRESETS.map(([text, amount]) => button(text, { click: 'set-vel-cashdrop-preset', data: { amount } })))}
  ${textField({
    id: 'vel-cashdrop-supervisor',
    label: 'Penerima brankas (supervisor / owner)',
    placeholder: 'Nama Pejabat / Kepala Toko',
    ...onEnter,
  })}
  ${textField({
    id: 'vel-cashdrop-notes',
    label: 'Catatan',
    placeholder: 'Contoh: Tarik kas shift siang jam 13:00',
    ...onEnter,
  })}
</div>`

/**
 * Starts hidden because the form tab is first; the list container is empty until entries are
 * written into it.
 */
const history = safeHtml`<div id="cashdrop-tab-content-history" class="stack hidden">
  <div class="heading"><h3>Riwayat setoran kas</h3><small>Shift &amp; Harian</small></div>
  <div id="cashdrop-history-container" class="list"></div>
</div>`

/**
 * The footer's id appears in the form tab's shows list but not in the history tab's. Cancel and
 * save therefore go away with the form, and nothing can be saved from the history view.
 */
export const cashDropDialog = dialog({
  id: ID,
  layer: 60,
  keptOpenOn: 'backdrop',
  title: 'Setoran kas (cash drop)',
  subtitle: 'Amankan uang berlebih dari laci ke brankas',
  tabs: tabBar('cashdrop', [
    {
      text: 'Tarik kas baru',
      id: 'cashdrop-tab-btn-form',
      click: 'switch-vel-cashdrop-tab',
      tab: 'form',
      shows: ['cashdrop-tab-content-form', 'cashdrop-modal-footer'],
    },
    {
      text: 'Riwayat tarik kas',
      id: 'cashdrop-tab-btn-history',
      click: 'switch-vel-cashdrop-tab',
      tab: 'history',
      shows: ['cashdrop-tab-content-history'],
    },
  ]),
  body: safeHtml`${form}${history}`,
  footerId: 'cashdrop-modal-footer',
  footer: safeHtml`
    ${closeButton('Batal', ID, 'close-vel-modal')}
    ${button('Simpan dan cetak bukti', { id: SUBMIT, tone: 'primary', icon: 'printer', click: 'save-vel-cashdrop' })}`,
})
