/*
 * Runs the page helpers in a real browser against the mounted page, so markup that no longer fits
 * them fails here too. Shop and page are set up again before every test. Values go in through one
 * helper and come back through another or from the DOM, and the later tests cover refusals, busy
 * buttons and tab bars. A dialog is opened first where focus, typing or visibility counts.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { slowRealKeys } from '../../test/support/keyboard.js'
import { element, fieldValue, isVisible, mountPage, textOf, toastText } from '../../test/support/page.js'
import { owner, testShop } from '../../test/support/shop.js'
import { openModal } from './dialogs/overlays.js'
import {
  byId,
  isChecked,
  optional,
  readChoice,
  readMoney,
  readNumber,
  readText,
  refuse,
  selectedTab,
  selectTab,
  whileBusy,
  writeChoice,
  writeFields,
  writeText,
} from './page_elements.js'

const AMOUNT = 'vel-cashdrop-amount'
const NOTES = 'vel-cashdrop-notes'

beforeEach(async () => {
  await testShop({ user: owner })
  mountPage()
})

test('an id that the page lacks is an error, unless it is marked as optional', () => {
  expect(() => writeText('no-such-id', 'x')).toThrow('#no-such-id')
  expect(() => byId(AMOUNT, HTMLSelectElement)).toThrow('HTMLSelectElement')
  expect(() => readMoney('vel-modal-cashdrop')).toThrow('no field')
  expect(() => selectTab('no-such-bar', 'form')).toThrow('no-such-bar')
  expect(() => writeText(optional('no-such-id'), 'x')).not.toThrow()
})

test('fields give back what was written', () => {
  const box = element('#modal-container [role="switch"]').id
  const radio = element('[type="radio"]:not(:checked)')
  const [name, value] = [radio.getAttribute('name') ?? '', readText(radio)]
  // The opposite of the present state, like the unchecked radio above, so a write that did nothing
  // would show.
  const isOn = !isChecked(box)
  writeFields({ [AMOUNT]: 1_250_000, [NOTES]: ' 2,5 ', [box]: isOn })
  writeChoice(name, value)
  expect([fieldValue(AMOUNT), readMoney(AMOUNT)]).toEqual(['1.250.000', 1_250_000])
  expect([readText(NOTES), readNumber(NOTES), isChecked(box), readChoice(name)]).toEqual(['2,5', 2.5, isOn, value])
  writeFields({ [AMOUNT]: '', [NOTES]: '' })
  // `Number('')` is 0, so `readNumber` has to test for the empty text itself to answer
  // `undefined`.
  expect([readMoney(AMOUNT), readNumber(NOTES)]).toEqual([0, undefined])
})

test('the decimal point of a number field is not read as a thousands mark', () => {
  const { id } = element('#modal-container input[type="number"]')
  writeFields({ [id]: 1499.6 })
  expect(readMoney(id)).toBe(1500)
})

// After each key the dots are set anew and the caret must keep its place among the digits. Two
// steps left in 15.000 is 15.0|00: the 2 makes 150.200, the 7 must follow it and makes 1.502.700.
// In the last row the two Backspaces cost one digit, since the first meets only the dot of
// 12.|345.
test.each([
  ['1250000', '1.250.000'],
  ['007a5', '75'],
  ['x', ''],
  ['15000{ArrowLeft}{ArrowLeft}27', '1.502.700'],
  ['50000{Home}{Delete}6', '60.000'],
  ['12345{ArrowLeft}{ArrowLeft}{ArrowLeft}{Backspace}{Backspace}', '1.345'],
])('the keys %s make a money field read "%s"', async (keys, shown) => {
  slowRealKeys()
  openModal('vel-modal-cashdrop')
  await userEvent.type(byId(AMOUNT), keys)
  expect(fieldValue(AMOUNT)).toBe(shown)
})

test('a pasted amount loses its cents', () => {
  writeFields({ [AMOUNT]: 'Rp 12.500,00' })
  // Setting a value from a script fires no `input` event, so the paste has to be announced by
  // hand.
  byId(AMOUNT).dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste', bubbles: true }))
  expect(readMoney(AMOUNT)).toBe(12_500)
})

test('a refusal is told and leads to its field', () => {
  openModal('vel-modal-cashdrop')
  refuse('Nominal kosong', AMOUNT)
  expect([toastText(), document.activeElement?.id]).toEqual(['Nominal kosong', AMOUNT])
})

test('a busy button runs its work once, and is itself again after a failure', async () => {
  openModal('vel-modal-so')
  const save = byId('btn-save-vel-so', HTMLButtonElement)
  // `whileBusy` puts back the disabled state that it found, so the button must start enabled for
  // the `false` below.
  save.disabled = false
  const work = vi.fn(async () => {
    await Promise.resolve()
    writeText('so-save-btn-label', 'Simpan lagi')
    throw new Error('penuh')
  })
  // Both calls are made in one task. The first marks the button busy before its work reaches an
  // `await`, so the second finds the mark and answers `undefined`.
  const presses = [whileBusy(save, 'Menyimpan...', work), whileBusy(save, 'Menyimpan...', work)]
  expect([textOf(save), save.disabled]).toEqual(['Menyimpan...', true])
  expect(await Promise.allSettled(presses)).toMatchObject([{ status: 'rejected' }, { value: undefined }])
  expect([textOf(save), save.disabled, work.mock.calls.length]).toEqual(['Simpan lagi', false, 1])
  // An answer of 7 also shows that the busy mark is gone, and that work without a promise will do.
  expect(await whileBusy(save, 'Menyimpan...', () => 7)).toBe(7)
})

test('a tab brings its panel and its footer', () => {
  openModal('vel-modal-cashdrop')
  selectTab('cashdrop', 'history')
  const parts = ['cashdrop-tab-content-form', 'cashdrop-modal-footer', 'cashdrop-tab-content-history']
  expect(parts.map(isVisible)).toEqual([false, false, true])
})

test('every tab of the page can be selected, and each bar starts as selecting its tab would leave it', () => {
  const bars = [...document.querySelectorAll<HTMLElement>('[role="tablist"]')]
  const names = bars.map(({ dataset }) => dataset.tabs ?? '')
  // Tabs are looked up by the name of their bar, so two bars sharing one would switch each other.
  expect(new Set(names).size).toBe(bars.length)
  const state = () => [...document.querySelectorAll('[id].hidden, [aria-selected="true"]')].map(({ id }) => id)
  const before = state()
  for (const [index, name] of names.entries()) {
    const first = selectedTab(name) ?? ''
    for (const { dataset, id } of bars[index]?.querySelectorAll('button') ?? []) {
      selectTab(name, dataset.tab ?? '')
      // A button without `data-tab` fails here: nothing is selected for an empty name, and
      // `undefined` isn't 'a name'.
      expect(selectedTab(name), id).toEqual(dataset.tab ?? 'a name')
    }
    selectTab(name, first)
  }
  expect(state()).toEqual(before)
})

test('another tab of a dialog begins at its top, and the same one stays where it is', () => {
  openModal('mockup-about-modal')
  const bar = element('#mockup-about-modal [role="tablist"]').dataset.tabs ?? ''
  const body = element('#mockup-about-modal .sheet-body')
  // Without a limit to its height the body might have nothing to scroll, and `scrollTop` would
  // stay 0.
  body.style.maxHeight = '200px'
  body.scrollTop = 50
  selectTab(bar, 'info')
  expect(body.scrollTop).toBe(50)
  selectTab(bar, 'guide')
  expect(body.scrollTop).toBe(0)
})
