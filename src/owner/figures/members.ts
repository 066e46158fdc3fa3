/*
 * Turns a list of members into a searched and sorted list, or into totals with an average spend.
 * Both ways first drop the same entries through countedMembers, so the list and the totals agree
 * on who is a member. Spend and points that can't be read as a number count as 0, for sorting and
 * for adding up.
 */
import { compareNames, isPlainObject, type MemberRecord, sumBy } from '../../domain/index.js'
import { DEMO_MBR_IDS } from '../../store/state/repairs/legacy_demo.js'
import { matching } from '../ui/search.js'
import { descendingBy } from './sorted_by.js'

export interface MemberSummary {
  totalCount: number
  totalPoints: number
  totalSpend: number
  avgSpend: number
}

export function filterAndSortMembers(members: readonly MemberRecord[], query = '', sort = 'newest'): MemberRecord[] {
  const search = query.trim().toLowerCase()
  const textsOf = ({ name, phone, id, address }: MemberRecord) => [name, phone, id, address]
  const found = matching(countedMembers(members), search, textsOf, ({ phone }) => phone)
  if (sort === 'highest_spend') return descendingBy(found, spendOf)
  if (sort === 'highest_points') return descendingBy(found, pointsOf)
  if (sort === 'name_asc') return [...found].sort((a, b) => compareNames(a.name, b.name))
  // Any other sort name ends here too. A date that can't be parsed gives NaN, which becomes 0 and
  // puts the member near the end.
  return descendingBy(found, ({ createdAt, registeredAt }) => Date.parse(createdAt || registeredAt) || 0)
}

export function calculateMemberSummary(members: readonly MemberRecord[]): MemberSummary {
  const counted = countedMembers(members)
  const totalSpend = sumBy(counted, spendOf)
  return {
    totalCount: counted.length,
    totalPoints: sumBy(counted, pointsOf),
    totalSpend,
    avgSpend: counted.length > 0 ? Math.round(totalSpend / counted.length) : 0,
  }
}

/** Both functions are published, so the list may be anybody's. */
function countedMembers(members: readonly MemberRecord[]): MemberRecord[] {
  if (!Array.isArray(members)) return []
  // Only an explicit false hides a member; one without isActive still counts.
  return members.filter((each) => isPlainObject(each) && each.isActive !== false && !DEMO_MBR_IDS.has(String(each.id)))
}

function spendOf({ totalSpend }: MemberRecord): number {
  return Number(totalSpend) || 0
}

function pointsOf({ points }: MemberRecord): number {
  return Number(points) || 0
}
