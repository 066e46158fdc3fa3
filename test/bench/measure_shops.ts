/*
 * Measures the till's starts and saves in a real browser, in one shop after the other. Each shop
 * is opened, filled with copied records, measured in the same browser context and closed before
 * the next. The runs of a shop are reduced to medians, which become its column in the printed
 * table. The stopwatch has to be in the context before the measured tabs load.
 */
import type { BrowserContext, Page } from 'playwright-core'
import buildPages from '../journeys/build_pages.js'
import { servePages } from '../journeys/pages.js'
import { KOPI, openShop, openTill, sell, untilLoaded } from '../journeys/shop.js'
import { startStopwatch } from './stopwatch.js'

/**
 * Odd, so that the sorted runs have one in the middle.
 */
const RUNS = 7
const SHOPS = [
  { products: 500, sales: 2_000 },
  { products: 5_000, sales: 30_000 },
]

type Shop = (typeof SHOPS)[number]
type Figures = Record<string, number>

/** Prints how quick the till is in a small and in a large shop. */
export async function measureShops(): Promise<void> {
  await buildPages()
  const pages = await servePages()
  const table: Record<string, Figures> = {}
  for (const shop of SHOPS) {
    const till = await openShop(pages)
    await fill(till, shop)
    for (const [name, time] of Object.entries(await measureShop(till.context(), shop))) {
      // Keeps the column of the shop before: each figure is a row, each shop adds its own column.
      table[name] = { ...table[name], [`${shop.products} products, ${shop.sales} sales`]: time }
    }
    await till.context().close()
  }
  await pages.close()
  console.log(`Milliseconds, medians of ${RUNS} runs`)
  console.table(table)
}

/** Gives the till the records of a long time: copies of those that it stored itself. */
async function fill(till: Page, shop: Shop): Promise<void> {
  // This sale comes first because it leaves the transaction and the movements that are copied
  // below.
  await sell(till, 'TRX', [KOPI, 1], [KOPI, 1], [KOPI, 1])
  await till.evaluate(async ({ products, sales }) => {
    const { pos, posDB } = globalThis
    // Defined in here because the function runs in the page, where this module's names don't
    // exist. One product with a count of 500 gives 500 rows, whose ids end in -0 to -499; a list
    // of three rows would give three times the count. The id and the synced mark come last, so no
    // field can override them.
    const repeat = <Row extends { id: string }>(rows: Row[], count: number, fields: Partial<Row> = {}): Row[] =>
      Array.from({ length: count }, (_, index) =>
        rows.map((row) => ({ ...row, ...fields, id: `${row.id}-${index}`, synced: true })),
      ).flat()
    // Cut to a single product, so that the count comes out exactly: the start waits for that very
    // number.
    pos.products = repeat(pos.products.slice(0, 1), products)
    pos.transactions = repeat(pos.transactions, sales, { klerked: true, klerkId: 'KLERK' })
    pos.mutations = repeat(pos.mutations, sales)
    pos.saveProducts()
    pos.saveTransactions()
    pos.saveMutations()
    // Reads wait for writes.
    await Promise.all([posDB.getAll('products'), posDB.getAll('transactions'), posDB.getAll('mutations')])
  }, shop)
}

/** A till is started once a day and then sells, so every start has a new tab and the saves share one. */
async function measureShop(context: BrowserContext, shop: Shop): Promise<Figures> {
  // An init script reaches pages that load after it was added, so it has to come before the tabs
  // below.
  await context.addInitScript(startStopwatch)
  const starts = await repeat(async () => {
    const tab = await context.newPage()
    const figures = await measureStart(tab, shop)
    await tab.close()
    return figures
  })
  const till = await openTill(context)
  return { ...medians(starts), ...medians(await repeat(() => measureSaves(till))) }
}

async function measureStart(till: Page, { products }: Shop): Promise<Figures> {
  await till.goto('/?from=owner', { waitUntil: 'commit' })
  // The time is read inside the page, in the same check that finds the products complete, so the
  // way back to the test isn't counted. It runs from the start of the navigation, and being above
  // zero it also ends the wait.
  const usable = await till.waitForFunction(
    (count) => document.getElementById('tab-pos') && globalThis.pos?.products.length === count && performance.now(),
    products,
  )
  await untilLoaded(till)
  return {
    'start to usable': Number(await usable.jsonValue()),
    'start to the whole history': await till.evaluate(() => performance.now()),
    'start holds the page': await till.evaluate(() => globalThis.longestHold),
  }
}

function measureSaves(till: Page): Promise<Figures> {
  return till.evaluate(async () => {
    const { pos, posDB, transactionRepository, timeWork } = globalThis
    const items = pos.products
      .slice(0, 20)
      .map(({ id, name, priceA }) => ({ productId: id, name, price: priceA, qty: 1 }))
    const sale = await timeWork(async () => {
      const result = await transactionRepository.processTransaction({ items })
      if (!result.success) throw new Error(result.error)
    })
    const records = {
      transactions: pos.transactions.slice(0, 1),
      products: pos.products.slice(0, 20),
      mutations: pos.mutations.slice(0, 20),
    }
    // The yardstick for the sale: one transaction, up to 20 products and 20 movements, written
    // straight to IndexedDB without the app's own work. Strict durability makes "complete" wait
    // until the data is flushed to disk.
    const bare = await timeWork(
      () =>
        new Promise((resolve) => {
          const transaction = posDB.db?.transaction(Object.keys(records), 'readwrite', { durability: 'strict' })
          for (const [store, rows] of Object.entries(records)) {
            for (const row of rows) transaction?.objectStore(store).put(row)
          }
          transaction?.addEventListener('complete', resolve)
        }),
    )
    // Touched before the clock starts, so that both saves have a changed record.
    const change = { updatedAt: new Date().toISOString() }
    for (const record of [pos.products[0], pos.transactions[0]]) Object.assign(record ?? {}, change)
    const products = await timeWork(() => pos.saveProducts())
    const transactions = await timeWork(() => pos.saveTransactions())
    return {
      'sale of 20 lines': sale.took,
      'the same records, bare': bare.took,
      'sale holds the page': sale.held,
      'saveProducts holds it': products.held,
      'saveTransactions holds it': transactions.held,
    }
  })
}

async function repeat(measure: () => Promise<Figures>): Promise<Figures[]> {
  const runs: Figures[] = []
  // One after the other: runs at the same time would slow each other down.
  while (runs.length < RUNS) runs.push(await measure())
  return runs
}

function medians(runs: readonly Figures[]): Figures {
  // Of 12, 9, 30, 11, 10, 14 and 13 the fourth in order counts, 12, and the slow 30 has no weight.
  // Without the comparator, sort would compare as text and put 10 before 9.
  const median = (name: string) => runs.map((run) => run[name] ?? 0).sort((a, b) => a - b)[Math.floor(RUNS / 2)]
  return Object.fromEntries(Object.keys(runs[0] ?? {}).map((name) => [name, Math.round(median(name) ?? 0)]))
}
