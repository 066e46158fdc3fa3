import { isSamePhone, type MemberRecord, toFiniteNumber } from '../../domain/index.js'

export interface MemberTierBadge {
  name: string
  color: 'dark' | 'amber' | 'grey' | 'white'
}

export type MemberDetails = Pick<MemberRecord, 'name' | 'phone'>

const SHORTEST_PHONE = 8

/** By the balance of points. The member's stored `tier` is another thing: it goes by what they have spent. */
export function getMemberTier(points: unknown): MemberTierBadge {
  const balance = toFiniteNumber(points)
  if (balance >= 2000) return { name: 'Platinum', color: 'dark' }
  if (balance >= 1000) return { name: 'Gold', color: 'amber' }
  return balance >= 500 ? { name: 'Silver', color: 'grey' } : { name: 'Bronze', color: 'white' }
}

/** Why these details can't be saved beside the other members. The phone of a removed member is free again. */
export function refusalOf({ name, phone }: MemberDetails, others: readonly MemberRecord[]): string | undefined {
  if (!name || phone.length < SHORTEST_PHONE) return '⚠️ Nama lengkap dan Nomor HP valid (minimal 8 digit) wajib diisi!'
  const holder = others.find((other) => other.isActive && isSamePhone(phone, other.phone))
  return holder && `⚠️ Nomor HP ${phone} sudah terdaftar atas nama ${holder.name}!`
}
