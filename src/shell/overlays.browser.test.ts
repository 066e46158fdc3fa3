/*
 * Drives the overlay manager through real elements in a bare page. Each test adds hidden overlays,
 * opens and closes them, and reads which one lies on top, has the focus or is still shown.
 * Stacking, focus and clean-ups happen in a `MutationObserver`, so tests of these wait for
 * `noticed()` first, whereas closing itself takes effect at once. Overlays must be direct children
 * of the watched root, since the manager ignores deeper ones.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  closeAllModals,
  closeModal,
  dismissOverlay,
  onOverlayHidden,
  openModal,
  topmostOverlay,
  watchOverlays,
} from './overlays.js'

let root: HTMLElement

/**
 * The classes `fixed inset-0` are what the manager recognises an overlay by, and `--layer` is its
 * level at rest.
 */
function addOverlay(id: string, layer: number, hooks = ''): HTMLElement {
  root.insertAdjacentHTML(
    'beforeend',
    `<div id="${id}" class="fixed inset-0 overlay hidden ${hooks}" style="--layer:${layer}"></div>`,
  )
  return root.lastElementChild as HTMLElement
}

const level = (overlay: HTMLElement) =>
  Number(overlay.style.getPropertyValue('--raised') || overlay.style.getPropertyValue('--layer'))

/** The manager hears of a change after the code that made it has run. */
const noticed = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => {
  root = document.createElement('div')
  document.body.replaceChildren(root)
  watchOverlays(root)
  // Somebody is signed in by default, because the employee login refuses to close otherwise.
  Object.assign(globalThis, { pos: { currentUser: { nik: '1001' } } })
})

describe('stacking', () => {
  test('what opens lies on top of what is open, and rests again when closed', async () => {
    const receipt = addOverlay('modal-receipt', 70)
    const bluetooth = addOverlay('modal-bluetooth-quick', 60)
    openModal('modal-receipt')
    openModal('modal-bluetooth-quick')
    await noticed()
    // At rest the second dialog would lie below the first, 60 against 70. Opening it raises it to
    // one above the highest, 71.
    expect(level(bluetooth)).toBeGreaterThan(level(receipt))
    closeModal('modal-bluetooth-quick')
    await noticed()
    // Closing removes `--raised`, so the level at rest counts again. Without that, levels would
    // climb with each opening.
    expect(level(bluetooth)).toBe(60)
  })

  test('the keyboard follows what lies on top', async () => {
    const [receipt, bluetooth] = [addOverlay('modal-receipt', 70), addOverlay('modal-bluetooth-quick', 60)]
    openModal(receipt.id)
    await noticed()
    openModal(bluetooth.id)
    await noticed()
    expect(document.activeElement).toBe(bluetooth)
    closeModal(bluetooth.id)
    await noticed()
    // Closing takes the focus away from the hidden dialog, and the manager then hands it to the
    // one now on top.
    expect(document.activeElement).toBe(receipt)
  })

  test('nothing covers the duplicate-tab notice', async () => {
    const duplicate = addOverlay('modal-duplicate-instance', 99999)
    const exited = addOverlay('screen-app-exited', 99999)
    const pin = addOverlay('modal-supervisor-auth', 9999)
    for (const overlay of [duplicate, exited, pin]) {
      overlay.classList.remove('hidden')
      await noticed()
    }
    // The second overlay ties at 99999 and goes to 100000, which lifts the notice to 100001. The
    // PIN dialog then gets 100002, and the notice moves on to 100003.
    expect(level(pin)).toBeGreaterThan(level(exited))
    expect(level(duplicate)).toBeGreaterThan(level(pin))
  })
})

test('a clean-up runs once, however the dialog disappeared', async () => {
  const camera = addOverlay('modal-pos-camera-scanner', 99999)
  const stopCamera = vi.fn()
  onOverlayHidden('modal-pos-camera-scanner', stopCamera)
  // Two of these go through the manager's functions and the last just sets the class. All end in
  // the same class change, which is where the clean-up is started.
  for (const hide of [
    () => closeModal(camera.id),
    () => dismissOverlay(camera, 'backdrop'),
    () => camera.classList.add('hidden'),
  ]) {
    stopCamera.mockClear()
    camera.classList.remove('hidden')
    await noticed()
    hide()
    await noticed()
    expect(stopCamera).toHaveBeenCalledTimes(1)
  }
})

test('the employee login stays until somebody has signed in', () => {
  // `closeAllModals` looks for the class `modal-backdrop`, so without it that call would pass this
  // overlay by and prove nothing.
  const login = addOverlay('modal-employee-login', 9998, 'modal-backdrop')
  Object.assign(globalThis, { pos: { currentUser: null } })
  openModal(login.id)
  closeModal(login.id)
  closeAllModals()
  dismissOverlay(login, 'back')
  expect(login.classList.contains('hidden')).toBe(false)
})

test('the back button reaches the topmost overlay, and never closes a locked one', async () => {
  const form = addOverlay('vel-modal-products', 60)
  const master = addOverlay('vel-modal-master-data', 65)
  for (const overlay of [form, master]) overlay.classList.remove('hidden')
  await noticed()
  expect(topmostOverlay(root)).toBe(master)
  dismissOverlay(master, 'back')
  // No wait is needed here: `topmostOverlay` reads the classes as they are now.
  expect(topmostOverlay(root)).toBe(form)
  // The lock is checked before all other rules and refuses each way of dismissing.
  form.dataset.locked = 'true'
  dismissOverlay(form, 'back')
  expect(topmostOverlay(root)).toBe(form)
})
