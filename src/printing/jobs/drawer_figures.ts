import { sumBy, totalsByPayment } from '../../domain/index.js'
import { instalmentTotals } from '../../store/closing/instalment_totals.js'
import type { POSStore } from '../../store/state/pos_state.js'
import type { Fields } from '../fields.js'

/** A closing of an older till or from the backend lacks figures of its report; the records that it counted have them. */
export function countedFigures(closing: Fields, state: POSStore): object {
  const id = closing.text('id')
  const isCounted = ({ klerkId }: { klerkId?: string | null }) => id !== '' && klerkId === id
  const sales = state.transactions.filter(isCounted)
  const { kasbonCashIn, kasbonBankIn } = instalmentTotals(state.kasbonPayments.filter(isCounted))
  const claims = state.supplierReturns.filter(isCounted)
  return {
    totalTrxCount: closing.given('totalTrxCount') ?? closing.given('trxCount') ?? sales.length,
    kasbonCashIn: closing.given('kasbonCashIn') ?? kasbonCashIn,
    kasbonBankIn: closing.given('kasbonBankIn') ?? kasbonBankIn,
    supplierReturnCashIn: closing.given('supplierReturnCashIn') ?? sumBy(claims, ({ totalClaim }) => totalClaim),
    kasbonSales: closing.given('kasbonSales') ?? totalsByPayment(sales, state.kasbonRecords).kasbon.amount,
  }
}

/** A cash drop stores no shift number: it is that of its closing, or the open one when it was made in that. */
export function shiftOfDrop(drop: Fields, { klerkHistory, activeShift }: POSStore): string | undefined {
  if (drop.text('shift')) return drop.text('shift')
  const closingId = drop.text('klerkId')
  if (closingId) return klerkHistory.find(({ id }) => id === closingId)?.shift.replace(/^shift\s*/i, '')
  if (!activeShift || drop.text('terminal') !== activeShift.terminalSlot) return undefined
  const shiftOpenedAt = drop.text('shiftOpenedAt')
  const isOfOpenShift = shiftOpenedAt
    ? shiftOpenedAt === activeShift.openedAt
    : Date.parse(drop.text('timestamp')) >= Date.parse(activeShift.openedAt)
  return isOfOpenShift ? activeShift.shift : undefined
}
