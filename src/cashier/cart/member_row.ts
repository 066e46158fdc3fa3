import { byId, readText } from '../../shell/page_elements.js'
import { attachedMember, renderCartMemberBadge } from '../members/cart_member.js'
import type { MemberModalWidget } from '../members/member_dialog.js'

/** The row above the cart in which a member is looked up, by phone, card or name. */
export function bindMemberRow(members: MemberModalWidget): void {
  const field = byId('pos-member-search-input')
  field.addEventListener('keydown', ({ key, ctrlKey }) => {
    if (key !== 'Enter' || ctrlKey || !readText(field)) return
    const member = members.findMemberByPhoneOrId(readText(field))
    // What is scanned next is goods again.
    field.blur()
    if (member) members.selectMemberForCart(member.id)
    else members.openModal('search')
  })
  byId('btn-select-member').addEventListener('click', () => members.openModal('search'))
  byId('btn-remove-member').addEventListener('click', () => members.detachMemberFromCart())
  // A reload brings the member back with the cart.
  renderCartMemberBadge(attachedMember())
}
