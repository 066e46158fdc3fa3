import { attempt } from '../../attempt.js'
import { sumBy, Turns } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { isOnline } from '../connection/online.js'
import { SyncLink } from '../cycle/sync_link.js'
import { reconcileInTurn } from '../stock/reconcile.js'
import { pullKasbonFromCloud, pullReceiptsFromCloud } from './document_pulls.js'
import { pullClosings } from './done_elsewhere.js'
import { pullOpenDrawer, pullOthersRefunds } from './missing_records.js'
import { pullOtherTerminalTransactions } from './sales_pull.js'

const LONGEST_WAIT_MS = 3_000

const stockTurns = new Turns()
let nextStockRun: Promise<unknown> | undefined

/** What the other till has received or voided. */
export function pullReceipts(): Promise<void> {
  return inTime(pullEach(pullReceiptsFromCloud))
}

/**
 * What the other tills have sold and received, as it shows in the stock: a till would refuse what has just been
 * delivered.
 */
export function freshStock(): Promise<void> {
  return inTime(hearOfStock())
}

/** As `freshStock`, however long it takes. */
export function hearOfStock(): Promise<void> {
  return pullEach((link) => {
    // The run under way may have read the stock already. Who asks meanwhile shares the next one.
    nextStockRun ??= stockTurns.take(() => {
      nextStockRun = undefined
      return reconcileInTurn(link)
    })
    return nextStockRun
  })
}

/** On a new tablet, what the one before it has left to be closed. Whose drawer it is can't be told without. */
export function hearOfDrawer(): Promise<void> {
  return inTime(pullEach(pullOpenDrawer))
}

/**
 * What the other tills have sold, refunded, lent and been paid: their customers come to this one too. And what another
 * tablet of this till has closed. True for news.
 */
export async function hearOtherTills(): Promise<boolean> {
  const pullSales = ({ client, storeId }: SyncLink) => pullOtherTerminalTransactions(client, storeId)
  const known = revision()
  await inTime(pullEach(pullSales, pullOthersRefunds, pullKasbonFromCloud, pullClosings))
  return revision() !== known
}

/** For somebody who waits: on a slow line the rest comes later. */
async function inTime(work: Promise<unknown>): Promise<void> {
  const patience = AbortSignal.timeout(LONGEST_WAIT_MS)
  await Promise.race([work, new Promise((resolve) => patience.addEventListener('abort', resolve))])
}

function revision(): number {
  const heard = ['transactions', 'returns', 'kasbonRecords', 'kasbonPayments'] as const
  return sumBy(heard, (field) => pos.revisionOf(field))
}

async function pullEach(...pulls: ((link: SyncLink) => Promise<unknown>)[]): Promise<void> {
  const link = SyncLink.open()
  if (!link || !isOnline()) return
  await Promise.all(pulls.map((pull) => attempt('[Sync] Pull gagal:', () => pull(link))))
}
