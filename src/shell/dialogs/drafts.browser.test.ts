import { beforeEach, describe, expect, test } from 'vitest'
import { click, fieldValue, fill, isVisible, mountPage, press } from '../../../test/support/page.js'
import { owner, stored, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { ensurePosLandingView } from '../frame/landing_view.js'

beforeEach(async () => {
  await testShop({ user: owner })
  mountPage()
})

describe.each([
  ['vel-modal-klerk', { 'klerk-input-nominal': '500.000', 'klerk-input-notes': 'Laci 2' }],
  ['vel-modal-expense', { 'vel-expense-amount': '15.000', 'vel-expense-notes': 'Es batu' }],
  ['vel-modal-cashdrop', { 'vel-cashdrop-amount': '200.000', 'vel-cashdrop-notes': 'Ke brankas' }],
  ['vel-modal-profile', { 'vel-profile-tagline': 'Dekat dan hemat' }],
  ['vel-modal-discount-tax', { 'vel-dt-disc-value': '7', 'vel-dt-tax-percent': '11' }],
])('what is typed in %s', (dialog, typed) => {
  const open = () => callGlobal('openVelModal', dialog)
  const shown = () => Object.fromEntries(Object.keys(typed).map((field) => [field, fieldValue(field)]))

  beforeEach(() => {
    open()
    for (const [field, text] of Object.entries(typed)) fill(field, text)
  })

  test('stays beneath another dialog, after Escape and when its key is pressed again', () => {
    press('F10')
    press('Escape')
    expect([isVisible('vel-modal-report'), isVisible(dialog), shown()]).toEqual([false, true, typed])
    open()
    expect(shown()).toEqual(typed)
    press('Escape')
    expect(isVisible(dialog)).toBe(false)
    open()
    expect(shown()).toEqual(typed)
  })

  test.each([
    ['is given up with the ✕', () => click(`#${dialog} header [data-pos-action="close-vel-modal"]`)],
    ['was left behind at the next sign-in', () => [press('Escape'), ensurePosLandingView()]],
  ])('is gone when it %s', (_, leave) => {
    leave()
    open()
    for (const [field, text] of Object.entries(typed)) expect(fieldValue(field)).not.toBe(text)
  })
})

test('a closing that is saved begins the next one empty', async () => {
  press('F8')
  fill('klerk-input-nominal', 100_000)
  click('btn-submit-klerk')
  await expect.poll(() => stored('klerkHistory')).toHaveLength(1)
  await expect.poll(() => isVisible('klerk-result-section')).toBe(true)
  press('Escape')
  press('F8')
  expect(fieldValue('klerk-input-nominal')).toBe('')
})
