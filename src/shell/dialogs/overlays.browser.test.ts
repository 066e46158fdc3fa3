/*
 * These tests open and close overlays in a real browser page and then read the result from the
 * document: which overlay is painted last, which one holds the focus and whether anything is still
 * inert. Each test starts from a shop with the owner signed in and a newly mounted page, and the
 * cases about signing in clear that user themselves. Where a change is left to be noticed without
 * a call to the overlay functions, the expectation polls instead of reading once.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { scanKeys } from '../../../test/support/keyboard.js'
import { answerConfirm, click, element, isVisible, mountPage, press } from '../../../test/support/page.js'
import { owner, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { switchTab } from '../frame/tabs.js'
import { showAppConfirmDialog } from './confirm_dialog.js'
import { closeAllModals, closeModal, dismissOverlay, onOverlayHidden, onOverlayOpened, openModal } from './overlays.js'

beforeEach(async () => {
  await testShop({ user: owner })
  mountPage()
})

afterEach(() => {
  vi.useRealTimers()
  // The scanner test replaces two global handlers, which would otherwise go on collecting the
  // scans of later tests.
  vi.unstubAllGlobals()
})

/** The overlay that is painted last. Hit testing skips what is inert, and so can't tell. */
function inSight(): string | undefined {
  const levelOf = (overlay: Element) => Number(getComputedStyle(overlay).zIndex)
  const shown = [...document.querySelectorAll('.overlay:not(.hidden)')]
  // The sort is stable, so of two overlays on the same level the later one in the document wins,
  // as in painting: levels 50, 70, 70 give the second 70.
  return shown.sort((a, b) => levelOf(a) - levelOf(b)).at(-1)?.id
}

const focusedOverlay = () => document.activeElement?.closest('.overlay')?.id

/** The overlays that real Tab keys reach, or 'page'. Beyond its last control the focus visits the browser's own. */
async function reachedByTab(): Promise<string[]> {
  // A set keeps each id once, so a result of exactly one id proves that neither the page nor
  // another overlay had the focus in between.
  const reached = new Set<string>()
  const note = () => reached.add(focusedOverlay() ?? 'page')
  document.addEventListener('focusin', note)
  const start = document.activeElement
  // Three steps backwards try the way out before the first control, forty forwards the way out
  // after the last. Both rounds start from the same element.
  for (const keys of ['{Shift>}{Tab>3/}{/Shift}', '{Tab>40/}']) {
    if (start instanceof HTMLElement) start.focus()
    await userEvent.keyboard(keys)
  }
  document.removeEventListener('focusin', note)
  return [...reached]
}

describe('stacking', () => {
  test('what opens lies on top and has the keyboard, also when it was open already', () => {
    // The third key finds both dialogs open, so it tests bringing one back to the top. A key for
    // which `press` returns nothing truthy spoils the comparison.
    const seen = ['F7', 'F6', 'F7'].map((key) => press(key) && [inSight(), focusedOverlay()])
    expect(seen).toEqual(['vel-modal-lpb', 'vel-modal-so', 'vel-modal-lpb'].map((id) => [id, id]))
    closeModal('vel-modal-lpb')
    expect([inSight(), focusedOverlay()]).toEqual(['vel-modal-so', 'vel-modal-so'])
  })

  test.each(['where it stands', 'moved to the body'])('the sheet of favourites takes part, %s', async (place) => {
    const sheet = element('pos-quick-fav-modal')
    if (place === 'moved to the body') document.body.append(sheet)
    // Only the class changes here, without `openModal`, so the stack has to notice it by itself
    // and the focus is polled for.
    sheet.classList.remove('hidden')
    await expect.poll(focusedOverlay).toBe(sheet.id)
    expect(await reachedByTab()).toEqual([sheet.id])
    press('F7')
    expect(inSight()).toBe('vel-modal-lpb')
  })

  test.each([
    ['modal-duplicate-instance', 'screen-app-exited', 'modal-duplicate-instance'],
    ['modal-duplicate-instance', 'modal-activation-lock', 'modal-duplicate-instance'],
    ['modal-activation-lock', 'modal-store-sync-guard', 'modal-store-sync-guard'],
    ['modal-employee-login', 'vel-modal-member', 'modal-employee-login'],
    ['modal-employee-login', 'modal-supervisor-auth', 'modal-supervisor-auth'],
    ['modal-employee-login', 'mockup-about-modal', 'mockup-about-modal'],
  ])('with nobody signed in, of %s and then %s, %s is on top', (first, second, top) => {
    // The sign-in dialog only insists on an answer while there is no user. In the rows where the
    // first id stays on top, opening later is not enough to cover it.
    pos.saveCurrentUser(null)
    openModal(first)
    openModal(second)
    expect([inSight(), focusedOverlay()]).toEqual([top, top])
  })
})

describe('the keyboard', () => {
  test.each(['modal-employee-login', 'modal-duplicate-instance', 'modal-checkout', 'quick-update-modal'])(
    'does not leave %s',
    async (id) => {
      // The drawer and a second dialog lie open beneath, so the focus has more than the page to
      // stray into.
      callGlobal('toggleVelDrawer')
      openModal('vel-modal-member')
      openModal(id)
      expect(await reachedByTab()).toEqual([id])
    },
  )

  test('returns to where it was, also when one dialog has led to the next', () => {
    const search = element('pos-barcode-search')
    search.focus()
    openModal('modal-checkout')
    openModal('modal-receipt')
    // The lower dialog goes first. The focus must stay in the receipt and later skip the closed
    // checkout on its way back to the search field.
    closeModal('modal-checkout')
    expect(focusedOverlay()).toBe('modal-receipt')
    closeModal('modal-receipt')
    expect(document.activeElement).toBe(search)

    openModal('vel-modal-lpb')
    click('lpb-invoice-no')
    openModal('modal-supervisor-auth')
    press('Escape')
    expect(document.activeElement?.id).toBe('lpb-invoice-no')
  })

  test('does not press the button behind with the Enter that closed a dialog', async () => {
    element('btn-open-vel-drawer').focus()
    openModal('vel-modal-lpb')
    click('lpb-invoice-no')
    // Closing during keydown returns the focus to the drawer button before the browser carries out
    // the Enter, which could then press that button.
    element('lpb-invoice-no').addEventListener('keydown', () => closeModal('vel-modal-lpb'), { once: true })
    await userEvent.keyboard('{Enter}')
    expect(document.activeElement?.id).toBe('btn-open-vel-drawer')
    expect(isVisible('vel-drawer-backdrop')).toBe(false)
    // Another key shows that this Enter is no double press.
    await userEvent.keyboard('{Shift}{Enter}')
    expect(isVisible('vel-drawer-backdrop')).toBe(true)
  })

  test('of a scanner reaches the camera sheet and the scanner test, and the till again afterwards', async () => {
    const entered: string[] = []
    vi.stubGlobal('processScannedBarcode', (code: string) => entered.push(`cart ${code}`))
    vi.stubGlobal('handleScannerTestResult', (code: string) => entered.push(`test ${code}`))
    element('btn-open-vel-drawer').focus()
    for (const [id, code] of [
      ['modal-pos-camera-scanner', '111'],
      ['modal-scanner-test', '222'],
      ['modal-checkout', '333'],
    ] as const) {
      openModal(id)
      scanKeys(code)
      closeModal(id)
    }
    scanKeys('444')
    // The scan of 333 over the checkout reaches neither handler. As 444 was scanned later and has
    // arrived, 333 is not merely late.
    await expect.poll(() => entered).toEqual(['cart 111', 'test 222', 'cart 444'])
  })

  test('answers a question over a dialog', async () => {
    openModal('vel-modal-lpb')
    // The promise is not awaited yet, because it settles only through the keys pressed next.
    const answer = showAppConfirmDialog({ message: 'Hapus?' })
    await userEvent.keyboard('{Tab}{Enter}')
    expect([await answer, focusedOverlay()]).toEqual([true, 'vel-modal-lpb'])

    void showAppConfirmDialog({ message: 'Masih ada?' })
    openModal('modal-receipt')
    expect(await answerConfirm('no')).toBe('Masih ada?')
  })

  test.each([
    ['is removed', () => element('pos-quick-fav-modal').remove()],
    ['goes with its tab', () => switchTab('tab-reports')],
  ])('gets the page back when an open overlay %s', async (_how, vanish) => {
    openModal('pos-quick-fav-modal')
    expect(element('main-header-bar').inert).toBe(true)
    // Neither way goes through `closeModal`, so the page has to be released by whatever watches
    // the overlays.
    vanish()
    await expect.poll(() => document.querySelector('[inert]')).toBeNull()
  })
})

test('each clean-up runs once however the dialog disappeared, even after one that fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const camera = element('modal-pos-camera-scanner')
  const calls: string[] = []
  onOverlayOpened(camera.id, () => calls.push('start'))
  // Closing the dialog again from its own clean-up must not start a second round, and the error
  // must not keep the next clean-up from running.
  onOverlayHidden(camera.id, () => {
    calls.push('stop')
    closeModal(camera.id)
    throw new Error('no camera')
  })
  onOverlayHidden(camera.id, () => calls.push('forget'))
  const ways = [() => closeModal(camera.id), closeAllModals, () => camera.click(), () => camera.classList.add('hidden')]
  for (const hide of ways) {
    openModal(camera.id)
    hide()
    await expect.poll(() => calls).toEqual(['start', 'stop', 'forget'])
    // Emptying the array in place keeps the one that the registered callbacks push to.
    calls.length = 0
  }
})

test('the employee sign-in stays until somebody has signed in', () => {
  const login = element('modal-employee-login')
  pos.saveCurrentUser(null)
  openModal(login.id)
  closeModal(login.id)
  closeAllModals()
  dismissOverlay(login, 'back')
  expect(isVisible(login)).toBe(true)
  // The same `closeModal` call that was refused above works once a user is saved.
  pos.saveCurrentUser({ ...owner })
  closeModal(login.id)
  expect(isVisible(login)).toBe(false)
})
