/*
 * Listens on the document for the events of the whole page and sends each to the function named by
 * the nearest marked element. Clicks, edits, submits and Enter share one lookup, which reads
 * `data-owner-` plus the kind of event. Date fields, the stock sub-tabs, Escape and the analytics
 * panel are handled beside it. As nothing is bound to single elements, markup can be redrawn
 * freely without binding again.
 */
import { attempt } from '../../attempt.js'
import { topmostOverlay } from '../../shell/dialogs/overlay_stack.js'
import { focusField } from '../../shell/page_elements.js'
import { GATE, submitOwnerPinAuth } from '../access/pin_gate.js'
import { applySelectedStoreId } from '../access/store_selector.js'
import { syncOwnerDateInputDisplay } from '../ui/date_field.js'
import { closeModal } from '../ui/dialogs.js'
import { renderCharts } from '../views/summary/charts.js'
import { CLICK_ROWS, RENDER_ROWS } from './actions.js'
import { closeOwnerMenuPop } from './menus.js'
import { setActiveStokSubTab } from './navigation.js'
import { isStokSubTab } from './sections.js'

/** Markup carries no handlers: the document hears every control. Binding it again adds nothing. */
export function bindOwnerEventDelegation(): void {
  // The DOM ignores a listener that is already registered with the same type, function and capture
  // flag. That holds only while these are named functions; an inline arrow would be added again on
  // each call.
  document.addEventListener('click', onClick)
  document.addEventListener('input', onInput)
  document.addEventListener('change', onChange)
  document.addEventListener('submit', onSubmit)
  document.addEventListener('keydown', onKey)
  // A toggle doesn't bubble.
  document.addEventListener('toggle', onToggle, true)
}

function onClick(event: Event): void {
  const { target } = event
  // showPicker can throw, for instance without a user gesture, so it runs inside attempt.
  if (isDateInput(target)) void attempt('[OwnerEvents]', () => target.showPicker())
  runRow(event, 'action', CLICK_ROWS)
  const subTab = controlOf(event, 'stok-subtab')?.dataset.stokSubtab
  if (isStokSubTab(subTab)) setActiveStokSubTab(subTab)
}

function onInput(event: Event): void {
  runRow(event, 'input', RENDER_ROWS)
}

function onChange(event: Event): void {
  if (isDateInput(event.target)) syncOwnerDateInputDisplay(event.target)
  runRow(event, 'change', RENDER_ROWS)
}

function onSubmit(event: Event): void {
  // The table is built per event because its entry needs the event itself, which a dataset doesn't
  // carry.
  runRow(event, 'submit', { 'submit-pin-auth': () => submitOwnerPinAuth(event) })
}

function onKey(event: KeyboardEvent): void {
  if (event.key === 'Escape') closeTopmost()
  if (event.key !== 'Enter' || !controlOf(event, 'owner-enter')) return
  // Stops the browser's own response to Enter, such as submitting a surrounding form.
  event.preventDefault()
  runRow(event, 'enter', {
    'focus-pin-input': () => focusField('owner-pin-input'),
    'apply-selected-store': applySelectedStoreId,
  })
}

function closeTopmost(): void {
  const top = topmostOverlay()
  // The PIN gate is an overlay too, but Escape must not close it. With the gate on top or no
  // overlay open, Escape closes the menu pop instead.
  if (top && top.id !== GATE) closeModal(top.id)
  else closeOwnerMenuPop()
}

function onToggle({ target }: Event): void {
  if (target instanceof HTMLDetailsElement && target.id === 'owner-analytics-details' && target.open) renderCharts()
}

function runRow(event: Event, kind: string, rows: Readonly<Record<string, (data: DOMStringMap) => unknown>>): void {
  const control = controlOf(event, `owner-${kind}`)
  const name = control?.getAttribute(`data-owner-${kind}`) ?? ''
  // hasOwn keeps a name such as "constructor" from reaching a method that the table object
  // inherits.
  if (control && Object.hasOwn(rows, name)) rows[name]?.(control.dataset)
}

/**
 * Walks up from the target, so a press on an icon inside a button finds the button. The innermost
 * match wins.
 */
function controlOf({ target }: Event, attribute: string): HTMLElement | null {
  return target instanceof Element ? target.closest(`[data-${attribute}]`) : null
}

function isDateInput(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.type === 'date'
}
