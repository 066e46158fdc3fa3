import { determineCashStatus, formatRupiah, type KlerkRecord } from '../../domain/index.js'
import type { Tone } from '../../shell/page_elements.js'
import type { KlerkReconciliationState } from '../../store/closing/klerk_repository.js'

/** What moves the drawer's cash besides the sales, in the order of the formula. */
export const CASH_MOVEMENTS = [
  { figure: 'kasbonCashIn', sign: '+', term: 'Pelunasan Kasbon', row: 'klerk-result-kasbon-cashin' },
  { figure: 'supplierReturnCashIn', sign: '+', term: 'Retur Supplier Tunai', row: 'klerk-result-supret-cashin' },
  { figure: 'cashRefunds', sign: '-', term: 'Retur', row: 'klerk-result-refunds' },
  { figure: 'cashDropAmount', sign: '-', term: 'Tarik Kas', row: 'klerk-result-cashdrop' },
  { figure: 'drawerExpenseAmount', sign: '-', term: 'OPEX Laci', row: 'klerk-result-expense' },
  { figure: 'cashInFloat', sign: '-', term: 'Sudah di Modal', row: 'klerk-result-in-float' },
] as const

type CashMovements = Pick<
  KlerkReconciliationState,
  (typeof CASH_MOVEMENTS)[number]['figure'] | 'cashRefundShortfall' | 'overdrawnCash'
>

export interface Verdict {
  status: string
  /** The variance with its sign. */
  amount: string
  tone: Tone
}

/** The rows with an amount. What takes cash off may be less than nothing, and then adds it. */
export function cashMovementsOf(movements: CashMovements) {
  return CASH_MOVEMENTS.filter(({ figure }) => movements[figure] !== 0).map(({ figure, sign, ...movement }) => {
    const amount = movements[figure]
    return { ...movement, sign: amount < 0 ? '+' : sign, amount: Math.abs(amount) }
  })
}

const TONES = { KLOP: 'ok', LEBIH: 'plain', KURANG: 'warn' } as const

/** There is no tolerance: one rupiah too few is KURANG. */
export function verdictOn(variance: number): Verdict {
  const status = determineCashStatus(variance)
  const sign = { KLOP: '', LEBIH: '+', KURANG: '-' }[status]
  return { status, amount: sign + formatRupiah(Math.abs(variance)), tone: TONES[status] }
}

/** How the target came about, naming only what had an amount. A target stops at 0: the rest came from the float. */
export function formulaHint(movements: CashMovements): string {
  const terms = cashMovementsOf(movements).map(({ sign, term }) => ` ${sign} ${term}`)
  const formula = `(Penjualan Tunai${terms.join('')})`
  const { cashRefundShortfall, overdrawnCash } = movements
  const fromFloat = cashRefundShortfall - overdrawnCash
  return [
    formula,
    ...(fromFloat > 0 ? [`${formatRupiah(fromFloat)} diambil dari modal kas`] : []),
    ...(overdrawnCash > 0 ? [`${formatRupiah(overdrawnCash)} melebihi isi laci`] : []),
  ].join(' · ')
}

/** How a count may have gone wrong before it is locked for good: the float is in it, or a zero too few or too many. */
export type CountDoubt = 'float' | 'zeros'

/** What seems to be wrong with a count. An honest difference is none of it. */
export function doubtAbout(
  count: number,
  { expectedCash: due, drawerCash }: Pick<KlerkReconciliationState, 'expectedCash' | 'drawerCash'>,
): CountDoubt | undefined {
  const distanceTo = (sum: number) => Math.abs(count - sum)
  const isTenth = Math.abs(count * 10 - due) < due / 5
  const isTenfold = distanceTo(due * 10) < due * 2 && distanceTo(due * 10) < distanceTo(drawerCash)
  if (isTenth || isTenfold) return 'zeros'
  return distanceTo(drawerCash) < distanceTo(due) ? 'float' : undefined
}

export function turnoverOf({ totalSales, cashSales, qrisSales, edcSales, kasbonSales = 0 }: KlerkRecord): number {
  return totalSales ?? cashSales + qrisSales + edcSales + kasbonSales
}
