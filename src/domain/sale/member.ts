/*
 * Builds, changes and reads a shop's members with their points, total spend and tier. Input of
 * unknown shape takes one of two paths: MemberModel fills in defaults, makes an id where there is
 * none and can then be changed, while normalizeMemberRecord turns a stored or backend row into a
 * plain record without making up an id or a creation time. Both read the totals through the same
 * helpers, so the accepted key names agree. The model's points and spend change through its
 * methods, which renew updatedAt whenever a change goes through.
 */
import { normalizeDateKey } from '../base/dates.js'
import {
  buildRecord,
  filledText,
  nonBlankText,
  optionalPositiveAmount,
  optionalText,
  positiveAmountOf,
  presentText,
  readActiveFlag,
  readCloudSynced,
  storeIdOf,
  textAsGiven,
  toPositiveAmount,
  toTrimmedText,
} from '../base/fields.js'
import { generateScopedDocumentId } from '../base/ids.js'
import { digitsOf, isInPhone } from '../base/phone.js'
import { isPlainObject, type PlainRecord, toPlainRecord } from '../base/plain_record.js'
import { resolveCurrentStoreId } from '../base/store_identity.js'
import { resolveActiveTerminalSlot } from '../base/terminal.js'

const STARTING_TIER = 'REGULER'

/** The tiers that a member reaches by total spend, highest first. */
const SPEND_TIERS: readonly (readonly [tier: string, leastSpend: number])[] = [
  ['PLATINUM', 5_000_000],
  ['GOLD', 2_000_000],
  ['SILVER', 500_000],
]

export interface MemberRecord {
  id: string
  storeId: string
  name: string
  phone: string
  whatsapp?: string
  email?: string
  points: number
  tier: string
  totalSpend: number
  totalTransactions?: number
  address?: string
  notes?: string
  isActive: boolean
  registeredAt: string
  createdAt: string
  updatedAt: string
  cloudSynced?: boolean
  /** The member as the primary was last known to have them. What differs from it is this device's own change. */
  agreed?: AgreedMember
  /** The row that has left for the primary, until it is known whether it has arrived. */
  sent?: AgreedMember
}

/** The fields of a member that the backend keeps. */
export interface AgreedMember {
  name: string
  phone: string
  address: string
  points: number
  totalSpend: number
  isActive: boolean
  updatedAt: string
}

/**
 * Picks the fields one by one, so that device-only data such as notes or tier never gets into the
 * copy. A missing address becomes an empty string.
 */
export function agreedFieldsOf(member: MemberRecord): AgreedMember {
  const { name, phone, address = '', points, totalSpend, isActive, updatedAt } = member
  return { name, phone, address, points, totalSpend, isActive, updatedAt }
}

export class MemberModel {
  id: string
  storeId: string
  name: string
  phone: string
  points: number
  tier: string
  totalSpend: number
  totalTransactions: number
  address: string
  notes: string
  isActive: boolean
  registeredAt: string
  createdAt: string
  updatedAt: string

  constructor(input?: unknown) {
    const record = toPlainRecord(input)
    // Store and phone are read before the id, which may be built from them: STR-7K2Q and "+62
    // 812-3456" give MBR-STR-7K2Q-628123456.
    this.storeId = presentText(record, ['storeId', 'store_id'])
    this.phone = digitsOf(presentText(record, ['phone']))
    this.id = presentText(record, ['id']) || generateMemberId(this.phone, this.storeId)
    this.name = filledText(record, ['name'], 'Member')
    this.points = positiveAmountOf(record, ['points'])
    // A given tier is kept as it stands, even an unknown one, and isn't checked against the spend
    // until updateTier runs.
    this.tier = filledText(record, ['tier'], STARTING_TIER)
    this.totalSpend = totalSpendOf(record)
    this.totalTransactions = totalTransactionsOf(record) ?? 0
    this.address = textAsGiven(record.address) ?? ''
    this.notes = textAsGiven(record.notes) ?? ''
    // If the isActive key is there, its truthiness decides and is_active isn't looked at.
    // Otherwise a member is active unless is_active is exactly false.
    this.isActive = 'isActive' in record ? Boolean(record.isActive) : record.is_active !== false
    this.createdAt = optionalText(record, 'createdAt', 'created_at') ?? new Date().toISOString()
    // Needs createdAt to be set already, as does registeredAt below.
    this.updatedAt = optionalText(record, 'updatedAt', 'updated_at') ?? this.createdAt
    this.registeredAt = nonBlankText(record.registeredAt) ?? normalizeDateKey(this.createdAt)
  }

  static fromJSON(json: unknown): MemberModel {
    return new MemberModel(json)
  }

  addPoints(points: number): number {
    this.points += wholePoints(points)
    this.touch()
    return this.points
  }

  /**
   * Takes the whole amount or nothing: on false, neither points nor updatedAt has changed. A
   * fraction is cut off first, so 10.9 deducts 10.
   */
  deductPoints(points: number): boolean {
    const amount = wholePoints(points)
    if (amount > this.points) return false
    this.points -= amount
    this.touch()
    return true
  }

  addSpend(amount: number): void {
    this.totalSpend += toPositiveAmount(amount)
    // Has to follow the addition, since the tier is worked out from the new total. This also
    // replaces a tier that was given by hand.
    this.updateTier()
    this.touch()
  }

  updateTier(): string {
    this.tier = tierOfSpend(this.totalSpend)
    return this.tier
  }

  toJSON(): MemberRecord {
    // The keys come in the order in which the fields are declared.
    return { ...this }
  }

  private touch(): void {
    this.updatedAt = new Date().toISOString()
  }
}

/**
 * Reads a row without inventing what it lacks: a missing id or createdAt stays an empty string, a
 * missing transaction count stays undefined. A tier outside the known names is replaced by the one
 * the total spend has earned.
 */
export function normalizeMemberRecord(row: unknown, storeId?: unknown): MemberRecord {
  const record = toPlainRecord(row)
  const totalSpend = totalSpendOf(record)
  const createdAt = optionalText(record, 'createdAt', 'created_at') ?? ''
  return buildRecord<MemberRecord>({
    id: toTrimmedText(record.id),
    storeId: storeIdOf(record, storeId),
    name: filledText(record, ['name'], 'Member'),
    phone: presentText(record, ['phone']),
    whatsapp: nonBlankText(record.whatsapp),
    email: nonBlankText(record.email),
    points: positiveAmountOf(record, ['points']),
    tier: knownTier(record.tier) ?? tierOfSpend(totalSpend),
    totalSpend,
    totalTransactions: totalTransactionsOf(record),
    address: textAsGiven(record.address),
    notes: textAsGiven(record.notes),
    isActive: readActiveFlag(record),
    registeredAt: nonBlankText(record.registeredAt) ?? normalizeDateKey(createdAt),
    createdAt,
    updatedAt: optionalText(record, 'updatedAt', 'updated_at') ?? createdAt,
    cloudSynced: readCloudSynced(record),
    agreed: readAgreed(record.agreed),
    sent: readAgreed(record.sent),
  })
}

/**
 * Passes the nested copy through normalizeMemberRecord for the same defaults, then cuts it down to
 * the agreed fields. Any agreed or sent inside the copy is dropped that way. What isn't a plain
 * object gives undefined.
 */
function readAgreed(value: unknown): AgreedMember | undefined {
  return isPlainObject(value) ? agreedFieldsOf(normalizeMemberRecord(value)) : undefined
}

/** The active members with the text in their phone, name or id. */
export function searchMembers(members: readonly MemberRecord[], text: string): MemberRecord[] {
  const query = text.trim().toLowerCase()
  // The query is in lower case already, so the fields are lowered to match. An empty query is part
  // of any text and finds all active members.
  const isMeant = ({ phone, name, id }: MemberRecord) =>
    isInPhone(query, phone) || [phone, name, id].some((field) => field.toLowerCase().includes(query))
  return members.filter((member) => member.isActive && isMeant(member))
}

function tierOfSpend(totalSpend: number): string {
  // The first limit reached wins, which is right only while SPEND_TIERS runs from highest to
  // lowest: 2_000_000 misses PLATINUM and stops at GOLD. Below 500_000 none matches.
  return SPEND_TIERS.find(([, leastSpend]) => totalSpend >= leastSpend)?.[0] ?? STARTING_TIER
}

/**
 * Ignores case and outer spaces, so " gold " gives GOLD; undefined for other names lets the caller
 * fall back on the spend.
 */
function knownTier(value: unknown): string | undefined {
  const name = toTrimmedText(value).toUpperCase()
  return name === STARTING_TIER || SPEND_TIERS.some(([tier]) => tier === name) ? name : undefined
}

function totalSpendOf(record: PlainRecord): number {
  return positiveAmountOf(record, ['totalSpend', 'total_spend', 'total_spent'])
}

/**
 * Keeps "not recorded" apart from 0, and cuts 3.9 to 3. The model turns undefined into 0, a
 * normalized record doesn't.
 */
function totalTransactionsOf(record: PlainRecord): number | undefined {
  const count = optionalPositiveAmount(record, 'totalTransactions', 'total_transactions')
  return count === undefined ? undefined : Math.trunc(count)
}

function wholePoints(points: number): number {
  // Rounds down, so 2.7 gives 2; a negative number or NaN gives 0. Adding or deducting can
  // therefore never work backwards.
  return Math.floor(toPositiveAmount(points))
}

/**
 * The same phone in the same store gives the same id again. Without a phone the id has to come
 * from the generator instead.
 */
function generateMemberId(phone: string, storeId: string): string {
  const store = storeId || resolveCurrentStoreId()
  if (phone === '') return generateScopedDocumentId('MBR', store, resolveActiveTerminalSlot())
  // With the store in it: one customer may be a member of two.
  return ['MBR', store, phone].filter(Boolean).join('-')
}
