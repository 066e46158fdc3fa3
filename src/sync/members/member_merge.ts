import {
  type AgreedMember,
  agreedFieldsOf,
  type MemberRecord,
  normalizeMemberRecord,
  type PlainRecord,
  toInternationalPhone,
} from '../../domain/index.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import { isUnsentMember } from '../../store/state/unsent_member.js'
import { serverStamp } from '../connection/server_clock.js'
import { localWins, type MergeContext } from '../pull/merge_rules.js'
import { timeOf } from '../rows/row_context.js'

/*
 * A row carries a member's points as an amount. So that it undoes nothing, a till first adds its own change since
 * `agreed` to the primary's row. Where `agreed` isn't known, the later edit wins as a whole. The mirror's rows
 * only change what a till shows: each till still tells the primary of its own change.
 */

type SharedFields = Omit<AgreedMember, 'address' | 'updatedAt'>

interface MemberContext extends MergeContext {
  isMirror?: boolean
}

export function asAgreed(member: MemberRecord): MemberRecord {
  return { ...withoutAgreed(member), agreed: agreedFieldsOf(member) }
}

export function withoutAgreed({ agreed: _agreed, sent: _sent, ...member }: MemberRecord): MemberRecord {
  return member
}

/** What a backup has as unsent may have been sent since, so it counts as a row whose answer was lost. */
export function asRestored(member: MemberRecord): MemberRecord {
  const agreed = member.sent ?? member.agreed
  return agreed ? { ...member, agreed, sent: agreedFieldsOf(member) } : member
}

/** The member as another till has changed them, without that counting as this till's change. */
export function withOthersChange(local: MemberRecord, changed: MemberRecord): MemberRecord {
  const { agreed, sent } = local
  const moved = (row: AgreedMember) => ({ ...row, ...joined(changed, row, local) })
  return { ...changed, ...(agreed && { agreed: moved(agreed) }), ...(sent && { sent: moved(sent) }) }
}

/**
 * The member with the row that is about to leave. A change counts from now, since the other tills pull by time; so does a
 * new member, who may have been registered without a line.
 */
export function asLeaving(member: MemberRecord, isNew: boolean): MemberRecord {
  const { agreed } = member
  // Later than the row that it replaces, whatever the clocks of the tills say.
  const time = Math.max(timeOf(serverStamp()), timeOf(member.updatedAt) + 1, timeOf(agreed?.updatedAt) + 1)
  const leaving = agreed || isNew ? { ...member, updatedAt: new Date(time).toISOString() } : member
  return { ...leaving, sent: agreedFieldsOf(leaving) }
}

/** Answers the members that are new or have changed, and those that were deleted elsewhere as inactive ones. */
export function mergeCloudMembers(
  members: readonly MemberRecord[],
  rows: readonly PlainRecord[],
  context: MemberContext,
): MemberRecord[] {
  const known = new Map(members.map((member) => [member.id, member]))
  const idsByPhone = new Map(members.map(({ phone, id }) => [toInternationalPhone(phone), id]))
  idsByPhone.delete('')
  const news = new Map<string, MemberRecord>()
  const pulledMembers = rows.map((row) => pulledMember(row, context.storeId))
  // The deleted ones first: their phone numbers may be new members' by now.
  for (const pulled of pulledMembers.sort((a, b) => Number(a.isActive) - Number(b.isActive))) {
    const holder = known.get(idsByPhone.get(toInternationalPhone(pulled.phone)) ?? '')
    const local = known.get(pulled.id) ?? (holder && isSamePerson(holder, pulled) ? holder : undefined)
    const merged = local ? mergeMember(local, pulled, context) : newMember(pulled, context)
    if (!merged || (merged.isActive && haveSameContent(merged, local))) continue
    const phone = toInternationalPhone(merged.phone)
    if (!local && phone !== '') idsByPhone.set(phone, merged.id)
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

/** Two tills may have registered one person. But a deleted member's number may have been given to another. */
function isSamePerson(holder: MemberRecord, pulled: MemberRecord): boolean {
  return holder.isActive && (pulled.isActive || !holder.agreed)
}

function newMember(pulled: MemberRecord, context: MemberContext): MemberRecord | undefined {
  return pulled.isActive && pulled.id !== '' ? asPulled(pulled, context) : undefined
}

/** Without a change of this till's. What came from the mirror yields to any row of the primary. */
function asPulled(member: MemberRecord, { isMirror }: MemberContext): MemberRecord {
  return { ...withoutAgreed(member), agreed: { ...agreedFieldsOf(member), ...(isMirror && { updatedAt: '' }) } }
}

function mergeMember(local: MemberRecord, pulled: MemberRecord, context: MemberContext): MemberRecord | undefined {
  const { name, points, totalSpend, isActive } = pulled
  const isOwnRow = local.id === pulled.id
  const phone = (isOwnRow && pulled.phone) || local.phone
  const theirs = { ...local, name, phone, points, totalSpend, isActive, updatedAt: pulled.updatedAt || local.updatedAt }
  const before = isOwnRow && !context.isMirror ? lastCommonRow(local, theirs) : undefined
  if (before) return timeOf(theirs.updatedAt) < timeOf(before.updatedAt) ? undefined : rebased(local, before, theirs)

  const isSame = haveSameContent(theirs, local)
  // A row that seems the same may lack the address, which no pull takes.
  const isComplete = isSame && (pulled.address ?? '') === (local.address ?? '')
  const isProtected = context.hasUnsentEdits && isUnsentMember(local)
  const isLocalNewer = !isComplete && localWins(local.updatedAt, pulled.updatedAt, isProtected)
  if (!isOwnRow) {
    if (isSame) return local
    // This till has registered them again. With the older date, it is so only once.
    const isAgain = isActive && timeOf(local.createdAt) > timeOf(pulled.createdAt)
    const merged = isLocalNewer
      ? asOnePerson(local, theirs, isAgain)
      : asOnePerson(withoutAgreed(theirs), local, totalSpend === 0)
    return isAgain ? { ...merged, createdAt: pulled.createdAt } : merged
  }
  if (isLocalNewer) return undefined
  if (isSame && context.isMirror) return local
  return local.agreed ? withOthersChange(local, theirs) : asPulled(theirs, context)
}

/**
 * Of two rows, the newer one counts. Only one that was just made, by a till that didn't know them yet, has the greater
 * amounts of both: what is redeemed from then on is gone.
 */
function asOnePerson(newer: MemberRecord, older: MemberRecord, isJustMade: boolean): MemberRecord {
  const knowsOlder = older.totalSpend > 0 && newer.totalSpend >= older.totalSpend
  const [points, totalSpend] = [Math.max(newer.points, older.points), Math.max(newer.totalSpend, older.totalSpend)]
  const isMore = points > newer.points || totalSpend > newer.totalSpend
  return isJustMade && !knowsOlder && isMore ? { ...withoutAgreed(newer), points, totalSpend } : newer
}

/**
 * A row whose answer was lost has not arrived if the primary's is older. Where another till has written since, it is
 * taken to have arrived, so that nothing counts twice.
 */
function lastCommonRow({ agreed, sent }: MemberRecord, theirs: MemberRecord): AgreedMember | undefined {
  return sent && timeOf(theirs.updatedAt) >= timeOf(sent.updatedAt) ? sent : agreed
}

/** The primary's row with what this till has changed since `before`. */
function rebased(local: MemberRecord, before: AgreedMember, theirs: MemberRecord): MemberRecord {
  return {
    ...withoutAgreed(local),
    ...joined(theirs, local, before),
    updatedAt: timeOf(local.updatedAt) > timeOf(theirs.updatedAt) ? local.updatedAt : theirs.updatedAt,
    agreed: { ...agreedFieldsOf(theirs), address: before.address },
  }
}

/** Two changes of `before` in one: amounts add up, and of two edits `ours` stays. */
function joined(theirs: SharedFields, ours: SharedFields, before: SharedFields): SharedFields {
  const edited = <Field extends 'name' | 'phone' | 'isActive'>(field: Field) =>
    ours[field] === before[field] ? theirs[field] : ours[field]
  const added = (field: 'points' | 'totalSpend') => Math.max(0, theirs[field] + ours[field] - before[field])
  return {
    name: edited('name'),
    phone: edited('phone'),
    isActive: edited('isActive'),
    points: added('points'),
    totalSpend: added('totalSpend'),
  }
}
