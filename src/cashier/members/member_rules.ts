import {
  digitsOf,
  formatLocalIsoDate,
  generateScopedDocumentId,
  isRecordOfStore,
  isSamePhone,
  MemberModel,
  type MemberRecord,
  normalizeMemberRecord,
  toLocalPhone,
  toTrimmedText,
} from '../../domain/index.js'
import { withOthersChange } from '../../sync/members/member_merge.js'
import { type Refusal, refusal } from '../refusal.js'

export interface Registration {
  name?: string
  phone?: string
  address?: string
  notes?: string
}

export const OPENING_POINTS = 50

/** The members that earlier versions brought along as examples. */
const DEMO_ID = /^MBR-(00[1-6]|001-TEST|005-2075)$/

/** The first member with this phone or card number, or with the text in their name. */
export function lookUpMember(members: readonly MemberRecord[], text: string): MemberRecord | null {
  const query = text.trim().toLowerCase()
  const isMeant = ({ phone, id, name }: MemberRecord) =>
    isSamePhone(query, phone) || id.toLowerCase() === query || name.toLowerCase().includes(query)
  return (query && members.find((member) => member.isActive && isMeant(member))) || null
}

export function draftMember(
  input: Registration,
  members: readonly MemberRecord[],
  { storeId, slot }: { storeId: string; slot: string },
): { success: true; member: MemberRecord } | Refusal {
  const name = toTrimmedText(input.name)
  const phone = digitsOf(input.phone)
  const address = toTrimmedText(input.address || input.notes)
  if (name.length < 2) return refusal('Nama member minimal 2 karakter.')
  if (phone.length < 8) return refusal('Nomor telepon tidak valid (minimal 8 digit).')
  const holder = members.find((member) => member.isActive && isSamePhone(phone, member.phone))
  if (holder) return refusal(`Member dengan nomor ${phone} sudah terdaftar (${holder.name}).`)

  const id = generateScopedDocumentId('MBR', storeId, slot)
  const fields = { id, storeId, name, phone, address, notes: address, points: OPENING_POINTS }
  return { success: true, member: new MemberModel({ ...fields, registeredAt: formatLocalIsoDate() }).toJSON() }
}

/**
 * The device's members with the backend's active ones, or nothing when that changes nothing. While `hasUnsent`, and
 * while the backend still lists them, deleted members stay: without them, the next pull would bring them back.
 */
export function mergePulledMembers(
  local: readonly MemberRecord[],
  rows: readonly unknown[],
  { storeId, hasUnsent }: { storeId: string; hasUnsent: boolean },
): MemberRecord[] | undefined {
  const pulled = rows
    .map((row) => normalizeMemberRecord(row, storeId))
    .filter(({ id, isActive }) => id && isActive && !DEMO_ID.test(id))
  const pulledIds = new Set(pulled.map(({ id }) => id))
  const isOurs = (member: MemberRecord) =>
    !DEMO_ID.test(member.id) && (!member.storeId || isRecordOfStore(member, storeId))
  const kept = local.filter((member) => isOurs(member) && (member.isActive || hasUnsent || pulledIds.has(member.id)))
  const merged = new Map(kept.map((member) => [member.id, member]))
  const idsByPhone = new Map(
    kept
      .filter(({ isActive }) => isActive)
      .toReversed()
      .map(({ phone, id }) => [toLocalPhone(phone), id]),
  )

  for (const theirs of pulled) {
    const phone = toLocalPhone(theirs.phone)
    const ours = merged.get(theirs.id) ?? merged.get((phone && idsByPhone.get(phone)) ?? '')
    if (ours) merged.set(ours.id, raisedBy(theirs, ours))
    else {
      merged.set(theirs.id, { ...theirs, registeredAt: theirs.registeredAt || formatLocalIsoDate() })
      idsByPhone.set(phone, theirs.id)
    }
  }
  const members = [...merged.values()]
  return members.length === local.length && members.every((member, at) => member === local[at]) ? undefined : members
}

/** Takes the higher balances of a newer row only: an older one has the points from before they were spent here. */
function raisedBy(theirs: MemberRecord, ours: MemberRecord): MemberRecord {
  const isNewer = Date.parse(theirs.updatedAt) > (Date.parse(ours.updatedAt) || 0)
  if (!isNewer || (theirs.points <= ours.points && theirs.totalSpend <= ours.totalSpend)) return ours
  const [points, totalSpend] = [Math.max(ours.points, theirs.points), Math.max(ours.totalSpend, theirs.totalSpend)]
  return withOthersChange(ours, { ...ours, points, totalSpend })
}
