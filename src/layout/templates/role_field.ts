import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes, controlAttributes } from '../../markup/attributes.js'
import { button } from '../../markup/controls.js'
import type { ClickAction } from '../../shell/events/click_rows.js'
import type { ChangeAction } from '../../shell/events/field_rows.js'

const ROLES = [
  ['KASIR', 'KASIR (Kasir Operasional)'],
  ['KEPALA TOKO', 'KEPALA TOKO'],
  ['OWNER', 'OWNER (Pemilik Toko)'],
] as const

interface RoleFieldOptions {
  id: string
  change: ChangeAction
  click: ClickAction
  /** The argument in which a card names its role to the click action. */
  argument: 'emp-role' | 'vel-staff-role'
}

/** Three cards to choose from; the select behind them holds the value. Both staff forms show it. */
export function roleField({ id, change, click, argument }: RoleFieldOptions): SafeHtml {
  const options = ROLES.map(([role, text]) => safeHtml`<option value="${role}">${text}</option>`)
  const cards = ROLES.map(([role, text]) =>
    button(text, { pressed: role === 'KASIR', click, data: { [argument]: role } }),
  )
  return safeHtml`<div class="field">
    <label for="${id}">Level / Jabatan Toko <em>*</em></label>
    <select${controlAttributes({ id, class: 'visually-hidden', change })}${attributes({ tabindex: -1 })}>${options}</select>
    <div class="columns">${cards}</div>
  </div>`
}
