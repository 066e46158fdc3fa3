/*
 * Fires DOM events at small pieces of markup and checks which global functions the delegated
 * dispatch calls, and with what. The published functions all record into one shared mock, with
 * their own name put before the arguments, so an expectation reads as a name followed by its
 * arguments. A fresh root and the document are both bound before a test runs, so a bubbling event
 * meets two bound roots and double handling would show as an extra call.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { getProductThumbnailSvg } from '../thumbnails.js'
import { bindPosEventDelegation } from './dispatch.js'

let root: HTMLElement
const calls = vi.fn()

function publishForTest(...names: string[]): void {
  for (const name of names) Reflect.set(globalThis, name, (...args: unknown[]) => calls(name, ...args))
}

function element(html: string): HTMLElement {
  root.innerHTML = html
  return root.firstElementChild as HTMLElement
}

beforeEach(() => {
  calls.mockClear()
  root = document.createElement('div')
  document.body.replaceChildren(root)
  bindPosEventDelegation(root)
  // The document outlives the tests, so only the first of these calls adds listeners to it; later
  // ones find it already bound.
  bindPosEventDelegation(document)
})

afterEach(() => {
  // The first recorded argument is the name that publishForTest put there. A name called twice is
  // deleted twice, which does no harm.
  for (const [name] of calls.mock.calls) Reflect.deleteProperty(globalThis, name)
})

test('an event that passes two bound roots is handled once, for the innermost control', () => {
  publishForTest('openModal', 'addToCart')
  element(
    '<div data-pos-action="open-modal" data-modal-id="x"><button data-pos-action="add-to-cart" data-product-id="P1"><i></i></button></div>',
  )
  root.querySelector('i')?.click()
  expect(calls.mock.calls).toEqual([['addToCart', 'P1']])
})

test('a handler that fails is not run again by the next root', () => {
  const fail = vi.fn(() => {
    throw new Error('rusak')
  })
  // This function doesn't record into `calls`, so the clean-up after the test can't find its name;
  // the test deletes it itself.
  Reflect.set(globalThis, 'processPayment', fail)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  element('<button data-pos-action="process-payment"></button>').click()
  expect(fail).toHaveBeenCalledTimes(1)
  Reflect.deleteProperty(globalThis, 'processPayment')
})

describe('backdrop', () => {
  test('closes on the overlay itself and not inside its card', () => {
    publishForTest('closeModal')
    const overlay = element(
      '<div data-pos-backdrop-close="modal-x"><section data-pos-action="unknown"></section></div>',
    )
    // The section's action has no row, so the click goes on to the backdrop check, which looks at
    // the section and not at the overlay around it.
    overlay.querySelector('section')?.click()
    expect(calls).not.toHaveBeenCalled()
    overlay.click()
    expect(calls).toHaveBeenCalledWith('closeModal', 'modal-x')
  })
})

// Numeric attributes arrive parsed: "0050" gives 50, "2abc" gives 2, and -3 is replaced by 40. A
// quantity of 0 must survive as 0.
test.each([
  ['set-quick-cash', 'data-amount="0050"', 'setQuickCash', [50]],
  ['set-quick-cash', 'data-amount="exact"', 'setQuickCash', ['exact']],
  ['set-quick-cash', '', 'setQuickCash', ['clear']],
  ['load-more-label-picker', 'data-load-more="-3"', 'loadMoreLabelProductPicker', [40]],
  ['switch-lpb-tab', 'data-tab="2abc"', 'switchLpbTab', [2]],
  ['open-product-modal', 'data-product-id=""', 'openProductModal', []],
  ['open-vel-member-form', 'data-member-id=""', 'openVelMemberForm', ['']],
  ['update-cart-qty', 'data-index="1" data-qty="0"', 'updateCartQtyByIndex', [1, 0]],
  ['open-vel-modal', 'data-modal-id="vel-modal-so"', 'openVelModal', ['vel-modal-so']],
  ['print-lpb-document', 'data-lpb-id=""', 'printLpbDocument', ['']],
])('%s with %s', (action, attributes, name, args) => {
  publishForTest(name)
  element(`<button data-pos-action="${action}" ${attributes}></button>`).click()
  expect(calls.mock.calls).toEqual([[name, ...args]])
})

test('an action without its entry point warns once and closes nothing', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  element('<button data-pos-action="save-vel-so"></button>').click()
  expect(warn.mock.calls).toEqual([['[PosEvents] Handler action "saveVelSo" belum terdaftar di window global.']])
})

test('Enter acts in its field, other keys do not', () => {
  publishForTest('addLpbDraftItem')
  const field = element('<input data-pos-enter="add-lpb-draft-item" />')
  const press = (key: string) => {
    // Without `cancelable`, preventDefault would have no effect and Enter would report false too.
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
    field.dispatchEvent(event)
    return event.defaultPrevented
  }
  expect(press('a')).toBe(false)
  expect(press('Enter')).toBe(true)
  expect(calls.mock.calls).toEqual([['addLpbDraftItem']])
})

test('a broken picture is replaced by its drawing, once', () => {
  const image = element('<img data-pos-error="fallback-thumb" data-category="Snack" data-name="Oreo" />')
  // A plain Event doesn't bubble, so only the capturing listeners can see it.
  image.dispatchEvent(new Event('error'))
  expect(image.getAttribute('src')).toBe(getProductThumbnailSvg('Snack', 'Oreo'))
  image.removeAttribute('src')
  image.dispatchEvent(new Event('error'))
  expect(image.hasAttribute('src')).toBe(false)
})
