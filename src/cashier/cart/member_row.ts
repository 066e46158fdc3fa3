import { searchMembers } from '../../domain/index.js'
import { byId, readText, writeFields } from '../../shell/page_elements.js'
import { attachedMember, renderCartMemberBadge } from '../members/cart_member.js'
import type { MemberModalWidget } from '../members/member_dialog.js'

/** The row above the cart in which a member is looked up, by phone, card or name. */
export function bindMemberRow(members: MemberModalWidget): void {
  const field = byId('pos-member-search-input')
  field.addEventListener('keydown', ({ key, ctrlKey }) => {
    const text = readText(field)
    if (key !== 'Enter' || ctrlKey || !text) return
    const member = members.findMemberByPhoneOrId(text)
    // Points and debts are one person's, and two may share a name.
    const isAmbiguous = searchMembers(members.getMembers(), text).length > 1
    // What is scanned next is goods again.
    field.blur()
    if (member && !isAmbiguous) return members.selectMemberForCart(member.id)
    writeFields({ 'member-search-input': text })
    members.openModal('search')
  })
  byId('btn-select-member').addEventListener('click', () => members.openModal('search'))
  byId('btn-remove-member').addEventListener('click', () => members.detachMemberFromCart())
  // A reload brings the member back with the cart.
  renderCartMemberBadge(attachedMember())
}
