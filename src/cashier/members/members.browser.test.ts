/*
 * Drives the member dialog in a browser page: searching, attaching a member to the cart,
 * registering, and opening by a URL hash. Tests that need an open dialog go through `openPicker`,
 * which starts a shop, mounts the page and scans one article before it shows a tab. What they
 * assert is the drawn text, the toasts and the shared `pos` state, so the order of these steps
 * matters.
 */
import { expect, it, vi } from 'vitest'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { scan } from '../../../test/support/selling.js'
import { failNextWrite, gula, member, stored, testShop } from '../../../test/support/shop.js'
import { openModal } from '../../shell/dialogs/overlays.js'
import { pos } from '../../store/state/pos.js'
import { detachMemberFromCart, MEMBER_DIALOG, selectMemberForCart } from './cart_member.js'
import { checkMemberUrlHash, switchMemberTab } from './member_dialog.js'
import { memberCards } from './member_markup.js'

const rina = { ...member, points: 1250, totalSpend: 250_000 }
const joko = { id: 'MBR-JOKO', name: 'Joko', phone: '085711112222', isActive: true }

/**
 * The discount of 10 percent for members only makes attaching visible in the total: the one
 * scanned article costs Rp 15.000, and with a member 15.000 - 1.500 = 13.500.
 */
async function openPicker(tab: string) {
  const settings = {
    autoDiscountEnabled: true,
    autoDiscountType: 'percent',
    autoDiscountValue: 10,
    autoDiscountMemberOnly: true,
  }
  await testShop({ members: [rina, joko], settings })
  mountPage()
  scan(gula)
  openModal(MEMBER_DIALOG)
  switchMemberTab(tab)
}

/**
 * Registering finishes after the click returns, so callers poll for the toast instead of reading
 * it at once.
 */
function register(name: string, phone: string) {
  fill('member-reg-name', name)
  fill('member-reg-phone', phone)
  click('btn-register-member')
}

it('quotes no empty search in a shop without members', () => {
  expect(String(memberCards([], ''))).toContain('Belum ada member yang terdaftar.')
})

it('finds a member, and shows the total with and without them at once', async () => {
  await openPicker('search')
  fill('member-search-input', 'Budi')
  expect(textOf('member-search-results')).toContain('Tidak ada pelanggan dengan nomor atau nama "budi".')
  // Part of a number is enough: 3333 stands in the middle of Rina's 081233334444 and nowhere in
  // Joko's.
  fill('member-search-input', '3333')
  expect(textOf('member-search-results')).toBe('R Rina 081233334444 · 1.250 poin Pilih member')

  const till = () => [textOf('active-member-label'), element('led-total-amount').textContent]
  click('#member-search-results button')
  expect([isVisible(MEMBER_DIALOG), ...till()]).toEqual([false, 'Rina (1.250 Poin)', 'Rp 13.500'])
  detachMemberFromCart()
  expect(till()).toEqual(['+ Member', 'Rp 15.000'])
})

it('lists hundreds of members to the last, but none of a search that was typed over', async () => {
  await openPicker('search')
  // The copies keep Rina's phone, so '08' fits all 252 members while 'anggota' fits only the 250
  // added here. A row left over from the first search would spoil the count.
  pos.members.push(...Array.from({ length: 250 }, (_, at) => ({ ...rina, id: `MBR-X${at}`, name: `Anggota ${at}` })))
  fill('member-search-input', '08')
  fill('member-search-input', 'anggota')
  await expect.poll(() => element('member-search-results').childElementCount).toBe(250)
  expect(element('member-search-results').lastElementChild?.textContent).toContain('Anggota 249')
})

it('neither lists nor attaches a member who is switched off', async () => {
  await openPicker('search')
  // Changes the record in place in the shared state; opening the list tab afterwards draws it with
  // the new flag.
  Object.assign(pos.members.find(({ id }) => id === joko.id) ?? {}, { isActive: false })
  click('member-tab-btn-list')
  expect(textOf('all-members-table-body')).toMatch(/^Rina .* 1\.250 poin Rp 250\.000 Pilih member$/)
  // Rina is attached first, to show that the refused attempt with Joko leaves her in the cart.
  selectMemberForCart(rina.id)
  expect(selectMemberForCart(joko.id)).toBe(false)
  expect([toastText(), pos.activeMember?.id]).toEqual(['Member "Joko" berstatus nonaktif!', rina.id])
})

it('leads a second registration to the member who has the number', async () => {
  await openPicker('register')
  // The number is typed with hyphens, yet it has to meet the stored 081233334444.
  register('Rini', '0812-3333-4444')
  await expect.poll(toastText).toBe('⚠️ Member dengan nomor 081233334444 sudah terdaftar (Rina).')
  expect(textOf('member-search-results')).toContain('Rina')
})

it('attaches a new member only once they are stored', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await openPicker('register')
  // Armed before the form is sent, as it is the write of that registration that has to fail.
  failNextWrite('members')
  register('Tini', '0813 5555 6666')
  await expect.poll(toastText).toBe('⚠️ Penyimpanan perangkat penuh. Data tidak tersimpan.')
  // The two are Rina and Joko: a member who could not be stored appears neither in the list nor in
  // the cart.
  expect([pos.members.length, pos.activeMember]).toEqual([2, null])

  switchMemberTab('register')
  // Nothing is typed again here, so this passes only if the failed attempt left the name and phone
  // in the form. Success then empties it.
  click('btn-register-member')
  await expect.poll(toastText).toBe('🎉 Member "Tini" berhasil didaftarkan (+50 Bonus Poin)!')
  expect([pos.members[0]?.name, pos.activeMember?.name, fieldValue('member-reg-name')]).toEqual(['Tini', 'Tini', ''])
  // Two members from the start plus Tini, who is stored once although the button was clicked
  // twice.
  expect(await stored('members')).toHaveLength(3)
})

it('opens the registration from a link', async () => {
  await testShop()
  mountPage()
  // `replaceState` fires no hashchange event, so the check is called by hand. The address goes
  // back before the assertion, so that a failure leaves no hash for other tests.
  const { href } = location
  history.replaceState(null, '', '#Daftar-Member')
  checkMemberUrlHash()
  history.replaceState(null, '', href)
  expect(isVisible('form-register-member')).toBe(true)
})
