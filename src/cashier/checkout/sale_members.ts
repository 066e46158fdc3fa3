import {
  calculatePointsEarned,
  generateScopedDocumentId,
  type MemberRecord,
  normalizeMemberRecord,
  type PointsRules,
  toLocalPhone,
} from '../../domain/index.js'
import type { Credit, Payment } from './payment_rules.js'

export interface Membership {
  /** Who was at the till when the points were redeemed. */
  attached: MemberRecord | null
  members: readonly MemberRecord[]
  pointsRules: PointsRules
}

export interface MemberOutcome {
  /** The sale's member, as the sale leaves them. */
  buyer?: MemberRecord
  pointsEarned: number
  /** All records that the sale changes or makes. */
  changed: MemberRecord[]
}

interface Occasion {
  storeId: string
  slot: string
  createdAt: string
}

/** A debt runs on its phone number, so its member may be another than the attached one, whose points paid a part. */
export function settleMembers(payment: Payment, membership: Membership, occasion: Occasion): MemberOutcome {
  const { attached, members, pointsRules } = membership
  const { credit, pointsRedeemed, payableAmount } = payment
  const member = credit ? debtorOf(credit, attached ? [attached, ...members] : members, occasion) : attached
  if (!member) return { pointsEarned: 0, changed: [] }

  const afterRedeeming = (each: MemberRecord): MemberRecord => ({
    ...each,
    points: Math.max(0, each.points - (each === attached ? pointsRedeemed : 0)),
    updatedAt: occasion.createdAt,
  })
  const pointsEarned = calculatePointsEarned(payableAmount, pointsRules)
  const buyer = afterRedeeming(member)
  buyer.points += pointsEarned
  buyer.totalSpend += payableAmount
  buyer.totalTransactions = (member.totalTransactions ?? 0) + 1
  const sponsors = attached && attached !== member && pointsRedeemed > 0 ? [afterRedeeming(attached)] : []
  return { buyer, pointsEarned, changed: [buyer, ...sponsors] }
}

export function phoneOfMember({ phone, whatsapp = '' }: MemberRecord): string {
  return phone || whatsapp
}

function debtorOf({ name, phone }: Credit, members: readonly MemberRecord[], occasion: Occasion): MemberRecord {
  const known = members.find((member) => member.isActive && toLocalPhone(phoneOfMember(member)) === phone)
  if (known) return known
  const { storeId, slot, createdAt } = occasion
  const id = generateScopedDocumentId('MBR', storeId, slot)
  return normalizeMemberRecord({ id, storeId, name, phone, whatsapp: phone, createdAt })
}
