/*
 * Checks in a real browser that the till tells keys typed by hand from those of a barcode scanner,
 * and that a sale, a delivery and a count can be worked by keys alone. Before each test a fresh
 * shop is set up and the page mounted; the tests then send keys through the keyboard helpers and
 * read fields, cart lines, the delivery draft or stored sales. The products are chosen so that
 * ordinary typing runs into their codes, which is where a wrong guess would show.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { pressAfter, scanKeys, typeKeys } from '../../test/support/keyboard.js'
import { click, element, fieldValue, fill, isVisible, mountPage, press, toastText } from '../../test/support/page.js'
import { cartLines } from '../../test/support/selling.js'
import { owner, product, stored, testShop } from '../../test/support/shop.js'
import { callGlobal } from '../globals.js'
import { logisticsModalWidget as stockroom } from '../logistics/host.js'
import { openModal } from '../shell/dialogs/overlays.js'
import { pos } from '../store/state/pos.js'

/**
 * The stock of 99 and one press of "+" make the 100 that the count test expects. The price of 5000
 * is the exact cash that the F12 tests type.
 */
const GOODS = { priceA: 5000, costPrice: 4000, stock: 99 }
const AQUA = product('AQUA', { ...GOODS, name: 'Aqua 600 ml', barcode: '8992761111113' })
const KECAP = product('KECAP', { ...GOODS, name: 'Kecap Manis', barcode: '8998866200318' })
/** A shop's own codes look like sizes, amounts, PINs and names. */
const OWN_CODES = ['600', '101', '100000', '123456', 'TELUR', 'KP12']
/**
 * The name repeats the code, as in 'Bolu 101' with the id 'SENDIRI101', so the end of a typed name
 * is a valid barcode by itself. No name or code here contains an "a": that letter finds just Aqua
 * and Kecap, which the arrow tests count on.
 */
const OWN = OWN_CODES.map((barcode) => product(`SENDIRI${barcode}`, { ...GOODS, name: `Bolu ${barcode}`, barcode }))

// The stockroom object is shared by all tests, so a draft or a selected product left by one would
// turn up in the next.
beforeEach(async () => {
  await testShop({ user: owner, products: [AQUA, KECAP, ...OWN] })
  mountPage()
  Object.assign(stockroom, { velLpbDraft: [], selectedLpbProduct: null, selectedWasteProduct: null })
})

const openForm = () => {
  callGlobal('openVelModal', 'vel-modal-products')
  click('prod-tab-btn-form')
}

// Each row gives a label, the way to the field, its id, the text to type and, where the field
// formats it, what it shows then. '100000' is both a code of the shop and an amount: in the cash
// field it has to become '100.000' and not a product.
test.each<[string, () => unknown, string, string, string?]>([
  ['a name with a size', () => press('F2'), 'pos-barcode-search', 'aqua 600'],
  ['a name that is a code', () => press('F2'), 'pos-barcode-search', 'telur'],
  ['a barcode in groups', () => press('F2'), 'pos-barcode-search', '899 101 600'],
  ['a name in a receipt', () => press('F7'), 'lpb-product-search', 'aqua 600'],
  ['a name in a count', () => press('F6'), 'so-product-search', 'bolu 101'],
  ['cash', () => [scanKeys(AQUA.barcode), press('F12')], 'cash-received-input', '100000', '100.000'],
  ['a PIN', () => openModal('modal-supervisor-auth'), 'auth-supervisor-pin', '123456'],
  ['a phone number', () => callGlobal('openVelModal', 'vel-modal-profile'), 'vel-profile-phone', '081234567890'],
  ['an address', () => callGlobal('openVelModal', 'vel-modal-profile'), 'vel-profile-address', 'Jl. Telur 101'],
  ['the barcode of a new product', openForm, 'vel-prod-barcode', '8991002105423'],
  ['the name of a new product', openForm, 'vel-prod-name', 'Aqua 600'],
])('%s stands as it was typed', (_what, open, field, text, expected = text) => {
  open()
  fill(field, '')
  element(field).focus()
  // Taken after open(), because the cash row has scanned Aqua by then. From here on neither the
  // cart nor the delivery draft may change.
  const cart = cartLines()
  // A glance at the number keys before the last digits.
  typeKeys(text.slice(0, -3))
  // For 'aqua 600' this second run is exactly '600', a full code of the shop that arrives on its
  // own after the pause.
  typeKeys(text.slice(-3))
  expect([fieldValue(field), cartLines(), stockroom.velLpbDraft]).toEqual([expected, cart, []])
})

// The three zeros come with no pause between them, as fast as a scan, and still have to join the 5
// to make 5000.
test('a held key, and the "000" key of a number pad, are fingers', () => {
  scanKeys(AQUA.barcode)
  press('F12')
  typeKeys('5')
  for (const key of '000') keyOfPad(key)
  expect(fieldValue('cash-received-input')).toBe('5.000')
})

// The letters k, e and c come after 30 each, a and p after 120. The quick start looks like a scan,
// yet no letter may be lost or held back.
test('a roll over three keys keeps nothing back of what follows', () => {
  press('F2')
  for (const [at, key] of [...'kecap'].entries()) pressAfter(at < 3 ? 30 : 120, key)
  expect(fieldValue('pos-barcode-search')).toBe('kecap')
})

// A clicked button keeps the focus, and a browser turns Enter on it into another click. The cart
// has 1 from the scan and 1 from the "+", so 2 is right and 3 would be the unwanted repeat; in the
// count it would be 101 in place of 100.
test.each([
  ['the cart', () => {}, '#pos-items-table-body [data-action="qty-plus"]', '.item-qty', '2'],
  ['a count', () => press('F6'), '[data-pos-action="inc-vel-so-qty"]', '#so-items-list input', '100'],
])('an Enter out of habit presses no "+" of %s again', async (_place, open, plus, figure, expected) => {
  open()
  scanKeys(AQUA.barcode)
  await userEvent.click(element(plus))
  await userEvent.keyboard('{Enter}')
  expect(fieldValue(figure)).toBe(expected)
})

// The 13 digits sell at the last key, so the Enter that follows must add nothing: the second round
// ends at 2, not 3. A short code such as 'kp12' is sold with its Enter, and in small letters too.
test('a barcode of eight digits or more is sold once, with the Enter of the hand or without', () => {
  press('F2')
  typeKeys(AQUA.barcode)
  expect(cartLines()).toEqual(['1 Aqua 600 ml'])
  typeKeys('', 'Enter')
  press('F2')
  typeKeys(AQUA.barcode, 'Enter')
  expect(cartLines()).toEqual(['2 Aqua 600 ml'])
  press('F2')
  typeKeys('kp12', 'Enter')
  expect(cartLines()).toEqual(['2 Aqua 600 ml', '1 Bolu KP12'])
})

// F7 is pressed once for both products, so the Enter after a quantity has to lead back to the
// search for the next code.
test('a delivery is entered by hand: code, Enter, quantity, Enter', () => {
  press('F7')
  for (const { barcode } of [AQUA, KECAP]) {
    typeKeys(barcode)
    typeKeys('', 'Enter')
    typeKeys('24', 'Enter')
  }
  expect(stockroom.velLpbDraft.map(({ name, qty }) => `${qty} ${name}`)).toEqual(['24 Aqua 600 ml', '24 Kecap Manis'])
})

// Two rows at the end show that '600' was taken as the code of Bolu 600 and not as a part of the
// name 'Aqua 600 ml'. The product counted last stands on top, hence 7 before 24.
test('a shelf is counted by hand: code, Enter or Tab, quantity, Enter', () => {
  press('F6')
  typeKeys(AQUA.barcode, 'Enter')
  typeKeys('24', 'Enter')
  typeKeys('600', 'Tab')
  typeKeys('7', 'Enter')
  const counts = document.querySelectorAll<HTMLInputElement>('#so-items-list input')
  expect([...counts].map(fieldValue)).toEqual(['7', '24'])
})

// Read as money, these 13 digits would be an enormous payment. The field must end up empty, with
// no sale in memory or in the object store.
test.each([
  ['Enter', () => typeKeys('', 'Enter')],
  ['a press on the button', () => pressButton('btn-process-payment')],
])('a barcode in place of the cash is refused by %s, and never tendered', async (_way, pay) => {
  scanKeys(AQUA.barcode)
  press('F12')
  typeKeys('8991002105423')
  pay()
  expect(toastText()).toBe('Barcode 8991002105423 tidak diproses')
  expect([fieldValue('cash-received-input'), pos.transactions, await stored('transactions')]).toEqual(['', [], []])
})

describe('the till by keys alone', () => {
  // Nothing is marked at first, so two arrows reach Kecap, the second of the two finds. Of the
  // three Enters after 'qua' the first marks Aqua and the other two add one each.
  test('the quick finder adds what the arrows have marked', () => {
    press('F1')
    typeKeys('a', 'ArrowDown', 'ArrowDown', 'Enter')
    typeKeys('qua', 'Enter', 'Enter', 'Enter')
    expect(cartLines()).toEqual(['1 Kecap Manis', '2 Aqua 600 ml'])
  })

  test('Enter on a name marks the first result, and adds it the next time', () => {
    press('F2')
    typeKeys('a', 'Enter')
    typeKeys('', 'ArrowDown', 'Enter')
    expect(cartLines()).toEqual(['1 Kecap Manis'])
  })

  // The first Enter has marked Kecap. If that mark outlived the pasted text, the next Enter would
  // add Kecap; instead it marks Aqua, and the one after adds it.
  test('Enter right behind a pasted text takes no result of the former one', () => {
    press('F2')
    typeKeys('kecap', 'Enter')
    fill('pos-barcode-search', 'aqua')
    typeKeys('', 'Enter', 'Enter')
    expect(cartLines()).toEqual(['1 Aqua 600 ml'])
  })

  // '761111' stands in the middle of Aqua's barcode and so finds it like a piece of a name, while
  // '777' occurs in no name or code.
  test('digits that find nothing are called unknown, and others count as a name', () => {
    press('F2')
    typeKeys('761111', 'Enter', 'Enter')
    expect(cartLines()).toEqual(['1 Aqua 600 ml'])
    press('F2')
    typeKeys('777', 'Enter')
    expect(toastText()).toContain('777 tidak terdaftar')
  })

  test('the next letter begins a new search, whatever was pressed last, and brings no screen keyboard', () => {
    scanKeys(AQUA.barcode)
    fill('pos-barcode-search', 'gula')
    click('#pos-items-table-body [data-action="qty-plus"]')
    // The keys start out on the button, with 'gula' still in the search: appending would give
    // 'gulakec'. The inputMode 'none' is what keeps a screen keyboard down.
    focus(document.querySelector<HTMLElement>('#pos-items-table-body [data-action="qty-plus"]'))
    typeKeys('kec')
    expect([fieldValue('pos-barcode-search'), element('pos-barcode-search').inputMode]).toEqual(['kec', 'none'])
  })

  test.each([
    ['the quick finder', () => press('F1')],
    ['the search of members', () => click('btn-select-member')],
    ['a closing that waits for the cart', () => press('F8')],
  ])('F12 pays out of %s, and the next scan begins the next sale', async (_dialog, open) => {
    scanKeys(KECAP.barcode)
    open()
    press('F12')
    typeKeys('5000', 'Enter')
    // The sale is completed asynchronously, so the receipt is polled for. The scan then comes
    // while it is still open, and the paid Kecap must be gone from the cart.
    await expect.poll(() => isVisible('modal-receipt')).toBe(true)
    scanKeys(AQUA.barcode)
    expect(cartLines()).toEqual(['1 Aqua 600 ml'])
  })

  // The first F4 parks Kecap and leaves the cart empty, so the second F4, pressed over the
  // receipt, brings it back.
  test.each<[string, () => void, string[]]>([
    ['a name', () => typeKeys('aqua', 'Enter', 'Enter'), ['1 Aqua 600 ml']],
    ['F2', () => press('F2'), []],
    ['F4, for the parked cart,', () => press('F4'), ['1 Kecap Manis']],
  ])("%s begins the next sale, and puts the last one's receipt away", (_what, begin, cart) => {
    scanKeys(KECAP.barcode)
    press('F4')
    openModal('modal-receipt')
    begin()
    expect([cartLines(), isVisible('modal-receipt')]).toEqual([cart, false])
  })
})

function focus(target: HTMLElement | null): void {
  target?.focus()
}

/** Its events follow one another like those of a machine. */
function keyOfPad(key: string): void {
  press(key, { code: `Numpad${key}` })
  // Enters the digit at the cursor of the focused field and fires an input event, as real typing
  // does.
  document.execCommand('insertText', false, key)
}

/** As a finger does: the field loses the focus before the button is clicked. */
function pressButton(id: string): void {
  const button = element(id)
  const { x, y } = button.getBoundingClientRect()
  // A detail of 1 marks a click made with a pointer; a click caused by a key carries 0.
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5, detail: 1 }
  button.dispatchEvent(new PointerEvent('pointerdown', at))
  button.focus()
  button.dispatchEvent(new MouseEvent('click', at))
}
