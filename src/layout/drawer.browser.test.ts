/*
 * Drives the menu drawer in a browser: which entries are locked for whom, how an approval leads on
 * to the dialog, and how categories, search, focus and keys behave. The shop and the page are set
 * up again before each test. Where a test needs them, the global functions that the drawer calls
 * by name are stubbed, and restored afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { slowRealKeys } from '../../test/support/keyboard.js'
import { click, element, fill, isVisible, mountPage, toastText } from '../../test/support/page.js'
import { cashier, owner, storeHead, testShop } from '../../test/support/shop.js'
import { showAppConfirmDialog } from '../shell/dialogs/confirm_dialog.js'
import { registerDialogOpener } from '../shell/dialogs/dialog_openers.js'
import { closeModal, openModal } from '../shell/dialogs/overlays.js'
import { pos } from '../store/state/pos.js'
import { defaultVelDrawer as drawer } from './drawer.js'

beforeEach(async () => {
  await testShop()
  mountPage()
})

afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * With visibilityProperty an element under visibility: hidden is left out too; by default
 * checkVisibility would count it as visible.
 */
const visible = (selector: string) =>
  [...document.querySelectorAll(selector)].filter((found) => found.checkVisibility({ visibilityProperty: true }))

/** Answers the function by which the supervisor approves what was asked. */
function withSupervisor(): () => void {
  // The stub approves nothing by itself, so a test can look at the state in between. The callback
  // is the third argument of its last call; if nobody asked, approving does nothing.
  const ask = vi.fn()
  vi.stubGlobal('requestSupervisorAuth', ask)
  return () => ask.mock.lastCall?.[2](owner)
}

/**
 * The category is opened first, because the entries of a closed one aren't visible.
 */
function chooseReport(): void {
  drawer.open()
  click('[data-toggle-category="5"]')
  click('[data-open-modal="vel-modal-report"]')
}

describe('rights', () => {
  // The second column picks which entries are looked at. The owner has no locked ones, hence the
  // empty list; for the cashier and for nobody the open ones are listed.
  test.each([
    ['the owner', 'locked', [], owner],
    ['a store head', 'locked', ['MANAGE_EMPLOYEES', 'VIEW_FINANCIALS'], storeHead],
    ['a cashier', 'open', ['BLIND_KLERK'], cashier],
    ['nobody', 'open', [], null],
  ])('of the entries that ask for a right, %s finds %s only those that ask for %j', (_who, state, rights, user) => {
    // A copy is saved, so changes to the stored user don't reach the shared fixture; null is
    // passed on and means that nobody is signed in.
    pos.saveCurrentUser(user && { ...user })
    drawer.open()
    const entries = document.querySelectorAll<HTMLElement>(`[data-vel-locked="${state === 'locked'}"]`)
    // An entry without a required right would put undefined into the set, so the comparison also
    // shows that such entries don't carry this lock state.
    expect(new Set([...entries].map(({ dataset }) => dataset.requiredPermission))).toEqual(new Set(rights))
  })

  test('a locked entry opens once a supervisor approves, and its dialog is told so', () => {
    const opener = vi.fn()
    registerDialogOpener('vel-modal-report', opener)
    const approve = withSupervisor()
    chooseReport()
    expect(isVisible('vel-modal-report')).toBe(false)
    approve()
    // Called once, and with true: that argument tells the dialog about the approval.
    expect(opener.mock.calls).toEqual([[true]])
    expect(isVisible('vel-modal-report')).toBe(true)
  })

  test('without a way to ask a supervisor, a locked entry stays closed', () => {
    // The missing function must lead to a refusal with a toast, not to an error or an open dialog.
    vi.stubGlobal('requestSupervisorAuth', undefined)
    chooseReport()
    expect(isVisible('vel-modal-report')).toBe(false)
    expect(toastText()).toContain('Akses ditolak')
  })

  // Both stubs write into one list, so the last check shows their order and not just that both
  // ran.
  test('the tab that a button asks for is chosen after the approval, when the dialog is filled', () => {
    const steps: string[] = []
    registerDialogOpener('vel-modal-lpb', () => steps.push('filled'))
    vi.stubGlobal('switchVelLpbTab', (tab: string) => steps.push(tab))
    const approve = withSupervisor()
    element('[data-lpb-tab="history"]').click()
    expect(steps).toEqual([])
    approve()
    expect(steps).toEqual(['filled', 'history'])
  })
})

test('a dialog that cannot be filled is shown all the same', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The error must not reach the caller of openModal, or the dialog would stay hidden.
  registerDialogOpener('vel-modal-receipts', () => {
    throw new Error('no sales')
  })
  drawer.openModal('vel-modal-receipts')
  expect(isVisible('vel-modal-receipts')).toBe(true)
})

test('an entry that an embedder has drawn into the list is guarded like the others', () => {
  const entry = drawer.renderMenuItem({
    label: 'Rekap',
    iconClass: 'fi-sr-document',
    modalId: 'vel-modal-recap',
    requiredPermission: 'VIEW_FINANCIALS',
  })
  // Inserted after the page was mounted, so the entry has to get its lock and its icon without
  // another mount.
  element('vel-list-container').insertAdjacentHTML('afterbegin', entry.html)
  drawer.open()
  expect(element('[data-vel-item-label="rekap"]').dataset.velLocked).toBe('true')
  expect(isVisible('[data-vel-item-label="rekap"] [data-uicon="fi-sr-document"]:has(svg)')).toBe(true)
})

test('a closed drawer is out of reach, an open one takes the focus', async () => {
  // Polled, so that buttons which take a moment to disappear don't fail the test.
  await expect.poll(() => visible('#vel-drawer button')).toHaveLength(0)
  drawer.open()
  expect(document.activeElement?.id).toBe('vel-drawer')
  expect(visible('#btn-close-vel-drawer')).toHaveLength(1)
})

test('one category is open at a time', () => {
  drawer.open()
  click('[data-toggle-category="1"]')
  click('[data-toggle-category="3"]')
  // These two belong to category 3. Category 1 has six entries, so eight would be visible if it
  // had stayed open.
  expect(visible('.menu-entry').map((entry) => entry.textContent?.trim())).toHaveLength(2)
  expect(element('[data-toggle-category="3"]').ariaExpanded).toBe('true')
  click('[data-toggle-category="3"]')
  expect(visible('.menu-entry')).toHaveLength(0)
})

test('a search shows what it finds, and is gone when the drawer is opened again', () => {
  drawer.open()
  fill('vel-drawer-search-input', 'retur')
  // The hit is visible though its category was never clicked, and the count beside the category
  // drops from 6 to 1.
  expect(visible('.menu-card')).toHaveLength(1)
  expect(visible('.menu-entry')).toHaveLength(1)
  expect(element('[data-vel-cat-count="1"]').textContent).toBe('1 menu')

  drawer.close()
  drawer.open()
  // All six categories are back and closed, so the search left neither its filter nor its opened
  // category behind.
  expect(visible('.menu-card')).toHaveLength(6)
  expect(visible('.menu-entry')).toHaveLength(0)
  expect(element('[data-vel-cat-count="1"]').textContent).toBe('6 menu')
})

test('Enter opens what a search has found, unless that is more than one entry', async () => {
  drawer.open()
  element('vel-drawer-search-input').focus()
  slowRealKeys()
  // Several entries match 'st', so Enter opens nothing. The next keys go into the same field and
  // make it 'struk', which leaves the single entry that Enter opens.
  await userEvent.keyboard('st{Enter}')
  expect(visible('.menu-entry').length).toBeGreaterThan(1)
  expect(visible('.overlay')).toHaveLength(0)
  await userEvent.keyboard('ruk{Enter}')
  expect(visible('.overlay').map(({ id }) => id)).toEqual(['vel-modal-receipts'])
})

test('Escape closes the drawer only when nothing lies over it, also with nobody signed in', async () => {
  // Presses Escape once and answers whether the drawer is still there, judged by its backdrop.
  const staysAfterEscape = () => userEvent.keyboard('{Escape}').then(() => isVisible('vel-drawer-backdrop'))
  pos.saveCurrentUser(null)
  drawer.open()
  openModal('vel-modal-receipts')
  expect(await staysAfterEscape()).toBe(true)
  closeModal('vel-modal-receipts')
  // The promise is left alone, since the answer to the question plays no part here.
  void showAppConfirmDialog({ message: 'Lanjut?' })
  // The first Escape is spent on the confirm dialog; only the second, with nothing left on top,
  // reaches the drawer.
  expect(await staysAfterEscape()).toBe(true)
  expect(await staysAfterEscape()).toBe(false)
})
