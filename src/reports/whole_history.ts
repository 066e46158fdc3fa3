import { toast } from '../shell/notices/toast.js'
import { pos } from '../store/state/pos.js'

const INCOMPLETE = 'Data toko belum terbaca seluruhnya. Muat ulang aplikasi, lalu coba lagi.'

/** For figures. Right after the start the lists hold only their newest records; any later, the work runs at once. */
export async function whenHistoryIsIn(work: () => unknown): Promise<void> {
  if (!pos.loaded.has('all')) await pos.loaded.all
  await work()
}

/** For what exports or replaces records: waits for them, and tells the user when some couldn't be read. */
export async function hasWholeHistory(): Promise<boolean> {
  await pos.loaded.all
  if (!pos.loaded.isComplete) toast(INCOMPLETE, 'error')
  return pos.loaded.isComplete
}
