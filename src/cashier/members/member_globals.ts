/*
 * Collects the member dialog's functions and widget, with three functions of the cart and cloud
 * modules, under flat names. They are listed without wrappers, since none of these functions
 * depends on `this`.
 */
import { detachMemberFromCart, selectMemberForCart } from './cart_member.js'
import { syncSingleMemberToCloud } from './member_cloud.js'
import * as members from './member_dialog.js'

export const memberGlobals = {
  MemberModalWidget: members.MemberModalWidget,
  memberModalWidget: members.memberModalWidget,
  openMemberModal: members.openMemberModal,
  switchMemberTab: members.switchMemberTab,
  renderMemberSearchResults: members.renderMemberSearchResults,
  renderAllMembersTable: members.renderAllMembersTable,
  handleRegisterMember: members.handleRegisterMember,
  fetchMembersFromCloud: members.fetchMembersFromCloud,
  checkMemberUrlHash: members.checkMemberUrlHash,
  selectMemberForCart,
  detachMemberFromCart,
  syncSingleMemberToCloud,
}
