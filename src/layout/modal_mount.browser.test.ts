/*
 * Checks in a browser page that the dialogs are mounted a single time and that the right clicks
 * close them. A test shop and then the page are set up before each test; the tests open a dialog
 * by its id, click by selector and read back whether it is shown.
 */
import { beforeEach, expect, test } from 'vitest'
import { click, mountPage } from '../../test/support/page.js'
import { testShop } from '../../test/support/shop.js'
import { isShown, openModal } from '../shell/dialogs/overlays.js'
import { mountModalsToDom } from './modal_mount.js'

beforeEach(async () => {
  await testShop()
  mountPage()
})

test('the dialogs are mounted once, into the place that the page has for them or into a new one', () => {
  const container = document.getElementById('modal-container')
  const dialogs = [...(container?.children ?? [])]
  expect(dialogs.length).toBeGreaterThan(50)
  expect(mountModalsToDom()).toBe(container)
  expect([...(container?.children ?? [])]).toEqual(dialogs)

  // An id that the page lacks makes a new container in the body, filled with as many dialogs as
  // the first.
  const other = mountModalsToDom('other-dialogs')
  expect([other.parentElement, other.childElementCount]).toEqual([document.body, dialogs.length])
  other.remove()
})

test('a click beside its card closes a dialog, a click into it does not', () => {
  openModal('modal-checkout')
  click('#modal-checkout > *')
  expect(isShown('modal-checkout')).toBe(true)
  click('#modal-checkout')
  expect(isShown('modal-checkout')).toBe(false)
  expect(document.body.classList.contains('modal-open')).toBe(false)

  // The lock dialog is an exception: a click on its backdrop leaves it open.
  openModal('modal-activation-lock')
  click('#modal-activation-lock')
  expect(isShown('modal-activation-lock')).toBe(true)
})

test.each(['vel-modal-products', 'modal-employee-form'])(
  'text selected with the mouse to beyond the card does not close %s',
  (id) => {
    openModal(id)
    document.querySelector(`#${id} input`)?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    // The browser reports the release as a click on what holds both places.
    click(`#${id}`)
    expect(isShown(id)).toBe(true)
    // The first click used up the remembered press, so this one counts as a plain click beside the
    // card.
    click(`#${id}`)
    expect(isShown(id)).toBe(false)
  },
)

test('a close control closes the dialog around it', () => {
  openModal('modal-checkout')
  document
    .querySelector('#modal-checkout > *')
    ?.insertAdjacentHTML('beforeend', '<button class="btn-close-modal"><b></b></button>')
  // The click lands on the b inside the button, so the control has to be found by walking up from
  // the target.
  click('.btn-close-modal b')
  expect(isShown('modal-checkout')).toBe(false)
})
