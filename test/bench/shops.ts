import type { Page } from 'playwright-core'
import buildPages from '../journeys/build_pages.js'
import { type BuiltPages, servePages } from '../journeys/pages.js'
import { KOPI, openShop, sell, untilLoaded } from '../journeys/shop.js'
import { startStopwatch } from './stopwatch.js'

const RUNS = 7
const SHOPS = [
  { products: 500, sales: 2_000 },
  { products: 5_000, sales: 30_000 },
]

type Shop = (typeof SHOPS)[number]
type Figures = Record<string, number>

export async function measureShops(): Promise<void> {
  await buildPages()
  const pages = await servePages()
  const table: Record<string, Figures> = {}
  for (const shop of SHOPS) {
    const runs = await measureShop(pages, shop)
    for (const name of Object.keys(runs[0] ?? {})) {
      table[name] = { ...table[name], [`${shop.products} products, ${shop.sales} sales`]: median(runs, name) }
    }
  }
  await pages.close()
  console.log(`Milliseconds, medians of ${RUNS} runs`)
  console.table(table)
}

async function measureShop(pages: BuiltPages, shop: Shop): Promise<Figures[]> {
  const till = await openShop(pages)
  await fill(till, shop)
  await till.addInitScript(startStopwatch)
  const runs: Figures[] = []
  for (let run = 0; run < RUNS; run++) runs.push({ ...(await measureStart(till, shop)), ...(await measureSaves(till)) })
  await till.context().close()
  return runs
}

/** Gives the till the records of a long time: copies of those that it stored itself. */
async function fill(till: Page, shop: Shop): Promise<void> {
  await sell(till, 'TRX', [KOPI, 1], [KOPI, 1], [KOPI, 1])
  await till.evaluate(async ({ products, sales }) => {
    const { pos, posDB } = globalThis
    const repeat = <Row extends { id: string }>(rows: Row[], count: number, fields: Partial<Row> = {}): Row[] =>
      Array.from({ length: count }, (_, index) =>
        rows.map((row) => ({ ...row, ...fields, id: `${row.id}-${index}`, synced: true })),
      ).flat()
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

async function measureStart(till: Page, { products }: Shop): Promise<Figures> {
  await till.reload()
  const usable = await till.waitForFunction(
    (count) => document.getElementById('tab-pos') && globalThis.pos.products.length === count && performance.now(),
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
    for (const { 0: record } of [pos.products, pos.transactions])
      Object.assign(record ?? {}, { updatedAt: String(performance.now()) })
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

function median(runs: readonly Figures[], name: string): number {
  const sorted = runs.map((figures) => figures[name] ?? Number.NaN).sort((a, b) => a - b)
  return Number(sorted[Math.floor(sorted.length / 2)]?.toFixed(1))
}
