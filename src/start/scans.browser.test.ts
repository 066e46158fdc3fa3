/*
 * Plays barcode scanners of many paces against the till and its dialogs, and checks that a scan is
 * taken whole, lands where it is meant to, and never turns into a quantity, an amount or a
 * confirmation. Every test starts from a fresh shop with two products and from fake timeouts;
 * scanAtPace sends the keys and moves those timeouts on through wait. MACHINES are paces that must
 * count as a scanner, SLOW_SCANNERS those that look like typing. SURFACES pairs each place with
 * the way to open it and the state expected after two scans in a row.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type Pace, pressAfter, scanAtPace, scanKeys, typeKeys } from '../../test/support/keyboard.js'
import { click, fieldValue, fill, isVisible, mountPage, press, textOf, toastText } from '../../test/support/page.js'
import { cartLines } from '../../test/support/selling.js'
import { owner, product, testShop } from '../../test/support/shop.js'
import { scannerModalWidget } from '../cashier/scanner/scanner_widget.js'
import { callGlobal } from '../globals.js'
import { logisticsModalWidget as stockroom } from '../logistics/host.js'
import { openModal } from '../shell/dialogs/overlays.js'
import { byId } from '../shell/page_elements.js'
import { pos } from '../store/state/pos.js'

/**
 * The stock of 99 is also an expected value: the count sheet shows it for both products, and a
 * refused write-off has to leave it alone.
 */
const GOODS = { priceA: 5000, costPrice: 4000, stock: 99 }
const AQUA = product('AQUA', { ...GOODS, name: 'Aqua 600 ml', barcode: '8992761111113' })
/**
 * Has two barcodes: the one of the piece, and barcodeDus for a carton of 12.
 */
const KECAP = product('KECAP', {
  ...{ ...GOODS, name: 'Kecap Manis', barcode: '8998866200318', unit: 'Bal' },
  ...{ barcodeDus: '18998866200315', dusQty: 12 },
})
/**
 * Not among the products that each test starts with; the repack test adds it as a second article
 * with the unit 'Bal'.
 */
const SACK = product('SACK', { ...GOODS, name: 'Beras', barcode: '8991112223331', unit: 'Bal' })
/**
 * No product of these tests has either code. There are two so that a test can show the second
 * taking the place of the first instead of being joined to it.
 */
const UNKNOWN = ['8991234500010', '8991234500027'] as const

/**
 * In the rows that end in silence no closing key follows, so the passing of time has to tell that
 * the code is over. The pauses of 190 and 230 ms lie inside a code and must not cut it in two.
 */
const MACHINES: [string, Pace][] = [
  ['1 ms a key', { gapMs: 1 }],
  ['30 ms a key', { gapMs: 30 }],
  ['an uneven pace', { gapMs: 20, lateMs: 55 }],
  ['a pause within', { gapMs: 8, pauseMs: 230 }],
  ['a pause behind the first key', { gapMs: 8, pauseMs: 230, pauseBehind: 1 }],
  ['a Tab', { gapMs: 8, end: 'Tab' }],
  ['neither', { gapMs: 20, end: 'silence' }],
  ['neither, and a pause', { gapMs: 8, pauseMs: 190, end: 'silence' }],
]
/** To the till these are fingers, whose text counts at its Enter. */
const SLOW_SCANNERS: [string, Pace][] = [
  ['60 ms a key', { gapMs: 60 }],
  ['100 ms a key', { gapMs: 100 }],
]

beforeEach(async () => {
  await testShop({ user: owner, products: [AQUA, KECAP] })
  mountPage()
  // The stockroom widget is a single object shared by all tests, so a draft or a pick from the
  // test before would otherwise still be there.
  Object.assign(stockroom, { velLpbDraft: [], selectedLpbProduct: null, selectedWasteProduct: null })
  // Timeouts are replaced after the shop and the page are ready, so the setup itself runs on real
  // ones. The list leaves every other timer and clock out of the replacement.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

afterEach(() => {
  vi.useRealTimers()
})

/**
 * The async variant lets pending promises run between the timeouts, which a handler that awaits
 * something in between depends on.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** Opens a place, scans both products one after the other, and tells what has become of it. */
const SURFACES: [string, () => void, () => unknown, unknown][] = [
  ['the till, without a field', () => {}, cartLines, ['1 Aqua 600 ml', '1 Kecap Manis']],
  [
    'the till, behind a search that was left there',
    () => {
      // A leftover 'kop' must neither end up in front of the scanned digits nor keep the article
      // from being found.
      fill('pos-barcode-search', 'kop')
      focus('pos-barcode-search')
    },
    cartLines,
    ['1 Aqua 600 ml', '1 Kecap Manis'],
  ],
  [
    'the till, with the focus in the member search',
    () => focus('pos-member-search-input'),
    () => [...cartLines(), fieldValue('pos-member-search-input')],
    ['1 Aqua 600 ml', '1 Kecap Manis', ''],
  ],
  ['the menu', () => click('btn-open-vel-drawer'), cartLines, ['1 Aqua 600 ml', '1 Kecap Manis']],
  [
    'a goods receipt, with the supplier half typed',
    () => {
      // The second scan books the first: afterwards the draft holds 1 Aqua, while Kecap Manis is
      // picked but not yet in the draft. The half typed supplier must come through without a digit
      // added.
      press('F7')
      fill('lpb-supplier-name', 'PT Sumber')
      focus('lpb-supplier-name')
    },
    () => [stockroom.velLpbDraft.map(({ name, qty }) => `${qty} ${name}`), fieldValue('lpb-supplier-name'), picked()],
    [['1 Aqua 600 ml'], 'PT Sumber', 'Kecap Manis'],
  ],
  [
    'a count',
    () => press('F6'),
    () => [...document.querySelectorAll('#so-items-list input')].map((field) => fieldValue(field)),
    ['99', '99'],
  ],
  [
    'a write-off, with the focus in the quantity',
    () => {
      callGlobal('openVelModal', 'vel-modal-waste')
      // With the focus here the digits of a barcode could become the quantity. Expected is 1, for
      // the product that was scanned last.
      focus('waste-qty-input')
    },
    () => [textOf('waste-product-name'), fieldValue('waste-qty-input')],
    ['Kecap Manis', '1'],
  ],
  [
    'the quick finder',
    () => press('F1'),
    () => textOf('find-product-list'),
    expect.stringMatching(/^(?!.*Aqua).*Kecap/),
  ],
  ['the favourites', () => openModal('pos-quick-fav-modal'), () => fieldValue('pos-quick-fav-search'), KECAP.barcode],
  ['the labels', () => openModal('modal-print-label'), () => fieldValue('label-picker-search'), 'Kecap Manis'],
]

describe.each(MACHINES)('two scans with %s', (_pace, pace) => {
  // Runs each place with the pace of the surrounding describe. The state is read once, after both
  // scans, so it shows whether the second one replaced the first, joined it or was lost.
  test.each(SURFACES)('over %s', async (_surface, open, state, expected) => {
    open()
    await scanAtPace(AQUA.barcode, pace, wait)
    await scanAtPace(KECAP.barcode, pace, wait)
    expect(state()).toEqual(expected)
  })

  test('over the master list open the form of each', async () => {
    callGlobal('openVelModal', 'vel-modal-products')
    await scanAtPace(AQUA.barcode, pace, wait)
    expect(fieldValue('vel-prod-name')).toBe('Aqua 600 ml')
    // The first scan has left the form open, so the list has to be brought back before its search
    // can take the second one.
    click('[data-pos-action="switch-product-modal-tab"][data-tab="list"].btn')
    focus('products-search-input')
    await scanAtPace(KECAP.barcode, pace, wait)
    expect(fieldValue('vel-prod-name')).toBe('Kecap Manis')
  })

  test('over the checkout are refused aloud, and neither sell nor pay', async () => {
    scanKeys(AQUA.barcode)
    press('F12')
    // Lets the timeouts that opening the checkout has set run out before the cash is typed. Typing
    // without this wait has a test of its own further down.
    await wait(1000)
    focus('cash-received-input')
    fill('cash-received-input', '50000')
    await scanAtPace(KECAP.barcode, pace, wait)
    await scanAtPace(AQUA.barcode, pace, wait)
    // Both scans are refused, and the toast names the later one.
    expect(toastText()).toBe(`Barcode ${AQUA.barcode} tidak diproses`)
    expect([fieldValue('cash-received-input'), isVisible('modal-checkout')]).toEqual(['50.000', true])
    // One Aqua costs 5000 and 50000 has been entered, so an Enter of the scanner that got through
    // could have paid. The sale must still be open, with its single line.
    expect([cartLines(), pos.transactions]).toEqual([['1 Aqua 600 ml'], []])
  })
})

describe.each(MACHINES)('a new article scanned with %s', (_pace, pace) => {
  test.each([
    ['into the master list', () => focus('products-search-input')],
    ['into the form', () => click('prod-tab-btn-form')],
    [
      'into the barcode field',
      () => {
        click('prod-tab-btn-form')
        focus('vel-prod-barcode')
      },
    ],
  ])('%s stands in its form, whole', async (_place, begin) => {
    callGlobal('openVelModal', 'vel-modal-products')
    for (const code of UNKNOWN) {
      // The scan before may have left the form showing, so each round goes back to the list before
      // it begins.
      callGlobal('switchProductModalTab', 'list')
      begin()
      await scanAtPace(code, pace, wait)
      // The exact comparison also rules out the second code standing behind the first one.
      expect(fieldValue('vel-prod-barcode')).toBe(code)
    }
  })

  // The pace that rests behind its first key is left out: there a single digit is followed by 230
  // ms without a key, just as a typed quantity would be.
  test.skipIf(pace.pauseBehind === 1)('into the quantity of a receipt is no quantity', async () => {
    press('F7')
    stockroom.selectLogisticsProduct(AQUA.id, 'lpb')
    fill('lpb-qty-input', '3')
    await scanAtPace(UNKNOWN[0], pace, wait)
    // The unknown code closes the line that was being filled, with its typed 3, and then waits in
    // the product search. Its digits must not show up in the quantity.
    expect(stockroom.velLpbDraft).toMatchObject([{ name: AQUA.name, qty: 3 }])
    expect(fieldValue('lpb-product-search')).toBe(UNKNOWN[0])
  })
})

test("a carton's own barcode brings its pieces, at the till and in a receipt", () => {
  const carton = KECAP.barcodeDus ?? ''
  scanKeys(carton)
  // dusQty is 12, so one scan of the carton makes 12 pieces in the cart.
  expect(cartLines()).toEqual(['12 Kecap Manis'])
  press('F7')
  scanKeys(carton)
  expect([picked(), fieldValue('lpb-qty-input')]).toEqual(['Kecap Manis', '12'])
})

test("a ruined carton is written off whole, and the next product's scan is one piece again", () => {
  callGlobal('openVelModal', 'vel-modal-waste')
  scanKeys(KECAP.barcodeDus ?? '')
  expect([textOf('waste-product-name'), fieldValue('waste-qty-input')]).toEqual(['Kecap Manis', '12'])
  expect(textOf('waste-sim-stock')).toContain('-12 Bal')
  // Beside it, a piece goes back to its supplier.
  click('vel-waste-tab-retur')
  // This scan on the other tab comes between the carton and the next write-off. The 12 that the
  // carton brought must still give way to 1 afterwards, or eleven pieces too many would be written
  // off.
  scanKeys(AQUA.barcode)
  click('vel-waste-tab-pemusnahan')
  scanKeys(AQUA.barcode)
  expect([textOf('waste-product-name'), fieldValue('waste-qty-input')]).toEqual(['Aqua 600 ml', '1'])
})

test.each([
  ['the quick finder', () => press('F1'), 'find-product-list'],
  ['the favourites', () => openModal('pos-quick-fav-modal'), 'pos-quick-fav-list'],
])("%s knows a carton's own barcode", async (_surface, open, list) => {
  open()
  await scanAtPace(KECAP.barcodeDus ?? '', { gapMs: 8 }, wait)
  // The pattern asks for Kecap and rejects Aqua, so the list must have been narrowed to the
  // product and not merely contain it.
  expect(textOf(list)).toMatch(/^(?!.*Aqua).*Kecap/)
})

test.each(MACHINES)('an unknown code scanned into a PIN is refused with %s, and the PIN stays', async (_pace, pace) => {
  openModal('modal-supervisor-auth')
  // Half a PIN, to show that the digits of the scan are neither added to it nor take its place.
  fill('auth-supervisor-pin', '24')
  focus('auth-supervisor-pin')
  await scanAtPace(UNKNOWN[0], pace, wait)
  // It may be somebody's PIN.
  expect([fieldValue('auth-supervisor-pin'), toastText()]).toEqual(['24', 'Barcode tidak diproses'])
})

describe.each(MACHINES)('an unknown code with %s', (_pace, pace) => {
  test.each([
    ['vel-modal-profile', 'vel-profile-store-name', 'Toko Maju'],
    ['vel-modal-lpb', 'lpb-supplier-name', 'PT Sumber'],
  ])('leaves a text in %s as it was, and is refused aloud', async (dialog, field, text) => {
    callGlobal('openVelModal', dialog)
    fill(field, text)
    focus(field)
    await scanAtPace(UNKNOWN[0], pace, wait)
    expect(fieldValue(field)).toBe(text)
    expect(toastText()).toContain(UNKNOWN[0])
    expect(isVisible(dialog)).toBe(true)
  })

  test.each([
    ['vel-modal-lpb', 'lpb-invoice-no'],
    ['vel-modal-member', 'vel-member-search-input'],
  ])('stays in %s where it may be meant, in place of the last one', async (dialog, field) => {
    callGlobal('openVelModal', dialog)
    for (const code of UNKNOWN) {
      focus(field)
      await scanAtPace(code, pace, wait)
      // Here an unknown code may be what the field is for, so it stays. The second has to replace
      // the first; joined together they would be a number that nobody scanned.
      expect(fieldValue(field)).toBe(code)
    }
  })

  test.skipIf(pace.pauseBehind === 1)('leaves the quantity that was typed just before it', async () => {
    press('F7')
    stockroom.selectLogisticsProduct(AQUA.id, 'lpb')
    fill('lpb-qty-input', '')
    focus('lpb-qty-input')
    // The scan follows directly upon a typed 12, so quantity and code arrive in the same field as
    // one run of digits. The 12 must be split off as the quantity of Aqua, and the code must go to
    // the product search.
    await scanAtPace(UNKNOWN[0], { ...pace, behind: '12' }, wait)
    expect(stockroom.velLpbDraft).toMatchObject([{ name: AQUA.name, qty: 12 }])
    expect(fieldValue('lpb-product-search')).toBe(UNKNOWN[0])
  })
})

test("an unknown code scanned into a note books nothing by the scanner's Enter", async () => {
  callGlobal('openVelModal', 'vel-modal-cashdrop')
  fill('vel-cashdrop-amount', '50000')
  fill('vel-cashdrop-notes', 'Ke brankas')
  focus('vel-cashdrop-notes')
  await scanAtPace(UNKNOWN[0], { gapMs: 8 }, wait)
  // The scanner's Enter arrives while the form is filled in and ready to be saved, so an empty
  // list shows that it was held back.
  expect([pos.cashDrops, fieldValue('vel-cashdrop-notes')]).toEqual([[], 'Ke brankas'])
  expect(toastText()).toBe(`Barcode ${UNKNOWN[0]} tidak diproses`)
})

test('a selected figure still gives way to the next one after a scan that was refused', async () => {
  callGlobal('openVelModal', 'vel-modal-cashdrop')
  fill('vel-cashdrop-amount', '50000')
  byId('vel-cashdrop-amount', HTMLInputElement).select()
  await scanAtPace(UNKNOWN[0], { gapMs: 8 }, wait)
  expect(fieldValue('vel-cashdrop-amount')).toBe('50.000')
  // The refusal must leave the amount selected as it was. If the selection were lost, these digits
  // would be added to 50.000 instead of replacing it.
  typeKeys('70000')
  expect(fieldValue('vel-cashdrop-amount')).toBe('70.000')
})

test('an unknown code takes the place of a pick, which is then not written off', async () => {
  callGlobal('openVelModal', 'vel-modal-waste')
  scanKeys(KECAP.barcode)
  scanKeys(UNKNOWN[0])
  expect([fieldValue('waste-product-search'), textOf('waste-product-name')]).toEqual([UNKNOWN[0], 'Pilih produk...'])
  // Saves without a button, to reach the check inside the widget: Kecap was picked a moment ago,
  // but the search now names something else, so nothing may be written off.
  await stockroom.saveVelWaste()
  expect(toastText()).toBe(`"${UNKNOWN[0]}" belum dipilih dari daftar produk.`)
  expect(pos.products.map(({ stock }) => stock)).toEqual([99, 99])
})

test('a scanned line of a receipt is not lost to an article that is searched by name', () => {
  press('F7')
  // Goes the way of a hand: focus and click the field, type, and choose with Enter. It leaves the
  // quantity alone, which the second half of the test relies on.
  const search = (text: string) => {
    focus('lpb-product-search')
    click('lpb-product-search')
    typeKeys(text, 'Enter')
  }
  const lines = () => stockroom.velLpbDraft.map(({ name, qty }) => `${qty} ${name}`)
  scanKeys(KECAP.barcode)
  search('aqua')
  expect([lines(), picked()]).toEqual([['1 Kecap Manis'], 'Aqua 600 ml'])
  // Without a quantity, a name that is searched behind another one corrects it.
  search('kecap')
  // The 7 belongs to the Kecap that was searched again. The next search books it onto the line
  // that is already there, 1 + 7 = 8, whereas the Aqua picked in between had no quantity and
  // leaves no line.
  typeKeys('7')
  search('aqua')
  expect([lines(), picked()]).toEqual([['8 Kecap Manis'], 'Aqua 600 ml'])
})

test.each([
  ['reads', (barcode: string) => scannerModalWidget.onScanSuccess(barcode)],
  ['is told by a scanner', scanKeys],
  [
    'is told by fingers',
    (barcode: string) => {
      focus('pos-manual-barcode-input')
      typeKeys(barcode, 'Enter')
    },
  ],
])('a receipt takes what its camera %s like any other scan', (_way, tell) => {
  press('F7')
  for (const { barcode } of [KECAP, AQUA]) {
    // The camera is opened anew for every product. The second result then books the first, as two
    // scans in a row do.
    click('#vel-modal-lpb [data-pos-action="trigger-logistics-camera-scan"]')
    tell(barcode)
  }
  expect([stockroom.velLpbDraft.map(({ name }) => name), picked()]).toEqual([['Kecap Manis'], 'Aqua 600 ml'])
})

test('a repack takes a scan into the search that has the focus, else the bale before the pack', () => {
  pos.products = [...pos.products, SACK]
  callGlobal('openVelModal', 'vel-modal-repack')
  // The field shows the name followed by more in brackets; cutting at the bracket leaves the name
  // to compare, and an empty field gives ''.
  const chosen = () => ['repack-origin-search', 'repack-target-search'].map((id) => fieldValue(id).split(' (')[0])
  focus('repack-target-search')
  // The target has the focus, so the scan goes there although the origin is still empty.
  scanKeys(AQUA.barcode)
  expect(chosen()).toEqual(['', AQUA.name])
  focus('repack-origin-search')
  scanKeys(KECAP.barcode)
  // Focused again, so that SACK replaces KECAP in the origin and the target keeps its Aqua.
  focus('repack-origin-search')
  scanKeys(SACK.barcode)
  expect(chosen()).toEqual([SACK.name, AQUA.name])
})

test('what is typed into a search that names its pick takes the place of the name', () => {
  callGlobal('openVelModal', 'vel-modal-waste')
  scanKeys(KECAP.barcode)
  focus('waste-product-search')
  click('waste-product-search')
  // The field still shows the name of the picked product. The typed text must replace that name,
  // since a search for both together would not find Aqua.
  typeKeys('aqua', 'Enter')
  expect(textOf('waste-product-name')).toBe('Aqua 600 ml')
})

test.each<[string, string, Pace]>([
  ['8 digits', '89912345', { gapMs: 8 }],
  ['8 digits without an Enter', '89912345', { gapMs: 8, end: 'silence' }],
  ['3 digits', '101', { gapMs: 8 }],
])("a short code that no product has doesn't pay: %s", async (_code, code, pace) => {
  scanKeys(AQUA.barcode)
  press('F12')
  await wait(1000)
  fill('cash-received-input', '50000')
  focus('cash-received-input')
  await scanAtPace(code, pace, wait)
  // A refused code must not change the cash, and its closing Enter must not confirm the payment.
  expect([fieldValue('cash-received-input'), isVisible('modal-checkout')]).toEqual(['50.000', true])
  expect(toastText()).toBe(`Barcode ${code} tidak diproses`)
})

test("an Enter by hand isn't taken for the scanner's", () => {
  press('F7')
  for (const { barcode } of [AQUA, KECAP]) {
    scanKeys(barcode)
    // An Enter that comes 200 ms after the scan counts as the cashier's and books the picked line.
    // That is why both products are in the draft here, while two scans alone leave the second one
    // merely picked.
    pressAfter(200, 'Enter')
  }
  expect(stockroom.velLpbDraft.map(({ name }) => name)).toEqual([AQUA.name, KECAP.name])
})

test('the late Enter of a scanner that sends them answers no question', async () => {
  scanKeys(AQUA.barcode)
  press('F12')
  fill('cash-received-input', '50000')
  focus('cash-received-input')
  // The closing Enter comes 700 ms behind the code, when the refusal is long past. The 50000 would
  // cover the Aqua at 5000, so an Enter taken for the cashier's could complete the sale.
  await scanAtPace(KECAP.barcode, { gapMs: 8, endAfterMs: 700 }, wait)
  expect([pos.transactions, isVisible('modal-checkout')]).toEqual([[], true])
})

describe('a barcode that begins with another one', () => {
  // Its barcode is 8998, the first four digits of Kecap's 8998866200318. A till that sold at the
  // first match would sell Es Batu in the middle of a Kecap scan.
  const SHORT = product('SHORT', { ...GOODS, name: 'Es Batu', barcode: KECAP.barcode.slice(0, 4) })

  beforeEach(() => {
    // Runs after the outer beforeEach, so it adds to the fresh shop of this test.
    pos.products.push(SHORT)
  })

  test.each(MACHINES)('is scanned whole with %s', async (_pace, pace) => {
    for (const place of ['pos-barcode-search', 'pos-member-search-input']) {
      focus(place)
      await scanAtPace(KECAP.barcode, pace, wait)
    }
    // The pause is brought down to the ordinary gap here. With a long rest inside, the four digits
    // would be a different case from a short code that is scanned evenly.
    await scanAtPace(SHORT.barcode, { ...pace, pauseMs: pace.gapMs }, wait)
    // One Kecap from each of the two places makes 2, and the short code counts once, from its own
    // scan.
    expect(cartLines()).toEqual(['2 Kecap Manis', '1 Es Batu'])
  })

  test('is not sold as the other while fingers are on their way to it', async () => {
    press('F2')
    // At 150 ms a key, without an Enter, the four digits may be the start of a longer code, so
    // they stay in the search and nothing is sold.
    await scanAtPace(SHORT.barcode, { gapMs: 150, end: 'silence' }, wait)
    expect([cartLines(), fieldValue('pos-barcode-search')]).toEqual([[], SHORT.barcode])
  })
})

test("a barcode is sold once a phone's keyboard has finished it, and not before", () => {
  const search = byId('pos-barcode-search', HTMLInputElement)
  // Setting the value from a script fires no event, so the test sends the events of a phone's
  // keyboard itself.
  search.value = AQUA.barcode
  // While isComposing is set the text may still change, so even a complete barcode must wait for
  // compositionend.
  search.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
  expect([cartLines(), search.value]).toEqual([[], AQUA.barcode])
  search.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  expect([cartLines(), search.value]).toEqual([['1 Aqua 600 ml'], ''])
})

test('an amount that is typed as soon as the checkout opens keeps its first digit', async () => {
  scanKeys(AQUA.barcode)
  press('F12')
  // No wait after F12: the digits arrive while timeouts from the opening are still pending. One
  // that cleared or selected the field late would cost the 5 and leave 0.
  await scanAtPace('50000', { gapMs: 60, end: 'silence' }, wait)
  expect(fieldValue('cash-received-input')).toBe('50.000')
})

test('a code that no product has leaves the search of the menu as it was', async () => {
  click('btn-open-vel-drawer')
  fill('vel-drawer-search-input', 'stok')
  focus('vel-drawer-search-input')
  await scanAtPace('899123', { gapMs: 8 }, wait)
  expect(fieldValue('vel-drawer-search-input')).toBe('stok')
})

test('a short code with letters takes the place of the barcode that stands in its field', async () => {
  callGlobal('openVelModal', 'vel-modal-products')
  click('prod-tab-btn-form')
  for (const code of ['AB-12345', 'AB12']) {
    focus('vel-prod-barcode')
    await scanAtPace(code, { gapMs: 8 }, wait)
    // The shorter code comes second, so leftovers of AB-12345 would show up here.
    expect(fieldValue('vel-prod-barcode')).toBe(code)
  }
})

test('a product that is being edited gets another barcode only in its field', async () => {
  callGlobal('openVelModal', 'vel-modal-products')
  await scanAtPace(AQUA.barcode, { gapMs: 8 }, wait)
  // The form now shows Aqua, and the focus has not been put into its barcode field. Taking the
  // code here would silently give Aqua another barcode, so it is refused until that field is
  // focused.
  await scanAtPace(UNKNOWN[0], { gapMs: 8 }, wait)
  expect(toastText()).toBe(`Barcode ${UNKNOWN[0]} tidak diproses`)
  expect(fieldValue('vel-prod-barcode')).toBe(AQUA.barcode)
  focus('vel-prod-barcode')
  await scanAtPace(UNKNOWN[0], { gapMs: 8 }, wait)
  expect(fieldValue('vel-prod-barcode')).toBe(UNKNOWN[0])
})

test("the till's own product form takes a scan for its barcode, wherever the focus is", async () => {
  callGlobal('openProductModal')
  fill('product-form-barcode', '777')
  focus('product-form-name')
  await scanAtPace(UNKNOWN[0], { gapMs: 8 }, wait)
  // The second scan replaces the first, as that one replaced 777, and the name that has the focus
  // stays empty.
  await scanAtPace(AQUA.barcode, { gapMs: 8 }, wait)
  expect([fieldValue('product-form-barcode'), fieldValue('product-form-name')]).toEqual([AQUA.barcode, ''])
})

test('an id is known in any letters', async () => {
  // Types the product's id instead of its barcode, in small letters, and expects the same article.
  await scanAtPace(AQUA.id.toLowerCase(), { gapMs: 8 }, wait)
  expect(cartLines()).toEqual(['1 Aqua 600 ml'])
})

describe.each(SLOW_SCANNERS)('a scanner with %s', (_pace, pace) => {
  // Leaves out four places by name: the till with a leftover search, the till with the focus in
  // the member search, the receipt with its supplier half typed, and the labels.
  test.each(SURFACES.filter(([place]) => !/left there|member search|supplier|labels/.test(place)))(
    'works in the search of %s',
    async (_surface, open, state, expected) => {
      open()
      await scanAtPace(AQUA.barcode, pace, wait)
      await scanAtPace(KECAP.barcode, pace, wait)
      expect(state()).toEqual(expected)
    },
  )

  test('keeps the rhythm of a goods receipt, and never becomes a quantity or an amount', async () => {
    press('F7')
    await scanAtPace(AQUA.barcode, pace, wait)
    await scanAtPace(KECAP.barcode, pace, wait)
    // Now the picked Kecap gets a real quantity. The earlier slow scan booked the Aqua with 1, so
    // its successor's digits were not taken for a quantity.
    typeKeys('24', 'Enter')
    expect(stockroom.velLpbDraft.map(({ name, qty }) => `${qty} ${name}`)).toEqual(['1 Aqua 600 ml', '24 Kecap Manis'])
    press('Escape')
    scanKeys(AQUA.barcode)
    press('F12')
    // Scanned straight into the open checkout, where digits at this pace look like an amount being
    // typed.
    await scanAtPace(UNKNOWN[0], pace, wait)
    expect(toastText()).toBe(`Barcode ${UNKNOWN[0]} tidak diproses`)
    expect([pos.transactions, isVisible('modal-checkout')]).toEqual([[], true])
  })
})

test('two scans without an Enter arrive while the page hangs between their keys and its timers', async () => {
  // Passed in place of wait, so that no timeout fires between the keys. Those that come due
  // meanwhile all run in the wait(1000) at the end, and the codes must still be told apart.
  const noTimers = async () => {}
  await scanAtPace(AQUA.barcode, { gapMs: 5, end: 'silence' }, noTimers)
  await scanAtPace('KECAP', { gapMs: 5, end: 'silence' }, noTimers)
  await scanAtPace(KECAP.barcode, { gapMs: 5, end: 'silence' }, noTimers)
  await wait(1000)
  expect(cartLines()).toEqual(['1 Aqua 600 ml', '1 Kecap Manis'])
})

test('a key that is no part of a code ends it: F12 at once behind a scan without an Enter pays for the article', async () => {
  await scanAtPace(AQUA.id, { gapMs: 5, end: 'silence' }, async () => {})
  // No timeout has run when F12 comes, so the key itself has to end the code. The article must be
  // in the cart before the checkout opens.
  pressAfter(60, 'F12')
  expect([cartLines(), isVisible('modal-checkout')]).toEqual([['1 Aqua 600 ml'], true])
})

function focus(target: string | HTMLElement | null): void {
  // An id that the page doesn't have is passed over in silence and leaves the focus where it was,
  // so a mistyped one shows up later as a scan in the wrong place.
  const field = typeof target === 'string' ? document.getElementById(target) : target
  field?.focus()
}

function picked(): string | undefined {
  // Gives undefined when no product is picked for the receipt. A picked product is not in the
  // draft yet, which is why the tests look at both.
  return stockroom.selectedLpbProduct?.name
}
