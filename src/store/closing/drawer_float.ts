import { type KlerkRecord, type PlainRecord, sumBy, toFiniteNumber, toPlainRecord } from '../../domain/index.js'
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
export function floatLeft(drawer: Drawer, terminalSlot: string): number | undefined {
  const typed = typedSinceClosing(drawer, terminalSlot)
  return typed ? toFiniteNumber(typed.cash) : floatOfClosings(drawer, terminalSlot)
}

/**
 * How much the float that was typed since the last closing lacks of what it should have been. A closing that comes later
 * from another tablet of this terminal says nothing about it.
 */
export function missingFloat(drawer: Drawer, terminalSlot: string): number {
  const { cash, recorded = cash } = typedSinceClosing(drawer, terminalSlot) ?? {}
  return toFiniteNumber(recorded) - toFiniteNumber(cash)
}

/** Keeps a float that somebody has typed, should its shift end before it has sold anything. */
export function withTypedFloat(drawer: Drawer, terminalSlot: string, cash: number) {
  // On a drawer that never had a closing, what was typed first.
  const recorded = floatOfClosings(drawer, terminalSlot) ?? typedSinceClosing(drawer, terminalSlot)?.recorded ?? cash
  const closingId = closingsOf(terminalSlot, drawer.klerkHistory)[0]?.id
  return { ...drawer.settings, typedFloat: { terminalSlot, cash, recorded, closingId } }
}

function typedSinceClosing({ klerkHistory, settings }: Drawer, terminalSlot: string): PlainRecord | undefined {
  const typed = toPlainRecord(settings.typedFloat)
  const isCurrent =
    typed.terminalSlot === terminalSlot && typed.closingId === closingsOf(terminalSlot, klerkHistory)[0]?.id
  return isCurrent ? typed : undefined
}

function floatOfClosings({ klerkHistory }: Drawer, terminalSlot: string): number | undefined {
  const closings = closingsOf(terminalSlot, klerkHistory)
  // Closings of older versions without a shift had no float of their own, but may have been paid out of.
  const known = closings.findIndex(({ initialCash, closingNumber }) => initialCash > 0 || closingNumber)
  const last = closings[known]
  if (!last) return undefined
  const taken = sumBy(closings.slice(0, known + 1), ({ cashRefundShortfall = 0 }) => cashRefundShortfall)
  return Math.max(0, last.initialCash - taken)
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
