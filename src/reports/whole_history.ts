import { toast } from '../shell/notices/toast.js'
import { pos } from '../store/state/pos.js'

const INCOMPLETE = 'Data toko belum terbaca seluruhnya. Muat ulang aplikasi, lalu coba lagi.'

/** Runs work that sums the history once all of it is loaded: right after the start, the lists hold only their newest. */
export async function whenHistoryIsIn(work: () => unknown): Promise<void> {
  if (!pos.loaded.has('all')) await pos.loaded.all
  await work()
}

/** Waits for all records before an export or a restore. False, and the user is told, when some couldn't be read. */
export async function hasWholeHistory(): Promise<boolean> {
  await pos.loaded.all
  if (!pos.loaded.isComplete) toast(INCOMPLETE, 'error')
  return pos.loaded.isComplete
}
