import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { mountPage } from '../../test/support/page.js'
import { testShop } from '../../test/support/shop.js'
import { openModal } from './dialogs/overlays.js'
import { byId, readNumber, writeFields } from './page_elements.js'

const COST = 'product-form-cost'

async function costField(): Promise<HTMLElement> {
  await testShop()
  mountPage()
  openModal('modal-product-form')
  return byId(COST)
}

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
  byId(COST).dispatchEvent(new InputEvent('beforeinput', { data: 'Rp 1.250.000,50', cancelable: true }))
  expect(readNumber(COST)).toBe(1_250_000.5)
})

test('shortening a computed cost does not multiply it', async () => {
  const field = await costField()
  writeFields({ [COST]: 333.3333 })
  await userEvent.type(field, '{End}{Backspace}')
  expect(readNumber(COST)).toBe(333.333)
})

test.each([
  ['repack-target-qty', '1.000', 1000],
  ['repack-target-qty', '1.5', 1.5],
  ['repack-target-qty', '1,500', 1.5],
  ['repack-target-qty', '1,{Backspace}.500', 1500],
  ['repack-source-qty', '1.250', 1.25],
  ['repack-source-qty', '0,250', 0.25],
])('only a dot in a count stands between thousands: %s typed as %s is %d', async (id, keys, qty) => {
  await testShop()
  mountPage()
  openModal('modal-repack')
  await userEvent.clear(byId(id))
  await userEvent.type(byId(id), keys)
  expect(readNumber(id)).toBe(qty)
})
