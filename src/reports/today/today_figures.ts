/*
 * Sums the records of a period into the figures of the shift report: turnover, profit, margin,
 * takings by payment and best sellers. It reads no shared state, so the result depends on its
 * arguments alone. Costs come from the records first, then from the catalogue or a usual margin.
 */
import {
  type CostLookup,
  catalogCosts,
  computeStockOpnameFinancialImpact,
  type KasbonRecord,
  netProfitOf,
  type ProductRecord,
  type ReturnRecord,
  refundWithoutTax,
  sumBy,
  summarizeExpenses,
  type TransactionRecord,
  totalsByPayment,
} from '../../domain/index.js'
import { bestSellers } from '../best_sellers.js'
import type { PeriodRecords } from '../period.js'

/* Unlike the reports tab, the shift report guesses a cost that nobody has entered. */

const USUAL_MARGIN = 0.2
const MOST_SELLERS = 5

export type TodayFigures = ReturnType<typeof computeTodayFigures>

export function computeTodayFigures(
  records: PeriodRecords,
  products: readonly ProductRecord[],
  debts: readonly KasbonRecord[],
) {
  const { transactions: sales, returns } = records
  const costs = catalogCosts(products)
  const { turnover, cash, qris, transfer, kasbon, downPayments } = totalsByPayment(sales, debts)
  const refunds = sumBy(returns, ({ totalRefund }) => totalRefund)
  // Refunds may belong to sales of earlier days and exceed the turnover. Sales of 50000 and
  // refunds of 80000 give 0 here, not -30000.
  const netTurnover = Math.max(0, turnover - refunds)
  const netProfit = netProfitOf({
    saleProfit: sumBy(sales, profitOf),
    returnLoss: sumBy(returns, (record) => refundWithoutTax(record) - restockedCostOf(record, costs)),
    opnameImpact: computeStockOpnameFinancialImpact(records.mutations, costs).profitImpact,
    wasteLoss: sumBy(records.wasteRecords, ({ totalLoss }) => totalLoss),
    drawerExpenses: summarizeExpenses(records.expenses).drawerTotal,
  })
  const cashless = [qris, transfer]
  const lines = sales.flatMap(({ items }) =>
    items.map(({ name, qty, price }) => ({ name: name || 'Produk', qty: qty || 1, price })),
  )
  // The margin is text with one decimal. It reads 0.0 when no turnover is left, which also avoids
  // a division by zero.
  return {
    saleCount: sales.length,
    refunds,
    netTurnover,
    netProfit,
    margin: (netTurnover > 0 ? (netProfit / netTurnover) * 100 : 0).toFixed(1),
    cash,
    downPayments,
    nonCash: { amount: sumBy(cashless, ({ amount }) => amount), count: sumBy(cashless, ({ count }) => count) },
    kasbon,
    sellers: bestSellers(lines, MOST_SELLERS),
  }
}

export function profitOf(sale: Pick<TransactionRecord, 'items' | 'payableAmount'> & { profit?: number }): number {
  // A stored profit wins even when it is 0, as only undefined leads to the calculation.
  if (sale.profit !== undefined) return sale.profit
  const costed = sale.items.filter(({ costPrice }) => costPrice > 0)
  // The guess is for sales in which no line has a cost: 50000 payable gives a profit of 10000.
  if (costed.length === 0) return Math.round(sale.payableAmount * USUAL_MARGIN)
  return sumBy(costed, ({ price, costPrice, qty }) => (price - costPrice) * (qty || 1))
}

function restockedCostOf({ restocked, items }: ReturnRecord, costs: CostLookup): number {
  if (!restocked) return 0
  return sumBy(items, (line) => {
    // The line's own cost comes first, and the catalogue is asked only if that is null or
    // undefined. A cost that isn't above zero is replaced by 80% of the price, so 10000 gives
    // 8000.
    const known = line.costPrice ?? costs(line)
    return (known > 0 ? known : Math.round(line.price * (1 - USUAL_MARGIN))) * (line.qty || 1)
  })
}
