import { attempt } from '../../attempt.js'
import { sumBy } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { isOnline } from '../connection/online.js'
import { SyncLink } from '../cycle/sync_link.js'
import { reconcileInTurn } from '../stock/reconcile.js'
import { pullKasbonFromCloud, pullReceiptsFromCloud } from './document_pulls.js'
import { pullOthersRefunds } from './missing_records.js'
import { pullOtherTerminalTransactions } from './sales_pull.js'

const LONGEST_WAIT_MS = 3_000

let stockRun: Promise<unknown> | undefined

/** What the other till has received or voided. */
export function pullReceipts(): Promise<void> {
  return pullSoon(pullReceiptsFromCloud)
}

/**
 * What the other tills have sold and received, as it shows in the stock: a count would find it missing and take it off
 * once more, and a till would refuse what has just been delivered. Who asks meanwhile shares the answer.
 */
export function freshStock(): Promise<void> {
  return pullSoon((link) => {
    stockRun ??= reconcileInTurn(link).finally(() => {
      stockRun = undefined
    })
    return stockRun
  })
}

/** What the other tills have sold, refunded, lent and been paid: their customers come to this one too. True for news. */
export async function hearOtherTills(): Promise<boolean> {
  const pullSales = ({ client, storeId }: SyncLink) => pullOtherTerminalTransactions(client, storeId)
  const known = revision()
  await pullSoon(pullSales, pullOthersRefunds, pullKasbonFromCloud)
  return revision() !== known
}

function revision(): number {
  const heard = ['transactions', 'returns', 'kasbonRecords', 'kasbonPayments'] as const
  return sumBy(heard, (field) => pos.revisionOf(field))
}

/** For somebody who waits: on a slow line the rest comes later. */
async function pullSoon(...pulls: ((link: SyncLink) => Promise<unknown>)[]): Promise<void> {
  const link = SyncLink.open()
  if (!link || !isOnline()) return
  await Promise.race([
    Promise.all(pulls.map((pull) => attempt('[Sync] Pull gagal:', () => pull(link)))),
    new Promise((resolve) => AbortSignal.timeout(LONGEST_WAIT_MS).addEventListener('abort', resolve)),
  ])
}
