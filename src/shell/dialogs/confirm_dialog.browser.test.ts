/*
 * Puts questions to the cashier and checks what each way of answering gives back, where the focus
 * goes, and that a double press on the asking button doesn't answer by accident. The helpers find
 * the dialog by its default id, so a question left open would turn the next one into a no.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { inQuickSuccession } from '../../../test/support/user.js'
import { isModalDialogOpen, showAppConfirmDialog } from './confirm_dialog.js'
import { watchPresses } from './double_press.js'

const dialog = () => document.querySelector<HTMLDialogElement>('#velmoran-confirm-modal')
const click = (part: string) => dialog()?.querySelector<HTMLElement>(`.velmoran-confirm-dialog__${part}`)?.click()

test('answers by its buttons, and a second question with the same id counts as a no', async () => {
  const first = showAppConfirmDialog({ title: 'Hapus <b>Kopi</b>?', message: 'Tidak bisa dibatalkan.' })
  expect(isModalDialogOpen()).toBe(true)
  // The tags appear as plain text, so a product name can't bring markup into the question.
  expect(dialog()?.querySelector('h2')?.textContent).toBe('Hapus <b>Kopi</b>?')
  expect(document.activeElement?.textContent).toBe('Batal')
  // The refusal comes at once and leaves the first question open, which is then still answered
  // with yes.
  expect(await showAppConfirmDialog({ title: 'Lagi?' })).toBe(false)

  click('confirm')
  expect(await first).toBe(true)
  expect(dialog()).toBeNull()
})

test.each([
  ['the cancel button', () => click('cancel')],
  ['Escape', () => dialog()?.dispatchEvent(new Event('cancel', { cancelable: true }))],
  ['a click beside it', () => dialog()?.click()],
])('%s says no, and the cashier types on where they were', async (_way, act) => {
  // Has the focus before the question opens, so there is a place to give it back to.
  const field = document.createElement('input')
  document.body.replaceChildren(field)
  field.focus()
  const answer = showAppConfirmDialog({ message: 'Lanjut?' })
  act()
  expect(await answer).toBe(false)
  expect(dialog()).toBeNull()
  expect(document.activeElement).toBe(field)
})

test.each([
  ['the yes', '.velmoran-confirm-dialog__confirm'],
  ['the backdrop', ''],
])('a double press on the button that asks does not answer when it lands on %s', async (_, cover) => {
  const asking = document.createElement('button')
  // Decides where the second press lands. A wide button shares its style with the yes, which then
  // lies in the same place; one of 8 by 8 pixels in the corner leaves only the backdrop there.
  asking.style.cssText = `position: fixed; inset: 0; ${cover ? 'width: 100%' : 'width: 8px; height: 8px'}`
  asking.addEventListener('click', () => {
    void showAppConfirmDialog({ message: 'Hapus?' })
    if (cover) dialog()?.querySelector(cover)?.setAttribute('style', asking.style.cssText)
  })
  document.body.replaceChildren(asking)
  // Must be watching before the first press, or the second has nothing to be compared with.
  watchPresses()
  await inQuickSuccession(() => userEvent.dblClick(asking))
  expect(isModalDialogOpen()).toBe(true)
  // The Enter of the next scan says no.
  expect(document.activeElement).toHaveClass('velmoran-confirm-dialog__cancel')
  // Frees the id for the next question.
  click('cancel')
})
