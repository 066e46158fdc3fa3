/*
 * Maps flat names to the functions of the one widget instance, so that a caller by name runs the
 * same code as a caller of the widget. The table keeps no state of its own.
 */
import { CrmSettingsModalWidget, crmSettingsModalWidget as widget } from './crm_widget.js'
import { switchVelPaymentSettingsTab } from './payment_dialog.js'

/**
 * Each function is read from the widget once, when this module loads, so replacing a field on the
 * widget later does not change its entry here. Taken off the widget they are called without it as
 * their this, which works because its fields hold imported functions; a method that uses this
 * would have to be bound first. Some names share one function: searchVelMembers and
 * renderVelMembersList both run renderMembersList, so a change to it shows under both.
 */
export const crmGlobals = {
  CrmSettingsModalWidget,
  crmSettingsModalWidget: widget,
  switchVelPaymentSettingsTab,
  recordVelAttendance: widget.recordAttendance,

  initVelProfileModal: widget.initProfileModal,
  initProfileModal: widget.initProfileModal,
  previewVelProfileReceipt: widget.previewProfileReceipt,
  saveVelProfile: widget.saveProfileWithAuth,
  executeSaveVelProfile: widget.executeSaveProfile,

  parseEmvCoQris: widget.parseEmvCoQris,
  decodeQrisFromImageSource: widget.decodeQrisFromImageSource,
  applyDecodedQrisToModalFields: widget.applyDecodedQrisToModalFields,
  initVelQrisModal: widget.initQrisModal,
  initQrisModal: widget.initQrisModal,
  saveVelQris: widget.saveQrisWithAuth,
  executeSaveVelQris: widget.executeSaveQris,
  buildQrisSlipEscPosBytes: widget.buildQrisSlipEscPosBytes,
  preparePrintableQrisDom: widget.preparePrintableQrisDom,
  printVelTestQris: widget.printTestQris,

  initVelPointsRulesModal: widget.initPointsRulesModal,
  updateVelPointsRulesSimulation: widget.updatePointsRulesSimulation,
  saveVelPointsRules: widget.savePointsRulesWithAuth,
  executeSaveVelPointsRules: widget.executeSavePointsRules,

  initVelDiscountTaxModal: widget.initDiscountTaxModal,
  saveVelDiscountTax: widget.saveDiscountTax,
  switchVelDiscountTaxTab: widget.switchDiscountTaxTab,
  filterVelItemPromoProducts: widget.renderItemPromoTab,
  saveVelItemPromo: widget.saveItemPromo,
  removeVelItemPromo: widget.removeItemPromo,
  clearAllVelItemPromos: widget.clearAllItemPromos,

  getMemberTier: widget.getMemberTier,
  initVelMemberModal: widget.initMemberModal,
  renderVelMembersList: widget.renderMembersList,
  searchVelMembers: widget.renderMembersList,
  selectVelMemberToCart: widget.selectMemberToCart,
  openVelMemberForm: widget.openMemberForm,
  closeVelMemberForm: widget.closeMemberForm,
  saveVelMember: widget.saveMember,
  deleteVelMember: widget.deleteMember,
  restoreVelMember: widget.restoreMember,
}
