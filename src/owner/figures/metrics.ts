/*
 * Works out the turnover, profit and counts of a period from lists that the caller hands in or the
 * dashboard supplies. One cost map is built first and shared by sales, returns, waste and stock
 * counts, so a record without a cost of its own is priced from the same source in each. Turnover
 * and profit then run apart: turnover is the sales less points and refunds, while profit starts
 * from the margin of each sale and goes through netProfitOf with the losses.
 */
import {
  amountOf,
  computeStockOpnameFinancialImpact,
  type ExpenseRecord,
  firstNonBlankText,
  isStockOpnameMutation,
  netProfitOf,
  optionalAmount,
  type ProductRecord,
  type ReturnRecord,
  type StockMutationRecord,
  sumBy,
  summarizeExpenses,
  type TransactionRecord,
  toPlainRecord,
  type WasteRecord,
} from '../../domain/index.js'
import { getFilteredExpenses, getFilteredReturns, getFilteredTransactions, inPeriod } from '../data/filters.js'
import { dashboardData } from '../data/state.js'
import {
  buildProductCostMap,
  getTrxNetProfit,
  getTrxPointDiscount,
  grandTotalOf,
  linesOf,
  type ProductCostMap,
  piecesSold,
  priceOf,
  qtyOf,
  unitCostOfLine,
} from './sale_money.js'
import { isLowOnStock } from './stock_cover.js'

export interface FinancialMetrics {
  totalOmzetGross: number
  totalPointDiscount: number
  totalRefund: number
  /** What the sales came to, less points and refunds. */
  totalOmzetNet: number
  /** Less returns, missing stock, waste and what was spent from the drawer. */
  totalProfitNet: number
  /**
   * Whole percent of totalOmzetNet: a profit of 15,000 on 75,000 gives 20. A loss makes it
   * negative, and without turnover it is 0.
   */
  marginPct: number
  totalTransactions: number
  totalItems: number
  /**
   * Net turnover per sale, so points and refunds lower it; 0 without sales.
   */
  basketSize: number
  lowStockCount: number
  totalReturnsCount: number
  totalExpenses: number
  drawerExpenses: number
  /** Paid from the owner's own funds: reported, but no loss of the shop. */
  ownerExpenses: number
  expenseCount: number
  /** What the counts cost; a surplus never raises the profit. */
  soCostAdjustment: number
  soCount: number
  soNetPcs: number
  soRawNetCost: number
}

/** A list that isn't given is the dashboard's, under its filters. */
export function calculateFinancialMetrics(
  sales: readonly TransactionRecord[] = getFilteredTransactions(),
  returns: readonly ReturnRecord[] = getFilteredReturns(),
  products: readonly ProductRecord[] = dashboardData.products,
  mutations: readonly StockMutationRecord[] = countsOfPeriod(),
  waste: readonly WasteRecord[] = inPeriod(dashboardData.wasteRecords, ['date', 'createdAt', 'timestamp'], 'drops'),
  expenses: readonly ExpenseRecord[] = getFilteredExpenses(),
): FinancialMetrics {
  const costs = buildProductCostMap(products)
  const totalOmzetGross = sumBy(sales, grandTotalOf)
  const totalPointDiscount = sumBy(sales, getTrxPointDiscount)
  const totalRefund = sumBy(returns, (each) => amountOf(toPlainRecord(each), REFUND_FIELDS))
  // Refunds can outweigh the sales that are handed in, so the result stops at 0. With 100,000
  // gross, 5,000 in points and 20,000 refunded it is 75,000.
  const totalOmzetNet = Math.max(0, totalOmzetGross - totalPointDiscount - totalRefund)

  // Filtered here as well, since a caller may hand in mutations of every kind; soCount is the
  // length of this list.
  const counts = mutations.filter(isStockOpnameMutation)
  const opname = computeStockOpnameFinancialImpact(counts, (count) => costOfProductIn(count, costs))
  const spent = summarizeExpenses(expenses)
  // getTrxNetProfit has already taken the points off, so they must not be subtracted here again.
  // Refunds come in only through returnLoss.
  const totalProfitNet = netProfitOf({
    saleProfit: sumBy(sales, (sale) => getTrxNetProfit(sale, costs)),
    returnLoss: sumBy(returns, (each) => profitLostTo(each, costs)),
    opnameImpact: opname.profitImpact,
    wasteLoss: sumBy(waste, (each) => lossOf(each, costs)),
    drawerExpenses: spent.drawerTotal,
  })

  return {
    totalOmzetGross,
    totalPointDiscount,
    totalRefund,
    totalOmzetNet,
    totalProfitNet,
    marginPct: totalOmzetNet > 0 ? Math.round((totalProfitNet / totalOmzetNet) * 100) : 0,
    totalTransactions: sales.length,
    totalItems: piecesSold(sales),
    basketSize: sales.length > 0 ? Math.round(totalOmzetNet / sales.length) : 0,
    lowStockCount: products.filter(isLowOnStock).length,
    totalReturnsCount: returns.length,
    totalExpenses: spent.totalActive,
    drawerExpenses: spent.drawerTotal,
    ownerExpenses: spent.ownerTotal,
    expenseCount: spent.activeCount,
    soCostAdjustment: opname.profitImpact,
    soCount: counts.length,
    soNetPcs: opname.netPcs,
    soRawNetCost: opname.rawNetCost,
  }
}

/**
 * profitLostTo asks for the first two names only, and adds up the lines when neither gives an
 * amount.
 */
const REFUND_FIELDS = ['totalRefund', 'total_refund', 'refundAmount', 'refund_amount']

function countsOfPeriod(): StockMutationRecord[] {
  return inPeriod(dashboardData.mutations.filter(isStockOpnameMutation), ['date', 'timestamp', 'createdAt'], 'drops')
}

/** Goods that went back on the shelf keep their cost. Tax on top of the price was never a profit, and is no loss. */
function profitLostTo(returned: ReturnRecord, costs: ProductCostMap): number {
  // Without a stated refund each line counts with its subtotal, or with price times quantity where
  // the subtotal is 0 or absent.
  const lines = linesOf(returned)
  const refund =
    optionalAmount(toPlainRecord(returned), 'totalRefund', 'total_refund') ??
    sumBy(lines, (line) => amountOf(line, ['subtotal']) || priceOf(line) * qtyOf(line))
  const ownRefund = refund - Math.round(sumBy(lines, (line) => amountOf(line, ['tax'])))
  // Only an explicit false means that the goods are lost; a return that doesn't say counts as
  // restocked. Two pieces refunded with 20,000 that cost 7,000 each lose 6,000 when they are
  // restocked, and 20,000 when they are not.
  if (returned.restocked === false) return ownRefund
  return ownRefund - sumBy(lines, (line) => unitCostOfLine(line, costs) * qtyOf(line))
}

/**
 * A stated total goes before a calculated one, and the recorded unit cost before the product's
 * cost. Three pieces at 2,000 without a total lose 6,000; a total of 0 counts as not stated.
 */
function lossOf(waste: WasteRecord, costs: ProductCostMap): number {
  const record = toPlainRecord(waste)
  const unitCost = amountOf(record, ['costPrice', 'cost_price']) || costOfProductIn(record, costs)
  return amountOf(record, ['totalLoss', 'total_loss']) || unitCost * qtyOf(record)
}

/** Asks for the first name that the record gives its product, and for no other. */
function costOfProductIn(record: object, costs: ProductCostMap): number {
  // The ids come before barcode and name, because in the cost map a later product overwrites an
  // earlier one that shares its key.
  const names = ['productId', 'product_id', 'barcode', 'productName', 'product_name']
  // A product that the map doesn't know costs 0, which keeps undefined out of the sums.
  return costs.get(firstNonBlankText(toPlainRecord(record), ...names) ?? '') ?? 0
}
