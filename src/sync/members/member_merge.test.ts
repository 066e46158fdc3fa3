import { expect, test } from 'vitest'
import { member, STORE_ID } from '../../../test/support/samples.js'
import { asAgreed, mergeCloudMembers } from './member_merge.js'

const minutesLater = (minutes: number) => new Date(Date.parse(member.updatedAt) + minutes * 60_000).toISOString()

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
