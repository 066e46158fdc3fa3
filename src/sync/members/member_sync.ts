import { agreedFieldsOf, type MemberRecord, type PlainRecord, Turns } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { clearDirty, isDirty } from '../pending/unsent.js'
import { moveCursor, readCursor } from '../pull/pull_cursor.js'
import { readPages, trusted } from '../pull/read_pages.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { memberRow } from '../rows/people_rows.js'
import { rowContext } from '../rows/row_context.js'
import { deliver, type RowTarget } from '../rows/upsert.js'
import { isUnsentMember, mergeCloudMembers, stampAfter, withoutAgreed } from './member_merge.js'

/** More unsent members than fit into an address are found among all rows. */
const MOST_IDS = 50

/** An answer that overtook a push would bring the old points back. */
const turns = new Turns()

/** Pulls, then sends the unsent members, or in a full upload all. Failures go to the link's errors. */
export function syncMembersWithCloud(link: SyncLink, isFullUpload: boolean): Promise<void> {
  return turns.take(async () => {
    await pos.loaded.documents
    const isSending = isFullUpload || isDirty('_membersDirty')
    const due = isSending ? ownMembers(link).filter((member) => isFullUpload || isUnsentMember(member)) : []
    const ids = due.map(({ id }) => id)
    try {
      await pullMembers(link, isFullUpload, ids)
      if (isSending) await pushMembers(link, new Set(ids))
    } catch (error) {
      console.warn('[Sync] Member belum tersinkron:', error)
      // Sent unseen, a member's row would undo what was redeemed at the other till.
      if (ids.length > 0) link.fail('members', getErrorMessage(error))
    }
  })
}

/** What has changed since the cursor, and the rows that are about to be sent over, which may have changed behind it. */
async function pullMembers(link: SyncLink, isFull: boolean, dueIds: readonly string[]): Promise<void> {
  const askedAt = Date.now()
  const cursor = isFull || pos.members.length === 0 || dueIds.length > MOST_IDS ? '' : readCursor(link, 'members')
  const pulled = trusted(await readPages(link, 'members', { filters: cursor ? { updated_at: `gte.${cursor}` } : {} }))
  await takeRows(link, pulled.rows, pulled.isMirror)
  if (!pulled.truncated) moveCursor(link, 'members', pulled, askedAt)
  if (cursor === '' || dueIds.length === 0) return
  const due = trusted(await readPages(link, 'members', { filters: { id: inFilter(dueIds) } }))
  await takeRows(link, due.rows, due.isMirror)
}

async function takeRows(link: SyncLink, rows: readonly PlainRecord[], isMirror: boolean): Promise<void> {
  if (rows.length === 0) return
  const context = { storeId: link.storeId, hasUnsentEdits: isDirty('_membersDirty'), isMirror }
  let news = mergeCloudMembers(pos.members, rows, context)
  if (news.length === 0) return
  // Once more from what is stored: a sale may be on its way to the disk.
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany(
      'members',
      news.map(({ id }) => id),
    )
    news = mergeCloudMembers(
      pos.members.map((member) => current.get(member.id) ?? member),
      rows,
      context,
    )
    return { members: news }
  })
  const gone = new Set(
    news.filter((member) => !member.isActive && !(member.agreed && isUnsentMember(member))).map(({ id }) => id),
  )
  if (gone.size === 0) return
  pos.members = pos.members.filter(({ id, isActive }) => isActive || !gone.has(id))
  pos._membersDirty = isDirty('_membersDirty')
  await pos.saveMembers(false)
}

async function pushMembers(link: SyncLink, ids: ReadonlySet<string>): Promise<void> {
  const target: RowTarget<MemberRecord> = {
    table: 'members',
    rows: (members, isMirror) => members.map((member) => memberRow(member, rowContext(link.storeId, isMirror))),
  }
  const due = ownMembers(link)
    .filter(({ id }) => ids.has(id))
    .map((member) => ({ ...member }))
  const unsent = await release(link, due.filter(isUnsentMember))
  const members = due.map((member) => unsent.get(member.id) ?? member)
  let isDelivered = true
  for (const { records, error, isMirror } of members.length > 0 ? await deliver(link.client, target, members) : []) {
    if (error) link.fail('members', error.message)
    if (error || isMirror) isDelivered = false
    else
      await acknowledge(
        link,
        records.filter(({ id }) => unsent.has(id)),
      )
  }
  if (isDelivered && link.isCurrent && !ownMembers(link).some(isUnsentMember)) clearDirty('_membersDirty')
}

/**
 * Gives `agreed` up before the rows leave: should the answer be lost, the same points must not be added again.
 * Such a member counts as edited now, since the other tills pull by time. Answers copies of what is to be sent.
 */
async function release(link: SyncLink, members: readonly MemberRecord[]): Promise<Map<string, MemberRecord>> {
  let released: MemberRecord[] = []
  if (members.length === 0) return new Map()
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany(
      'members',
      members.map(({ id }) => id),
    )
    released = members
      .map((member) => current.get(member.id) ?? member)
      .map((member) => (member.agreed ? { ...withoutAgreed(member), updatedAt: stampAfter(member.updatedAt) } : member))
    return { members: released }
  })
  return new Map(released.map((member) => [member.id, { ...member }]))
}

/** What a member has earned since the row was built stays unsent, as the difference to it. */
async function acknowledge(link: SyncLink, sent: readonly MemberRecord[]): Promise<void> {
  if (sent.length === 0) return
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany(
      'members',
      sent.map(({ id }) => id),
    )
    return {
      members: sent.flatMap((member) => {
        const now = current.get(member.id)
        return now ? { ...now, agreed: agreedFieldsOf(member) } : []
      }),
    }
  })
}

function ownMembers(link: SyncLink): MemberRecord[] {
  return pos.members.filter((member) => member.id !== '' && (member.storeId === link.storeId || link.owns(member)))
}
