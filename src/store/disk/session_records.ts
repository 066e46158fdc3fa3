import { type CartItemData, formatDateIsoLocal, normalizeRecordDate } from '../../domain/index.js'

/** The open shift of this terminal. */
export interface ActiveShiftRecord {
  status: string
  /** "1", "2" or "3". */
  shift: string
  initialCash: number
  cashierNik: string
  cashierName: string
  cashierRole: string
  terminalSlot: string
  openedAt: string
  /** What no closing had counted when the float was: its cash lay in the drawer, so the float has it. */
  inFloat?: { ids: string[] }
  /** The cashier whose shift an official took over in an emergency. */
  previousCashierNik?: string | null
  takenOverFrom?: string | null
}

/** What stands for the opening of a shift in a record of an owner who moves a drawer's cash without one. */
export const BETWEEN_SHIFTS = 'NONE'

export function shiftMark(shift: ActiveShiftRecord | null | undefined): string {
  return shift?.openedAt ?? BETWEEN_SHIFTS
}

export interface ClosingDays {
  first: string
  last: string
}

/** The night shift closes the day after it opened, and what left the drawer before midnight counts as well. */
export function closingDays(shift?: ActiveShiftRecord | null, lastDay?: string): ClosingDays {
  const last = lastDay || formatDateIsoLocal()
  const opened = shift?.status === 'OPEN' ? normalizeRecordDate(shift.openedAt) : ''
  return { first: opened !== '' && opened < last ? opened : last, last }
}

/** The parked cart. */
export interface PendingCart {
  time: string
  timestamp: number
  cart: CartItemData[]
  /** The member whose sale this is. */
  memberId?: string
  totals: {
    subtotal: number
    totalQty: number
    totalItems: number
    discountAmount: number
    grandTotal: number
    finalTotal: number
  }
}

export interface ActiveDiscount {
  type: string
  value: number
  reason: string
}
