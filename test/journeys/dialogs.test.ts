/*
 * Tries each listed dialog with Escape, a click beside it and the back button, and compares the
 * ways that work with the table CLOSED_BY. Two more tests cover what may be reached or seen around
 * the layers: the focus on a locked till, and the paper when a receipt is printed. The table has
 * to name at least the dialogs that the menu opens, so a new menu entry fails the first test until
 * it is listed.
 */
import { expect } from 'vitest'
import { inPage, owner, test } from './support/fixture.js'

/** What the menu and the keys open, by what closes it besides its own controls. */
const CLOSED_BY: Readonly<Record<string, readonly string[]>> = {
  'Escape, a click beside it, the back button': [
    'vel-modal-receipts',
    'vel-modal-kasbon',
    'vel-modal-products',
    'vel-modal-so',
    'vel-modal-waste',
    'vel-modal-repack',
    'vel-modal-member',
    'vel-modal-member-rules',
    'vel-modal-staff',
    'vel-modal-report',
    'vel-modal-recap',
    'vel-modal-printer',
    'vel-modal-profile',
    'vel-modal-qris',
    'vel-modal-discount-tax',
    'vel-modal-backup',
    'mockup-about-modal',
    'modal-store-account-info',
    'modal-find-product',
    'modal-scanner-test',
    'modal-checkout',
    'modal-pos-camera-scanner',
  ],
  'Escape, the back button': [
    'vel-modal-klerk',
    'vel-modal-lpb',
    'vel-modal-retur',
    'vel-modal-cashdrop',
    'vel-modal-expense',
    'vel-modal-pin',
    'modal-print-label',
  ],
  '': ['modal-activation-lock'],
}

test('each dialog closes in the ways that suit it, and in no other', async ({ openShop }) => {
  const till = await openShop({ user: owner })
  const expected = Object.entries(CLOSED_BY).flatMap(([ways, ids]) => ids.map((id) => [id, ways] as const))
  const ids = expected.map(([id]) => id)
  const inMenu = await till.$$eval('[data-open-modal]', (entries) => entries.map((entry) => entry.dataset.openModal))
  // The check goes one way: the table may hold dialogs that no menu entry opens, such as the
  // checkout.
  expect(ids).toEqual(expect.arrayContaining(inMenu))

  const found = await inPage(
    till,
    (app, ids) => {
      let pressBack = () => {}
      // The shell is put in place before the setup below, which hands it the handler. pressBack
      // then calls the app's own code, as a press of the button would.
      globalThis.VelmoranShell = {
        onBackButton: (handler) => {
          pressBack = handler
        },
      }
      app.nativeDeviceService.setupHardwareBackButton()
      // The names are joined in this order further down, so the keys of CLOSED_BY have to list
      // them in the same order. The click goes to whatever lies on top near the left edge, at 5 by
      // 300.
      const ways = {
        Escape: () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
        'a click beside it': () =>
          document.elementFromPoint(5, 300)?.dispatchEvent(new Event('click', { bubbles: true })),
        'the back button': () => pressBack(),
      }
      const isShown = (id: string) => document.getElementById(id)?.checkVisibility() === true
      const closes = (id: string, close: () => unknown) => {
        app.openVelModal(id)
        // A dialog that didn't open would otherwise look as if it had been closed.
        if (!isShown(id)) throw new Error(`${id} does not open`)
        close()
        // It is read in the same task as the closing, so a dialog that hides itself later counts
        // as not closed.
        const isClosed = !isShown(id)
        // A way that doesn't work leaves the dialog open, and it would cover the next one. It is
        // hidden by hand after the answer has been noted.
        document.getElementById(id)?.classList.add('hidden')
        return isClosed
      }
      return ids.map((id) => {
        // The dialog is opened anew for each way, so one that works doesn't spare the next its
        // trial.
        const working = Object.entries(ways).filter(([, close]) => closes(id, close))
        return [id, working.map(([way]) => way).join(', ')]
      })
    },
    ids,
  )
  expect(found).toEqual(expected)
})

test('a locked till is not walked into by keyboard', async ({ openShop }) => {
  const till = await openShop({ user: null })
  // Shift+Tab walks backwards, and after each of the 12 presses the focus has to be outside the
  // app.
  for (let presses = 0; presses < 12; presses++) {
    await till.keyboard.press('Shift+Tab')
    expect(await till.locator('#app :focus').count()).toBe(0)
  }
})

test('printing puts the receipt on paper, and nothing else', async ({ openShop }) => {
  const till = await openShop()
  await till.emulateMedia({ media: 'print' })
  const printed = await inPage(till, (app) => {
    const paper = document.getElementById('printable-receipt-container')
    paper?.replaceChildren('Struk TRX-1')
    // The receipt's dialog, a toast and a question are all open at once, and the paper may show
    // none of them.
    app.openVelModal('modal-receipt')
    app.showToast('Tersimpan')
    void app.showAppConfirmDialog({ message: 'Cetak?' })
    // The elements around the paper are visible because it is, so they are left out. Anything else
    // that shows adds its text to the list, and the test fails.
    return [...document.body.querySelectorAll('*')]
      .filter((element) => element.checkVisibility() && (element === paper || !element.contains(paper)))
      .map((element) => element.textContent)
  })
  expect(printed).toEqual(['Struk TRX-1'])
})
