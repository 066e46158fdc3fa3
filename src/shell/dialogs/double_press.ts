/*
 * The second half of a double press was aimed at what stood there before. When something else lies under the finger by
 * then, or when it would undo the first half, it must press nothing.
 */

const DOUBLE_PRESS_MS = 500
/** Presses so far apart are steps down a list. */
const STEADY_MS = 300
/** A finger doesn't come down twice on the same spot. */
const SAME_PLACE_PX = 40

/** What a press can be meant for: a control, else the dialog around it, which closes by a press beside it. */
const PRESSABLE =
  'button, a, input, select, textarea, label, summary, [data-pos-action], [data-product-id], .toast, .overlay, dialog, #vel-drawer-backdrop'
/** A toast and the button that closes it, but not what it offers. */
const TOAST = '.toast, .toast > button:not(.btn)'
/** What takes a row out of its list: the next one moves up under the finger. */
const TAKES_OUT = '[data-pos-action^="remove-"]'
/** What opens and closes, or switches on and off, would undo its first press; others print or send once more. */
const PRESSED_ONCE =
  '[aria-expanded], [aria-pressed], [data-once], [data-pos-action*="print"], [data-pos-action$="-wa"]'
/** Attributes that a press may change on a control which stays the same. */
const LOOKS = ['tone', 'size', 'state', 'tapped', 'qty']

interface Press {
  x: number
  y: number
  at: number
  /** What lay there. */
  control: Element | null
  /** A list that is drawn anew may put another entry's control into the same element. */
  name: string
}

let last: Press | undefined
let isStray = false
let enteredAt = Number.NEGATIVE_INFINITY
let enteredOn: Element | null = null
let isWatching = false

export function watchPresses(): void {
  if (isWatching) return
  isWatching = true
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) window.addEventListener(type, judge, true)
  window.addEventListener('keydown', judgeEnter, true)
  window.addEventListener('input', partPresses, true)
  window.addEventListener('keypress', keepEnterWhereItBegan, true)
}

/** The press that is under way does nothing more. */
export function dropPress(): void {
  isStray = true
}

function judge(event: MouseEvent): void {
  if (event.type === 'pointerdown') {
    const control = pressable(event.target)
    isStray = last !== undefined && isSecondHalf(event, last)
    // A third press is as blind as the second.
    const meant = isStray && last ? last : { control, name: nameOf(control) }
    last = { ...meant, x: event.clientX, y: event.clientY, at: event.timeStamp }
  } else if (!event.detail) return // A key or a script has pressed.
  if (!isStray) return
  // The focus stays in the field that waits for the first key. A disabled button hears of nothing but the pointer.
  event.preventDefault()
  if (event.type === 'click') event.stopImmediatePropagation()
}

function isSecondHalf({ clientX, clientY, timeStamp }: MouseEvent, first: Press): boolean {
  const gapMs = timeStamp - first.at
  if (gapMs > DOUBLE_PRESS_MS) return false
  if (Math.hypot(first.x - clientX, first.y - clientY) > SAME_PLACE_PX) return false
  const now = pressable(document.elementFromPoint(first.x, first.y))
  const isSame = now === first.control && nameOf(now) === first.name
  if (isSame) return now?.matches(PRESSED_ONCE) ?? false
  if (now?.matches(TAKES_OUT) && first.control?.matches(TAKES_OUT)) return gapMs < STEADY_MS
  // One toast follows another at the same place, and to close it does no harm.
  return !(now?.matches(TOAST) && first.control?.closest('.toast'))
}

/** What somebody types between two presses shows that they are two, also where no key tells of it. */
function partPresses(event: Event): void {
  if (!event.isTrusted || !(event instanceof InputEvent)) return
  last = undefined
  enteredAt = Number.NEGATIVE_INFINITY
}

/** An Enter that is held down, or pressed twice, must not press the button that has the focus by then. */
function judgeEnter(event: Event): void {
  // A key between two presses shows that they are two.
  last = undefined
  // Browsers tell of a picked suggestion by a key without a name, which is nobody's.
  if (!(event instanceof KeyboardEvent)) return event.stopImmediatePropagation()
  const { key, target, timeStamp, repeat } = event
  const isSecond = timeStamp - enteredAt < DOUBLE_PRESS_MS && isMeantForFirst(target)
  const mustDrop = key === 'Enter' && (repeat ? !(target instanceof HTMLTextAreaElement) : isSecond)
  if (mustDrop) {
    event.preventDefault()
    event.stopImmediatePropagation()
    return
  }
  enteredAt = key === 'Enter' ? timeStamp : Number.NEGATIVE_INFINITY
  enteredOn = target instanceof Element ? target : null
}

/** The Enter that closes a dialog must not go on to press the button that gets the focus back. */
function keepEnterWhereItBegan(event: KeyboardEvent): void {
  if (event.key === 'Enter' && event.target !== enteredOn) event.preventDefault()
}

/** Who walks through a form by Enter sees its next field, but not yet one of the form that has taken its place. */
function isMeantForFirst(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false
  if (target === enteredOn) return target.matches(PRESSED_ONCE)
  const isFormGone = enteredOn?.isConnected && !enteredOn.checkVisibility()
  return target.matches('button, a') || Boolean(isFormGone)
}

function pressable(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest(PRESSABLE) : null
}

function nameOf(control: Element | null): string {
  if (!(control instanceof HTMLElement)) return ''
  const data = Object.entries(control.dataset).filter(([name]) => !LOOKS.includes(name))
  return JSON.stringify([control.ariaLabel, ...data])
}
