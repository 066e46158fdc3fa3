/*
 * Makes the demo shop's tables and saves them through the primary endpoint. The account marks a
 * finished fill: it is looked up first and created last. In between, the tables are worked out in
 * memory from a single time, with sales and stock documents leading to stock levels, movements and
 * cash rows, and are saved in one transaction.
 */
import type { StoreAccounts } from '../accounts/store_accounts.js'
import type { Endpoint } from '../database/endpoint.js'
import { saveRows } from '../rest/rows.js'
import { cashTables } from './cash_rows.js'
import { demoProducts } from './goods.js'
import { demoSales } from './sales.js'
import { closingAt, demoShifts } from './shifts.js'
import { CASHIER, MEMBERS, SHOP, STORE_HEAD } from './shop.js'
import { employeeRow, memberRow, productRow, saleRow } from './shop_rows.js'
import * as stock from './stock_rows.js'

export type DemoShop = typeof SHOP

/** Fills a small shop once; what happened in it since then stays. */
export async function fillDemo(primary: Endpoint, accounts: StoreAccounts): Promise<DemoShop> {
  const [existing] = await accounts.find(SHOP.id)
  if (existing) return SHOP

  await primary.run(async (tx) => {
    for (const [table, rows] of Object.entries(demoTables(new Date()))) await saveRows(tx, table, rows)
  })
  // This comes after the transaction, so a fill that failed leaves no account behind and the next
  // call tries again.
  await accounts.create(SHOP)
  return SHOP
}

export function demoTables(now: Date) {
  const products = demoProducts(SHOP.id)
  const shifts = demoShifts(now)
  const sales = demoSales({ products, members: MEMBERS, morning: CASHIER, evening: STORE_HEAD }, now)
  const returns = stock.returns(sales, now)
  const deliveries = stock.deliveries(products, now)
  const repacks = stock.repacks(products, now)
  const writeOffs = stock.writeOffs(products, now)
  const claims = stock.claims(products, now)
  const counts = stock.counts(products, now)
  const later = [sales.map(stock.saleDocument), returns, deliveries, repacks, writeOffs, claims, counts].flat()
  // The opening delivery is worked out from the later documents, so it has to be made after them,
  // though it stands first in the list. Stock levels and movements are both taken from that full
  // list, which keeps them in step.
  const opening = stock.openingDelivery(products, later, now)
  const documents = [opening, ...later]
  return {
    employees: SHOP.staff.map(employeeRow),
    members: MEMBERS.map((member) => memberRow(member, sales)),
    products: products.map((product) => productRow(product, stock.stockOf(product, documents))),
    transactions: sales.map((sale) => ({ ...saleRow(sale), klerk_id: closingAt(shifts, sale.at) })),
    stock_mutations: documents.flatMap(stock.movementRows),
    lpb_records: rowsOf([opening, ...deliveries]),
    returns: rowsOf(returns),
    repack_logs: rowsOf(repacks),
    waste_records: rowsOf(writeOffs),
    supplier_returns: rowsOf(claims),
    ...cashTables(shifts, sales, returns, now),
  }
}

/**
 * Only the id and the row's columns are saved; the document's other fields serve the calculations.
 */
function rowsOf(documents: stock.StockDocument[]): object[] {
  return documents.map(({ id, row }) => ({ id, ...row }))
}
