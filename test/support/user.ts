import { vi } from 'vitest'

/* What a user does and sees. What is hidden, disabled or behind a dialog can't be used here either. */

/** An element, its id, or a selector. Of several that fit, the first that can be seen is meant. */
export type Target = Element | string

const PATIENCE = { timeout: 60_000, interval: 10 }

export function element(target: Target): HTMLElement {
  const found = typeof target === 'string' ? select(target) : target
  if (found instanceof HTMLElement) return found
  throw new Error(`The page has no "${target}".`)
}

export function isVisible(target: Target): boolean {
  return element(target).checkVisibility()
}

/** The text of an element as it is shown, with single spaces. */
export function textOf(target: Target): string {
  // biome-ignore lint/performance/useDomNodeTextContent: hidden parts must not count
  return element(target).innerText.replace(/\s+/g, ' ').trim()
}

export function fieldValue(target: Target): string {
  return asField(element(target)).value
}

export function click(target: Target): void {
  const control = usable(target)
  control.focus()
  control.click()
}

/** A finger that comes down twice, as fast as it can. */
export function pressTwice(target: Target): void {
  const control = usable(target)
  const { x, y } = control.getBoundingClientRect()
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5, detail: 1 }
  for (const _ of ['first', 'second']) {
    const events = [new PointerEvent('pointerdown', at), new MouseEvent('click', at)]
    for (const event of events) control.dispatchEvent(event)
  }
}

/** Replaces what a field holds, or picks the option with this value. */
export function fill(target: Target, text: string | number): void {
  const field = asField(usable(target))
  field.focus()
  // Keys beyond its length don't reach a field.
  const length = field instanceof HTMLInputElement && field.maxLength >= 0 ? field.maxLength : undefined
  field.value = String(text).slice(0, length)
  if (field instanceof HTMLSelectElement && field.selectedIndex < 0) throw new Error(`There is no option "${text}".`)
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
}

/** Tells the page's listeners of a key. For what the browser itself does with one (Tab), use `userEvent`. */
export function press(key: string, modifiers: KeyboardEventInit = {}): KeyboardEvent {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...modifiers })
  // On the clock that a test can stop: a busy machine must not turn a scan into typing.
  Object.defineProperty(event, 'timeStamp', { value: Date.now() })
  const focused = document.activeElement ?? document.body
  focused.dispatchEvent(event)
  return event
}

/** For a double press: the page hears its second half in time, however busy the machine is. */
export async function inQuickSuccession(pressTwice: () => Promise<unknown>): Promise<void> {
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(performance.now() + 60_000)
  await pressTwice()
  clock.mockRestore()
}

/** The toast on the screen, or ''. After a write, wait for it: `await expect.poll(toastText).toBe(…)`. */
export function toastText(): string {
  return document.querySelector('#toast-container .toast:not([data-leaving]) p')?.textContent ?? ''
}

/** Waits for the question, answers it, and tells what was asked. */
export async function answerConfirm(answer: 'yes' | 'no'): Promise<string> {
  const dialog = await openQuestion()
  const question = textOf(`#${dialog.id} .velmoran-confirm-dialog__message`)
  click(`#${dialog.id} .velmoran-confirm-dialog__${answer === 'yes' ? 'confirm' : 'cancel'}`)
  return question
}

/** The same for a question with several ways on, of which one is named. */
export async function answerWhich(way: string): Promise<string> {
  const dialog = await openQuestion()
  const question = textOf(`#${dialog.id} .velmoran-confirm-dialog__message`)
  const button = [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === way)
  if (!button) throw new Error(`The question has no "${way}".`)
  click(button)
  return question
}

/** The same for a question that is answered in writing. */
export async function answerInWriting(text: string): Promise<string> {
  const dialog = await openQuestion()
  const question = textOf(`#${dialog.id} label`)
  fill(`#${dialog.id} input`, text)
  click(`#${dialog.id} .velmoran-confirm-dialog__confirm`)
  return question
}

function openQuestion(): Promise<HTMLElement> {
  return vi.waitFor(() => element('dialog.velmoran-confirm-dialog[open]'), PATIENCE)
}

function select(target: string): Element | undefined {
  const fitting = [...document.querySelectorAll(/^[\w-]+$/.test(target) ? `[id="${target}"]` : target)]
  return fitting.find((each) => each.checkVisibility() && !each.closest('[inert]')) ?? fitting[0]
}

function usable(target: Target): HTMLElement {
  const control = element(target)
  const name = typeof target === 'string' ? target : control.id || control.localName
  if (!control.checkVisibility()) throw new Error(`"${name}" is hidden.`)
  if (control.matches(':disabled')) throw new Error(`"${name}" is disabled.`)
  if (control.closest('[inert]')) throw new Error(`"${name}" lies behind a dialog.`)
  return control
}

function asField(field: HTMLElement): HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement {
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement || field instanceof HTMLSelectElement) {
    return field
  }
  throw new Error(`"${field.id}" is no field.`)
}
