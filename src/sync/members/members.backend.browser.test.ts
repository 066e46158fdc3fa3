/*
 * Runs the member sync against a test backend, with this device as one till and SQL on the primary
 * or the mirror as the other. Each test starts from two synced members with 100 points, changes
 * them on one or both sides, often with a lost answer or a power cut between, and syncs. The
 * balances then show whether a change was lost or counted twice.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { member, reloadShop, STORE_ID, withPowerCut } from '../../../test/support/shop.js'
import { holdAnswer, syncedShop, syncNow } from '../../../test/support/sync.js'
import type { MemberRecord } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { connectionManager } from '../connection/connection_manager.js'
import { supabaseClient } from '../connection/rest_client.js'
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { SyncLink } from '../cycle/sync_link.js'
import { hasPendingSyncChanges } from '../pending/pending_changes.js'
import { syncMembersWithCloud } from './member_sync.js'

/**
 * Only the first push is hit, so the sync that follows can get through.
 */
const PUSHES = { method: 'POST', path: '/rest/v1/members', times: 1 } as const
const sari = { ...member, points: 100 }
/**
 * A number of his own, or the merge would take the two for one person.
 */
const joko = { ...sari, id: 'MBR-JOKO', phone: '085711112222' }

/**
 * Made anew for each sync, so that it follows a switch to the mirror.
 */
const link = () => new SyncLink(supabaseClient, STORE_ID)
const listed = ({ id }: MemberRecord) => pos.members.find((each) => each.id === id)

async function change(who: MemberRecord, fields: Partial<MemberRecord>): Promise<void> {
  // What is listed goes over the sample, so that the record keeps its `agreed` and `sent`. Without
  // them, the sync couldn't tell this till's change from the agreed amount.
  await pos.saveRecords({ members: [{ ...who, ...listed(who), ...fields, updatedAt: new Date().toISOString() }] })
}

const earn = (who: MemberRecord, points: number) => change(who, { points: (listed(who)?.points ?? 0) + points })

async function shopWithMembers() {
  const shop = await syncedShop({ members: [sari, joko] })
  const { primary } = shop
  return {
    ...shop,
    // A negative number of minutes plays a till whose clock is slow, a positive one a till whose
    // clock is fast.
    redeemElsewhere: ({ id }: MemberRecord, points: number, minutesLater: number) =>
      primary.sql(
        `update members set points = points - $2, updated_at = now() + $3 * interval '1 minute' where id = $1`,
        [id, points, minutesLater],
      ),
    /** On this device and on the primary. */
    pointsOf: async (who: MemberRecord) => [
      listed(who)?.points,
      (await primary.rows('members')).find(({ id }) => id === who.id)?.points,
    ],
  }
}

test("a sale to one member asks for and sends that member only, and leaves another's redemption alone", async () => {
  const { primary, posted, redeemElsewhere, pointsOf } = await shopWithMembers()
  await earn(joko, 5)
  await syncToSupabase()
  // Takes all of joko's 105 points. If he were sent again along with sari, his old balance would
  // come back.
  await redeemElsewhere(joko, 105, 3)
  await earn(sari, 5)
  await syncToSupabase()
  expect(await pointsOf(joko)).toEqual([0, 0])
  expect(await posted('members')).toMatchObject([[{ id: joko.id }], [{ id: sari.id }]])
  const reads = (await primary.requests()).filter(({ method, path }) => method === 'GET' && path === PUSHES.path)
  // Each read has to carry the cursor or a list of ids; one with neither would fetch the whole
  // table.
  expect(reads.filter(({ query }) => !/updated_at=gte|&id=in/.test(String(query)))).toEqual([])
  expect(hasPendingSyncChanges()).toBe(false)
})

test.each([-60, 3, 6])(
  'points earned here and those redeemed elsewhere %i minutes later both count',
  async (minutes) => {
    const { redeemElsewhere, pointsOf } = await shopWithMembers()
    await earn(sari, 5)
    await redeemElsewhere(sari, 80, minutes)
    await reloadShop()
    await syncToSupabase()
    await syncToSupabase(false)
    // 100 + 5 - 80 = 25. The row stamped an hour back may lie behind the cursor, and is found
    // because unsent members are also asked for by id. The second sync must not add the 5 again.
    expect(await pointsOf(sari)).toEqual([25, 25])
  },
)

test.each(['loseAnswers', 'loseRequests'] as const)('points count once when the line fails (%s)', async (lose) => {
  const { primary, pointsOf } = await shopWithMembers()
  await earn(sari, 5)
  // With a lost answer the primary has 105, and the difference counts from `sent`: 105 + 107 - 105
  // = 107. With a lost request it still has 100, older than `sent`, so `agreed` is the base: 100 +
  // 107 - 100 = 107.
  await primary[lose](PUSHES)
  await syncToSupabase()
  await earn(sari, 2)
  await syncNow()
  expect(await pointsOf(sari)).toEqual([107, 107])
  expect(hasPendingSyncChanges()).toBe(false)
})

test('a redemption elsewhere stands when it follows a row whose answer was lost', async () => {
  const { primary, redeemElsewhere, pointsOf } = await shopWithMembers()
  await earn(sari, 5)
  await primary.loseAnswers(PUSHES)
  await syncToSupabase()
  await redeemElsewhere(sari, 80, 1)
  await earn(sari, 2)
  await reloadShop()
  await syncNow()
  // The primary went from 105 to 25, and its later stamp shows that the lost row had arrived. Only
  // the 2 points earned since are added: 25 + 107 - 105 = 27. Counted from `agreed`, it would be
  // 32.
  expect([await pointsOf(sari), hasPendingSyncChanges()]).toEqual([[27, 27], false])
})

test("the mirror shows the other till's points, and the primary then gets only this till's", async () => {
  const { mirror, redeemElsewhere, pointsOf } = await shopWithMembers()
  connectionManager.switchToCloudMirror()
  await earn(sari, 5)
  await syncMembersWithCloud(link(), false)
  await mirror.sql(`update members set points = points - 80, updated_at = now() + interval '6 minutes'`)
  // Showing 25 instead of 105 moves `agreed` from 100 to 20 as well, so this till's own change is
  // still 5.
  await syncMembersWithCloud(link(), false)
  expect(await pointsOf(sari)).toEqual([25, 100])
  await earn(sari, 2)
  // The other till has earned 10 since.
  await redeemElsewhere(sari, 70, 0)
  // The primary is at 30, this till at 27 with an agreed 20, which makes 30 + 27 - 20 = 37.
  await syncNow()
  expect([await pointsOf(sari), hasPendingSyncChanges()]).toEqual([[37, 37], false])
})

test('a full upload sends only the members that the primary lacks', async () => {
  const { primary, posted } = await shopWithMembers()
  await primary.sql('delete from members where id = $1', [joko.id])
  // Sari's stamp on the primary equals the one in her `agreed`, so she is passed over even though
  // all members are considered.
  await syncToSupabase(false)
  expect(await posted('members')).toMatchObject([[{ id: joko.id }]])
})

test("points that are saved while a pull is being stored don't undo that pull", async () => {
  const { redeemElsewhere, pointsOf } = await shopWithMembers()
  await redeemElsewhere(sari, 80, 0)
  const { put } = IDBObjectStore.prototype
  let sale: Promise<void> | undefined
  const spy = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    // The sale starts at the first write of the pull, at the moment when the merged points are on
    // their way to the disk. It starts once, so the sale's own write doesn't set off another.
    if (this.name === 'members') sale ??= earn(sari, 5)
    return put.apply(this, args)
  })
  onTestFinished(() => spy.mockRestore())
  await syncMembersWithCloud(link(), false)
  // The sale has to be stored before the next sync, which then finds 20 + 5 on both sides.
  await sale
  await syncNow()
  expect(await pointsOf(sari)).toEqual([25, 25])
})

test('a new member outlives the deleted one whose phone number they have', async () => {
  await shopWithMembers()
  const successor = { ...sari, id: 'MBR-NEW' }
  await change(sari, { isActive: false })
  await change(successor, {})
  // Full rounds read the deleted row again each time. Once that member has left the list, the row
  // matches by phone alone, and the successor's `agreed` keeps it from deleting them.
  for (let round = 0; round < 3; round++) await syncToSupabase(false)
  expect(listed(successor)).toMatchObject({ isActive: true, points: 100 })
})

test.each([
  [{ points: 70 }, { points: 70 }],
  [{ isActive: false }, { is_active: false }],
])('the change %o is sent though a power cut has taken the dirty flag', async (fields, columns) => {
  const { primary } = await shopWithMembers()
  await withPowerCut(() => change(sari, fields))
  // The flag is gone, so the pending change must be recognised from the record itself.
  expect(hasPendingSyncChanges()).toBe(true)
  await syncNow()
  expect(await primary.rows('members')).toContainEqual(expect.objectContaining({ id: sari.id, ...columns }))
})

test("a power cut doesn't take back points earned behind the other till's clock", async () => {
  const { redeemElsewhere, pointsOf } = await shopWithMembers()
  await redeemElsewhere(sari, 80, 60)
  await syncNow()
  await reloadShop()
  // This edit is stamped almost an hour before the row it builds on. By stamps alone the primary's
  // row would win and the 5 points would be lost.
  await withPowerCut(() => earn(sari, 5))
  await syncNow()
  expect(await pointsOf(sari)).toEqual([25, 25])
})

test("a power cut doesn't take back the other till's points, which come without a new stamp", async () => {
  const { primary } = await shopWithMembers()
  await primary.sql('update members set points = 130')
  await reloadShop()
  // A full upload reads without the cursor, which could pass over a row with an old stamp. An
  // equal stamp is still taken, as only an older row is turned away: 130 + 100 - 100 = 130.
  await withPowerCut(() => syncMembersWithCloud(link(), true))
  expect(listed(sari)?.points).toBe(130)
})

test('points count once after a power cut, and those earned under the push go too', async () => {
  const { pointsOf } = await shopWithMembers()
  await earn(sari, 5)
  await withPowerCut(syncNow)
  await earn(sari, 2)
  const { held, release } = holdAnswer('POST', 'members')
  const cycle = syncNow()
  await held
  // Earned after the row with 107 points was built. The answer makes 107 the agreed amount, so 1
  // point stays unsent for the next sync.
  await earn(sari, 1)
  release()
  await cycle
  await syncToSupabase()
  expect(await pointsOf(sari)).toEqual([108, 108])
})

test('a member whose row could not be read is not sent over it', async () => {
  const { primary, redeemElsewhere, pointsOf } = await shopWithMembers()
  await change(sari, { name: 'Sari W.' })
  await redeemElsewhere(sari, 80, 0)
  // With the read refused, nothing may be pushed: a row with the new name would also carry the old
  // 100 points over the 20.
  await primary.refuse({ method: 'GET', path: PUSHES.path }, 400)
  expect(await syncToSupabase()).toMatchObject({ success: false, error: expect.stringMatching(/^members: /) })
  await primary.recover()
  await syncNow()
  expect([await pointsOf(sari), listed(sari)?.name]).toEqual([[20, 20], 'Sari W.'])
})

test('a member deleted here is sent, and one deleted elsewhere leaves the device', async () => {
  const { primary } = await shopWithMembers()
  await change(sari, { isActive: false })
  await primary.sql('update members set is_active = false, updated_at = now() where id = $1', [joko.id])
  await syncToSupabase()
  expect(await primary.rows('members')).toMatchObject([{ is_active: false }, { is_active: false }])
  // Sari is still listed after her deletion was sent. A full pull brings her inactive row back,
  // and with nothing left to send she is dropped.
  await syncToSupabase(false)
  // Read from the disk again, so that the members are gone there too and not just from memory.
  await reloadShop()
  expect(pos.members).toEqual([])
})
