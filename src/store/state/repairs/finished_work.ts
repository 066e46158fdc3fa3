import { type EmployeeRecord, resolveActiveTerminalSlot, toPlainRecord, toTrimmedText } from '../../../domain/index.js'
import { callGlobal, lookup, refreshScreens } from '../../../globals.js'
import type { IndexedDbHelper } from '../../disk/object_store.js'
import type { RecordKey } from '../../disk/schema.js'
import { closedShiftKey, OPEN_SHIFT_KEY } from '../../disk/shift_entries.js'
import { haveSameContent } from '../../disk/writing/record_change.js'
import { clearActiveShift, closingsSince, storeActiveShift, toActiveShift } from '../active_shift.js'
import { markDirty } from '../mark_dirty.js'
import type { POSStore } from '../pos_state.js'
import { isUnsentMember } from '../unsent_member.js'

/*
 * Browsers write the key-value store up to a minute late. After a power cut it may still hold the shift that has just
 * been closed, and the cart that has just been sold. The proof is a record that its mirror has forgotten as well.
 */

/**
 * Ends the shift that was closed, and goes on with the one that was opened or taken over since. A shift is known by its
 * opening: the closing's time may come from a clock that was wrong.
 */
export async function settleOpenShift(pos: POSStore, idb: IndexedDbHelper): Promise<void> {
  const slot = resolveActiveTerminalSlot(pos)
  const read = async (key: string) => toPlainRecord(await idb.get('settings', key)).value
  const [closed, copy] = [toPlainRecord(await read(closedShiftKey(slot))), await read(OPEN_SHIFT_KEY)]
  const open = toPlainRecord(copy)
  // Only the last closing is kept. Whatever was open before that shift was closed as well, once nothing is open: an older
  // version keeps no copy, and says nothing by that.
  const isPast = (openedAt: string) => copy === null && openedAt < toTrimmedText(closed.openedAt)
  const openedAt = pos.activeShift?.openedAt
  if (openedAt && (openedAt === closed.openedAt || isPast(openedAt))) clearActiveShift(pos)
  const shift = toActiveShift(open.shift)
  const isOpen = shift?.status === 'OPEN' && shift.openedAt !== closed.openedAt && open.storeId === pos.settings.storeId
  // An older version, which was back for a while, has closed shifts without a note and left this copy as it was.
  const known = Array.isArray(open.laterClosings) ? open.laterClosings : []
  if (isOpen && closingsSince(pos, shift).some((id) => !known.includes(id))) return
  if (!isOpen || haveSameContent(shift, pos.activeShift)) return
  // A full disk may have refused the copy of the shift that was opened last.
  if (pos.activeShift && pos.activeShift.openedAt > shift.openedAt) return
  storeActiveShift(pos, shift)
  lookup('authStore')?.restoreState()
  refreshScreens('updateCashierShiftButtonState')
}

/** The points of a forgotten sale are stored, but the mark that they have to be sent was lost with the mirror. */
export function markMembersUnsent(pos: POSStore, mirroredSales: ReadonlySet<RecordKey>): void {
  if (pos.transactions.some(({ id, synced, memberId }) => !synced && memberId && !mirroredSales.has(id)))
    markDirty(pos, '_membersDirty')
}

/** A member's change is stored with what it differs from, and so tells of itself when the mark was lost. */
export function markChangedMembers(pos: POSStore): void {
  if (pos.members.some((member) => member.agreed && isUnsentMember(member))) markDirty(pos, '_membersDirty')
}

/** Staff that was edited after the mirror was written last: the mark that it has to be sent was lost with the edit. */
export function markEditedStaff(pos: POSStore, mirrored: readonly EmployeeRecord[]): void {
  const known = new Map(mirrored.map(({ nik, updatedAt }) => [nik, updatedAt]))
  if (pos.employees.some(({ nik, updatedAt }) => updatedAt > (known.get(nik) ?? ''))) markDirty(pos, '_employeesDirty')
}

/** The marks of a restore that the key-value store has forgotten. The settings keep theirs in the object store. */
export function markRestoredUnsent(pos: POSStore): void {
  markDirty(pos, '_productsDirty', '_membersDirty', '_employeesDirty')
}

/** The till is in use before its sales are read, so the next customer's goods may be in the cart by now. */
export function dropSoldCart(pos: POSStore, mirroredSales: ReadonlySet<RecordKey>): void {
  if (!pos.posStore?.restored) return
  const { pieces, storedAt } = pos.posStore.restored
  const slot = resolveActiveTerminalSlot(pos)
  const sales = pos.transactions.filter(({ terminalId }) => terminalId === slot)
  // The mirror lacks old sales too, and after the clock was set back they look later than the cart.
  const lastMirrored = sales.reduce(
    (last, { id, createdAt }) => (mirroredSales.has(id) ? Math.max(last, Date.parse(createdAt) || 0) : last),
    storedAt,
  )
  const isSold = sales.some(
    ({ id, createdAt, items }) =>
      !mirroredSales.has(id) &&
      Date.parse(createdAt) >= lastMirrored &&
      [...pieces].every(([productId, qty]) => items.some((sold) => sold.productId === productId && sold.qty >= qty)),
  )
  if (!isSold) return
  pos.clearActiveCart()
  pos.posStore.dropRestored()
  callGlobal('detachMemberFromCart')
}
