import type { EmployeeRecord, TransactionRecord } from '../../domain/index.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { drawerFloat } from '../../store/closing/drawer_float.js'
import type { Cashier } from '../../store/closing/klerk_ownership.js'
import { type LeftRecord, leftByOthers } from '../../store/closing/open_records.js'
import type { ActiveShiftRecord } from '../../store/disk/session_records.js'
import { pos } from '../../store/state/pos.js'
import { refuseInForm } from '../form_fields.js'
import { isOfficial } from '../officials.js'
import { keepShift } from './active_shift.js'
import { lockOverride } from './drawer_lock.js'
import { newShift, shiftNumberOf } from './shift_rules.js'
import { adoptedRecords, describeHolder } from './takeover_rules.js'

/** What other cashiers have left in this drawer without a closing. */
export function leftInDrawer(employee: Cashier, terminalSlot: string): LeftRecord[] {
  const { supplierReturns, ...left } = leftByOthers(pos, { activeUser: employee, terminalSlot })
  return Object.values(left).flat()
}

/**
 * Whether an employee may take a drawer that holds other cashiers' unclosed records: after a broken lock anybody, else an
 * official who says so. `purpose` ends the question.
 */
export async function mayTakeOver(
  employee: EmployeeRecord,
  slot: string,
  left: readonly LeftRecord[],
  purpose: string,
): Promise<boolean> {
  if (lockOverride()) return true
  const holder = describeHolder(left)
  if (isOfficial(employee)) {
    return showAppConfirmDialog({
      title: `⚠️ PERINGATAN PEJABAT TOKO (${employee.role}):`,
      message: `Di Terminal ${slot} ini masih ada ${left.length} transaksi aktif milik Kasir: ${holder} yang BELUM DI-KLERK!\n\nApakah Anda ingin melakukan OVERRIDE DARURAT untuk ${purpose}?`,
    })
  }
  const refusal = `⛔ GEMBOK LACI TERMINAL: Terminal ${slot} masih memiliki ${left.length} transaksi kasir ${holder} yang BELUM DI-KLERK! Wajib selesaikan Klerk [F8] di terminal ini sebelum berganti kasir. Bila ${holder} tidak ada, Pejabat Toko dapat memilih namanya sendiri di daftar dan mengambil alih.`
  toast(refusal, 'error', 8000)
  // A toast is gone before all of this is read.
  refuseInForm('login-error-msg', refusal)
  return false
}

/**
 * Gives an employee the shift of a lost cashier with all that it has put into the drawer or taken out.
 * When the device refuses the write, nothing changes and the answer is `undefined`.
 */
export async function adoptUnklerkedShiftAndTransactions(
  heir: EmployeeRecord,
  terminalSlot: string,
  sales: readonly TransactionRecord[],
  stored: ActiveShiftRecord | null = null,
): Promise<ActiveShiftRecord | undefined> {
  const left = [...sales, ...leftInDrawer(heir, terminalSlot)]
  const fromNik =
    stored?.cashierNik || lockOverride()?.fromNik || left[0]?.previousCashierNik || left[0]?.cashierNik || null
  const shift: ActiveShiftRecord = {
    ...newShift(heir, {
      shift: shiftNumberOf(stored?.shift || heir.shift),
      initialCash: stored?.initialCash ?? drawerFloat(pos, terminalSlot),
      terminalSlot,
      openedAt: stored?.openedAt,
      inFloat: stored?.inFloat,
    }),
    previousCashierNik: fromNik,
    takenOverFrom: fromNik,
  }
  const saved = await pos.saveRecords(
    adoptedRecords(heir, { ...leftByOthers(pos, { activeUser: heir, terminalSlot }), transactions: [...sales] }),
  )
  if (!saved.success) {
    toast(saved.error, 'error')
    return undefined
  }
  keepShift(shift)
  return shift
}
