/*
 * Turns the records of a period, and separately the current stock, into the numbers of the reports
 * tab. It reads no shared state: records and products come in as arguments and plain totals go
 * out. The small helpers at the end settle the cost or loss of a single record, and the two
 * exported calculations add these up.
 */
import {
  type CostLookup,
  catalogCosts,
  computeStockOpnameFinancialImpact,
  costOfLines,
  isCancelledRecord,
  netProfitOf,
  type ProductRecord,
  type ReturnRecord,
  refundWithoutTax,
  sumBy,
  summarizeExpenses,
  type TransactionRecord,
  type WasteRecord,
} from '../../domain/index.js'
import type { PeriodRecords } from '../period.js'

export type ReportFigures = ReturnType<typeof computeReportFigures>

export function computeReportFigures(records: PeriodRecords, products: readonly ProductRecord[]) {
  const { transactions: sales, returns, mutations } = records
  const costs = catalogCosts(products)
  const grossTurnover = sumBy(sales, ({ grandTotal }) => grandTotal)
  const refunds = sumBy(returns, ({ totalRefund }) => totalRefund)
  // Sales of 100,000 with 5,000 paid in points and 20,000 refunded leave 75,000. Refunds larger
  // than the period's sales give 0, not a negative turnover.
  const netTurnover = Math.max(0, grossTurnover - sumBy(sales, ({ pointDiscount }) => pointDiscount) - refunds)
  // Goods that are back on the shelf were never sold: their cost leaves the cost of sales, and isn't lost.
  const restockedCost = sumBy(returns, (record) => restockedCostOf(record, costs))
  const opname = computeStockOpnameFinancialImpact(mutations, costs)
  const parts = {
    saleProfit: sumBy(sales, ({ profit }) => profit),
    returnLoss: sumBy(returns, refundWithoutTax) - restockedCost,
    opnameImpact: opname.profitImpact,
    wasteLoss: sumBy(records.wasteRecords, lossOf),
    drawerExpenses: summarizeExpenses(records.expenses).drawerTotal,
  }
  // Unlike turnover and cost, net profit is not held at 0 here, so a loss can show and make the
  // margin negative.
  const netProfit = netProfitOf(parts)
  // Cancelled receipts leave both the received value and the count.
  const received = records.lpbRecords.filter((receipt) => !isCancelledRecord(receipt))
  return {
    grossTurnover,
    refunds,
    netTurnover,
    netCost: Math.max(0, sumBy(sales, costOfSale) - restockedCost),
    ...parts,
    netProfit,
    margin: netTurnover > 0 ? Math.round((netProfit / netTurnover) * 100) : 0,
    opnamePieces: opname.netPcs,
    opnameCount: mutations.length,
    saleCount: sales.length,
    pieces: sumBy(sales, piecesOf),
    receivedValue: sumBy(received, ({ totalValue }) => totalValue),
    receivedCount: received.length,
  }
}

/** What is on the shelves now, whatever the period. */
export function computeValuation(products: readonly ProductRecord[]) {
  const active = products.filter(({ isActive }) => isActive)
  // Negative stock counts as 0, so an oversold product doesn't lower the value of the others. With
  // a price of 1 the same sum gives the number of pieces.
  const worth = (priceOf: (product: ProductRecord) => number) =>
    sumBy(active, (product) => Math.max(0, product.stock) * priceOf(product))
  const cost = worth(({ costPrice }) => costPrice)
  const retail = worth(({ price }) => price)
  return {
    skuCount: active.length,
    quantity: worth(() => 1),
    cost,
    retail,
    profit: retail - cost,
    margin: (retail > 0 ? ((retail - cost) / retail) * 100 : 0).toFixed(1),
  }
}

export function piecesOf({ items }: { items: readonly { qty: number }[] }): number {
  return sumBy(items, ({ qty }) => qty)
}

/** The other till's sales come without a total cost, and their profit has lost discount and points. */
function costOfSale({ totalCost, items, subtotal, grandTotal, profit }: TransactionRecord): number {
  // A stored cost of 0 is kept, since `??` passes over only null and undefined. If the lines give
  // no cost either, it is derived: a subtotal of 50,000 with a profit of 12,000 gives 38,000.
  return totalCost ?? (costOfLines(items) || Math.max(0, (subtotal || grandTotal) - profit))
}

function restockedCostOf({ restocked, items }: ReturnRecord, costs: CostLookup): number {
  // Goods that did not go back on the shelf give 0, so their cost stays in the cost of sales.
  return restocked ? costOfLines(items, costs) : 0
}

function lossOf({ totalLoss, costPrice, qty }: WasteRecord): number {
  // A missing or zero loss is worked out from the cost price: 3 pieces at 2,000 make 6,000.
  return Math.max(0, totalLoss || costPrice * qty)
}
