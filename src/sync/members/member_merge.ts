import {
  type AgreedMember,
  agreedFieldsOf,
  type MemberRecord,
  normalizeMemberRecord,
  type PlainRecord,
} from '../../domain/index.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import { localWins, type MergeContext } from '../pull/merge_rules.js'
import { timeOf } from '../rows/row_context.js'

/*
 * A row carries a member's points as an amount. So that it undoes nothing, a till first adds its own change since
 * `agreed` to the primary's row. Where `agreed` isn't known, the later edit wins as a whole.
 */

interface MemberContext extends MergeContext {
  isMirror?: boolean
}

/** Whether the primary may lack something of the member. */
export function isUnsentMember(member: MemberRecord): boolean {
  return !haveSameContent(member.agreed, agreedFieldsOf(member))
}

export function asAgreed(member: MemberRecord): MemberRecord {
  return { ...member, agreed: agreedFieldsOf(member) }
}

export function withoutAgreed({ agreed: _agreed, ...member }: MemberRecord): MemberRecord {
  return member
}

/** Now, but later than this stamp whatever the clocks of the tills say. */
export function stampAfter(stamp: string): string {
  return new Date(Math.max(Date.now(), timeOf(stamp) + 1)).toISOString()
}

/** Answers the members that are new or have changed, and those that were deleted elsewhere as inactive ones. */
export function mergeCloudMembers(
  members: readonly MemberRecord[],
  rows: readonly PlainRecord[],
  context: MemberContext,
): MemberRecord[] {
  const known = new Map(members.map((member) => [member.id, member]))
  const idsByPhone = new Map(members.map(({ phone, id }) => [phone, id]))
  idsByPhone.delete('')
  const news = new Map<string, MemberRecord>()
  for (const pulled of rows.map((row) => pulledMember(row, context.storeId))) {
    const local = known.get(pulled.id) ?? known.get(idsByPhone.get(pulled.phone) ?? '')
    const merged = local ? mergeMember(local, pulled, context) : newMember(pulled, context)
    if (!merged || (merged.isActive && haveSameContent(merged, local))) continue
    if (!local && merged.phone !== '') idsByPhone.set(merged.phone, merged.id)
    known.set(merged.id, merged)
    news.set(merged.id, merged)
  }
  return [...news.values()]
}

/** A start compares stamps as text, and the backend writes them in a time zone of its own. */
function pulledMember(row: PlainRecord, storeId: string): MemberRecord {
  const member = normalizeMemberRecord(row, storeId)
  const time = timeOf(member.updatedAt)
  return { ...member, updatedAt: time === 0 ? '' : new Date(time).toISOString() }
}

function newMember(pulled: MemberRecord, { isMirror }: MemberContext): MemberRecord | undefined {
  if (!pulled.isActive || pulled.id === '') return undefined
  return isMirror ? pulled : asAgreed(pulled)
}

function mergeMember(local: MemberRecord, pulled: MemberRecord, context: MemberContext): MemberRecord | undefined {
  const { name, points, totalSpend, isActive } = pulled
  const phone = (local.id === pulled.id && pulled.phone) || local.phone
  const theirs = { ...local, name, phone, points, totalSpend, isActive, updatedAt: pulled.updatedAt || local.updatedAt }
  const isOwnRow = local.id === pulled.id && !context.isMirror
  if (isOwnRow && local.agreed) {
    const isOutdated = timeOf(theirs.updatedAt) < timeOf(local.agreed.updatedAt)
    return isOutdated ? undefined : withOwnChanges(theirs, local, local.agreed)
  }
  const isSame = haveSameContent(theirs, local)
  const isProtected = context.hasUnsentEdits && isUnsentMember(local)
  // A row that seems the same may lack the address, which no pull takes.
  if (
    localWins(local.updatedAt, pulled.updatedAt, isProtected) &&
    !(isSame && (pulled.address ?? '') === (local.address ?? ''))
  )
    return undefined
  if (isOwnRow) return asAgreed(theirs)
  return isSame ? local : withoutAgreed(theirs)
}

function withOwnChanges(theirs: MemberRecord, local: MemberRecord, before: AgreedMember): MemberRecord {
  if (!isUnsentMember(local)) return asAgreed(theirs)
  const edited = <Field extends 'name' | 'phone' | 'isActive'>(field: Field) =>
    local[field] === before[field] ? theirs[field] : local[field]
  const added = (field: 'points' | 'totalSpend') => Math.max(0, theirs[field] + local[field] - before[field])
  return {
    ...local,
    ...{ name: edited('name'), phone: edited('phone'), isActive: edited('isActive') },
    ...{ points: added('points'), totalSpend: added('totalSpend') },
    updatedAt: timeOf(local.updatedAt) >= timeOf(theirs.updatedAt) ? local.updatedAt : stampAfter(theirs.updatedAt),
    agreed: { ...agreedFieldsOf(theirs), address: before.address },
  }
}
