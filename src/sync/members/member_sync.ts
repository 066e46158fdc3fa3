import { agreedFieldsOf, inChunks, type MemberRecord, Turns } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { isUnsentMember } from '../../store/state/unsent_member.js'
import { inFilter } from '../connection/rest_request.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { clearDirty, isDirty } from '../pending/unsent.js'
import { arrivedUntil } from '../pull/late_rows.js'
import { type PulledRows, readPages, trusted } from '../pull/read_pages.js'
import { getErrorMessage } from '../rows/backend_errors.js'
import { memberRow } from '../rows/people_rows.js'
import { rowContext, timeOf } from '../rows/row_context.js'
import { deliver, type RowTarget } from '../rows/upsert.js'
import { moveCursor, readCursor } from './member_cursor.js'
import { asLeaving, mergeCloudMembers, withoutAgreed } from './member_merge.js'

/** More unsent members than fit into an address are found among all rows. */
const MOST_IDS = 50

/** An answer that overtook a push would bring the old points back, and two that are stored at once would add up. */
export const memberTurns = new Turns()

/** Pulls, then sends the unsent members, or in a full upload all that the endpoint lacks. Failures go to the link's errors. */
export function syncMembersWithCloud(link: SyncLink, isFullUpload: boolean): Promise<void> {
  return memberTurns.take(async () => {
    await pos.loaded.documents
    const isSending = isFullUpload || isDirty('_membersDirty')
    // A member with `agreed` tells of their own change, whatever the dirty flag says.
    const isDue = (member: MemberRecord) => isUnsentMember(member) && (isSending || member.agreed !== undefined)
    const ids = idsOf(ownMembers(link).filter((member) => isFullUpload || isDue(member)))
    try {
      const pulled = await pullMembersFromCloud(link, isFullUpload, ids)
      // What the mirror has answered doesn't allow a write to the primary.
      const isRead = link.isMirror || !pulled.isMirror
      if (isRead && (isSending || ids.length > 0)) await pushMembersToCloud(link, ids, pulled)
    } catch (error) {
      console.warn('[Sync] Member belum tersinkron:', error)
      // Sent unseen, a member's row would undo what was redeemed at the other till.
      if (ids.length > 0) link.fail('members', getErrorMessage(error))
    }
  })
}

/** What has changed since the cursor, and the rows that are about to be sent over, which may have changed behind it. */
async function pullMembersFromCloud(link: SyncLink, isFull: boolean, dueIds: readonly string[]): Promise<PulledRows> {
  const heardUntil = arrivedUntil()
  const cursor = isFull || pos.members.length === 0 || dueIds.length > MOST_IDS ? '' : readCursor(link)
  const filters = cursor ? { updated_at: `gte.${cursor}` } : {}
  const pulled = trusted(await readPages(link, 'members', { filters }))
  await takeRows(link, pulled)
  if (!pulled.truncated) moveCursor(link, pulled, heardUntil)
  if (cursor === '' && !pulled.truncated) return pulled
  for (const ids of inChunks(dueIds, MOST_IDS)) {
    const due = trusted(await readPages(link, 'members', { filters: { id: inFilter(ids) } }))
    await takeRows(link, due)
    pulled.rows.push(...due.rows)
    pulled.isMirror ||= due.isMirror
  }
  return pulled
}

async function takeRows(link: SyncLink, { rows, isMirror }: PulledRows): Promise<void> {
  if (rows.length === 0) return
  const context = { storeId: link.storeId, hasUnsentEdits: isDirty('_membersDirty'), isMirror }
  let news = mergeCloudMembers(pos.members, rows, context)
  if (news.length === 0) return
  // Once more from what is stored: a sale may be on its way to the disk.
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany('members', idsOf(news))
    news = mergeCloudMembers(
      pos.members.map((member) => current.get(member.id) ?? member),
      rows,
      context,
    )
    return { members: news }
  })
  const gone = new Set(idsOf(news.filter((member) => !member.isActive && !(member.agreed && isUnsentMember(member)))))
  if (gone.size === 0) return
  pos.members = pos.members.filter(({ id, isActive }) => isActive || !gone.has(id))
  pos._membersDirty = isDirty('_membersDirty')
  await pos.saveMembers(false)
}

/** A row that the primary has as it is doesn't go again: the other till may be changing it at this moment. */
function lackingMembers(link: SyncLink, ids: ReadonlySet<string>, { rows }: PulledRows): MemberRecord[] {
  const stamps = new Map(rows.map((row) => [row.id, timeOf(row.updated_at)]))
  const isLacking = (member: MemberRecord) =>
    link.isMirror || isUnsentMember(member) || stamps.get(member.id) !== timeOf(member.agreed?.updatedAt)
  return ownMembers(link).filter((member) => ids.has(member.id) && isLacking(member))
}

async function pushMembersToCloud(link: SyncLink, ids: readonly string[], pulled: PulledRows): Promise<void> {
  const due = lackingMembers(link, new Set(ids), pulled)
  const target: RowTarget<MemberRecord> = {
    table: 'members',
    rows: (members, isMirror) => members.map((member) => memberRow(member, rowContext(link.storeId, isMirror))),
  }
  const members = link.isMirror ? due : await noteLeaving(link, due, pulled)
  let isDelivered = true
  for (const { records, error, isMirror } of members.length > 0 ? await deliver(link.client, target, members) : []) {
    if (error) link.fail('members', error.message)
    if (error || isMirror) isDelivered = false
    else await acknowledge(link, records)
  }
  if (isDelivered && link.isCurrent && !ownMembers(link).some(isUnsentMember)) clearDirty('_membersDirty')
}

/** Stored before the rows leave: should the answer be lost, the same points must not be added again. Answers copies. */
async function noteLeaving(
  link: SyncLink,
  members: readonly MemberRecord[],
  { rows }: PulledRows,
): Promise<MemberRecord[]> {
  const rowIds = new Set(rows.map(({ id }) => id))
  let leaving: MemberRecord[] = []
  if (members.length === 0) return []
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany('members', idsOf(members))
    leaving = members.map((member) => asLeaving(current.get(member.id) ?? member, !rowIds.has(member.id)))
    return { members: leaving.map((member) => ({ ...member })) }
  })
  return leaving
}

/** What a member has earned since the row was built stays unsent, as the difference to it. */
async function acknowledge(link: SyncLink, sent: readonly MemberRecord[]): Promise<void> {
  await link.write(['members'], async (stored) => {
    const current = await stored.getMany('members', idsOf(sent))
    return {
      members: sent.flatMap((member) => {
        const now = current.get(member.id)
        return now ? { ...withoutAgreed(now), agreed: agreedFieldsOf(member) } : []
      }),
    }
  })
}

function idsOf(members: readonly MemberRecord[]): string[] {
  return members.map(({ id }) => id)
}

function ownMembers(link: SyncLink): MemberRecord[] {
  return pos.members.filter((member) => member.id !== '' && (member.storeId === link.storeId || link.owns(member)))
}
