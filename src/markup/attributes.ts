import { joinSafeHtml, type SafeHtml, safeHtml } from '../domain/index.js'
import type { ClickAction } from '../shell/events/click_rows.js'
import type { ChangeAction, EnterAction, InputAction, SubmitAction } from '../shell/events/field_rows.js'

export type AttributeValue = string | number | boolean | undefined

/** What any control may carry; the action names come from the event tables, so a misspelt one does not compile. */
export interface ControlAttributes {
  id?: string
  /** Hook classes that code reads or toggles, never looks. */
  class?: string | undefined
  click?: ClickAction
  input?: InputAction
  change?: ChangeAction
  submit?: SubmitAction
  enter?: EnterAction
  /** Arguments of the action: `{ 'modal-id': 'modal-checkout' }` becomes `data-modal-id`. */
  data?: Readonly<Record<string, AttributeValue>>
  /** Hidden at start. */
  hidden?: boolean
  disabled?: boolean
  title?: string
  label?: string
  role?: 'option'
}

/** Writes the attributes that have a value: `true` as a bare name, `undefined` and `false` not at all. */
export function attributes(values: Readonly<Record<string, AttributeValue>>): SafeHtml {
  return joinSafeHtml(
    Object.entries(values).map(([name, value]) => {
      if (value === undefined || value === false) return ''
      return value === true ? safeHtml` ${name}` : safeHtml` ${name}="${value}"`
    }),
  )
}

export function controlAttributes(control: ControlAttributes): SafeHtml {
  const data = Object.entries(control.data ?? {}).map(([name, value]) => [
    `data-${name}`,
    typeof value === 'boolean' ? String(value) : value,
  ])
  return attributes({
    id: control.id,
    class: classes(control.class, control.hidden && 'hidden'),
    'data-pos-action': control.click,
    'data-pos-input': control.input,
    'data-pos-change': control.change,
    'data-pos-submit': control.submit,
    'data-pos-enter': control.enter,
    ...Object.fromEntries(data),
    disabled: control.disabled,
    title: control.title,
    'aria-label': control.label,
    role: control.role,
  })
}

export function classes(...names: (string | false | undefined)[]): string | undefined {
  return names.filter(Boolean).join(' ') || undefined
}
