/*
 * Checks the stock after an invoice for received goods is voided and entered again, in different
 * dialogs, offline and across two tills. Each road is a story told through `Hands` together with
 * the stock it must end with, and each place says which dialog and which till make the new entry.
 * The test turns the steps into real keystrokes, lets both tills exchange their changes, and
 * compares the server and each till with the expected shelf. The product of roads and places makes
 * twelve cases, and each starts with 10 of both articles.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { formatLocalIsoDate, type ProductRecord, STORAGE_KEYS } from '../../src/domain/index.js'
import { countStock } from './support/back_office.js'
import { act, untilAllIsSent } from './support/counter.js'
import { inPage, openTill, owner, product, sell, test } from './support/fixture.js'

const tea = product('TEH', { name: 'Teh', barcode: '899100', stock: 10 })
const soap = product('SABUN', { name: 'Sabun', barcode: '899200', stock: 10 })
const NEW_GOODS = 'Barang baru datang'

/**
 * A quantity is what was received or sold, never the resulting stock.
 */
type Line = readonly [article: ProductRecord, qty: number]

/** What is done at a till, each step behind a reload. */
interface Hands {
  receive(...lines: Line[]): Promise<void>
  count(article: ProductRecord, figure: number): Promise<void>
  sell(article: ProductRecord, qty: number): Promise<void>
  void(): Promise<void>
  reset(): Promise<void>
  /** At whichever till it is; `answer` begins the button's text, and nothing is asked without. */
  enterAnew(answer: string | undefined, ...lines: Line[]): Promise<void>
}

/**
 * `receive` fills in and submits the dialog but doesn't wait for the save, because a question may
 * have to be answered first.
 */
interface Place {
  receive(till: Page, lines: readonly Line[]): Promise<void>
  isOffline?: boolean
  isAtOther?: boolean
}

/**
 * The last element is the stock of tea and soap at the end, in that order.
 */
const roads: [string, walk: (hands: Hands) => Promise<void>, shelf: [tea: number, soap: number]][] = [
  [
    'half of an article never came, as a count finds',
    async ({ receive, count, void: takeBack, enterAnew }) => {
      // Tea ends at 10 + 24 + 1 = 35. Soap was counted at 22, which is the 10 from before and the
      // 12 that really came, so entering those 12 anew must not raise it again.
      await receive([tea, 24], [soap, 24])
      await count(soap, 22)
      await takeBack()
      await enterAnew('Input ulang faktur ', [tea, 24], [soap, 12])
      await enterAnew(undefined, [tea, 1])
    },
    [35, 22],
  ],
  [
    'an invoice was entered twice, and its goods come once more',
    async ({ receive, count, void: takeBack, enterAnew }) => {
      // The count found 9 teas, which the void must leave alone. The goods that come later are
      // new, so the end is 9 + 10 = 19, and soap goes from 10 to 20.
      await receive([tea, 10])
      await count(tea, 9)
      await takeBack()
      await enterAnew(undefined, [soap, 10])
      await enterAnew(NEW_GOODS, [tea, 10])
    },
    [19, 20],
  ],
  [
    'the stock is reset to 0 before the entry, which is voided and made once more',
    async ({ receive, void: takeBack, reset, enterAnew }) => {
      // After the reset only the last entry counts, which gives 12 and 5. Neither the 10 from
      // before nor the voided entries may come back.
      await receive([tea, 24], [soap, 5])
      await takeBack()
      await reset()
      await enterAnew('Input ulang faktur ', [tea, 24], [soap, 5])
      await takeBack()
      await enterAnew('Input ulang faktur ', [tea, 12], [soap, 5])
    },
    [12, 5],
  ],
  [
    'more is sold than was there before',
    async ({ receive, sell, void: takeBack, enterAnew }) => {
      // 15 are sold although only 10 were there before the invoice. With 12 instead of 24
      // received, 10 + 12 - 15 leaves 7, and soap is never touched.
      await receive([tea, 24])
      await sell(tea, 15)
      await takeBack()
      await enterAnew('Input ulang faktur ', [tea, 12])
    },
    [7, 10],
  ],
]

const places: [string, Place][] = [
  ['in the menu’s dialog', { receive: receiveInMenu }],
  ['in the older dialog, without a line', { receive: receiveInOlder, isOffline: true }],
  ['at the other till', { receive: receiveInMenu, isAtOther: true }],
]

// The first two elements of each case only fill the placeholders of the title. The test itself
// takes the road and the place.
test.for(places.flatMap(([name, place]) => roads.map((road) => [road[0], name, road, place] as const)))(
  'the books have what lies there when %s: entered %s',
  async ([, , [, walk, shelf], { receive, isOffline, isAtOther }], { openShop, backend, errors }) => {
    const open = (slot: string) =>
      openShop({
        user: owner,
        products: [tea, soap],
        shift: { terminalSlot: slot },
        storage: {
          [STORAGE_KEYS.TERMINAL_SLOT]: slot,
          // There is no printer, and the till doesn't ask for one again.
          [STORAGE_KEYS.PRINTER_ASKED_ON]: formatLocalIsoDate(),
        },
      })
    const till = await open('K1')
    const other = isAtOther ? await open('K2') : till
    // Playwright dismisses native dialogs when nobody listens, which would answer a confirmation
    // with no.
    till.on('dialog', (dialog) => void dialog.accept())
    if (isOffline) {
      errors.allow(/Failed to load resource|WebSocket/)
      // Everything has to be on the device before the network goes: the data through a sync, and
      // the page itself through the service worker, since each later step opens the till again.
      await syncUntilDone(till)
      await till.evaluate(async () => void (await navigator.serviceWorker.ready))
      await till.context().setOffline(true)
    }
    // Offline nothing can be sent, so waiting for it would only time out.
    const untilSent = isOffline ? async () => {} : untilAllIsSent
    await walk({
      // The inner `receive` is the one of the place, as a method's short name isn't in scope
      // within its own body. `sell` below likewise reaches the imported helper.
      async receive(...lines) {
        await receive(till, lines)
        await untilSaved(till)
      },
      async count(article, figure) {
        await openTill(till)
        await countStock(till, article.barcode, figure)
      },
      async sell(article, qty) {
        // A fresh id for each sale keeps two of them from being taken for one.
        expect(await sell(till, `TRX-K1-${crypto.randomUUID()}`, [article, qty])).toMatchObject({ success: true })
      },
      async void() {
        await openTill(till)
        if (!isOffline) await syncUntilDone(till)
        await till.keyboard.press('F7')
        await till.click('#lpb-tab-btn-history')
        await act(till, 'void-vel-lpb')
        await till.click('.velmoran-confirm-dialog__confirm')
        await till.locator('#lpb-history-container', { hasText: 'DIBATALKAN' }).waitFor()
        await untilSent(till)
      },
      async reset() {
        await openTill(till)
        await inPage(till, ({ resetAllProductStocksToZero }) => resetAllProductStocksToZero())
        await untilSent(till)
      },
      async enterAnew(answer, ...lines) {
        await openTill(other)
        await receive(other, lines)
        // The choice is found by its text, as `hasText` matches a part of it. The save is waited
        // for only after the answer.
        if (answer) await other.locator('.velmoran-confirm-dialog__choice', { hasText: answer }).click()
        await untilSaved(other)
        await untilSent(other)
      },
    })
    await till.context().setOffline(false)
    // Two rounds are needed: in the first, the first till syncs before the other has had its turn,
    // so it may learn of the other's changes only in the second. With a single till the rounds
    // merely repeat.
    for (const each of [till, other, till, other]) {
      await openTill(each)
      await syncUntilDone(each)
    }
    const stocks = (rows: readonly Record<string, unknown>[]) =>
      [tea, soap].map(({ id }) => Number(rows.find((row) => row.id === id)?.stock))
    expect(stocks(await backend.primary.rows('products'))).toEqual(shelf)
    // The server being right isn't enough: each till must have arrived at the same stock in its
    // own memory.
    for (const each of [till, other]) {
      const products = await inPage(each, ({ pos }) => pos.products.map(({ id, stock }) => ({ id, stock })))
      expect(stocks(products)).toEqual(shelf)
    }
  },
)

/**
 * Works by keyboard alone: one Enter takes the product found, the next one adds the line, and
 * Control+Enter submits the whole.
 */
async function receiveInMenu(till: Page, lines: readonly Line[]): Promise<void> {
  await till.keyboard.press('F7')
  await till.click('#lpb-tab-btn-form')
  for (const [{ barcode }, qty] of lines) {
    await till.fill('#lpb-product-search', barcode)
    await till.keyboard.press('Enter')
    await till.fill('#lpb-qty-input', String(qty))
    await till.keyboard.press('Enter')
  }
  await till.keyboard.press('Control+Enter')
}

async function receiveInOlder(till: Page, lines: readonly Line[]): Promise<void> {
  await inPage(till, ({ openMutationModal }) => openMutationModal())
  await till.fill('#legacy-lpb-supplier-name', 'CV Maju')
  for (const [{ barcode }, qty] of lines) {
    await till.fill('#legacy-lpb-product-search', barcode)
    await till.keyboard.press('Enter')
    await till.fill('#lpb-item-qty', String(qty))
    for (const key of ['Enter', 'Enter']) await till.keyboard.press(key)
  }
  await act(till, 'process-save-lpb')
}

/** Both dialogs show their history then. */
function untilSaved(till: Page): Promise<void> {
  // The selector names the history of either dialog, so callers needn't know which one is open.
  // `:visible` matters, since a hidden history says nothing about a save.
  return till.locator('#lpb-tab-content-history:visible, #lpb-tab-2:visible').waitFor()
}

async function syncUntilDone(till: Page): Promise<void> {
  // A cycle already under way turns this call away, and it may have started before the latest
  // change. So the poll asks again until a call of its own has been let through.
  const reasonOfCycle = () => inPage(till, async ({ syncToSupabase }) => (await syncToSupabase(false, true)).reason)
  await expect.poll(reasonOfCycle, { timeout: 60_000 }).not.toBe('ALREADY_SYNCING')
  await untilAllIsSent(till)
}
