import { type EmployeeRecord, resolveActiveTerminalSlot } from '../../domain/index.js'
import { drawerFloat } from '../../store/closing/drawer_float.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import type { ActiveShiftRecord } from '../../store/disk/session_records.js'
import { readStoredActiveShift } from '../../store/state/loading/pos_load.js'
import { pos } from '../../store/state/pos.js'
import { getOtherCashierUnklerkedTransactionsOnTerminal } from '../closing/klerk_queries.js'
import { refuseInForm } from '../form_fields.js'
import { isOfficial } from '../officials.js'
import { lockedCashierNik, lockOverride } from './drawer_lock.js'
import { newShift, shiftNumberOf } from './shift_rules.js'
import { adoptUnklerkedShiftAndTransactions, leftInDrawer, mayTakeOver } from './takeover.js'

/** What an employee finds at the till: a shift to go on with, or none. */
type DrawerClaim = { shift: ActiveShiftRecord | null } | 'refused'

/** The drawer as an employee finds it, at the sign-in and when a shift is opened. `purpose` ends the question to an official. */
export async function claimDrawer(employee: EmployeeRecord, purpose: string): Promise<DrawerClaim> {
  const slot = resolveActiveTerminalSlot(pos)
  const stored = readStoredActiveShift()
  const open = stored?.status === 'OPEN' ? stored : null
  if (open?.cashierNik === employee.nik) return { shift: open }

  const left = () => leftInDrawer(employee, slot)
  const takeOver = async (): Promise<DrawerClaim> => {
    const othersSales = getOtherCashierUnklerkedTransactionsOnTerminal(employee, slot)
    const shift = await adoptUnklerkedShiftAndTransactions(employee, slot, othersSales, open)
    return shift ? { shift } : 'refused'
  }
  // Before the employee's own records: resuming on those would leave the lost cashier's in the drawer uncounted.
  if (lockOverride() && (open || left().length > 0)) return takeOver()
  if (klerkRepository.hasAnythingToClose(employee)) return { shift: rebuiltShift(employee, slot, open) }

  const lockNik = lockedCashierNik()
  if (lockNik && !lockOverride() && !isOfficial(employee)) {
    refuseInForm(
      'login-error-msg',
      `Shift Kasir NIK ${lockNik} masih aktif & memiliki transaksi! Harap login dengan NIK ${lockNik} untuk Klerk [F8] terlebih dahulu.`,
      'login-employee-pin',
    )
    return 'refused'
  }
  if (left().length === 0) return { shift: null }
  const isAllowed = await mayTakeOver(employee, slot, left(), purpose)
  return isAllowed ? takeOver() : 'refused'
}

/** A shift for unclosed records whose own shift record is gone. */
function rebuiltShift(
  cashier: EmployeeRecord,
  terminalSlot: string,
  open: ActiveShiftRecord | null,
): ActiveShiftRecord {
  return newShift(cashier, {
    shift: shiftNumberOf(cashier.shift),
    initialCash: open?.initialCash ?? drawerFloat(pos, terminalSlot),
    terminalSlot,
    openedAt: open?.openedAt,
    inFloat: open?.inFloat,
  })
}
