import type { Endpoint } from '../endpoint.js'
import { saveRows } from '../rows.js'
import type { StoreAccounts } from '../store_accounts.js'
import { demoProducts, type Product } from './goods.js'
import { demoSales, type Sale, startOfDay } from './sales.js'
import { CASHIER, MEMBERS, SHOP, STORE_HEAD } from './shop.js'
import * as rows from './shop_rows.js'

export type DemoShop = typeof SHOP

/** Fills a small shop once; what happened in it since then stays. */
export async function fillDemo(primary: Endpoint, accounts: StoreAccounts): Promise<DemoShop> {
  const [existing] = await accounts.find(SHOP.id)
  if (existing) return SHOP

  const now = new Date()
  const products = demoProducts(SHOP.id)
  const sales = demoSales({ products, members: MEMBERS, morning: CASHIER, evening: STORE_HEAD }, now)
  const delivery = {
    at: hoursAfter(startOfDay(now, -13), 6),
    lines: products.map((product) => ({ product, qty: soldQuantity(product, sales) + remainingStock(product) })),
  }
  const tables = {
    employees: SHOP.staff.map(rows.employeeRow),
    products: products.map((product) => rows.productRow(product, remainingStock(product))),
    lpb_records: [rows.receiptRow(delivery)],
    transactions: sales.map(rows.saleRow),
    stock_mutations: [...rows.receiptMovementRows(delivery), ...sales.flatMap(rows.saleMovementRows)],
    members: MEMBERS.map((member) => rows.memberRow(member, sales)),
    kasbon_records: sales.filter((sale) => sale.paymentMethod === 'KASBON').map(rows.kasbonRow),
    expenses: [
      rows.expenseRow(hoursAfter(startOfDay(now, -12), 9), 'Plastik & Kertas Struk', 48_000, 'DRAWER', 'Kantong'),
      rows.expenseRow(hoursAfter(startOfDay(now, -8), 10), 'Listrik & Air', 350_000, 'OWNER', 'Token listrik'),
      rows.expenseRow(hoursAfter(startOfDay(now, -5), 12), 'Gaji & Uang Makan', 60_000, 'DRAWER', 'Makan siang kasir'),
      rows.expenseRow(hoursAfter(startOfDay(now, -1), 15), 'Transport & Parkir', 15_000, 'DRAWER', 'Antar galon'),
    ],
  }
  await primary.run(async (tx) => {
    for (const [table, records] of Object.entries(tables)) await saveRows(tx, table, records)
  })
  await accounts.create(SHOP)
  return SHOP
}

function soldQuantity(product: Product, sales: Sale[]): number {
  const lines = sales.flatMap((sale) => sale.lines).filter((line) => line.product === product)
  return lines.reduce((sum, line) => sum + line.qty, 0)
}

/** Plenty of what sells well; a few goods are running out. */
function remainingStock({ barcode, demand }: Product): number {
  return Number(barcode) % 10 === 0 ? 2 : 6 + demand * 5
}

function hoursAfter(day: Date, hours: number): Date {
  return new Date(day.getTime() + hours * 3_600_000)
}
