/*
 * Runs member uploads and pulls against a primary and a mirror backend, with direct SQL on the
 * primary playing the other till. Several cases let two changes to one member's points meet and
 * check which survives, in the backend's rows, in this till's list or in both. Where the order
 * matters, `holdAnswer` keeps a response back until the other change has happened.
 */
import { expect, it, vi } from 'vitest'
import { member } from '../../../test/support/shop.js'
import { connectedShop, holdAnswer, syncedShop, syncNow } from '../../../test/support/sync.js'
import { pos } from '../../store/state/pos.js'
import { hearOfPoints, pullMembers, syncSingleMemberToCloud } from './member_cloud.js'

/**
 * There is no address and the notes have spaces around them, so the first test also shows that
 * trimmed notes stand in for the address.
 */
const joko = { id: 'MBR-JOKO', name: 'Joko', phone: '085711112222', notes: ' Gang 3 ', points: 50, totalSpend: 7000 }

it('sends a member to the primary, and into the same row the second time', async () => {
  const { primary } = await connectedShop({ members: [] })
  expect(await syncSingleMemberToCloud(joko)).toBe(true)
  expect(await syncSingleMemberToCloud({ ...joko, points: 60 })).toBe(true)
  // `toMatchObject` compares the array's length as well, so a second row for the same member would
  // fail here.
  expect(await primary.rows('members')).toMatchObject([
    { id: joko.id, address: 'Gang 3', points: 60, total_spend: 7000 },
  ])
})

it('sends a member to the mirror, in its columns, when the primary has gone', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { primary, mirror } = await syncedShop({ members: [] })
  await primary.loseRequests({ path: '/rest/' })
  expect(await syncSingleMemberToCloud(joko)).toBe(true)
  // The mirror's column is `total_spent`, the primary's `total_spend`.
  expect(await mirror.rows('members')).toMatchObject([{ id: joko.id, total_spent: 7000 }])

  await mirror.loseRequests({ path: '/rest/' })
  expect(await syncSingleMemberToCloud(joko)).toBe(false)
})

it('sends no new member as they were before the sale that the sync has told of meanwhile', async () => {
  const { primary } = await syncedShop({ members: [] })
  const rina = { ...member, points: 50 }
  await pos.saveRecords({ members: [rina] })
  // Only the first POST is refused, so a blind second try would get through, and with the old 50
  // points.
  await primary.refuse({ method: 'POST', path: '/rest/v1/members', times: 1 }, 503)
  const { held, release } = holdAnswer('POST', 'members')
  const upload = syncSingleMemberToCloud(rina)
  await held
  // The upload has been refused but can't know it yet, as its answer is held. Meanwhile a sale
  // raises the points to 175 and the sync sends them; repeating the first row after the release
  // would put 50 back.
  await pos.saveRecords({
    members: [{ ...rina, points: 175, totalSpend: 25_000, updatedAt: new Date().toISOString() }],
  })
  await syncNow()
  release()
  expect(await upload).toBe(true)
  expect(await primary.rows('members')).toMatchObject([{ points: 175, total_spend: 25_000 }])
})

it('does not bring back points that were just redeemed at the other till', async () => {
  const updatedAt = new Date(Date.now() - 60_000).toISOString()
  const { primary } = await syncedShop({ members: [{ ...member, points: 10_000, updatedAt }] })
  // The extra 900 of spending gives the pull something to take in and save, while the lower points
  // are not taken and stay at 10000 here. If that save counted as an edit, the next sync could
  // send the 10000 over the 2500.
  await primary.sql('update members set points = 2500, total_spend = total_spend + 900, updated_at = now()')
  expect(await pullMembers()).toBe(true)
  await syncNow()
  expect([await primary.rows('members'), pos.members]).toMatchObject([[{ points: 2500 }], [{ points: 2500 }]])
})

it('knows of points that the other till has redeemed before they are redeemed here', async () => {
  const { primary } = await syncedShop({ members: [{ ...member, points: 500 }] })
  await primary.sql('update members set points = 20, updated_at = now()')
  // `pullMembers` would not do: it takes only what has grown, and 20 is less than 500.
  await hearOfPoints()
  expect(pos.members).toMatchObject([{ points: 20 }])
})

it("sends a new name without undoing the other till's redemption", async () => {
  const { primary } = await syncedShop({ members: [{ ...member, points: 100 }] })
  await primary.sql('update members set points = 20, updated_at = now()')
  // The rename is made on a copy that still has 100 points, which must not travel along with the
  // name.
  const members = pos.members.map((each) => ({ ...each, name: 'Sari W.', updatedAt: new Date().toISOString() }))
  await pos.saveRecords({ members })
  expect(await syncSingleMemberToCloud(members[0])).toBe(true)
  expect(await primary.rows('members')).toMatchObject([{ name: 'Sari W.', points: 20 }])
})

it("counts the other till's points once, though the dialog has fetched them before the sync", async () => {
  const { primary } = await syncedShop({ members: [{ ...member, points: 100 }] })
  // The pull raises 100 to 130. A sync that still reckoned from 100 would add the same 30 again
  // and end at 160.
  await primary.sql('update members set points = 130, updated_at = now()')
  await pullMembers()
  await syncNow()
  expect(pos.members).toMatchObject([{ points: 130 }])
})

it("counts the other till's points once, though the dialog's answer comes while the sync stores them", async () => {
  const { primary } = await syncedShop({ members: [{ ...member, points: 100 }] })
  await primary.sql('update members set points = 130, updated_at = now()')
  const { updateRecords } = pos
  const answer = holdAnswer('GET', 'members')
  const pull = pullMembers()
  await answer.held
  // Lets the pull's answer go just as the sync starts to write members, so both hold the 130 at
  // once. The spy removes itself first, so later writes go straight through.
  const spy = vi.spyOn(pos, 'updateRecords').mockImplementation((fields, plan, options) => {
    if (!fields.includes('members')) return updateRecords.call(pos, fields, plan, options)
    spy.mockRestore()
    answer.release()
    return updateRecords.call(pos, fields, plan, options)
  })
  await syncNow()
  await pull
  // A second sync would carry a doubled balance to the primary, where the check below would see
  // it.
  await syncNow()
  expect([await primary.rows('members'), pos.members]).toMatchObject([[{ points: 130 }], [{ points: 130 }]])
})

it('asks nobody while the device is offline', async () => {
  const { primary } = await syncedShop()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  expect([await syncSingleMemberToCloud(joko), await pullMembers()]).toEqual([false, false])
  // The empty log shows that nothing was even tried; `false` alone could also come from a failed
  // request.
  expect(await primary.requests()).toEqual([])
})
