import { toFiniteNumber } from '../../domain/index.js'
import type { POSStore } from '../state/pos_state.js'

export const USUAL_OPENING_CASH = 200_000

type Drawer = Pick<POSStore, 'activeShift' | 'klerkHistory' | 'settings'>

/** What a drawer is taken to have begun with when no shift says so. */
export function defaultOpeningCash({ settings }: Pick<POSStore, 'settings'>): number {
  return toFiniteNumber(settings.defaultInitialCash ?? settings.initialCash ?? USUAL_OPENING_CASH, USUAL_OPENING_CASH)
}

/** The change in a terminal's drawer: that of the open shift, else what the last closing has left of it. */
export function drawerFloat(drawer: Drawer, terminalSlot: string): number {
  return drawer.activeShift?.initialCash ?? floatLeft(drawer, terminalSlot) ?? defaultOpeningCash(drawer)
}

/** Nothing where the last shift had no change of its own, which tells nothing about the drawer. */
export function floatLeft({ klerkHistory }: Pick<Drawer, 'klerkHistory'>, terminalSlot: string): number | undefined {
  const last = klerkHistory.find((closing) => closing.terminalSlot === terminalSlot)
  return last && last.initialCash > 0 ? Math.max(0, last.initialCash - (last.cashRefundShortfall ?? 0)) : undefined
}
