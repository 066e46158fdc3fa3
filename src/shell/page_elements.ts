import { groupThousands, parseRupiah, renderSafeHtml, type SafeHtml } from '../domain/index.js'
import { toast } from './notices/toast.js'
import { holdScreenKeyboard } from './screen_keyboard.js'

/**
 * An element or its id. An id that the page lacks throws, and `page_ids.browser.test.ts` looks for every literal one
 * in the mounted page; `drawn` and `optional` mark the ids that aren't there from the start.
 */
export type Target = string | HTMLElement

/** Colour only ever carries a state. */
export type Tone = 'ok' | 'warn' | 'bad' | 'info' | 'brand' | 'plain'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

export function byId(id: string): HTMLElement
export function byId<Kind extends HTMLElement>(id: string, kind: new () => Kind): Kind
export function byId(id: string, kind: new () => HTMLElement = HTMLElement): HTMLElement {
  const element = document.getElementById(id)
  if (element instanceof kind) return element
  throw new Error(`The page has no ${kind.name} #${id}.`)
}

/** An element that a renderer has drawn by now. */
export const drawn = byId

/** An element that this page may lack. Whatever writes to the page takes the `null` and does nothing. */
export function optional(id: string): HTMLElement | null {
  return document.getElementById(id)
}

/** What is typed or chosen in a field, trimmed. */
export function readText(field: Target): string {
  return fieldOf(field).value.trim()
}

/** Whole rupiah; an empty field is 0, which `readText` tells from a typed 0. */
export function readMoney(field: Target): number {
  const { type, value } = fieldOf(field)
  // The dot of a number field is a decimal point.
  return type === 'number' ? Math.round(Number(value)) : parseRupiah(value)
}

/** A quantity or a percentage, with a decimal point or comma; `undefined` when the field holds no number. */
export function readNumber(field: Target): number | undefined {
  const text = readText(field).replace(',', '.')
  return text !== '' && Number.isFinite(Number(text)) ? Number(text) : undefined
}

export function isChecked(box: Target): boolean {
  return elementOf(box).matches(':checked')
}

/** The value of the chosen radio button of a group, empty while none is chosen. */
export function readChoice(group: string): string {
  return radiosOf(group).find(({ checked }) => checked)?.value ?? ''
}

export function writeChoice(group: string, value: string): void {
  for (const radio of radiosOf(group)) radio.checked = radio.value === value
}

/** Fills fields by their ids: a boolean ticks a box, and a number in a money field gets its dots. */
export function writeFields(values: Readonly<Record<string, string | number | boolean>>): void {
  for (const [id, value] of Object.entries(values)) {
    if (typeof value === 'boolean') byId(id, HTMLInputElement).checked = value
    else {
      const field = fieldOf(id)
      field.removeAttribute('aria-invalid')
      field.value = typeof value === 'number' && 'money' in field.dataset ? groupThousands(value) : String(value)
    }
  }
}

export function writeText(target: Target | null, text: string | number): void {
  const element = target === null ? null : elementOf(target)
  // Writing the same text again would lay the page out anew.
  if (element && element.textContent !== String(text)) element.textContent = String(text)
}

export function renderInto(target: Target | null, fragment: SafeHtml): void {
  if (target !== null) renderSafeHtml(elementOf(target), fragment)
}

/** For the parts of a screen; an overlay is shown by `openModal`. */
export function setShown(target: Target | null, isShown: boolean): void {
  if (target !== null) elementOf(target).classList.toggle('hidden', !isShown)
}

export function setTone(target: Target | null, tone: Tone): void {
  if (target !== null) elementOf(target).dataset.tone = tone
}

export function setDisabled(target: Target | null, isDisabled: boolean): void {
  if (target !== null) elementOf(target).toggleAttribute('disabled', isDisabled)
}

/** Marks the chosen one of a group of buttons. */
export function setPressed(target: Target | null, isPressed: boolean): void {
  if (target !== null) elementOf(target).setAttribute('aria-pressed', String(isPressed))
}

/** Gives a field the keyboard and selects its text, so that typing replaces it. */
export function focusField(target: Target | null): void {
  const element = target === null ? null : elementOf(target)
  element?.focus()
  if (element instanceof HTMLInputElement) element.select()
}

/** `focusField` for a dialog or form that has just opened. Done in the same task, since the first key may come at once. */
export function focusOnOpening(target: Target | null): void {
  const element = target === null ? null : elementOf(target)
  if (element) holdScreenKeyboard(element)
  focusField(element)
}

/** Says why nothing was done and leads to what is at fault: `return refuse(NO_AMOUNT, 'vel-cashdrop-amount')`. */
export function refuse(text: string, ...faulty: Target[]): void {
  toast(text, 'error')
  markFaulty(faulty)
}

/** `refuse` for what the user has only left out or mistyped. */
export function warn(text: string, ...faulty: Target[]): void {
  toast(text, 'warning')
  markFaulty(faulty)
}

/** Those of the fields that nothing is typed in: `warn(text, ...emptyOnes(NAME, PHONE))`. */
export function emptyOnes(...fields: string[]): string[] {
  return fields.filter((field) => readText(field) === '')
}

/** Marks all fields at fault, each until it is typed in, and leads to the first. */
function markFaulty(fields: readonly Target[]): void {
  for (const field of fields.map(elementOf)) {
    field.ariaInvalid = 'true'
    field.addEventListener('input', () => field.removeAttribute('aria-invalid'), { once: true })
  }
  focusField(fields[0] ?? null)
}

/**
 * Disables a button and shows `text` on it until the work has ended. A second call meanwhile, by a press or a key,
 * runs nothing and answers `undefined`.
 */
export async function whileBusy<Result>(
  target: Target,
  text: string,
  work: () => Result | Promise<Result>,
): Promise<Result | undefined> {
  const button = elementOf(target)
  if (button.ariaBusy === 'true') return undefined
  const [wasDisabled, hadFocus] = [button.hasAttribute('disabled'), button === document.activeElement]
  // The button's own label is only hidden, since the work may write to it.
  const label = Object.assign(document.createElement('span'), { className: 'busy-label', textContent: text })
  button.append(label)
  button.ariaBusy = 'true'
  setDisabled(button, true)
  try {
    return await work()
  } finally {
    label.remove()
    button.ariaBusy = null
    setDisabled(button, wasDisabled)
    if (hadFocus && document.activeElement === document.body) button.focus()
  }
}

/** Marks a tab of the named `tabBar`, shows its panel and footer, and hides those of the other tabs. */
export function selectTab(bar: string, tab: string): void {
  for (const button of tabsOf(bar)) {
    const isSelected = button.dataset.tab === tab
    if (isSelected && button.ariaSelected !== 'true') {
      // The tabs of a dialog share its body: the next must not begin where the last was scrolled to.
      button.closest('.sheet')?.querySelector('.sheet-body')?.scrollTo(0, 0)
    }
    button.ariaSelected = String(isSelected)
    for (const id of button.getAttribute('aria-controls')?.split(' ') ?? []) setShown(id, isSelected)
  }
}

export function selectedTab(bar: string): string | undefined {
  return tabsOf(bar).find(({ ariaSelected }) => ariaSelected === 'true')?.dataset.tab
}

function elementOf(target: Target): HTMLElement {
  return typeof target === 'string' ? byId(target) : target
}

function fieldOf(target: Target): Field {
  const field = elementOf(target)
  if (field instanceof HTMLInputElement || field instanceof HTMLSelectElement) return field
  if (field instanceof HTMLTextAreaElement) return field
  throw new Error(`#${field.id} is no field.`)
}

function radiosOf(group: string): HTMLInputElement[] {
  return allOf(`input[type="radio"][name="${group}"]`)
}

function tabsOf(bar: string): HTMLElement[] {
  return allOf(`[data-tabs="${bar}"] > [role="tab"]`)
}

function allOf<Kind extends HTMLElement>(selector: string): Kind[] {
  const elements = [...document.querySelectorAll<Kind>(selector)]
  if (elements.length === 0) throw new Error(`The page has no ${selector}.`)
  return elements
}
