/*
 * Sends long runs of uneven typing and fast scans to the till, to see that the two are never
 * confused. `typeByHand` produces the human rhythm and `RealKeys.scan` the quick bursts, while
 * `Dice` picks texts, pauses and articles. The first test types into many fields and expects no
 * product to be picked, the second scans while other elements have the focus or the page hangs,
 * and the third mixes both through complete sales. Each test keeps its own account and compares
 * the page with it as it goes.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { formatRupiah, groupThousands } from '../../src/domain/index.js'
import { shown } from './support/counter.js'
import { Dice } from './support/dice.js'
import { inPage, owner, product, storedStock, test } from './support/fixture.js'
import { RealKeys } from './support/real_keys.js'

/** Each test presses some ten thousand keys. */
const LONG = { timeout: 600_000 }
const STOCK = 9000
/**
 * Some barcodes are also ordinary words or numbers: 600 occurs in the name of another article, and
 * 123456 is among the amounts and PINs typed below. Typing mistaken for a scan would therefore
 * find a product.
 */
const goods = [
  ['Aqua 600 ml', '8992761111113', 3500],
  ['Aqua 1500 ml', '8992761111120', 6000],
  ['Telur Ayam', 'TELUR', 2000],
  ['Donat Gula', '600', 3000],
  ['Donat Coklat', '101', 3500],
  ['Roti Sobek', '105', 12_500],
  ['Kopi Sachet', 'KP12', 1500],
  ['Beras 5 kg', '100000', 68_000],
  ['Sabun 123', '123456', 4500],
  ['Kecap Manis', '8998866200318', 9000],
  ['Mie Goreng', '8991002105423', 3100],
].map(([name, barcode, price], at) =>
  product(`P${at}`, {
    name: String(name),
    barcode: String(barcode),
    priceA: Number(price),
    costPrice: 1000,
    stock: STOCK,
  }),
)

function cartOf(till: Page): Promise<string[]> {
  return inPage(till, ({ posStore }) => posStore.items.map(({ qty, name }) => `${qty} ${name}`))
}

/** Types as people do: a roll over two keys, a glance at the number keys, a slip that is mended at once. */
function typeByHand(keys: RealKeys, dice: Dice, text: string, ...ends: string[]): Promise<void> {
  let hasRolled = false
  // A slip puts in a wrong 7 and takes it out again before the right key: 600 with a slip at index
  // 1 is typed as 6, 7, Backspace, 0, 0. With -1 there is none.
  const slips = dice.falls(10) ? dice.between(1, text.length) : -1
  const typed = [...text].flatMap((key, at) => (at === slips ? ['7', 'Backspace', key] : [key]))
  return keys.press([...typed, ...ends], (_, at) => {
    // A roll is as quick as a scanner's keys, so two must not follow each other. At most two keys
    // ever come that close together.
    const rolls = at > 0 && !hasRolled && dice.falls(20)
    hasRolled = rolls
    if (rolls) return 30
    return at === 0 || dice.falls(5) ? dice.between(300, 2000) : dice.between(60, 220)
  })
}

const WORDS = ['aqua 600', 'telur', 'donat 101', 'beras 5 kg 100000', 'kp12', '899 100 210 5423', 'roti 105 gula']
const CODES = ['8991002105423', '600', 'KP12', '100000', '899 101 600']
const AMOUNTS = ['100000', '50000', '600', '105', '123456', '2000000']
const PINS = ['123456', '101600', '105105']

/**
 * With ten fields, the thousand rounds make a hundred for each. The opener runs once per field,
 * and the texts suit what the field is for.
 */
const FIELDS: [open: (till: Page) => Promise<unknown>, field: string, texts: readonly string[]][] = [
  [(till) => till.keyboard.press('F2'), '#pos-barcode-search', [...WORDS, '1016001']],
  [(till) => till.keyboard.press('F7'), '#lpb-product-search', WORDS],
  [(till) => till.keyboard.press('F7'), '#lpb-supplier-name', ['PT Telur 101', 'UD 600', 'CV 100000 Jaya']],
  [(till) => till.keyboard.press('F6'), '#so-product-search', WORDS],
  [(till) => openDialog(till, 'vel-modal-waste'), '#waste-product-search', WORDS],
  [openNewProduct, '#vel-prod-name', WORDS],
  [openNewProduct, '#vel-prod-barcode', CODES],
  [(till) => openDialog(till, 'vel-modal-expense'), '#vel-expense-amount', AMOUNTS],
  [(till) => openDialog(till, 'vel-modal-pin'), '#vel-self-pin-old', PINS],
  [(till) => openDialog(till, 'vel-modal-profile'), '#vel-profile-phone', ['081234567890', '6281010560010']],
]

function openDialog(till: Page, id: string): Promise<unknown> {
  // `void` drops whatever the opening returns, so the page call doesn't wait for it.
  return inPage(till, ({ openVelModal }, id) => void openVelModal(id), id)
}

async function openNewProduct(till: Page): Promise<void> {
  await openDialog(till, 'vel-modal-products')
  await till.click('#prod-tab-btn-form')
}

test(
  'a thousand texts stand as fingers have typed them, and nothing is sold, picked or refused',
  LONG,
  async ({ openShop }) => {
    const till = await openShop({ user: owner, products: goods })
    const [keys, dice] = [await RealKeys.of(till), new Dice(1)]
    // Covers both places where a mistaken scan could put goods: the cart and the draft of an
    // invoice. A draft that doesn't exist counts as empty.
    const untouched = () =>
      inPage(till, ({ posStore, velLpbDraft }) => [posStore.items.length, velLpbDraft?.length ?? 0])
    for (const [open, selector, texts] of FIELDS) {
      await open(till)
      const field = till.locator(selector)
      // Money fields group the digits while they are typed, so their value is compared with the
      // grouped number and not with the raw text.
      const isMoney = (await field.getAttribute('data-money')) !== null
      for (let round = 0; round < 1000 / FIELDS.length; round++) {
        await field.fill('')
        const text = dice.pick(texts)
        await typeByHand(keys, dice, text)
        expect([await field.inputValue(), await untouched()], `${selector}: ${text}`).toEqual([
          isMoney ? groupThousands(Number(text)) : text,
          [0, 0],
        ])
      }
      await field.fill('')
      // Messages are read before Escape, while the dialog that could have caused them is still
      // open.
      expect(await till.locator('#toast-container .toast').allInnerTexts(), selector).toEqual([])
      await till.keyboard.press('Escape')
    }
  },
)

test('every scan arrives once, whatever has the focus and however long the page hangs', async ({ openShop }) => {
  const till = await openShop({ user: owner, products: goods })
  const [keys, dice, book] = [await RealKeys.of(till), new Dice(2), new Map<string, number>()]
  const places = [
    '#pos-barcode-search',
    '#pos-member-search-input',
    '.item-qty',
    '.tier-selector',
    '#btn-main-pay-desktop',
  ]
  // Without a first line in the cart there would be no quantity field or price tier to put the
  // focus on.
  await keys.scan(goods[0]?.barcode ?? '')
  book.set('Aqua 600 ml', 1)
  for (let round = 0; round < 60; round++) {
    await till.locator(dice.pick(places)).first().focus()
    // The call isn't awaited here, so the scans below arrive while the page is blocked for a
    // second. It is awaited only after both codes have been sent.
    const hang = dice.falls(30)
      ? till.evaluate(() => {
          for (const end = Date.now() + 1000; Date.now() < end; );
        })
      : undefined
    const gapMs = dice.between(1, 30)
    // The pace is either one fixed gap or a new one for each key. The code ends with Enter, Tab or
    // nothing, and in the last case only the pause afterwards separates it from the next.
    const pace = {
      gapMs: dice.falls(50) ? gapMs : () => dice.between(5, 34),
      end: dice.pick(['Enter', 'Tab', '']),
    }
    for (const { name, barcode } of [dice.pick(goods), dice.pick(goods)]) {
      await keys.scan(barcode, { ...pace, afterMs: 300 })
      // A `Map` keeps the position of the first entry when a count is raised, so the book has the
      // same order as the cart.
      book.set(name, (book.get(name) ?? 0) + 1)
    }
    await hang
    const wanted = [...book].map(([name, qty]) => `${qty} ${name}`)
    const message = `round ${round}: ${JSON.stringify(pace)}`
    await expect.poll(() => cartOf(till), { message }).toEqual(wanted)
  }
  // An Enter that reached the pay button or another control would have opened a dialog.
  expect(await till.locator('.overlay:visible').count()).toBe(0)
})

test('170 customers in a row: no wrong line, total, change or stock', LONG, async ({ openShop }) => {
  const till = await openShop({ user: owner, products: goods })
  const [keys, dice] = [await RealKeys.of(till), new Dice(3)]
  const sold = new Map<string, number>()
  for (let customer = 1; customer <= 170; customer++) {
    // Keyed by the product itself. The order of insertion is also the order of the lines in the
    // cart, which the index of the quantity field relies on.
    const lines = new Map<(typeof goods)[number], number>()
    for (let article = dice.between(1, 4); article > 0; article--) {
      const item = dice.pick(goods)
      const way = dice.pick(['scan', 'scan', 'scan', 'code', 'name'])
      if (way === 'scan') await keys.scan(item.barcode, { gapMs: dice.between(1, 30) })
      else {
        await till.keyboard.press('F2')
        // Codes and names are typed in lower case, so the search has to find TELUR by telur. A
        // code needs one Enter and a name two.
        if (way === 'code') await typeByHand(keys, dice, item.barcode.toLowerCase(), 'Enter')
        else await typeByHand(keys, dice, item.name.toLowerCase(), 'Enter', 'Enter')
      }
      lines.set(item, (lines.get(item) ?? 0) + 1)
    }
    if (dice.falls(30)) {
      const item = dice.pick([...lines.keys()])
      const qty = dice.between(2, 120)
      await till
        .locator('.item-qty')
        .nth([...lines.keys()].indexOf(item))
        .click()
      await typeByHand(keys, dice, String(qty), 'Enter')
      // The typed quantity replaces the old one and isn't added to it.
      lines.set(item, qty)
    }
    const story = `customer ${customer}`
    // This also shows that nothing is left of the customer before, even when that receipt was
    // never closed.
    expect(await cartOf(till), story).toEqual([...lines].map(([{ name }, qty]) => `${qty} ${name}`))

    const total = [...lines].reduce((sum, [{ priceA }, qty]) => sum + priceA * qty, 0)
    // Some pay exactly, and the others round up to the next 50,000: for 72,000 they give 100,000
    // and get 28,000 back.
    const cash = dice.falls(30) ? total : Math.ceil(total / 50_000) * 50_000
    await till.keyboard.press('F12')
    // The first digit would go elsewhere if typing began before the amount field has the focus.
    await till.locator('#cash-received-input:focus').waitFor()
    await typeByHand(keys, dice, String(cash), 'Enter')
    await till
      .locator('#thermal-receipt-content')
      .waitFor({ timeout: 20_000 })
      .catch(async () => {
        // A bare timeout wouldn't say why the receipt is missing, so the error carries the
        // amounts, the messages on screen and what really stands in the field.
        throw new Error(
          `${story}: ${total} ${cash} ${await till.locator('.toast').allInnerTexts()} ${await till.inputValue('#cash-received-input')}`,
        )
      })
    const receipt = await shown(till, '#thermal-receipt-content')
    expect(receipt, story).toContain(
      `TOTAL: ${formatRupiah(total)} Bayar (CASH): ${formatRupiah(cash)} Kembali: ${formatRupiah(cash - total)}`,
    )
    for (const [{ id }, qty] of lines) sold.set(id, (sold.get(id) ?? 0) + qty)
    // Some close the receipt, and others go on with the next customer's goods.
    if (dice.falls(50)) await till.keyboard.press('Escape')
  }
  // Compares the stored stock with the test's own sum over all customers, so a sale booked twice
  // or not at all shows up here.
  for (const item of goods) expect(await storedStock(till, item), item.name).toBe(STOCK - (sold.get(item.id) ?? 0))
})
