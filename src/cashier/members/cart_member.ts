import { groupThousands, type MemberRecord } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { closeModal, isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { setPressed, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'

export const MEMBER_DIALOG = 'modal-member-management'

const followers = new Set<() => void>()

/** Runs whenever the sale gets another member, or none. */
export function onMemberChanged(follow: () => void): void {
  followers.add(follow)
}

/** The member of the sale in progress, as the list has them now: a pull may have replaced the record. */
export function attachedMember(): MemberRecord | null {
  const attached = pos.activeMember ?? pos.currentMember ?? null
  return attached && (pos.members.find(({ id }) => id === attached.id) ?? attached)
}

export function selectMemberForCart(memberId: string): boolean {
  const member = pos.members.find(({ id }) => id === memberId)
  if (!member) return false
  if (!member.isActive) {
    toast(`Member "${member.name}" berstatus nonaktif!`, 'warning')
    return false
  }
  attach(member)
  if (isShown(MEMBER_DIALOG)) closeModal(MEMBER_DIALOG)
  return true
}

export function detachMemberFromCart(): void {
  attach(null)
}

export function renderCartMemberBadge(member: MemberRecord | null): void {
  const label = member ? `${member.name || 'Member'} (${groupThousands(member.points)} Poin)` : '+ Member'
  writeText('active-member-label', label)
  setPressed('btn-select-member', member !== null)
  setShown('btn-remove-member', member !== null)
  if (!member) writeFields({ 'pos-member-search-input': '' })
}

function attach(member: MemberRecord | null): void {
  const isChanged = debtorOf(member) !== debtorOf(pos.activeMember)
  pos.currentMember = member
  pos.activeMember = member
  pos.saveActiveCart()
  renderCartMemberBadge(member)
  // A discount may be for members only.
  refreshScreens('renderPosCart')
  if (isChanged) for (const follow of followers) follow()
}

/** What the checkout proposes of a member. */
function debtorOf(member: MemberRecord | null): string | null {
  return member && [member.id, member.name, member.phone].join()
}
