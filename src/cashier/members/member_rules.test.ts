/*
 * Checks the rules for registering, looking up and merging members on plain data, without a
 * backend or a page. Rina and her deleted twin are the basis, and the cases vary the fields they
 * are about. Each pull case gives the local list, the pulled rows and the expected list, where
 * `undefined` means that nothing has changed.
 */
import { describe, expect, it } from 'vitest'
import { member, STORE_ID } from '../../../test/support/samples.js'
import type { MemberRecord } from '../../domain/index.js'
import { draftMember, lookUpMember, mergePulledMembers } from './member_rules.js'

const rina = { ...member, points: 2500, updatedAt: '2026-01-15T03:00:00.000Z' }
const deleted = { ...rina, isActive: false }
const place = { storeId: STORE_ID, slot: 'K2' }

describe('a registration', () => {
  it.each([
    [{ name: 'J', phone: '085711112222' }, 'Nama member minimal 2 karakter.'],
    [{ name: 'Joko', phone: '0857-111' }, 'Nomor telepon tidak valid (minimal 8 digit).'],
    [{ name: 'Joko', phone: '+62 812-3333-4444' }, 'Member dengan nomor 6281233334444 sudah terdaftar (Rina).'],
  ])('of %o is refused', (input, message) => {
    expect(draftMember(input, [rina], place)).toEqual({ success: false, message })
  })

  it("may take a deleted member's number", () => {
    // The number is typed with a space and a dash but stored in the same form as Rina's.
    expect(draftMember({ name: 'Joko', phone: '0812 3333-4444' }, [deleted], place)).toMatchObject({
      member: {
        id: expect.stringMatching(/^MBR-STR-UJI1-K2-\d{8}-\w{8}$/),
        phone: rina.phone,
        points: 50,
        tier: 'REGULER',
      },
    })
  })
})

it.each([
  [rina.phone, 'B'],
  ['+62 812-3333-4444', 'B'],
  [' RIN', 'B'],
  ['b', 'B'],
  ['0812', undefined],
  ['', undefined],
])('looks "%s" up', (text, id) => {
  // The deleted twin comes first and has the same number, so finding "B" shows that she is passed
  // over. Part of a name is enough, part of a number is not.
  expect(lookUpMember([deleted, { ...rina, id: 'B' }], text)?.id).toBe(id)
})

describe('a pull', () => {
  // Rina's 03:00 UTC is 10:00 at +07:00, so this is one hour newer and the 09:00 below one hour
  // older. Compared as text, that 09:00 would wrongly look newer than 03:00.
  const later = '2026-01-15T11:00:00+07:00'
  // The name differs on purpose: the pull should raise the points and leave "Rina" as she is.
  const row = { id: rina.id, name: 'Lain', phone: rina.phone, points: 10_000, updated_at: later }
  const joko = { id: 'J', name: 'Joko', phone: '' }

  it.each<[string, MemberRecord[], object[], Partial<MemberRecord>[] | undefined]>([
    ['raises points by a newer row', [rina], [row], [{ name: 'Rina', points: 10_000, updatedAt: rina.updatedAt }]],
    ['brings no spent points back', [rina], [{ ...row, updated_at: '2026-01-15T09:00:00+07:00' }], undefined],
    ['lowers nothing', [rina], [{ ...row, points: 5 }], undefined],
    [
      'knows a member by phone',
      [rina],
      [{ ...row, id: 'X', phone: '6281233334444' }],
      [{ id: rina.id, points: 10_000 }],
    ],
    ['keeps members without a phone apart', [{ ...rina, phone: '' }], [joko], [{ name: 'Rina' }, { name: 'Joko' }]],
    ['keeps a deletion that the backend lacks', [deleted], [row], [{ isActive: false }]],
    ['forgets a deletion that the backend has', [deleted], [joko], [{ name: 'Joko' }]],
    [
      'drops examples and strangers',
      [
        { ...rina, id: 'MBR-003' },
        { ...rina, storeId: 'STR-LAIN' },
      ],
      [{ id: 'MBR-001' }],
      [],
    ],
  ])('%s', (_, local, rows, members) => {
    const merged = mergePulledMembers(local, rows, { storeId: STORE_ID, hasUnsent: false })
    // Wrapped in an object because `toMatchObject` does not accept a bare `undefined`.
    expect({ merged }).toMatchObject({ merged: members })
  })

  it('keeps a deletion while members are unsent', () => {
    // With changes still unsent, the backend may simply not have heard of the deletion, so its
    // silence proves nothing. Rina's deleted record stays beside Joko, which makes two.
    expect(mergePulledMembers([deleted], [joko], { storeId: STORE_ID, hasUnsent: true })).toHaveLength(2)
  })
})
