import { collections, documentFields } from '../../store/disk/collections.js'
import { isSent } from '../../store/disk/mirror_selection.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { isOwnerPage } from '../../store/disk/owner_session.js'
import { pos } from '../../store/state/pos.js'
import { catchUpWithDevice } from '../guard/catch_up.js'
import { sessionGuardService } from '../guard/session_guard.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { getPendingSyncDetails } from '../pending/pending_details.js'

/** Whether a wipe would lose something. The page's lists can't tell while they are loading, or old. */
export async function wouldLoseRecords(): Promise<boolean> {
  if (sessionGuardService.isSteppedDown) await catchUpWithDevice()
  await pos.loaded.all
  return hasPendingSyncChanges() || (isOwnerPage() && (await storesUnsentDocuments()))
}

/** Whether the device may have records that the page couldn't read, as while its disk is full. */
export function isAnythingUnread(): boolean {
  return Boolean(globalThis.indexedDB) && !isOwnerPage() && !pos.loaded.isComplete
}

/** The owner page's lists are the mirrors, which are short and come a moment late. */
async function storesUnsentDocuments(): Promise<boolean> {
  const lists = await Promise.all(documentFields.map((field) => indexedDbHelper.getAll(collections[field].store)))
  return !lists.flat().every(isSent)
}

/** What is unsent, in brackets for the end of a sentence. */
export function unsentSuffix(): string {
  const { summaryText } = getPendingSyncDetails()
  return summaryText ? ` (${summaryText})` : ''
}
