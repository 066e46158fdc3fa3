/*
 * Drives the member dialog through the page as a user would: fill fields, press buttons, then read
 * the toast, the list and the store. inDialog opens it on a test shop with two members and returns
 * the stub that stands for sending a member to the backend. Writes end later than the click, so
 * results that depend on one are polled, and a reload shows what really reached the storage.
 */
import { expect, test, vi } from 'vitest'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { cashier, failNextWrite, member, owner, reloadShop, stored, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { restoreMember } from './member_dialog.js'
import { getMemberTier } from './member_rules.js'

/**
 * 1500 points put her at Gold, and the dashes in the phone let the tests see that a correction
 * stores bare digits.
 */
const dewi = { ...member, id: `${member.id}2`, name: 'Dewi', phone: '0857-1122-334', points: 1500, totalSpend: 90_000 }

const action = (name: string) => click(`[data-pos-action="${name}"]`)
const ofDewi = (name: string) => click(`[data-pos-action="${name}"][data-member-id="${dewi.id}"]`)
const listed = () => textOf('vel-member-list-container')

async function inDialog(user = cashier) {
  await testShop({ user, members: [member, dewi] })
  mountPage()
  const sendToCloud = vi.fn()
  vi.stubGlobal('syncSingleMemberToCloud', sendToCloud)
  callGlobal('openVelModal', 'vel-modal-member')
  return sendToCloud
}

function submit(name: string, phone: string) {
  fill('vel-member-input-name', name)
  fill('vel-member-input-phone', phone)
  action('save-vel-member')
}

test('a long list begins at once, grows to its end, and goes with the dialog', async () => {
  const members = Array.from({ length: 250 }, (_, index) => ({ ...member, id: `MBR-${index}`, phone: `0811${index}` }))
  await testShop({ members })
  mountPage()
  const rows = () => element('vel-member-list-container').childElementCount
  callGlobal('openVelModal', 'vel-modal-member')
  // The first 40 rows are there in the same turn; the rest follow later, hence the poll.
  expect(rows()).toBe(40)
  await expect.poll(rows).toBe(250)
  press('Escape')
  expect(rows()).toBe(0)
})

test('the badge goes by the points', () => {
  // Both sides of a limit: 499 is Bronze and 500 Silver, 1999 Gold and 2000 Platinum. Missing
  // points count as none.
  const names = [undefined, 499, 500, 1999, 2000].map((points) => getMemberTier(points).name)
  expect(names).toEqual(['Bronze', 'Bronze', 'Silver', 'Gold', 'Platinum'])
})

test('a new member needs a free phone, is made once by two presses, and stands first', async () => {
  const sendToCloud = await inDialog()
  action('open-vel-member-form')
  submit('Tono', '0812-345')
  expect(toastText()).toContain('minimal 8 digit')
  // The same digits as Dewi's number without the dashes, so it counts as taken.
  submit('Tono', '08571122334')
  expect(toastText()).toBe('⚠️ Nomor HP 08571122334 sudah terdaftar atas nama Dewi!')

  // The failed write leaves the form filled: the two presses that follow save it without typing
  // again, and the backend is called once.
  failNextWrite()
  submit('Tono', '0812-3456')
  await expect.poll(toastText).toContain('Penyimpanan perangkat penuh')
  action('save-vel-member')
  action('save-vel-member')
  await expect.poll(listed).toMatch(/^T Tono Bronze 08123456 · 0 poin/)
  expect(sendToCloud).toHaveBeenCalledOnce()
  await reloadShop()
  expect(pos.members.map(({ name }) => name)).toEqual(['Tono', 'Rina', 'Dewi'])
})

test('a correction keeps the points and reaches the cart; one of a member who is gone is refused', async () => {
  await inDialog()
  fill('vel-member-search-input', 'dEW')
  expect(listed()).toBe('D Dewi Gold 0857-1122-334 · 1.500 poin Pilih')
  ofDewi('select-vel-member-to-cart')
  callGlobal('openVelModal', 'vel-modal-member')
  // Rina is back, so opening the dialog again has dropped the search.
  expect(listed()).toContain('Rina')
  ofDewi('open-vel-member-form')
  submit('Dewi Ayu', dewi.phone)
  await expect.poll(listed).toContain('D Dewi Ayu Gold Aktif 08571122334 · 1.500 poin Terpasang')
  expect(pos.activeMember).toMatchObject({ name: 'Dewi Ayu', totalSpend: 90_000 })

  ofDewi('open-vel-member-form')
  // Takes Dewi away while her form is open, so that saving finds no record to correct.
  pos.members = [member]
  submit('Dewi Lain', dewi.phone)
  expect([toastText(), isVisible('vel-member-form-box')]).toEqual([expect.stringContaining('sudah tidak ada'), false])
})

test('a removal needs the owner, frees the cart, and waits for the backend through a reload', async () => {
  await inDialog()
  // Puts Dewi in the cart first, so the removal has something to free.
  callGlobal('selectMemberForCart', dewi.id)
  ofDewi('delete-vel-member')
  await approveAs(owner)
  expect(await answerConfirm('yes')).toContain('Dewi (0857-1122-334)')
  await expect.poll(toastText).toBe('Member "Dewi" berhasil dihapus.')
  expect([pos.activeMember, listed().includes('Dewi')]).toEqual([null, false])

  // The removed member is still there after the reload, marked as inactive, which is why selecting
  // her gives a message and she can be restored.
  await reloadShop()
  callGlobal('selectVelMemberToCart', dewi.id)
  expect(toastText()).toBe('⚠️ Member "Dewi" berstatus Non-Aktif!')
  await restoreMember(dewi.id)
  expect(toastText()).toBe('Akses ditolak: pemulihan member memerlukan otorisasi Owner.')
  pos.saveCurrentUser({ ...owner })
  await restoreMember(dewi.id)
  expect((await stored('members')).map(({ isActive }) => isActive)).toEqual([true, true])
})
