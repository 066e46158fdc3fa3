/*
 * Presses the till's controls twice in quick succession and checks that the second press doesn't
 * reach what the first one brought up. Most presses are made by `pressAt`, which aims at a point
 * on the screen instead of an element and sets the time itself, so slow machines don't blur the
 * result. `staysOpen` compares what is open before and after, and `closeAll` clears the screen
 * between controls. Other tests cover the opposite: presses that follow closely, yet are meant. A
 * Shift in between keeps an earlier press from pairing with the next.
 */
import { describe, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { click, element, fill, isVisible, mountPage, press, textOf, toastText } from '../../../test/support/page.js'
import { scan } from '../../../test/support/selling.js'
import { cashier, kopi, owner, product, testShop } from '../../../test/support/shop.js'
import { inQuickSuccession } from '../../../test/support/user.js'
import { callGlobal } from '../../globals.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { openModal } from './overlays.js'

const COVERS = '.overlay, dialog, #vel-drawer-backdrop, #pos-live-search-dropdown'
const GAP_MS = 120

/**
 * An element without `aria-expanded` passes on visibility alone; a menu category is visible even
 * when folded, so there the attribute decides.
 */
const isOpen = (each: Element) => each.checkVisibility() && each.ariaExpanded !== 'false'
const whatIsOpen = (kinds = `${COVERS}, [data-toggle-category]`) => [...document.querySelectorAll(kinds)].filter(isOpen)

/** Presses what lies there by now. The time can be given, since a busy machine may take long between two presses. */
function pressAt({ left, top, width, height }: DOMRect, detail: number, timeStamp = performance.now()): number {
  const at = { bubbles: true, cancelable: true, clientX: left + width / 2, clientY: top + height / 2 }
  // Whatever lies on top takes the press, as under a real finger. Outside the viewport nothing is
  // found, and the body takes it.
  const target = document.elementFromPoint(at.clientX, at.clientY) ?? document.body
  const events = [
    new PointerEvent('pointerdown', at),
    ...['mousedown', 'mouseup', 'click'].map((type) => new MouseEvent(type, { ...at, detail })),
  ]
  for (const event of events) {
    // An event's own time is read-only, so a property on the event itself covers it.
    Object.defineProperty(event, 'timeStamp', { value: timeStamp })
    target.dispatchEvent(event)
  }
  // Lets the caller date the next press from this one, for example 120 ms later.
  return timeStamp
}

/** Whether the second press reached nothing and closed nothing; `undefined` for a control that opens nothing. */
function staysOpen(control: Element, secondDetail: number): boolean | undefined {
  const before = whatIsOpen()
  // Measured before the first press, which may move or cover the control.
  const place = control.getBoundingClientRect()
  const pressedAt = pressAt(place, 1)
  const opened = whatIsOpen().filter((each) => !before.includes(each))
  if (opened.length === 0) return undefined
  let clicks = 0
  const count = () => clicks++
  // Listeners on the window run in the order they were added, so this late one counts only clicks
  // that the earlier ones let through. Zero means the second press was stopped before any control
  // saw it.
  window.addEventListener('click', count, true)
  pressAt(place, secondDetail, pressedAt + GAP_MS)
  window.removeEventListener('click', count, true)
  return clicks === 0 && opened.every(isOpen)
}

function closeAll(): void {
  for (const question of document.querySelectorAll('dialog[open]')) question.dispatchEvent(new Event('cancel'))
  // One Escape for each cover that was open at the start, as a press may close only the topmost.
  for (const _ of whatIsOpen(COVERS)) press('Escape')
}

async function openTill(options?: Parameters<typeof testShop>[0]): Promise<void> {
  await testShop(options)
  mountPage()
  // Nothing slides in: what is pressed stands in its place at once.
  element('app').insertAdjacentHTML(
    'beforeend',
    '<style>* { transition: none !important; animation: none !important }</style>',
  )
}

// A browser counts the clicks of a mouse, but not the taps of a finger.
describe.each([
  ['a mouse', 2],
  ['a finger', 1],
])('a double press by %s', (_by, secondDetail) => {
  test.each([
    [1366, 768],
    [1024, 600],
    [390, 844],
  ])('opens what a single one opens, at %i × %i', async (width, height) => {
    await page.viewport(width, height)
    await openTill({ user: owner })
    // Keyed by name, so that a failure tells which controls let the second press through.
    const results = new Map<string, boolean>()
    const tryOut = (control: Element) => {
      if (!control.checkVisibility()) return
      const name = control.id || textOf(control)
      const result = staysOpen(control, secondDetail)
      if (result !== undefined) results.set(name, result)
    }
    // The list is fixed here; buttons that appear while others are tried don't join it.
    for (const control of document.querySelectorAll('#app button')) {
      // An earlier button may have emptied the cart, so it is refilled before each try.
      if (posStore.items.length === 0) posStore.addItem(kopi)
      tryOut(control)
      closeAll()
    }
    for (const category of document.querySelectorAll<HTMLElement>('[data-toggle-category]')) {
      for (const entry of category.parentElement?.querySelectorAll('[data-open-modal]') ?? []) {
        // Repeated for each entry, since `closeAll` has shut the drawer again. The category comes
        // first, because an entry in a folded one is hidden and would be skipped.
        callGlobal('toggleVelDrawer')
        tryOut(category)
        // Presses go to screen coordinates, so the entry has to be in view.
        entry.scrollIntoView({ block: 'nearest' })
        tryOut(entry)
        closeAll()
      }
    }
    expect([...results].filter(([, isOpen]) => !isOpen)).toEqual([])
    // Without this the test would pass even if no control had opened anything.
    expect(results.size).toBeGreaterThan(30)
  })

  test('on "+ Produk" and "+ Tambah karyawan" leaves the form alone that comes in their place', async () => {
    await openTill({ user: owner })
    for (const [dialog, add] of [
      ['vel-modal-products', '#vel-prod-list-footer-buttons [data-pos-action="new-vel-product-form"]'],
      ['vel-modal-staff', '#btn-vel-staff-add'],
    ] as const) {
      callGlobal('openVelModal', dialog)
      const place = element(add).getBoundingClientRect()
      // The inner call runs first and returns its time; the outer one presses the same spot 120 ms
      // later.
      pressAt(place, secondDetail, pressAt(place, 1) + GAP_MS)
      // The add button is gone, so the form did open; no toast means that the second press set
      // nothing off in it.
      expect([isVisible(add), toastText()]).toEqual([false, ''])
      press('Escape')
    }
  })

  test('that ends a sale leaves its receipt alone, however long the device writes', async () => {
    await openTill()
    scan(kopi)
    click('.kl-pay-btn')
    click('tab-method-qris')
    const place = element('btn-process-payment').getBoundingClientRect()
    const pressedAt = pressAt(place, 1)
    // Puts the clock ten seconds past the first press, as if the device had been writing all that
    // time. The second press below takes its time from this clock.
    vi.spyOn(performance, 'now').mockReturnValue(pressedAt + 10_000)
    await expect.poll(() => isVisible('modal-receipt')).toBe(true)
    for (const button of document.querySelectorAll<HTMLElement>('#modal-receipt button')) {
      // Moves the receipt's buttons to where the payment button was, so the second press would hit
      // one of them if let through.
      Object.assign(button.style, { position: 'fixed', left: `${place.left}px`, top: `${place.top}px` })
    }
    pressAt(place, secondDetail)
    expect(isVisible('modal-receipt')).toBe(true)
  })
})

test('a press at the place of the one before the last is meant', async () => {
  await page.viewport(390, 844)
  await openTill()
  scan(kopi)
  const place = (button: string) => element(button).getBoundingClientRect()
  // Parts this press from the last test's.
  press('Shift')
  // Three presses at 0, 120 and 240 ms. The amount pressed in between lies elsewhere, so the third
  // is no second half of the first and has to complete the sale.
  const startedAt = pressAt(place('btn-main-pay-mobile'), 1)
  await expect.poll(() => isVisible('modal-checkout')).toBe(true)
  pressAt(place('#modal-checkout [data-amount="10000"]'), 1, startedAt + GAP_MS)
  pressAt(place('btn-process-payment'), 1, startedAt + 2 * GAP_MS)
  await expect.poll(() => isVisible('modal-receipt')).toBe(true)
})

test('a double press on the ✕ of a delivery takes one line out, and a steady finger one after the other', async () => {
  await page.viewport(1366, 768)
  const goods = Array.from({ length: 4 }, (_, at) => product(`P${at}`))
  await openTill({ user: owner, products: goods })
  press('F7')
  for (const { id } of goods) {
    callGlobal('selectLogisticsProduct', id, 'lpb')
    click('[data-pos-action="add-lpb-item-search"]')
  }
  const lines = () => [...document.querySelectorAll('[data-pos-action="remove-vel-lpb-item"]')]
  // Stays the same for all presses: once a line is gone, the next one's ✕ moves up into its place.
  const place = element(lines()[0] ?? '').getBoundingClientRect()
  press('Shift')
  const pressedAt = pressAt(place, 1)
  pressAt(place, 1, pressedAt + GAP_MS)
  expect(lines()).toHaveLength(3)
  // At 700, 1050 and 1400 ms, so 350 ms or more after the press before. Each takes out one of the
  // three lines left, while the press at 120 ms took none.
  for (const time of [2, 3, 4]) pressAt(place, 1, pressedAt + time * 350)
  expect(lines()).toHaveLength(0)
})

test.each([
  ['btn-print-receipt', 'printReceipt'],
  ['[data-pos-action="send-receipt-wa"]', 'sendReceiptToWhatsApp'],
])('"%s" acts once for a double press, by a finger or by Enter', async (button, deed) => {
  await page.viewport(1366, 768)
  await openTill()
  const acts = vi.fn()
  // Replaces the real deed, so nothing is printed or sent and only the calls are counted.
  vi.stubGlobal(deed, acts)
  openModal('modal-receipt')
  press('Shift')
  const place = element(button).getBoundingClientRect()
  const pressedAt = pressAt(place, 1)
  pressAt(place, 1, pressedAt + GAP_MS)
  expect(acts).toHaveBeenCalledTimes(1)
  // A full second later it is a new press, and the count goes from one to two.
  pressAt(place, 1, pressedAt + 1000)
  expect(acts).toHaveBeenCalledTimes(2)

  press('Shift')
  element(button).focus()
  await inQuickSuccession(() => userEvent.keyboard('{Enter}{Enter}'))
  // Two Enters add only one to the two calls from before.
  expect(acts).toHaveBeenCalledTimes(3)
  vi.unstubAllGlobals()
})

test('Enter pressed twice behind the PIN leaves the float to be counted', async () => {
  await openTill({ user: null })
  fill('login-employee-nik', cashier.nik)
  fill('login-employee-pin', cashier.pin)
  // The Enter of the test before is no first half of this one.
  press('Shift')
  await inQuickSuccession(async () => {
    await userEvent.keyboard('{Enter}')
    // The second Enter waits until the focus is in the float's field, so it really lands there.
    await expect.poll(() => document.activeElement?.id, { timeout: 5000 }).toBe('step2-initial-cash')
    await userEvent.keyboard('{Enter}')
  })
  // An enabled button shows that Enter could have opened the shift; it stayed closed because the
  // press was held back.
  expect(element('btn-confirm-open-shift').matches(':enabled')).toBe(true)
  expect([pos.activeShift, isVisible('step2-initial-cash')]).toEqual([null, true])
  // The Shift parts this Enter from the one before, so it counts as meant and opens the shift.
  await userEvent.keyboard('{Shift}{Enter}')
  await expect.poll(() => pos.activeShift?.status).toBe('OPEN')
})
