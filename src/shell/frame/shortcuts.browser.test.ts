import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { showAppConfirmDialog } from '../confirm_dialog.js'
import { areKeysOff, runShortcut } from './shortcuts.js'

const calls = vi.fn()

function publishForTest(...names: string[]): void {
  for (const name of names) vi.stubGlobal(name, (...args: unknown[]) => calls(name, ...args))
}

function press(key: string, init: KeyboardEventInit = {}): { isShortcut: boolean; defaultPrevented: boolean } {
  const event = new KeyboardEvent('keydown', { key, cancelable: true, ...init })
  const isShortcut = runShortcut(event)
  return { isShortcut, defaultPrevented: event.defaultPrevented }
}

const isHidden = (id: string) => document.getElementById(id)?.classList.contains('hidden')

beforeEach(() => {
  calls.mockClear()
  vi.stubGlobal('pos', { currentUser: { nik: '1001' }, cart: [] })
  vi.stubGlobal('posStore', { items: [{}] })
  document.body.innerHTML = `
    <aside id="vel-drawer"></aside>
    <div id="modal-checkout" class="fixed inset-0 modal-backdrop"></div>
    <div id="vel-modal-klerk" class="fixed inset-0"><h2 id="vel-modal-klerk-title"></h2></div>
    <div id="mockup-about-modal" class="fixed inset-0"></div>`
})

afterEach(() => {
  vi.unstubAllGlobals()
})

test.each<[string, KeyboardEventInit, unknown[]]>([
  ['F4', {}, ['togglePendingCart']],
  ['Unidentified', { code: 'F5' }, ['voidSelectedItem']],
  ['F8', {}, ['openVelModal', 'vel-modal-klerk']],
  ['F3', {}, ['openReturModal']],
  ['F9', {}, ['syncToSupabase', true]],
  ['C', { altKey: true }, ['openPosCameraScanner']],
  ['End', {}, ['openCheckoutModal']],
  ['Enter', { ctrlKey: true }, ['openCheckoutModal']],
])('%s %o', (key, init, call) => {
  publishForTest(String(call[0]), 'openVelModal')
  expect(press(key, init)).toEqual({ isShortcut: true, defaultPrevented: true })
  expect(calls.mock.calls).toEqual([call])
})

test('a key that is held down acts once', () => {
  publishForTest('voidSelectedItem')
  press('F5')
  expect(press('F5', { repeat: true }).defaultPrevented).toBe(true)
  expect(calls).toHaveBeenCalledTimes(1)
})

test('End is an ordinary key while nothing is in the cart', () => {
  vi.stubGlobal('posStore', { items: [] })
  expect(press('End')).toEqual({ isShortcut: false, defaultPrevented: false })
})

test('no key works before somebody has signed in, or over a screen that must be answered', () => {
  expect(areKeysOff()).toBe(false)
  document.body.insertAdjacentHTML('beforeend', '<div id="modal-duplicate-instance"></div>')
  expect(areKeysOff()).toBe(true)
  document.getElementById('modal-duplicate-instance')?.remove()
  vi.stubGlobal('pos', { currentUser: null })
  expect(areKeysOff()).toBe(true)
})

describe('Escape', () => {
  beforeEach(() => {
    vi.stubGlobal('closeVelModal', (id: string) => document.getElementById(id)?.classList.add('hidden'))
    vi.stubGlobal('toggleVelDrawer', () => document.getElementById('vel-drawer')?.classList.add('translate-x-full'))
  })

  test('closes the back-office dialogs, then the drawer, then the others', () => {
    const state = () => ['vel-modal-klerk', 'mockup-about-modal', 'modal-checkout'].map(isHidden)
    const isDrawerClosed = () => document.getElementById('vel-drawer')?.classList.contains('translate-x-full')
    press('Escape')
    expect([...state(), isDrawerClosed()]).toEqual([true, true, false, false])
    press('Escape')
    expect([...state(), isDrawerClosed()]).toEqual([true, true, false, true])
    expect(press('Escape').defaultPrevented).toBe(false)
    expect(state()).toEqual([true, true, true])
  })

  test('below an open question nothing happens, and no key reloads the page', async () => {
    publishForTest('voidSelectedItem')
    const answer = showAppConfirmDialog({ message: 'Hapus?' })
    expect(press('Escape').defaultPrevented).toBe(false)
    expect(press('F5').defaultPrevented).toBe(true)
    expect(isHidden('vel-modal-klerk')).toBe(false)
    expect(calls).not.toHaveBeenCalled()
    document.querySelector('dialog')?.click()
    await answer
  })
})
