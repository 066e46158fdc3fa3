/*
 * The second half of a double press was aimed at what stood there before. When a dialog has opened or closed under the
 * finger in between, it must press nothing there, nor close the dialog by its backdrop.
 */

const SETTLES_MS = 500
/** A finger doesn't come down twice on the same spot. */
const SAME_PLACE_PX = 40
const BACKDROPS = '.fixed.inset-0, #vel-drawer-backdrop, dialog'

interface Press {
  x: number
  y: number
  at: number
}

const NEVER = Number.NEGATIVE_INFINITY
const NONE: Press = { x: NEVER, y: NEVER, at: NEVER }

let latest = NONE
let former = NONE
let isStray = false
let changedAt = NEVER
let pressBeforeChange = NONE
let isWatching = false

/** Called by whatever opens or closes something over the page, or shows another part of a dialog. */
export function surfaceChanged(): void {
  watchPresses()
  changedAt = performance.now()
  pressBeforeChange = latest
}

export function watchPresses(): void {
  if (isWatching) return
  isWatching = true
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) window.addEventListener(type, judge, true)
  // A key between two presses shows that they are two.
  const forget = () => {
    latest = NONE
    pressBeforeChange = NONE
  }
  window.addEventListener('keydown', forget, true)
}

/** Whether a click is the second at one place in a moment. A browser counts those of a mouse, but not of a finger. */
export function isSecondPress(event: MouseEvent): boolean {
  return event.detail > 1 || (event.detail === 1 && isAt(former, event) && event.timeStamp - former.at < SETTLES_MS)
}

function judge(event: MouseEvent): void {
  if (event.type === 'pointerdown') {
    isStray = false
    former = latest
    latest = { x: event.clientX, y: event.clientY, at: event.timeStamp }
  } else if (!event.detail) return // A key or a script has pressed.
  isStray ||= isMeantForBefore(event)
  // No second half follows a press elsewhere: a quick thumb opens the checkout, taps the money and pays.
  if (!isStray) pressBeforeChange = NONE
  if (!isStray) return
  // The focus stays in the field that waits for the first key. A disabled button hears of nothing but the pointer.
  event.preventDefault()
  if (event.type === 'click') event.stopImmediatePropagation()
}

function isMeantForBefore(event: MouseEvent): boolean {
  // On a slow device a press may have waited until the change was done: what counts is when it was made.
  if (event.timeStamp - changedAt > SETTLES_MS || !(event.target instanceof Element)) return false
  // One toast follows another at the same place, and to close it does no harm.
  if (event.target.closest('.toast')) return false
  return event.target.matches(BACKDROPS) || isAt(pressBeforeChange, event)
}

function isAt(press: Press, { clientX, clientY }: MouseEvent): boolean {
  return Math.hypot(press.x - clientX, press.y - clientY) <= SAME_PLACE_PX
}
