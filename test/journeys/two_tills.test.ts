/*
 * Tills with databases of their own work against one backend while lines fail, clocks are wrong
 * and edits cross, and in the end the backend and the tills must agree. The long test plays random
 * steps from a seed through `BadDay`, which does the same arithmetic beside the tills and supplies
 * the expected figures. The other tests each play one crossing with fixed numbers. They all lean
 * on `syncOnce` for a single cycle, and most on `syncUntilDone`, which needs a working line.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { formatLocalIsoDate, type ProductRecord, STORAGE_KEYS } from '../../src/domain/index.js'
import { member } from '../support/samples.js'
import type { JourneyBackend } from './support/backend.js'
import { stopSyncingUnasked } from './support/counter.js'
import { inPage, openTill, owner, product, sell, test } from './support/fixture.js'

/**
 * `SEEDS=4,7` plays the days of seeds 4 and 7 instead, for instance to repeat one that failed.
 */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [1, 2, 3]
const STEPS = 45
const API = { path: '/rest/' }
/** In minutes, by how much each till's clock is wrong. */
const CLOCKS = [
  [0, 0],
  [60, -10],
  [-60, 120],
] as const
/**
 * Lost requests and cut lines leave errors in the console, for which the `errors` fixture would
 * otherwise fail the test.
 */
const LINE_TROUBLE = /Failed to load resource|WebSocket/

/** Where there is much of everything, a till never lacks what only the other one knows of. */
const STOCKS = [500, 24, 6]

const goods = ['BERAS', 'MINYAK', 'TELUR'].map((code, index) =>
  product(code, { barcode: `89910${index}`, costPrice: 4000, priceA: 5000, stock: STOCKS[index] ?? 0 }),
)

test.for(SEEDS)(
  'two tills end equal after a bad day on the line (seed %i)',
  { timeout: 600_000 },
  async (seed, { openShop, backend, errors }) => {
    errors.allow(LINE_TROUBLE)
    // Seed 1 takes the second pair, seed 2 the third and seed 3 the first, so the default seeds go
    // through all the clocks.
    const clocks = CLOCKS[seed % CLOCKS.length] ?? [0, 0]
    const open = async (slot: string, minutesAhead: number) => {
      const till = await openShop({
        user: owner,
        products: goods,
        shift: { terminalSlot: slot },
        storage: {
          [STORAGE_KEYS.TERMINAL_SLOT]: slot,
          // There is no printer, and neither till asks for one again.
          [STORAGE_KEYS.PRINTER_ASKED_ON]: formatLocalIsoDate(new Date(Date.now() + minutesAhead * 60_000)),
        },
      })
      await setClock(till, minutesAhead)
      return till
    }
    const tills = [await open('K1', clocks[0]), await open('K2', clocks[1])] as const
    const day = new BadDay(seed, tills, backend)
    // Both tills deliver and fetch before the first step, so that the day starts from equal books.
    await day.calmDown()
    for (let step = 0; step < STEPS; step++) await day.step()
    await day.calmDown()

    // Passed to the checks as their message: a failure then shows the seed and each step that led
    // to it.
    const story = `seed ${seed}:\n${day.story.join('\n')}`
    // The comparison goes by position and length, so a row without a name would upset it.
    const rows = (await backend.primary.rows('products')).filter(({ name }) => name)
    const expected = goods.map(({ id }) => ({ id, stock: day.stocks.get(id), price: day.prices.get(id) }))
    expect(rows, story).toMatchObject(expected)
    // Comparing the sorted ids finds a lost sale as well as one that was booked twice.
    expect((await backend.primary.rows('transactions')).map(({ id }) => id).sort(), story).toEqual(day.sales.toSorted())
    for (const till of tills) {
      // The reload makes the till read its books from its database again, so the check covers what
      // was stored and not just what the page had in memory.
      await openTill(till)
      const { products, sales } = await inPage(till, ({ pos }) => ({
        products: pos.products,
        sales: pos.transactions.map(({ id }) => id),
      }))
      expect(products, story).toMatchObject(expected)
      expect(sales.sort(), story).toEqual(day.sales.toSorted())
    }
  },
)

test('points earned at one till and redeemed at the other both count', async ({ openShop, backend, errors }) => {
  errors.allow(LINE_TROUBLE)
  const open = () => openShop({ user: owner, members: [{ ...member, points: 100 }] })
  const [first, second] = [await open(), await open()]
  const addPoints = (till: Page, points: number) =>
    inPage(
      till,
      ({ pos }, added) => {
        const updatedAt = new Date().toISOString()
        return pos.saveRecords({
          members: pos.members.map((each) => ({ ...each, points: each.points + added, updatedAt })),
        })
      },
      points,
    )
  for (const till of [first, second]) await syncUntilDone(till)
  // Both tills know 100 points by now. The second one brings the backend to 20, while the first
  // may still add its 5 to the old 100. Storing its 105 as it stands would undo the redemption;
  // counted as changes, 100 - 80 + 5 gives 25.
  await addPoints(second, -80)
  await syncUntilDone(second)
  await addPoints(first, 5)
  // The second till needs this further round to hear of the 5 points.
  for (const till of [first, second]) await syncUntilDone(till)

  expect(await backend.primary.rows('members')).toMatchObject([{ points: 25 }])
  for (const till of [first, second])
    expect(await inPage(till, ({ pos }) => pos.members)).toMatchObject([{ points: 25 }])
})

test('a barcode that two tills enter offline is one product with both stocks, though they connect together', async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(LINE_TROUBLE)
  const tills = [await openShop(), await openShop()]
  for (const till of tills) await syncUntilDone(till)
  for (const [index, till] of tills.entries()) {
    // Cut off before the product is entered, so neither till can learn of the other's. The two get
    // different ids, `TEH-0` and `TEH-1`, under the same barcode.
    await till.context().setOffline(true)
    const tea = product(`TEH-${index}`, { barcode: '899100', stock: index === 0 ? 10 : 5, synced: false })
    await inPage(till, ({ pos }, tea) => pos.saveRecords({ products: [tea] }), tea)
  }
  await Promise.all(tills.map((till) => till.context().setOffline(false)))
  // Both deliver at the same time, so neither can count on finding the other's product there. The
  // round after it, one till at a time, lets each fetch what the other delivered last.
  await Promise.all(tills.map(syncUntilDone))
  for (const till of tills) await syncUntilDone(till)

  const tea = [{ barcode: '899100', stock: 15 }]
  const rows = await backend.primary.rows('products')
  // Exactly one active row may be left with this barcode, holding 10 + 5 = 15. Inactive rows are
  // not counted.
  expect(rows.filter((row) => row.barcode === '899100' && row.is_active)).toMatchObject(tea)
  for (const till of tills) {
    await openTill(till)
    const products = await inPage(till, ({ pos }) => pos.products)
    expect(products.filter(({ barcode, isActive }) => barcode === '899100' && isActive)).toMatchObject(tea)
  }
})

test('a count finds nothing missing that the other till has just sold', async ({ openShop, backend }) => {
  const [rice = product('BERAS')] = goods
  const till = await openShop({ user: owner, products: [rice] })
  // Otherwise a cycle of the till's own could fetch the new stock before the count begins, and the
  // test would prove nothing about the count.
  await stopSyncingUnasked(till)
  await syncOnce(till, true)
  // Stands for a sale of 3 at another till: 500 - 3 = 497, which the count has to show although
  // the till has not been asked to sync since.
  await backend.primary.sql('update products set stock = stock - 3, updated_at = now()')

  await till.keyboard.press('F6')
  await till.fill('#so-product-search', rice.barcode)
  await till.keyboard.press('Enter')
  await till.locator('#so-items-list', { hasText: 'Sistem: 497' }).waitFor()
  await till.fill('#so-items-list input', '497')
  expect(await till.textContent('#so-items-list')).toContain('(Klop)')
})

test('a till that was offline for two weeks catches up by itself while it sells', { timeout: 600_000 }, async ({
  openShop,
  backend,
  errors,
}) => {
  errors.allow(LINE_TROUBLE)
  const [rice = product('BERAS')] = goods
  const till = await openShop({ products: [{ ...rice, stock: 5000 }] })
  await syncUntilDone(till)
  await inPage(till, ({ syncRepository }) => syncRepository.stopAutoSync())
  await till.context().setOffline(true)
  // One real sale serves as the model. Its copies below have the full form of a sale and its
  // movement, without 2.999 passes through the checkout.
  await sell(till, 'TRX-K1-MODEL', [rice, 1])
  await inPage(till, async ({ pos }) => {
    const [[sale], [movement], [rice]] = [pos.transactions, pos.mutations, pos.products]
    if (!sale || !movement || !rice) throw new Error('The till made no sale.')
    // Steps of 400 seconds, 2.999 times, reach back almost 14 days.
    const stamps = Array.from({ length: 2_999 }, (_, index) =>
      new Date(Date.now() - (index + 1) * 400_000).toISOString(),
    )
    // The stock goes down along with the copied sales, from 4.999 to 2.000, as if each had been
    // made at the till.
    await pos.saveRecords({
      transactions: stamps.map((createdAt, index) => ({ ...sale, id: `TRX-K1-${index}`, createdAt })),
      mutations: stamps.map((createdAt, index) => ({ ...movement, id: `MUT-K1-${index}`, createdAt })),
      products: [{ ...rice, stock: rice.stock - stamps.length }],
    })
  })
  // From here on the test only starts the timer and restores the line. It asks for no sync, so
  // whatever arrives was sent by the till itself.
  await inPage(till, ({ startAutoSyncTimer }) => startAutoSyncTimer())
  await till.context().setOffline(false)

  const count = async (table: string) => Number((await backend.primary.sql(`select count(*) from ${table}`))[0]?.count)
  const patience = { timeout: 240_000, interval: 200 }
  // Each live sale falls into the middle of the catching up, when part of the 3.000 waiting sales
  // has arrived and the rest has not.
  for (const arrived of [500, 1_500, 2_500]) {
    await expect.poll(() => count('transactions'), patience).toBeGreaterThanOrEqual(arrived)
    expect(await sell(till, `TRX-K1-LIVE-${arrived}`, [rice, 2])).toMatchObject({ success: true })
  }
  await expect.poll(() => inPage(till, (app) => app.hasPendingSyncChanges()), patience).toBe(false)
  // 1 model, 2.999 copies and 3 live sales, each with one line and so one movement. The stock ends
  // at 5.000 - 3.000 - 3 × 2 = 1.994.
  expect([await count('transactions'), await count('stock_mutations')]).toEqual([3_003, 3_003])
  expect(await backend.primary.sql('select stock::int from products where id = $1', [rice.id])).toEqual([
    { stock: 1_994 },
  ])
})

/** Two tills at work on a line that keeps failing, with the arithmetic kept beside them. */
class BadDay {
  /**
   * What really lies on the shelf, by product id. It changes through `#move` alone and is never
   * read back from a till, so a fault in the tills can't slip into the expected figures.
   */
  readonly stocks = new Map(goods.map(({ id, stock }) => [id, stock]))
  readonly prices = new Map(goods.map(({ id, price }) => [id, price]))
  /**
   * Ids of the sales that a till has confirmed. The length of the list numbers the next one, which
   * keeps the ids apart across both tills.
   */
  readonly sales: string[] = []
  readonly story: string[] = []
  /**
   * Has to match what the browser was told, so the line is switched in `toggleLine` and nowhere
   * else.
   */
  readonly #offline = new Set<Page>()
  #isPrimaryDown = false
  #state: number

  constructor(
    seed: number,
    readonly tills: readonly [Page, Page],
    readonly backend: JourneyBackend,
  ) {
    this.#state = seed
  }

  async step(): Promise<void> {
    const till = this.#pick(this.tills)
    const item = this.#pick(goods)
    // An action that is listed more often is drawn more often: `sell` has 4 chances in 16,
    // `cutOff` and `sync` have 3 each. The names are those of the methods below.
    const action = this.#pick([
      ...(['sell', 'sell', 'sell', 'sell', 'receive', 'count', 'reprice', 'sync', 'sync', 'sync'] as const),
      ...(['cutOff', 'cutOff', 'cutOff', 'toggleLine', 'togglePrimary', 'reload'] as const),
    ])
    // Told before it is done, so that a step that throws is already in the story. It also makes
    // the story's length at least 1 for the steps that use it as a number.
    this.story.push(`${this.#slotOf(till)} ${action} ${item.name}`)
    await this[action](till, item)
  }

  /**
   * Lines and primary come back first, as syncing can't finish without them. Each till then syncs
   * twice: in the first round the first till is done before the second has delivered, and only the
   * second round brings it that news. The set is copied because `toggleLine` takes tills out of it
   * during the loop.
   */
  async calmDown(): Promise<void> {
    for (const till of [...this.#offline]) await this.toggleLine(till)
    if (this.#isPrimaryDown) await this.togglePrimary()
    for (const till of [...this.tills, ...this.tills]) await syncUntilDone(till)
  }

  async sell(till: Page, item: ProductRecord, qty = this.#pick([1, 1, 2, 5])): Promise<void> {
    // Neither the till's own books nor the shelf may go below zero. If the till still shows 6
    // where 1 is left, a sale of 2 is skipped. Other steps may therefore call this without
    // checking the stock.
    if (qty > Math.min(await booksOf(till, item), this.stocks.get(item.id) ?? 0)) return
    const id = `TRX-${this.#slotOf(till)}-${this.sales.length}`
    const sale = {
      id,
      terminalId: this.#slotOf(till),
      items: [{ productId: item.id, name: item.name, price: 5000, qty }],
    }
    const { success } = await inPage(till, (app, sale) => app.transactionRepository.processTransaction(sale), sale)
    expect(success).toBe(true)
    await inPage(till, (app) => app.triggerBackgroundSync())
    // Noted only after the till has reported success, so the expected figures hold nothing that
    // was refused.
    this.sales.push(id)
    this.#move(item, -qty)
  }

  async receive(till: Page, item: ProductRecord): Promise<void> {
    const qty = this.#pick([6, 12, 24])
    await till.keyboard.press('F7')
    await till.click('#lpb-tab-btn-form')
    // The story grows with each step, so every delivery gets an invoice number of its own.
    await till.fill('#lpb-invoice-no', String(this.story.length))
    await till.fill('#lpb-product-search', item.barcode)
    await till.keyboard.press('Enter')
    await till.fill('#lpb-qty-input', String(qty))
    for (const key of ['Enter', 'Control+Enter']) await till.keyboard.press(key)
    // The history tab shows up once the form is done with. Only then is the window closed and the
    // delivery added to the shelf.
    await till.locator('#lpb-tab-content-history').waitFor()
    await inPage(till, ({ closeModal }) => closeModal('vel-modal-lpb'))
    this.#move(item, qty)
  }

  /** What lies on the shelf is the stock, whatever the tills have heard of each other by then. */
  async count(till: Page, item: ProductRecord): Promise<void> {
    const before = this.stocks.get(item.id) ?? 0
    // The shelf differs from the arithmetic by this much: with 24 expected and 3 drawn, 27 are
    // counted. At 1 expected and -2 drawn the count stops at 0.
    const found = this.#pick([-2, 3, 7])
    const counted = Math.max(0, before + found)
    // A figure that is left as it is shown is no count.
    if (counted === (await booksOf(till, item))) return
    await aMomentLater(till)
    await till.keyboard.press('F6')
    await till.click('#so-tab-btn-form')
    await till.fill('#so-product-search', item.barcode)
    await till.keyboard.press('Enter')
    await till.fill('#so-items-list input', String(counted))
    // The shelf has to be corrected before the other till sells, because `sell` checks against it.
    this.#move(item, counted - before)
    await aMomentLater(till)
    // This sale falls between counting and saving, and the saved count must not swallow it: 27
    // counted and 2 sold since then leave 25. The pauses around the entry put earlier and later
    // sales into different seconds from the count.
    await this.sell(this.#other(till), item)
    await inPage(till, ({ saveVelSo }) => saveVelSo())
    await inPage(till, ({ closeModal }) => closeModal('vel-modal-so'))
  }

  /** Each till has its own goods to price: between two edits of one price, the later delivery decides. */
  async reprice(till: Page): Promise<void> {
    // Goods at even positions belong to the first till, so it prices `BERAS` and `TELUR`, and the
    // second one `MINYAK`.
    const { id } = this.#pick(goods.filter((_, index) => this.tills[index % 2] === till))
    // Grows with the story, so no two edits set the same price: the twelfth step gives 6.200.
    const priceA = 5000 + this.story.length * 100
    await inPage(
      till,
      async ({ upsertProduct, pos }, fields) => {
        upsertProduct(fields)
        await pos.saveProducts()
      },
      { id, priceA },
    )
    this.prices.set(id, priceA)
  }

  async sync(till: Page): Promise<void> {
    await syncOnce(till, this.#pick([true, true, false]))
  }

  /** The line goes down under a delivery, while the other till delivers the same goods. */
  async cutOff(till: Page, item: ProductRecord): Promise<void> {
    const lose = this.#pick(['loseAnswers', 'loseRequests'] as const)
    // The `recover` at the end would also lift an outage that `togglePrimary` has begun, and
    // `#isPrimaryDown` would no longer be true to the facts.
    if (this.#isPrimaryDown) return
    // Gives both tills something to deliver for the same product, as far as the stock allows.
    for (const each of this.tills) await this.sell(each, item)
    for (const path of ['rpc/apply_stock_delta', 'transactions', 'stock_mutations']) {
      // One delivery on each path is hit. If only the answer is lost, the till has to send again
      // what the primary may have booked already, and that must not count twice.
      await this.backend.primary[lose]({ method: 'POST', path: `/rest/v1/${path}`, times: 1 })
    }
    await Promise.all(this.tills.map((each) => syncOnce(each, true)))
    await this.toggleLine(till)
    // Faults that no request has run into are lifted here, so they don't spill over into later
    // steps.
    await this.backend.primary.recover()
  }

  async toggleLine(till: Page): Promise<void> {
    // `delete` answers false for a till that was not in the set, which is then added: one call
    // flips the state either way.
    if (!this.#offline.delete(till)) this.#offline.add(till)
    await till.context().setOffline(this.#offline.has(till))
  }

  async togglePrimary(): Promise<void> {
    const { primary } = this.backend
    this.#isPrimaryDown = !this.#isPrimaryDown
    await (this.#isPrimaryDown ? primary.loseRequests(API) : primary.recover())
  }

  async reload(till: Page): Promise<void> {
    // Opening the till navigates to its page anew, so a till without a line is left as it is.
    if (!this.#offline.has(till)) await openTill(till)
  }

  #other(till: Page): Page {
    const [first, second] = this.tills
    return till === first ? second : first
  }

  #move({ id }: ProductRecord, qty: number): void {
    this.stocks.set(id, (this.stocks.get(id) ?? 0) + qty)
  }

  /**
   * `K1` or `K2`, the same slot that the till was opened with, as long as `tills` keeps that
   * order.
   */
  #slotOf(till: Page): string {
    return `K${this.tills.indexOf(till) + 1}`
  }

  #pick<Item>(items: readonly Item[]): Item {
    // `>>> 0` keeps the state a whole number from 0 to 2^32 - 1, so the quotient stays below 1 and
    // the index within the list. A state of 2^31 with 16 items picks index 8. The same seed gives
    // the same row of numbers.
    this.#state = (Math.imul(this.#state, 1_664_525) + 1_013_904_223) >>> 0
    const item = items[Math.floor((this.#state / 2 ** 32) * items.length)]
    if (item === undefined) throw new Error('There is nothing to pick from.')
    return item
  }
}

/**
 * The stock as this till believes it to be, which may lag behind the shelf. A product it doesn't
 * know counts as 0.
 */
function booksOf(till: Page, { id }: ProductRecord): Promise<number> {
  return inPage(till, ({ pos }, id) => pos.products.find((product) => product.id === id)?.stock ?? 0, id)
}

/** Waits for its turn where the till is syncing by itself. */
async function syncOnce(till: Page, silent: boolean): Promise<void> {
  // Asked again until a cycle of our own has run. Any other reason ends the wait, so a cycle that
  // failed on a broken line passes here without an error, as the bad day needs.
  const reasonOfCycle = () =>
    inPage(
      till,
      async ({ connectionManager, syncToSupabase, syncStore }, silent) => {
        if (syncStore.status === 'syncing') return 'ALREADY_SYNCING'
        await connectionManager.resolveActiveEndpoint(true)
        return (await syncToSupabase(silent, true)).reason
      },
      silent,
    )
  await expect.poll(reasonOfCycle, { timeout: 60_000 }).not.toBe('ALREADY_SYNCING')
}

async function syncUntilDone(till: Page): Promise<void> {
  // One cycle is asked for, and then the till's own summary must say that nothing is pending. A
  // till that has something to send and no line would wait here until the time runs out.
  await syncOnce(till, false)
  await expect
    .poll(() => inPage(till, (app) => app.getPendingSyncDetails().summaryText), { timeout: 60_000 })
    .toBe('Semua data tersinkron')
}

async function setClock(till: Page, minutesAhead: number): Promise<void> {
  // Runs ahead of the page's own scripts on every load, so the wrong clock outlives reloads. The
  // page that is open now is not touched by it, hence the `openTill` at the end.
  await till.addInitScript((ahead) => {
    // Kept before `Date` is replaced, so that the shifted clock reads the real one and not itself.
    const { now } = Date
    globalThis.Date = new Proxy(Date, {
      // Only a date made from nothing is shifted. At 60 minutes ahead `new Date()` is an hour
      // late, while `new Date(0)` stays as it is.
      construct: (date, given, target) => Reflect.construct(date, given.length > 0 ? given : [now() + ahead], target),
      get: (date, key) => (key === 'now' ? () => now() + ahead : Reflect.get(date, key)),
    })
  }, minutesAhead * 60_000)
  await openTill(till)
}

/** By a clock that is wrong, the tills know each other's times to the second only. */
function aMomentLater(till: Page): Promise<void> {
  // More than a full second, so that times before and after it differ even without their
  // milliseconds.
  return till.waitForTimeout(1_500)
}
