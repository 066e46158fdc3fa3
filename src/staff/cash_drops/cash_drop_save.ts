/*
 * Checks and stores cash drops, and answers with a result instead of an exception when a drop is
 * refused. The form's path demands a ready object store and lets one save run at a time; the other
 * path asks just for a valid amount. Both end in the same step, which stores the record first and
 * then starts the redraw and the background sync.
 */
import { attempt } from '../../attempt.js'
import { type CashDropRecord, formatRupiah, resolveActiveTerminalSlot } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { SingleSave } from '../../shell/single_save.js'
import { writeMirror } from '../../store/disk/page_lists.js'
import { pos } from '../../store/state/pos.js'
import { renderCashDropHistory } from './cash_drop_history.js'
import { type Handover, newCashDrop } from './cash_drop_rules.js'

export type CashDropResult =
  | { success: true; message: string; record: CashDropRecord; legacyMirrorSaved: boolean }
  | { success: false; message: string }

const NO_AMOUNT = 'Nominal setoran kas laci harus lebih besar dari Rp 0!'

/**
 * Shared by the whole page, so a save started in one place also holds up the next from another.
 */
export const cashDropSave = new SingleSave()

/** Records a drop only where the object store takes it, and one at a time. */
export async function saveCashDropPersisted(
  amount: number,
  notes?: string,
  supervisor?: string,
  supervisorNik?: string | null,
): Promise<CashDropResult> {
  const objectStore = lookup('posDB')
  if (!isAmount(amount)) return refused(NO_AMOUNT)
  if (!objectStore) return refused('Penyimpanan IndexedDB untuk Cash Drop belum siap. Data belum dicatat.')
  // Nothing is awaited between this check and `run`, so two quick presses can't both get past it.
  if (cashDropSave.isRunning) return refused('Penyimpanan Cash Drop sedang berlangsung. Tunggu hingga selesai.')
  return cashDropSave.run(async () => {
    // `keeps` is asked after the store has been opened, since the answer may depend on that.
    await objectStore.init()
    if (!objectStore.keeps('cashdrops')) return refused('IndexedDB Cash Drop tidak tersedia. Data belum dicatat.')
    return record({ amount, notes, supervisor, supervisorNik })
  })
}

/** Records a drop even on a device that has only the key-value mirror. */
export async function saveCashDrop(amount: number, notes?: string): Promise<CashDropResult> {
  return isAmount(amount) ? record({ amount, notes }) : refused(NO_AMOUNT)
}

async function record(handover: Handover): Promise<CashDropResult> {
  const drop = newCashDrop(handover, pos, resolveActiveTerminalSlot(pos), new Date())
  // Nothing else is touched before the write has succeeded, so a refusal leaves no current drop
  // and starts no sync.
  const saved = await pos.saveRecords({ cashDrops: [drop] })
  if (!saved.success) return refused('Gagal menyimpan Cash Drop ke IndexedDB. Data belum dicatat.')

  pos.currentCashDrop = drop
  // Neither this nor the sync is awaited: the drop is stored by now, and the result doesn't hang
  // on them.
  void attempt('[CashDrop]', renderCashDropHistory)
  void attempt('[CashDrop]', () => callGlobal('triggerBackgroundSync', 800))
  return {
    success: true,
    message: `Setoran kas laci ${formatRupiah(drop.amount)} (${drop.id}) berhasil dicatat!`,
    record: drop,
    legacyMirrorSaved: writeMirror('cashDrops', pos.cashDrops),
  }
}

function isAmount(amount: number): boolean {
  // Turns away NaN and infinity as well as zero and negative amounts.
  return Number.isFinite(amount) && amount > 0
}

function refused(message: string): CashDropResult {
  return { success: false, message }
}
