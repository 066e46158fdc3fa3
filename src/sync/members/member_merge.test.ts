/*
 * Checks how rows from the cloud are merged into a till's members, without a network or a disk. A
 * table covers a single row against a single member, with and without `agreed`. A simulation then
 * lets two tills trade rows through a map that stands for the primary, with seeded dice so that a
 * failing run can be repeated.
 */
import { expect, test } from 'vitest'
import { Dice } from '../../../test/journeys/support/dice.js'
import { member, STORE_ID } from '../../../test/support/samples.js'
import type { MemberRecord } from '../../domain/index.js'
import { memberRow } from '../rows/people_rows.js'
import { rowContext } from '../rows/row_context.js'
import { asAgreed, mergeCloudMembers } from './member_merge.js'

const minutesLater = (minutes: number) => new Date(Date.parse(member.updatedAt) + minutes * 60_000).toISOString()

// Without `agreed`, an unsent edit holds against a row 3 minutes newer but yields at 6. With it,
// both changes count: 7 points here since an agreed 0, and 50 in the row, make 57. The mirror's
// row is not added up that way, so there the edit holds again. An empty list means that nothing
// changed.
test.each([
  { local: member, minutes: 3, hasUnsentEdits: true, points: [] },
  { local: member, minutes: 6, hasUnsentEdits: true, points: [50] },
  { local: member, minutes: 3, hasUnsentEdits: false, points: [50] },
  { local: member, minutes: -1, hasUnsentEdits: false, points: [] },
  { local: asAgreed(member), minutes: 3, hasUnsentEdits: true, points: [50] },
  { local: asAgreed(member), minutes: -1, hasUnsentEdits: false, points: [] },
  { local: { ...asAgreed(member), points: 7 }, minutes: 3, hasUnsentEdits: true, points: [57] },
  { local: { ...asAgreed(member), points: 7 }, minutes: 3, hasUnsentEdits: true, isMirror: true, points: [] },
])("a member's row from $minutes minutes later gives $points (case %#)", ({ local, minutes, points, ...context }) => {
  const row = { id: member.id, points: 50, updated_at: minutesLater(minutes) }
  expect(mergeCloudMembers([local], [row], { storeId: STORE_ID, ...context })).toMatchObject(
    points.map((points) => ({ points, phone: member.phone })),
  )
})

test('a member is known by phone too, however it is written, but not by the lack of one', () => {
  // B matches by number and, being inactive, deletes the member under their local id. C and D have
  // no number: were an empty one a key, D would be merged into C. E is unknown and already
  // deleted, so nothing is added.
  const rows = [
    { id: 'B', phone: member.phone.replace(/^0/, '+62 '), is_active: false, updated_at: minutesLater(1) },
    { id: 'C' },
    { id: 'D' },
    { id: 'E', is_active: false },
  ]
  expect(mergeCloudMembers([member], rows, { storeId: STORE_ID, hasUnsentEdits: false })).toMatchObject([
    { id: member.id, isActive: false },
    { id: 'C' },
    { id: 'D' },
  ])
})

test('who was registered again keeps the greater points, and what they redeem at one till is gone at the other', () => {
  for (let seed = 1; seed <= 2_000; seed++) {
    const dice = new Dice(seed)
    const known = asAgreed({ ...member, points: 20_000, totalSpend: 4_000_000 })
    // The same phone number under a new id, a minute younger and without `agreed`: a till that
    // didn't know the member has registered them again.
    const again = { ...member, id: 'MBR-AGAIN', points: 50, createdAt: minutesLater(1), updatedAt: minutesLater(1) }
    const tills = dice.falls(50) ? [known, again] : [again, known]
    const rowOf = (each: MemberRecord) => memberRow(each, rowContext(STORE_ID, false))
    const rows = new Map(tills.map((each) => [each.id, { ...rowOf(each), created_at: each.createdAt }]))
    const unsent = new Set([again.id])
    const sync = (local: MemberRecord, at: number) => {
      // Reads and clears the mark in one go. The merge comes before the row is written back, as in
      // a real cycle.
      const hasUnsentEdits = unsent.delete(local.id)
      const [heard = local] = mergeCloudMembers([local], [...rows.values()], { storeId: STORE_ID, hasUnsentEdits })
      if (hasUnsentEdits) rows.set(heard.id, { ...rowOf(heard), created_at: rows.get(heard.id)?.created_at ?? '' })
      tills[at] = hasUnsentEdits ? asAgreed(heard) : heard
    }
    // The till that syncs first can't see what the second one sends until the next round.
    for (const _ of [1, 2]) tills.forEach(sync)
    expect(tills, `seed ${seed}`).toMatchObject([{ points: known.points }, { points: known.points }])

    for (let minutes = 10; minutes < 100; minutes += 10) {
      const [earned, spend] = dice.pick([
        [50, 10_000],
        [-995, 1_000],
        [-500, 0],
      ] as const)
      const at = dice.pick([0, 1])
      const { [at]: buyer = known } = tills
      // Nine sales of at most 995 points leave 11,045 or more of the 20,000, so the floor at zero
      // never hides a wrong sum.
      const points = buyer.points + earned
      tills[at] = { ...buyer, points, totalSpend: buyer.totalSpend + spend, updatedAt: minutesLater(minutes) }
      unsent.add(buyer.id)
      // Without a line, the next sale may be the other till's.
      if (dice.falls(30)) continue
      for (const _ of [1, 2]) tills.forEach(sync)
      // The primary keeps two rows for this person. The match is strict about length, so a device
      // that starts empty must make one member of them.
      const newTablet = mergeCloudMembers([], [...rows.values()], { storeId: STORE_ID, hasUnsentEdits: false })
      expect([...tills, ...newTablet], `seed ${seed}`).toMatchObject([{ points }, { points }, { points }])
    }
  }
})
