import { type KlerkRecord, sumBy, toFiniteNumber, toPlainRecord } from '../../domain/index.js'
import type { POSStore } from '../state/pos_state.js'

export const USUAL_OPENING_CASH = 200_000

type Drawer = Pick<POSStore, 'klerkHistory' | 'settings'>

/** What a drawer is taken to have begun with when nothing else says so. */
export function defaultOpeningCash({ settings }: Pick<POSStore, 'settings'>): number {
  return toFiniteNumber(settings.defaultInitialCash ?? settings.initialCash ?? USUAL_OPENING_CASH, USUAL_OPENING_CASH)
}

/** The change in a terminal's drawer beneath what no closing has counted: that of the open shift, else what is left. */
export function drawerFloat(drawer: Drawer & Pick<POSStore, 'activeShift'>, terminalSlot: string): number {
  return drawer.activeShift?.initialCash ?? floatLeft(drawer, terminalSlot) ?? defaultOpeningCash(drawer)
}

/** The float that was typed since the last closing, else what that has left of the one before. */
export function floatLeft({ klerkHistory, settings }: Drawer, terminalSlot: string): number | undefined {
  const closings = closingsOf(terminalSlot, klerkHistory)
  const typed = toPlainRecord(settings.typedFloat)
  if (typed.terminalSlot === terminalSlot && typed.closingId === closings[0]?.id) return toFiniteNumber(typed.cash)

  // Closings of older versions without a shift had no float of their own, but may have been paid out of.
  const known = closings.findIndex(({ initialCash, closingNumber }) => initialCash > 0 || closingNumber)
  const last = closings[known]
  if (!last) return undefined
  const taken = sumBy(closings.slice(0, known + 1), ({ cashRefundShortfall = 0 }) => cashRefundShortfall)
  return Math.max(0, last.initialCash - taken)
}

/** Keeps a float that somebody has typed, should its shift end before it has sold anything. */
export function withTypedFloat({ klerkHistory, settings }: Drawer, terminalSlot: string, cash: number) {
  return { ...settings, typedFloat: { terminalSlot, cash, closingId: closingsOf(terminalSlot, klerkHistory)[0]?.id } }
}

/** How many closings a terminal has seen with the next one. */
export function nextClosingNumber({ klerkHistory }: Pick<Drawer, 'klerkHistory'>, terminalSlot: string): number {
  return numberOf(closingsOf(terminalSlot, klerkHistory)[0]) + 1
}

/** The last one stored comes first, whatever the clock said. */
export function closingsOf(terminalSlot: string | undefined, history: readonly KlerkRecord[]): KlerkRecord[] {
  return history.filter((closing) => closing.terminalSlot === terminalSlot).sort((a, b) => numberOf(b) - numberOf(a))
}

function numberOf(closing: KlerkRecord | undefined): number {
  return closing?.closingNumber ?? 0
}
