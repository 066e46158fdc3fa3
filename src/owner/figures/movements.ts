/*
 * Selects, sorts and describes stock movements. The selectors read the dashboard's list, while
 * sorting and describing work on what they are given. isManualCorrection is the one test for
 * corrections: it keeps them out of the stock counts and gives them a label of their own. Sorting
 * returns a new list and leaves the given one in its order.
 */
import { compareNames, type StockMutationRecord, signedQuantity } from '../../domain/index.js'
import type { Tone } from '../../shell/page_elements.js'
import { inPeriodOrLater } from '../data/filters.js'
import { formatQuantity } from '../data/formats.js'
import { dashboardData } from '../data/state.js'
import { unitOfProduct } from '../data/units.js'
import { ascendingBy, descendingBy } from './sorted_by.js'

type Movements = readonly StockMutationRecord[]

/**
 * Label and tone for types that need no look at the rest of the record. A type that isn't here,
 * such as ADJUST or SO_ADJUSTMENT, takes the second way through describeMovement, where the stored
 * sign decides.
 */
const KINDS = new Map<string, [label: string, tone: Tone]>([
  ['IN_SUPPLIER', ['Masuk (LPB)', 'ok']],
  ['OUT_SALE', ['Jual Kasir', 'warn']],
  ['RETURN_SALE', ['Retur Restok', 'info']],
  ['SO_PLUS', ['SO Lebih (+)', 'plain']],
  ['SO_MINUS', ['SO Kurang (-)', 'bad']],
  ['OUT_DAMAGE', ['Rusak/Kadaluwarsa', 'bad']],
  ['OUT_REPACK', ['Bahan Repack', 'warn']],
  ['IN_REPACK', ['Hasil Repack', 'info']],
  ['OUT_SUPPLIER_RETURN', ['Retur Supplier', 'warn']],
  ['IN_SUPPLIER_REPLACEMENT', ['Ganti Supplier', 'ok']],
])

const COUNT_TYPES = ['SO_PLUS', 'SO_MINUS', 'SO_ADJUSTMENT']

export interface MovementLook {
  label: string
  labelTone: Tone
  /** "-2 pcs" */
  quantity: string
  quantityTone: Tone
}

export function getFilteredMutations(): StockMutationRecord[] {
  return inPeriodOrLater(dashboardData.mutations)
}

/** Every count that is loaded, whatever the period. */
export function getFilteredStockOpname(): StockMutationRecord[] {
  // Corrections are ruled out before the note is read, because a correction whose note mentions a
  // stock opname would otherwise pass as a count.
  return dashboardData.mutations.filter(
    (movement) =>
      !isManualCorrection(movement) &&
      (COUNT_TYPES.includes(movement.type) || /stock opname|penyesuaian so/i.test(movement.note)),
  )
}

/** The normaliser has given this type to every correction and every reversed receipt, however it was stored. */
export function isManualCorrection({ type }: StockMutationRecord): boolean {
  return type === 'ADJUST'
}

export function isSurplus({ type, qty }: StockMutationRecord): boolean {
  // The two fixed types decide whatever the sign of qty; another type is a surplus only above 0.
  // So SO_MINUS with 5 is none, while SO_ADJUSTMENT with 5 is one.
  return type === 'SO_PLUS' || (type !== 'SO_MINUS' && qty > 0)
}

export function sortMovements(movements: Movements, order: string): Movements {
  if (order === 'name_asc') return [...movements].sort((a, b) => compareNames(a.productName, b.productName))
  // What doesn't end in _asc runs downwards, and what doesn't start with qty goes by time.
  // Quantities are compared by size alone: under qty_asc, -8 comes after 3.
  const sort = order.endsWith('_asc') ? ascendingBy : descendingBy
  return sort(movements, order.startsWith('qty') ? ({ qty }) => Math.abs(qty) : momentOf)
}

/** The newest movements. Only the days that they lie in are sorted, not the whole history. */
export function latestMovements(movements: Movements, count: number): Movements {
  const ofDay = new Map<string, StockMutationRecord[]>()
  for (const movement of movements) {
    const others = ofDay.get(movement.date)
    if (others) others.push(movement)
    else ofDay.set(movement.date, [movement])
  }
  // Whole days are taken until count is reached, since the movements within a day are not yet in
  // order and can't be cut before the sort. With a count of 5 and days of 3, 4 and 6 movements,
  // the first two days give 7, of which the newest 5 stay.
  let recent: Movements = []
  for (const [, day] of descendingBy([...ofDay], ([date]) => Date.parse(date) || 0)) {
    if (recent.length < count) recent = recent.concat(day)
  }
  return sortMovements(recent, 'date_desc').slice(0, count)
}

/** A known kind decides the sign itself: its quantity was stored now with one, now without. */
export function describeMovement(movement: StockMutationRecord): MovementLook {
  const { type, qty, productId } = movement
  const amount = formatQuantity(Math.abs(qty), unitOfProduct(productId))
  const [label, tone] = KINDS.get(type) ?? []
  if (label && tone) {
    // signedQuantity is asked about 1 instead of qty, so that only the type decides. The amount
    // was formatted without a sign, so -4 and 4 of one type look the same.
    const quantity = `${signedQuantity(type, 1) > 0 ? '+' : '-'}${amount}`
    return { label, labelTone: tone, quantity, quantityTone: tone }
  }
  // Here the stored sign is all there is to go by, and 0 counts as plus.
  return {
    label: isManualCorrection(movement) ? `${nameOfCorrection(movement)} · Non-Laba` : type || 'Mutasi',
    labelTone: 'plain',
    quantity: `${qty >= 0 ? '+' : '-'}${amount}`,
    quantityTone: qty >= 0 ? 'ok' : 'bad',
  }
}

function nameOfCorrection({ id, note, qty }: StockMutationRecord): string {
  // A reversed receipt has the same type as a manual correction, so only its id or its note can
  // tell them apart; either is enough.
  if (/^MUT-VOID-/i.test(id) || /(pembatalan|batal) lpb/i.test(note)) return 'Batal LPB'
  return `Koreksi Manual (${qty >= 0 ? '+' : '-'})`
}

/** A till writes its times with dots, "14.05.09". What can't be read counts as the oldest. */
function momentOf({ date, time }: StockMutationRecord): number {
  // With colons in place of the dots the text parses as local time. An empty time stands for
  // midnight, which makes the movement one of the oldest of its day.
  return Date.parse(`${date}T${time.replaceAll('.', ':') || '00:00:00'}`) || 0
}
