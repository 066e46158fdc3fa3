import {
  type KlerkRecord,
  type ReturnRecord,
  resolveActiveTerminalSlot,
  type TransactionRecord,
} from '../../domain/index.js'
import type { Cashier } from '../../store/closing/klerk_ownership.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { pos } from '../../store/state/pos.js'

/** A sale, under the names that older tills gave its terminal. */
type PlacedSale = Partial<TransactionRecord> & { terminal?: string; terminalSlot?: string }

/** This till's: one that began as the other till, or was restored from it, has closings of that drawer too. */
export function ownClosings(): KlerkRecord[] {
  const slot = resolveActiveTerminalSlot(pos)
  return klerkRepository.dao.getKlerkHistory().filter(({ terminalSlot }) => terminalSlot === slot)
}

export function checkCashierHasKlerkedToday(nik?: string): boolean {
  return klerkRepository.dao.hasKlerkedToday(nik)
}

export function getLatestKlerkTodayForCashier(user?: Cashier | null): KlerkRecord | null {
  return klerkRepository.dao.getLatestKlerkToday(user?.nik)
}

/** A cashier's unclosed sales on any terminal. Give the name with the NIK: some sales carry only the name. */
export function getUnklerkedTransactionsForCashier(user?: Cashier | null): TransactionRecord[] {
  return klerkRepository.dao.getUnklerkedTransactions(user)
}

export function getUnklerkedReturnsForCashier(user?: Cashier | null): ReturnRecord[] {
  return klerkRepository.dao.getUnklerkedReturns(user)
}

export function getOtherCashierUnklerkedTransactionsOnTerminal(
  user?: Cashier | null,
  slot?: string,
): TransactionRecord[] {
  const nik = user?.nik || pos.currentUser?.nik
  const terminal = slot || pos.settings.terminalSlot || 'K1'
  return pos.transactions.filter(
    (sale) => isTransactionUnklerkedOnTerminal(sale, terminal) && (!nik || (sale.cashierNik || sale.cashier) !== nik),
  )
}

export function isTransactionUnklerkedOnTerminal(sale: PlacedSale | null | undefined, slot = 'K1'): boolean {
  if (!sale || sale.klerkId || sale.klerked) return false
  return (sale.terminalId || sale.terminal || sale.terminalSlot || 'K1') === slot
}
