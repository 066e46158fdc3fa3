/*
 * Connects the shop's dialogs to the page: it registers the function that prepares each dialog,
 * what the member dialog leaves behind when it is hidden, and the fields that react to typing or
 * to a chosen file.
 */
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { onOverlayHidden } from '../../shell/dialogs/overlays.js'
import { byId } from '../../shell/page_elements.js'
import { DISCOUNT_TAX_DIALOG, initDiscountTaxModal } from '../discounts/discount_tax_dialog.js'
import { emptyMembersList, initMemberModal, leaveMemberForm, MEMBER_DIALOG } from '../members/member_dialog.js'
import { initQrisModal, PAYMENT_DIALOG, showNmid, takeChosenQris } from './payment_dialog.js'
import { initPointsRulesModal, POINTS_DIALOG } from './points_dialog.js'
import { initProfileModal, PROFILE_DIALOG, syncInlineProfilePreview } from './profile_dialog.js'

/**
 * The dialogs' elements have to be in the page before this runs, as the listeners are attached to
 * them directly.
 */
export function startCrmDialogs(): void {
  registerDialogOpener(PROFILE_DIALOG, initProfileModal, PROFILE_DIALOG)
  registerDialogOpener(PAYMENT_DIALOG, initQrisModal, PAYMENT_DIALOG)
  registerDialogOpener(POINTS_DIALOG, initPointsRulesModal, POINTS_DIALOG)
  registerDialogOpener(MEMBER_DIALOG, initMemberModal)
  registerDialogOpener(DISCOUNT_TAX_DIALOG, initDiscountTaxModal, 'vel-dt-pane-global')
  onOverlayHidden(MEMBER_DIALOG, leaveMemberForm)
  onOverlayHidden(MEMBER_DIALOG, emptyMembersList)

  // Input events bubble, so one listener on the dialog hears all of its fields.
  byId(PROFILE_DIALOG).addEventListener('input', syncInlineProfilePreview)
  byId('vel-qris-nmid').addEventListener('input', showNmid)
  byId('vel-qris-file-input').addEventListener('change', (event) => void takeChosenQris(event))
}
