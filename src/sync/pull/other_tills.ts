import { attempt } from '../../attempt.js'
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
 * What the other tills have sold, as it shows in the stock: a count would find it missing and take it off once more. Who
 * asks meanwhile shares the answer.
 */
export function freshStock(): Promise<void> {
  return pullSoon((link) => {
    stockRun ??= reconcileInTurn(link).finally(() => {
      stockRun = undefined
    })
    return stockRun
  })
}

/** What the other tills have sold, refunded, lent and been paid: their customers come to this one too. */
export function hearOtherTills(): Promise<void> {
  const pullSales = ({ client, storeId }: SyncLink) => pullOtherTerminalTransactions(client, storeId)
  return pullSoon(pullSales, pullOthersRefunds, pullKasbonFromCloud)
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
