import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { DRAWER_MENU_CATEGORIES } from '../../../src/layout/menu.js'
import { flat } from '../../support/paper.js'
import { inPage } from './till.js'

/* What people do at the till, by clicks and keys, and what they read there. */

interface Person {
  nik: string
  pin: string
}

export type PaymentTab = 'cash' | 'qris' | 'transfer' | 'kasbon'

export async function shown(page: Page, selector: string): Promise<string> {
  return flat(await page.locator(`${selector}:visible`).innerText())
}

/** A key between two clicks tells the page that they are two, which people take a moment for. */
function partPresses(till: Page): Promise<void> {
  return till.keyboard.press('Shift')
}

export async function act(till: Page, action: string): Promise<void> {
  await partPresses(till)
  await till.locator(`[data-pos-action="${action}"]:visible`).first().click()
}

export async function chooseFromMenu(till: Page, label: string): Promise<void> {
  const category = DRAWER_MENU_CATEGORIES.find(({ items }) => items.some((item) => item.label === label))
  await till.click('#btn-open-vel-drawer')
  const heading = till.locator(`[data-toggle-category="${category?.index}"]`)
  if ((await heading.getAttribute('aria-expanded')) === 'false') await heading.click()
  await partPresses(till)
  await till.locator('.menu-entry', { hasText: label }).click()
}

/** The menu stays open behind its dialogs, and Escape closes one after the other. */
export async function leaveMenu(till: Page): Promise<void> {
  while (await till.locator('#vel-drawer-backdrop').isVisible()) await till.keyboard.press('Escape')
}

export async function signIn(till: Page, { nik, pin }: Person): Promise<void> {
  // A locked drawer has its cashier chosen already.
  if (await till.isEnabled('#login-employee-nik')) await till.selectOption('#login-employee-nik', nik)
  await till.fill('#login-employee-pin', pin)
  await till.keyboard.press('Enter')
  await till.locator('#modal-login-view-step1').waitFor({ state: 'hidden' })
}

export async function openShift(till: Page, openingCash: number): Promise<void> {
  await till.fill('#step2-initial-cash', String(openingCash))
  await act(till, 'confirm-open-shift')
  await till.locator('#modal-employee-login').waitFor({ state: 'hidden' })
}

export async function approve(till: Page, { nik, pin }: Person): Promise<void> {
  await till.selectOption('#auth-supervisor-nik', nik)
  await till.fill('#auth-supervisor-pin', pin)
  await till.keyboard.press('Enter')
}

export async function scan(till: Page, ...codes: string[]): Promise<void> {
  for (const code of codes) {
    await till.locator('#pos-barcode-search').fill(code)
    await till.keyboard.press('Enter')
  }
}

/** The new member is the customer of the cart from then on. */
export async function registerMember(till: Page, name: string, phone: string): Promise<void> {
  await till.click('#btn-select-member')
  await till.getByRole('button', { name: '+ Daftar cepat' }).click()
  await till.fill('#member-reg-name', name)
  await till.fill('#member-reg-phone', phone)
  await till.getByText('Daftar dan pasang ke kasir').click()
  await till.locator('#modal-member-management').waitFor({ state: 'hidden' })
}

export async function attachMember(till: Page, phone: string): Promise<void> {
  await till.fill('#pos-member-search-input', phone)
  await till.keyboard.press('Enter')
}

export async function checkOut(till: Page, tab: PaymentTab): Promise<void> {
  await till.keyboard.press('F12')
  await till.click(`#tab-method-${tab}`)
}

/** Answers the receipt, and puts it away. */
export async function finishSale(till: Page): Promise<string> {
  await act(till, 'process-payment')
  const receipt = await shown(till, '#thermal-receipt-content')
  await till.keyboard.press('Escape')
  return receipt
}

export async function payCash(till: Page, tender: number): Promise<string> {
  await checkOut(till, 'cash')
  await till.fill('#cash-received-input', String(tender))
  return finishSale(till)
}

/** One piece of the first line of the last sale. */
export async function takeBack(till: Page, supervisor: Person): Promise<void> {
  await till.keyboard.press('F3')
  await approve(till, supervisor)
  await till.check('#vel-retur-check-0')
  await act(till, 'process-vel-retur')
  await approve(till, supervisor)
  await till.locator('#vel-modal-retur').waitFor({ state: 'hidden' })
}

export async function countDrawer(till: Page, cash: number): Promise<void> {
  await till.keyboard.press('F8')
  await till.fill('#klerk-input-nominal', String(cash))
  await act(till, 'submit-blind-klerk')
  await till.locator('#klerk-result-section').waitFor()
}

/** Only watches: the till has to send by itself, which may take a round of its timer or two. */
export function untilAllIsSent(till: Page): Promise<void> {
  const isSending = () => inPage(till, (app) => app.hasPendingSyncChanges() || app.syncStore.getState().isSyncing)
  return expect.poll(isSending, { timeout: 120_000 }).toBe(false)
}

/** Until its next start the till syncs only when it is asked to. Else a full cycle follows a second after the start. */
export async function stopSyncingUnasked(till: Page): Promise<void> {
  const isSyncing = () =>
    inPage(till, ({ syncRepository, syncStore }) => {
      Reflect.deleteProperty(globalThis, 'triggerSmartMorningSync')
      syncRepository.stopAutoSync()
      return syncStore.getState().isSyncing
    })
  await expect.poll(isSyncing).toBe(false)
}
