/*
 * Types, pastes and edits amounts in the number fields of two dialogs and checks the number that
 * is read back. The tests send real keys where they can and a hand-made `beforeinput` event where
 * text must arrive in one piece. What a dot or comma means depends on the field and on whether the
 * page or a key wrote the value before.
 */
import { beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { slowRealKeys } from '../../test/support/keyboard.js'
import { mountPage } from '../../test/support/page.js'
import { testShop } from '../../test/support/shop.js'
import { openModal } from './dialogs/overlays.js'
import { byId, readNumber, writeFields } from './page_elements.js'

const COST = 'product-form-cost'
const COUNT = 'repack-target-qty'

beforeEach(slowRealKeys)

async function costField(): Promise<HTMLElement> {
  await testShop()
  mountPage()
  openModal('modal-product-form')
  return byId(COST)
}

/**
 * The value is written by the page and not typed, so the first key finds a value that no key has
 * left.
 */
async function repackField(id: string, shown: number | string): Promise<HTMLElement> {
  await testShop()
  mountPage()
  openModal('modal-repack')
  writeFields({ [id]: shown })
  return byId(id)
}

// In "12.500.5" the third digit behind the first dot turns the value into 12500, which leaves room
// for the second dot as a decimal point.
test.each([
  ['10.000', 10_000],
  ['1.250.000', 1_250_000],
  ['2333.33', 2333.33],
  ['12.500.5', 12_500.5],
  ['2333,33', 2333.33],
  ['12.500,5', 12_500.5],
  ['10,000', 10_000],
])('a price typed as %s is %d', async (keys, amount) => {
  await userEvent.type(await costField(), keys)
  expect(readNumber(COST)).toBe(amount)
})

test('a price that arrives in one piece keeps its thousands and its cents', async () => {
  await userEvent.fill(await costField(), '1.250')
  expect(readNumber(COST)).toBe(1250)
  // The browser inserts nothing for an event made by script, so the new value can only come from
  // the handler, which replaces the whole field.
  byId(COST).dispatchEvent(new InputEvent('beforeinput', { data: 'Rp 1.250.000,50', cancelable: true }))
  expect(readNumber(COST)).toBe(1_250_000.5)
})

// 333.3333 less one digit looks like grouped thousands and would become 333333 if the dot weren't
// noted as a decimal point. In the last case the newly typed dot clears that note.
test.each([
  [333.3333, '{End}{Backspace}', 333.333],
  [333.33, '{End}3', 333.333],
  [333.33, '{Control>}a{/Control}1.250', 1250],
])('editing a computed cost of %d by %s does not multiply it', async (cost, keys, amount) => {
  const field = await costField()
  writeFields({ [COST]: cost })
  await userEvent.type(field, keys)
  expect(readNumber(COST)).toBe(amount)
})

test.each([
  ['repack-target-qty', '1.000', 1000],
  ['repack-target-qty', '1.5', 1.5],
  ['repack-target-qty', '1,500', 1.5],
  ['repack-target-qty', '1,{Backspace}.500', 1500],
  ['repack-source-qty', '1.250', 1.25],
  ['repack-source-qty', '0,250', 0.25],
])('only a dot in a count stands between thousands: %s typed as %s is %d', async (id, keys, qty) => {
  await userEvent.type(await repackField(id, ''), keys)
  expect(readNumber(id)).toBe(qty)
})

// No dot is typed here, so the shown one stays a decimal point. Without that, 2.25 and a zero
// would become 2250.
test.each([
  ['{End}0', 2.25],
  ['{End}{ArrowLeft}{ArrowLeft}1', 2.125],
  ['{End}{Backspace}{Backspace}750', 2.75],
])('a count that was shown as 2.25 keeps its point through %s', async (keys, qty) => {
  await userEvent.type(await repackField(COUNT, 2.25), keys)
  expect(readNumber(COUNT)).toBe(qty)
})

test.each([
  ['1.250', 1250],
  ['1,250', 1.25],
  ['1,250 ', 1.25],
  ['0.250', 0.25],
])('a count that arrives in one piece as "%s" is %d', async (text, qty) => {
  const field = await repackField(COUNT, '')
  field.focus()
  const pasted = new InputEvent('beforeinput', { data: text, cancelable: true })
  // A handler that has cancelled the event has already written the value. Otherwise the text is
  // inserted here as the browser would do it, at the caret, which is why the field is focused
  // first.
  if (field.dispatchEvent(pasted)) document.execCommand('insertText', false, text)
  expect(readNumber(COUNT)).toBe(qty)
})
