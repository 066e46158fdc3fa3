/*
 * Runs the member dialog: searching, listing and registering members, and attaching one to the
 * sale. The lists are drawn at once from `pos.members` and again when a pull has brought changes,
 * so the cashier need not wait for the network. A registration is stored on the device first, then
 * attached to the sale, then sent on in the background. `MemberModalWidget` offers the same
 * functions on an object and keeps no state of its own.
 */
import { attempt } from '../../attempt.js'
import { type MemberRecord, resolveCurrentStoreId, safeHtml, searchMembers } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { closeModal, isShown, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import {
  byId,
  emptyOnes,
  focusOnOpening,
  readText,
  selectTab,
  warn,
  whileBusy,
  writeFields,
} from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { moveMemberToFront } from '../../store/state/member_order.js'
import { pos } from '../../store/state/pos.js'
import { type Refusal, refusal } from '../refusal.js'
import {
  attachedMember,
  detachMemberFromCart,
  MEMBER_DIALOG,
  onMemberChanged,
  renderCartMemberBadge,
  selectMemberForCart,
} from './cart_member.js'
import { hearOfPoints, pullMembers, syncSingleMemberToCloud } from './member_cloud.js'
import { memberCards, memberRows } from './member_markup.js'
import { draftMember, lookUpMember, OPENING_POINTS, type Registration } from './member_rules.js'

export type RegistrationResult = { success: true; message: string; member: MemberRecord } | Refusal

/** Thousands of entries may be drawn, and every later change of the page would have to look past them. */
export function emptyMemberLists(): void {
  // The next customer is somebody else.
  writeFields({ 'member-search-input': '', 'member-list-search-input': '' })
  // No entries are passed, so the template is only there to satisfy the signature and both
  // containers end up empty.
  for (const id of ['member-search-results', 'all-members-table-body']) drawInPortions(byId(id), [], () => safeHtml``)
}

/**
 * The pull is not awaited: the dialog shows what the device knows, and `fetchMembersFromCloud`
 * redraws it if there is more.
 */
export function openMemberModal(tab = 'search'): void {
  openModal(MEMBER_DIALOG)
  switchMemberTab(tab)
  void fetchMembersFromCloud()
}

/**
 * A list is drawn each time its tab is shown, since the members may have changed, or the list been
 * emptied, in between.
 */
export function switchMemberTab(tab: string): void {
  selectTab('member', tab)
  if (tab === 'list') renderAllMembersTable()
  if (tab === 'register') focusOnOpening('member-reg-name')
  if (tab !== 'search') return
  renderMemberSearchResults()
  focusOnOpening('member-search-input')
}

export function renderMemberSearchResults(): void {
  const query = readText('member-search-input').toLowerCase()
  drawInPortions(byId('member-search-results'), searchMembers(pos.members, query), (some) => memberCards(some, query))
}

export function renderAllMembersTable(): void {
  const listed = searchMembers(pos.members, readText('member-list-search-input'))
  drawInPortions(byId('all-members-table-body'), listed, memberRows)
}

export function findMemberByPhoneOrId(text: string): MemberRecord | null {
  return lookUpMember(pos.members, text)
}

export async function handleRegisterMember(event: Event): Promise<void> {
  // Otherwise the browser would submit the form itself and leave the page.
  event.preventDefault()
  const [name, phone] = [readText('member-reg-name'), readText('member-reg-phone')]
  const missing = emptyOnes('member-reg-name', 'member-reg-phone')
  if (missing.length > 0) return warn('⚠️ Harap isi Nama Lengkap dan Nomor HP!', ...missing)
  await whileBusy('btn-register-member', 'Menyimpan...', async () => {
    const { success, message } = await registerMember({ name, phone, address: readText('member-reg-address') })
    if (success) {
      byId('form-register-member', HTMLFormElement).reset()
      return toast(`🎉 ${message}`)
    }
    toast(`⚠️ ${message}`, 'warning')
    // Most often the number is taken, and its member is the one at the counter.
    writeFields({ 'member-search-input': phone })
    // Comes after the field is filled, because switching to the search tab reads that field to
    // draw the results.
    switchMemberTab('search')
  })
}

/** Stores a new member and attaches them to the sale. */
export async function registerMember(input: Registration): Promise<RegistrationResult> {
  // Before the documents are loaded the list may lack members, and a number already taken would
  // pass for a free one.
  await pos.loaded.documents
  // Store and till slot go into the new member's id, which helps to keep the ids of two tills
  // apart.
  const place = { storeId: resolveCurrentStoreId(pos.settings.storeId), slot: actingCashier().slot }
  const draft = draftMember(input, pos.members, place)
  if (!draft.success) return draft
  const { member } = draft
  const saved = await pos.saveRecords({ members: [member] })
  if (!saved.success) return refusal(saved.error)

  // From here on the member must be in `pos.members`, as `selectMemberForCart` looks them up there
  // by id. That is why the save comes first.
  moveMemberToFront(member.id)
  selectMemberForCart(member.id)
  // Neither this nor the full sync is awaited, so a slow line doesn't hold up the counter and a
  // failed upload doesn't turn a stored registration into a refusal.
  void syncSingleMemberToCloud(member)
  void attempt('[MemberCloud]', () => callGlobal('syncToSupabase', true))
  return {
    success: true,
    message: `Member "${member.name}" berhasil didaftarkan (+${OPENING_POINTS} Bonus Poin)!`,
    member,
  }
}

export function fetchMembersFromCloud(): Promise<void> {
  return attempt('[MemberCloud] Gagal menarik data member dari server online:', async () => {
    if (!(await pullMembers())) return
    // Looked up again after the pull, so that the badge shows the points just fetched.
    const member = attachedMember()
    if (member) renderCartMemberBadge(member)
    // The dialog may have been closed during the pull, and drawing long lists out of sight would
    // be wasted work.
    if (!isShown(MEMBER_DIALOG)) return
    renderMemberSearchResults()
    renderAllMembersTable()
  })
}

/** Or a customer could redeem the same points at each till. */
async function refreshPoints(): Promise<void> {
  if (!attachedMember()) return
  await attempt('[MemberCloud] Poin member belum diperbarui:', hearOfPoints)
  // Read afresh after the wait: the cashier may have picked another member or removed this one,
  // and the sync may have replaced the record.
  const member = attachedMember()
  if (member) renderCartMemberBadge(member)
}

/** A link can lead straight to the registration or to the list. */
export function checkMemberUrlHash(): void {
  // The fragment matches in any case, the query values only in lower case. The query wins:
  // `?tab=member#member-list` opens the registration, not the list.
  const fragment = location.hash.toLowerCase()
  const query = new URLSearchParams(location.search)
  const asksForMember = query.get('action') === 'member' || query.get('tab') === 'member'
  if (asksForMember || fragment === '#member' || fragment === '#daftar-member') openMemberModal('register')
  else if (fragment === '#member-list' || fragment === '#list-member') openMemberModal('list')
}

/** What the members need once after the page has loaded. It goes online, so page tests don't run it. */
export function catchUpWithMembers(): void {
  setTimeout(checkMemberUrlHash, 600)
  setTimeout(fetchMembersFromCloud, 1000)
  // Followers are kept in a set, so a repeated call adds no second refresh, though it would start
  // both timers again.
  onMemberChanged(refreshPoints)
}

/**
 * The fields hold module functions that use no `this`, so each can be passed on by itself. A
 * second instance would work on the same `pos`.
 */
export class MemberModalWidget {
  readonly findMemberByPhoneOrId = findMemberByPhoneOrId
  readonly registerMember = registerMember
  readonly selectMemberForCart = selectMemberForCart
  readonly detachMemberFromCart = detachMemberFromCart
  readonly openModal = openMemberModal
  readonly switchTab = switchMemberTab
  readonly renderSearchResults = renderMemberSearchResults
  readonly renderAllMembersTable = renderAllMembersTable
  readonly handleRegisterMember = handleRegisterMember

  static getInstance(): MemberModalWidget {
    return memberModalWidget
  }

  getMembers(): MemberRecord[] {
    return pos.members
  }

  /**
   * Replaces the whole list, so members left out are gone from it. It saves without the `false`
   * that a pull passes, so the list counts as edited here.
   */
  setMembers(members: MemberRecord[]): Promise<SaveResult> {
    pos.members = members
    return pos.saveMembers()
  }

  closeModal(): void {
    closeModal(MEMBER_DIALOG)
  }
}

export const memberModalWidget = new MemberModalWidget()
