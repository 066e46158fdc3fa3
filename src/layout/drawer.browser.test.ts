import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import '../styles/index.css'
import { cashier } from '../../test/support/samples.js'
import { renderSafeHtml } from '../domain/index.js'
import { registerDialogOpener } from '../shell/dialog_openers.js'
import { pos } from '../store/state/pos.js'
import { VelDrawer } from './drawer.js'

let drawer: VelDrawer

beforeEach(() => {
  drawer = new VelDrawer()
  const page = document.createElement('div')
  renderSafeHtml(page, drawer.renderSafeHtml())
  document.body.replaceChildren(page)
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="modal-container">
      <div id="vel-modal-report" class="fixed inset-0 hidden"></div>
      <div id="vel-modal-receipts" class="fixed inset-0 hidden"></div>
    </div>`,
  )
  drawer.mount(page)
})

afterEach(() => {
  pos.currentUser = null
  for (const name of ['hasPermissionForAction', 'requestSupervisorAuth']) Reflect.deleteProperty(globalThis, name)
})

function signIn(role: string, ...rights: string[]): void {
  const hasPermissionForAction = (user: { role: string }, action: string) =>
    user.role === 'OWNER' || rights.includes(action)
  pos.currentUser = { ...cashier, role }
  Object.assign(globalThis, { hasPermissionForAction })
  drawer.syncMenuPermissions()
}

function element(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector)
  if (!found) throw new Error(`No ${selector}`)
  return found
}

const visible = (selector: string) =>
  [...document.querySelectorAll(selector)].filter((found) => found.checkVisibility({ visibilityProperty: true }))

const isOpen = () => !element('#vel-drawer').classList.contains('translate-x-full')

function search(text: string): void {
  const field = element('#vel-drawer-search-input')
  if (field instanceof HTMLInputElement) field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

function pressEscape(): void {
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
}

describe('rights', () => {
  const managerRights =
    'BLIND_KLERK RETUR_SALE CASH_DROP OPEX_EXPENSE KASBON STOCK_MUTATION MANAGE_PRODUCTS STOCK_OPNAME'

  test.each([
    ['OWNER', [], 0],
    ['KEPALA TOKO', [...managerRights.split(' '), 'STOCK_WASTE'], 10],
    ['KASIR', ['BLIND_KLERK'], 20],
  ])('%s with %j finds %i entries locked', (role, rights, locked) => {
    signIn(role, ...rights)
    expect(document.querySelectorAll('[data-vel-locked="true"]')).toHaveLength(locked)
  })

  test('with nobody signed in, all guarded entries are locked', () => {
    expect(document.querySelectorAll('[data-vel-locked="true"]')).toHaveLength(21)
  })

  test('a locked entry opens once a supervisor approves, and its dialog is told so', () => {
    const opener = vi.fn()
    registerDialogOpener('vel-modal-report', opener)
    signIn('KASIR')
    const requestSupervisorAuth = vi.fn()
    Object.assign(globalThis, { requestSupervisorAuth })
    element('[data-open-modal="vel-modal-report"]').click()
    expect(opener).not.toHaveBeenCalled()

    const [action, , approve] = requestSupervisorAuth.mock.calls[0] ?? []
    expect(action).toBe('VIEW_FINANCIALS')
    approve()
    expect(opener).toHaveBeenCalledWith(true)
    expect(element('#vel-modal-report').className).not.toContain('hidden')
  })

  test('without a way to ask a supervisor, a locked entry stays closed', () => {
    signIn('KASIR')
    element('[data-open-modal="vel-modal-report"]').click()
    expect(element('#vel-modal-report').className).toContain('hidden')
  })
})

test('a dialog that cannot be filled is shown all the same', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  registerDialogOpener('vel-modal-receipts', () => {
    throw new Error('no sales')
  })
  drawer.openModal('vel-modal-receipts')
  expect(element('#vel-modal-receipts').className).not.toContain('hidden')
})

test('a closed drawer is out of reach, an open one takes the focus', async () => {
  await expect.poll(() => visible('#vel-drawer button')).toHaveLength(0)
  drawer.open()
  expect(document.activeElement?.id).toBe('vel-drawer')
  expect(visible('#btn-close-vel-drawer')).toHaveLength(1)
})

test('one category is open at a time', () => {
  drawer.open()
  element('[data-toggle-category="1"]').click()
  element('[data-toggle-category="3"]').click()
  expect(visible('.menu-entry').map((entry) => entry.textContent?.trim())).toHaveLength(2)
  expect(element('[data-toggle-category="3"]').ariaExpanded).toBe('true')
  element('[data-toggle-category="3"]').click()
  expect(visible('.menu-entry')).toHaveLength(0)
})

test('a search shows what it finds, and is gone when the drawer is opened again', () => {
  drawer.open()
  search('retur')
  expect(visible('.menu-card')).toHaveLength(1)
  expect(visible('.menu-entry')).toHaveLength(1)
  expect(element('[data-vel-cat-count="1"]').textContent).toBe('1 menu')

  drawer.close()
  drawer.open()
  expect(visible('.menu-card')).toHaveLength(6)
  expect(visible('.menu-entry')).toHaveLength(0)
  expect(element('[data-vel-cat-count="1"]').textContent).toBe('6 menu')
})

test('Escape closes the drawer only when nothing lies over it', () => {
  drawer.open()
  const dialog = element('#vel-modal-receipts')
  dialog.classList.remove('hidden')
  pressEscape()
  expect(isOpen()).toBe(true)

  dialog.classList.add('hidden')
  const question = document.createElement('dialog')
  document.body.append(question)
  question.showModal()
  pressEscape()
  expect(isOpen()).toBe(true)

  question.close()
  pressEscape()
  expect(isOpen()).toBe(false)
})
