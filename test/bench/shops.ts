import type { Page } from 'playwright-core'
import type { ProductRecord } from '../../src/domain/index.js'
import { inPage, openTill, sell } from '../journeys/support/till.js'
import { product } from '../support/samples.js'

export interface BenchShop {
  name: string
  products: number
  /** Of three lines each, 200 a day up to yesterday, all closed; each line has its movement. */
  sales: number
  /** Whether the backend has the sales. A shop whose sales are unsent doesn't reach it. */
  isOnline: boolean
}

export const SHOPS: readonly BenchShop[] = [
  { name: 'small', products: 500, sales: 2_000, isOnline: true },
  { name: 'large', products: 5_000, sales: 30_000, isOnline: true },
  { name: 'unsent', products: 500, sales: 3_000, isOnline: false },
]

export function catalogOf({ products }: BenchShop): ProductRecord[] {
  return Array.from({ length: products }, (_, index) =>
    product(`P${index}`, {
      name: `Barang ${index}`,
      barcode: String(8_990_000_000_000 + index),
      category: `Rak ${index % 20}`,
      costPrice: 3500,
      priceA: 5000,
      stock: 100_000,
    }),
  )
}

/** Gives the device the records of a long time: copies of a sale that the till stored itself. */
export async function fillHistory(till: Page, shop: BenchShop): Promise<void> {
  await openTill(till)
  const lines = catalogOf({ ...shop, products: 3 }).map((each): [ProductRecord, number] => [each, 1])
  await sell(till, 'TRX-MODEL', ...lines)
  await inPage(
    till,
    async ({ pos, posDB, __localDate }, { sales: count, isOnline: synced }) => {
      const [sale] = pos.transactions
      const [movement] = pos.mutations
      if (!sale || !movement) throw new Error('The till made no sale.')
      const sales = Array.from({ length: count }, (_, index) => {
        const day = 1 + Math.floor(index / 200)
        const at = new Date(new Date().setHours(21, 0, 0, 0) - day * 86_400_000 - (index % 200) * 240_000)
        const items = sale.items.map((item, line) => {
          const { id = '', name = '', barcode = '' } = pos.products[(index * 3 + line) % pos.products.length] ?? {}
          return { ...item, id, productId: id, name, barcode }
        })
        const id = `TRX-${at.getTime()}`
        const when = { date: __localDate(at), createdAt: at.toISOString() }
        return { ...sale, ...when, id, invoiceNumber: id, items, synced, klerked: true, klerkId: `KLERK-${day}` }
      })
      const movements = sales.flatMap(({ id, date, createdAt, items }) =>
        items.map(({ productId, name: productName, barcode }, line) => {
          return { ...movement, id: `MUT-${id}-${line}`, productId, productName, barcode, date, createdAt, synced }
        }),
      )
      const written = await Promise.all([posDB.putMany('transactions', sales), posDB.putMany('mutations', movements)])
      if (written.includes(false)) throw new Error('The history could not be stored.')
    },
    shop,
  )
  // This start writes the mirrors, which every start of a real shop finds.
  await openTill(till)
}
