import { type KlerkRecord, sumBy, toFiniteNumber } from '../../domain/index.js'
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

/** What the closings have left of the last float that was counted; nothing where none ever was. */
export function floatLeft({ klerkHistory }: Pick<Drawer, 'klerkHistory'>, terminalSlot: string): number | undefined {
  const closings = closingsOf(terminalSlot, klerkHistory)
  const counted = closings.findIndex(({ initialCash }) => initialCash > 0)
  const last = closings[counted]
  if (!last) return undefined
  // A drawer that was counted without a shift has no float of its own, but may have been paid out of.
  const taken = sumBy(closings.slice(0, counted + 1), ({ cashRefundShortfall = 0 }) => cashRefundShortfall)
  return Math.max(0, last.initialCash - taken)
}

/** How many closings a terminal has seen with the next one. */
export function nextClosingNumber({ klerkHistory }: Pick<Drawer, 'klerkHistory'>, terminalSlot: string): number {
  return numberOf(closingsOf(terminalSlot, klerkHistory)[0]) + 1
}

/** The last one stored comes first, whatever the clock said. */
function closingsOf(terminalSlot: string, history: readonly KlerkRecord[]): KlerkRecord[] {
  return history.filter((closing) => closing.terminalSlot === terminalSlot).sort((a, b) => numberOf(b) - numberOf(a))
}

function numberOf(closing: KlerkRecord | undefined): number {
  return closing?.closingNumber ?? 0
}
