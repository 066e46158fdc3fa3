import { isRealStoreId, type MemberRecord, normalizeMemberRecord, resolveCurrentStoreId } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { getEffectiveStoreId } from '../../sync/connection/active_endpoint.js'
import { PRIMARY_ENDPOINT } from '../../sync/connection/backend_url.js'
import { isOnline } from '../../sync/connection/online.js'
import { getLibraryClient, type SupabaseClient, supabaseClient } from '../../sync/connection/rest_client.js'
import { SyncLink } from '../../sync/cycle/sync_link.js'
import { asAgreed } from '../../sync/members/member_merge.js'
import { memberTurns, syncMembersWithCloud } from '../../sync/members/member_sync.js'
import { memberRow } from '../../sync/rows/people_rows.js'
import { rowContext, timeOf } from '../../sync/rows/row_context.js'
import { type RowTarget, upsertWithSchemaFallback } from '../../sync/rows/upsert.js'
import { mergePulledMembers } from './member_rules.js'

/* Members travel with the regular sync too; these two only bring them to the other till sooner. */

/** Whether the backend has taken the member. */
export async function syncSingleMemberToCloud(given: Partial<MemberRecord> | null | undefined): Promise<boolean> {
  const storeId = resolveCurrentStoreId(pos.settings.storeId || given?.storeId)
  if (!given || !isRealStoreId(storeId) || !isOnline()) return false
  const member = normalizeMemberRecord(given)
  const isKnown = () => pos.members.some(({ id, agreed, sent }) => id === member.id && (agreed || sent))
  if (isKnown()) return syncKnownMember(storeId)
  const row = (isMirror: boolean) => ({
    ...memberRow(member, rowContext(storeId, isMirror)),
    address: (member.address || member.notes || '').trim(),
    created_at: member.createdAt || new Date(timeOf(member.registeredAt) || Date.now()).toISOString(),
  })
  const { url, key, isMirror } = supabaseClient.getActiveConfig()
  const sent = await getLibraryClient(url, key).from('members').upsert(row(isMirror))
  // On a slow line they may have paid meanwhile, and the sync has told of it.
  if (sent.error && isKnown()) return syncKnownMember(storeId)
  // The second try may end at the mirror, which names a column differently.
  const target: RowTarget<MemberRecord> = { table: 'members', rows: (_, isMirror) => [row(isMirror)] }
  const { error } = sent.error ? await upsertWithSchemaFallback(supabaseClient, target, [member]) : sent
  if (error) console.warn('[MemberCloud] Member belum terkirim ke server:', error)
  return !error
}

/** The other till may have changed the row, so it is read first and goes the sync's own way. */
async function syncKnownMember(storeId: string): Promise<boolean> {
  const link = SyncLink.open(null, storeId)
  if (link) await syncMembersWithCloud(link, false)
  return link?.errors.length === 0
}

/** Hears what was redeemed at the other till, too; `pullMembers` takes only what has grown. */
export async function hearOfPoints(): Promise<void> {
  if (isOnline()) await syncKnownMember(getEffectiveStoreId())
}

/** Takes in what the backend knows of the store's members, and tells whether the list has changed. */
export async function pullMembers(): Promise<boolean> {
  const storeId = getEffectiveStoreId()
  if (!isRealStoreId(storeId) || !isOnline()) return false
  // The primary first, also while the mirror stands in for it.
  const primary = getLibraryClient(PRIMARY_ENDPOINT.url, PRIMARY_ENDPOINT.key)
  const ofPrimary = await activeMembersAt(primary, storeId)
  const rows = ofPrimary ?? (await activeMembersAt(supabaseClient, storeId))
  return rows?.length ? memberTurns.take(() => takeMembers(rows, storeId, ofPrimary !== null)) : false
}

async function takeMembers(rows: readonly unknown[], storeId: string, ofPrimary: boolean): Promise<boolean> {
  await pos.loaded.documents
  // The device may have gone to another store meanwhile.
  if (storeId !== getEffectiveStoreId()) return false

  const members = mergePulledMembers(pos.members, rows, { storeId, hasUnsent: pos._membersDirty })
  if (!members) return false
  const knownIds = new Set(pos.members.map(({ id }) => id))
  pos.members = members.map((member) => (ofPrimary && !knownIds.has(member.id) ? asAgreed(member) : member))
  // Marked as an edit, this till's older balances would go out again and undo what was redeemed at the other.
  const saved = await pos.saveMembers(false)
  if (!saved.success) console.warn('[MemberCloud]', saved.error)
  return true
}

async function activeMembersAt(client: SupabaseClient, storeId: string): Promise<readonly unknown[] | null> {
  const members = client.from('members').select('*').eq('store_id', storeId).neq('is_active', false)
  return (await members.order('created_at', { ascending: false })).data
}
