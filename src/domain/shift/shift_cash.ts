export type ShiftCashStatus = 'KLOP' | 'LEBIH' | 'KURANG'

/** What the drawer must hold at closing. The opening cash isn't counted, since it stays for the next shift. */
export function calculateExpectedCash(
  cashIn = 0,
  cashRefunds = 0,
  cashDropAmount = 0,
  drawerExpenseAmount = 0,
): number {
  return Math.max(0, cashIn - cashRefunds - cashDropAmount - drawerExpenseAmount)
}

export function determineCashStatus(variance = 0): ShiftCashStatus {
  if (variance === 0) return 'KLOP'
  return variance > 0 ? 'LEBIH' : 'KURANG'
}
