import {
  digitsOf,
  formatLocalIsoDate,
  generateScopedDocumentId,
  type MemberRecord,
  normalizeMemberRecord,
  resolveActiveTerminalSlot,
  resolveCurrentStoreId,
  safeHtml,
  searchMembers,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { beginDraftOf, endDraft, endDraftOf, putDraftAside, tellOfDrafts } from '../../shell/dialogs/drafts.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusOnOpening, readText, refuse, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { SingleSave } from '../../shell/single_save.js'
import { moveMemberToFront } from '../../store/state/member_order.js'
import { pos } from '../../store/state/pos.js'
import { hasOwnerRight, withOwnerRight } from '../settings/owner_right.js'
import { memberList } from './member_markup.js'
import { type MemberDetails, refusalOf } from './member_rules.js'

export const MEMBER_DIALOG = 'vel-modal-member'

/** The member in the form; null for a new one, and while the form is closed. */
export const memberForm: { editingId: string | null } = { editingId: null }

const FORM = 'vel-member-form-box'
const LIST = 'vel-member-list-container'

const REMOVING = {
  prompt: 'Otorisasi Hapus Data Member (Khusus Owner)',
  refusal: 'Akses ditolak: hapus member memerlukan otorisasi Owner.',
}

const memberSave = new SingleSave()

export function initMemberModal(): void {
  leaveMemberForm()
  writeFields({ 'vel-member-search-input': '' })
  renderMembersList()
}

/** The dialog was closed, and may be opened for another member. */
export function leaveMemberForm(): void {
  putDraftAside(FORM)
  closeMemberForm()
}

export function renderMembersList(): void {
  const members = searchMembers(pos.members, readText('vel-member-search-input'))
  drawInPortions(byId(LIST), members, (some) => memberList(some, pos.activeMember?.id))
}

/** Thousands of rows in a closed dialog would slow every scan. */
export function emptyMembersList(): void {
  drawInPortions(byId(LIST), [], () => safeHtml``)
}

export function selectMemberToCart(memberId: string): void {
  const member = memberById(memberId)
  if (member && !member.isActive) return toast(`⚠️ Member "${member.name}" berstatus Non-Aktif!`, 'warning')
  callGlobal('selectMemberForCart', memberId)
  closeVelModal(MEMBER_DIALOG)
}

export function openMemberForm(memberId?: string | null): void {
  const member = memberById(memberId)
  const { name = '', phone = '', points = 0 } = member ?? {}
  memberForm.editingId = memberId || null
  writeText('vel-member-form-title', memberId ? 'Edit Data Member' : 'Pendaftaran Member Baru')
  writeFields({ 'vel-member-input-name': name, 'vel-member-input-phone': phone, 'vel-member-input-points': points })
  writeText('vel-member-display-points', `${points} Poin`)
  showForm(true)
  beginDraftOf(FORM, memberId || '')
  tellOfDrafts(FORM)
  focusOnOpening('vel-member-input-name')
}

export function closeMemberForm(): void {
  memberForm.editingId = null
  endDraft(FORM)
  showForm(false)
}

export async function saveMember(): Promise<void> {
  if (memberSave.isRunning) return
  const { editingId } = memberForm
  const details = { name: readText('vel-member-input-name'), phone: digitsOf(readText('vel-member-input-phone')) }
  const others = pos.members.filter(({ id }) => id !== editingId)
  const refusal = refusalOf(details, others)
  if (refusal) return refuse(refusal, details.name ? 'vel-member-input-phone' : 'vel-member-input-name')

  const saved = await memberSave.run(() => (editingId ? correctMember(editingId, details) : registerMember(details)))
  if (!saved) return
  void callGlobal('syncSingleMemberToCloud', saved)
  endDraftOf(FORM, editingId ?? '')
  closeMemberForm()
  renderMembersList()
}

export function deleteMember(memberId: string): Promise<void> {
  return withOwnerRight(REMOVING, () => confirmAndRemove(memberId))
}

/** A removed member is only inactive: one that left the list would come back with the next pull. */
export async function confirmAndRemove(memberId: string): Promise<void> {
  const member = memberById(memberId)
  if (!member) return
  const isConfirmed = await showAppConfirmDialog({
    title: 'Hapus data member?',
    message: `Apakah Anda yakin ingin menghapus data member ${member.name} (${member.phone})?`,
    confirmLabel: 'Ya, hapus',
    variant: 'danger',
  })
  if (!isConfirmed || !(await changeMember(memberId, { isActive: false }))) return
  if (pos.activeMember?.id === memberId) callGlobal('detachMemberFromCart')
  toast(`Member "${member.name}" berhasil dihapus.`, 'info')
  renderMembersList()
}

export async function restoreMember(memberId: string): Promise<void> {
  if (!hasOwnerRight()) return refuse('Akses ditolak: pemulihan member memerlukan otorisasi Owner.')
  const member = await changeMember(memberId, { isActive: true })
  if (!member) return
  toast(`Member "${member.name}" berhasil diaktifkan kembali!`)
  renderMembersList()
}

async function registerMember(details: MemberDetails): Promise<MemberRecord | undefined> {
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  const id = generateScopedDocumentId('MBR', storeId, resolveActiveTerminalSlot(pos))
  const dates = { registeredAt: formatLocalIsoDate(), createdAt: new Date().toISOString() }
  const member = await writeMember(normalizeMemberRecord({ id, ...details, ...dates }, storeId))
  if (!member) return undefined
  moveMemberToFront(id)
  toast(`🎉 Member baru "${member.name}" berhasil didaftarkan! Poin awal: 0`)
  return member
}

async function correctMember(id: string, details: MemberDetails): Promise<MemberRecord | undefined> {
  if (!memberById(id)?.isActive) {
    refuse('⚠️ Member ini sudah tidak ada di daftar. Perubahan tidak disimpan.')
    closeMemberForm()
    renderMembersList()
    return undefined
  }
  const storeId = resolveCurrentStoreId(pos.settings.storeId)
  const member = await changeMember(id, { ...details, ...(storeId && { storeId }) })
  if (!member) return undefined
  // The cart shows the name.
  if (pos.activeMember?.id === id) callGlobal('selectMemberForCart', id)
  toast(`✅ Data member "${member.name}" berhasil diperbarui!`)
  return member
}

async function changeMember(id: string, change: Partial<MemberRecord>): Promise<MemberRecord | undefined> {
  const member = memberById(id)
  return member && writeMember({ ...member, ...change, updatedAt: new Date().toISOString() })
}

/** The member as the list has them afterwards; nothing, with the reason on the screen, when the write failed. */
async function writeMember(member: MemberRecord): Promise<MemberRecord | undefined> {
  const saved = await pos.saveRecords({ members: [member] })
  if (!saved.success) {
    refuse(saved.error)
    return undefined
  }
  callGlobal('triggerBackgroundSync')
  return memberById(member.id)
}

function memberById(id: string | null | undefined): MemberRecord | undefined {
  return pos.members.find((member) => member.id === id)
}

function showForm(isShown: boolean): void {
  setShown(FORM, isShown)
  setShown('vel-member-list-box', !isShown)
}
