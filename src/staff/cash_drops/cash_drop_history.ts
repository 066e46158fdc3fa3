import { type CashDropRecord, mergeCashDropRecords } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { byId } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { ownRecords } from '../../store/state/loading/own_records.js'
import { pos } from '../../store/state/pos.js'
import { cashDropCards } from './cash_drop_markup.js'

export function renderCashDropHistory(): void {
  drawInPortions(byId('cashdrop-history-container'), pos.cashDrops, cashDropCards)
}

/** Takes up the drops that another tab has made, and stores a link to a closing that only the mirror has. */
export async function loadCashDropHistory(): Promise<void> {
  await pos.loaded.documents
  if (!indexedDbHelper.keeps('cashdrops')) return
  const stored = ownRecords(pos, 'cashDrops', await indexedDbHelper.getAll('cashdrops'))
  const listed = new Set(pos.cashDrops.map(({ id }) => id))
  const linked = new Set(stored.filter(({ klerkId }) => klerkId).map(({ id }) => id))
  const missed = mergeCashDropRecords(klerkRepository.dao.getCashDrops(), stored).filter(
    ({ id, klerkId }) => id !== '' && (!listed.has(id) || (klerkId && !linked.has(id))),
  )
  if (missed.length > 0) {
    await pos.updateRecords(['cashDrops'], async (current) => {
      const copies = await current.getMany(
        'cashDrops',
        missed.map(({ id }) => id),
      )
      return { cashDrops: mergeCashDropRecords(missed, [...copies.values()]) }
    })
    pos.cashDrops.sort((a, b) => b.timestamp.localeCompare(a.timestamp))
  }
  renderCashDropHistory()
}

/** Whether the slip has reached a printer. The print job tells of its own failure, which never undoes a drop. */
export async function sendCashDropSlip(drop: CashDropRecord, isAuto = false): Promise<boolean> {
  return (await callGlobal('printCashDropReceiptUniversal', drop, isAuto)) ?? false
}

/** Doesn't wait for the printer. */
export function printCashDropSlip(drop: CashDropRecord): boolean {
  void sendCashDropSlip(drop)
  return true
}

export function reprintCashDropById(id: string): void {
  const drop = klerkRepository.dao.getCashDrops().find((each) => each.id === id)
  if (drop) printCashDropSlip(drop)
}
