/*
 * Gathers the functions of the profile, payment, points, member and discount dialogs on one shared
 * object, for callers that want them in a single place. The fields only point to functions of
 * other modules, so a behaviour is changed there and not here. The object holds no dialog state
 * either: its accessors read and write the payment dialog's heldQris and the member dialog's
 * memberForm, so both sides see the same values at once.
 */
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { type ToastType, toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import * as discountTax from '../discounts/discount_tax_dialog.js'
import * as promos from '../discounts/item_promo_dialog.js'
import * as members from '../members/member_dialog.js'
import { getMemberTier } from '../members/member_rules.js'
import { parseEmvCoQris } from '../qris/emv_qris.js'
import { decodeQrisFromImageSource } from '../qris/qris_image.js'
import { recordAttendance } from './attendance_recorder.js'
import * as payment from './payment_dialog.js'
import * as points from './points_dialog.js'
import * as profile from './profile_dialog.js'
import * as qrisPrint from './qris_test_print.js'

/** The menu's dialogs that set how the shop sells. */
export class CrmSettingsModalWidget {
  /**
   * Stays undefined until the first getInstance call.
   */
  static #instance: CrmSettingsModalWidget | undefined

  /**
   * A function and not a plain field, in the same form as the helpers below; it returns the shared
   * pos object itself, so changes made through it are seen everywhere.
   */
  readonly _getPos = () => pos
  /**
   * Without a type the message is shown as info.
   */
  readonly _showToast = (message: string, type: ToastType = 'info') => toast(message, type)
  readonly _closeModal = closeVelModal
  readonly recordAttendance = recordAttendance

  /* Store profile */
  readonly initProfileModal = profile.initProfileModal
  readonly _syncInlineProfilePreview = profile.syncInlineProfilePreview
  readonly previewProfileReceipt = profile.previewProfileReceipt
  readonly saveProfileWithAuth = profile.saveProfileWithAuth
  readonly executeSaveProfile = profile.executeSaveProfile
  readonly getProfile = profile.getProfile
  readonly saveProfile = profile.saveProfile

  /* QRIS, bank account and EDC */
  readonly parseEmvCoQris = parseEmvCoQris
  readonly decodeQrisFromImageSource = decodeQrisFromImageSource
  readonly initQrisModal = payment.initQrisModal
  readonly applyDecodedQrisToModalFields = payment.applyDecodedQrisToModalFields
  readonly saveQrisWithAuth = payment.saveQrisWithAuth
  readonly executeSaveQris = payment.executeSaveQris
  readonly getQrisSettings = payment.getQrisSettings
  readonly saveQrisSettings = payment.saveQrisSettings
  readonly buildQrisSlipEscPosBytes = qrisPrint.buildQrisSlipEscPosBytes
  readonly preparePrintableQrisDom = qrisPrint.preparePrintableQrisDom
  readonly printTestQris = qrisPrint.printTestQris

  /* Points */
  readonly initPointsRulesModal = points.initPointsRulesModal
  readonly updatePointsRulesSimulation = points.updatePointsRulesSimulation
  readonly savePointsRulesWithAuth = points.savePointsRulesWithAuth
  readonly executeSavePointsRules = points.executeSavePointsRules
  readonly getPointsRules = points.getPointsRules
  readonly savePointsRules = points.savePointsRules

  /* Members */
  readonly getMemberTier = getMemberTier
  readonly initMemberModal = members.initMemberModal
  readonly renderMembersList = members.renderMembersList
  readonly selectMemberToCart = members.selectMemberToCart
  readonly openMemberForm = members.openMemberForm
  readonly closeMemberForm = members.closeMemberForm
  readonly saveMember = members.saveMember
  readonly deleteMember = members.deleteMember
  /**
   * This is confirmAndRemove, a different function from the deleteMember above, so the two names
   * are not interchangeable.
   */
  readonly _executeDeleteMemberAuthorized = members.confirmAndRemove
  readonly restoreMember = members.restoreMember

  /* Discount, tax and promotions */
  readonly initDiscountTaxModal = discountTax.initDiscountTaxModal
  readonly switchDiscountTaxTab = discountTax.switchDiscountTaxTab
  readonly saveDiscountTax = discountTax.saveDiscountTax
  readonly renderItemPromoTab = promos.renderItemPromoTab
  readonly saveItemPromo = promos.saveItemPromo
  readonly removeItemPromo = promos.removeItemPromo
  readonly clearAllItemPromos = promos.clearAllItemPromos

  /**
   * Creates the widget on the first call and returns that same one afterwards. The constructor
   * stays open, but a second widget would still share its dialog state with the first, as that
   * state lives in the modules.
   */
  static getInstance(): CrmSettingsModalWidget {
    CrmSettingsModalWidget.#instance ??= new CrmSettingsModalWidget()
    return CrmSettingsModalWidget.#instance
  }

  get uploadedQrisBase64(): string | null {
    return payment.heldQris.picture
  }

  /**
   * Sets the picture alone: the payload and isChosen stay as they were. Unless isChosen is already
   * true, the next initQrisModal puts the stored picture back in its place.
   */
  set uploadedQrisBase64(picture: string | null) {
    payment.heldQris.picture = picture
  }

  get decodedQrisString(): string | null {
    return payment.heldQris.payload
  }

  /**
   * Does not fill the name and NMID fields; applyDecodedQrisToModalFields sets the payload and
   * does that too.
   */
  set decodedQrisString(payload: string | null) {
    payment.heldQris.payload = payload
  }

  get editingMemberId(): string | null {
    return members.memberForm.editingId
  }

  set editingMemberId(editingId: string | null) {
    members.memberForm.editingId = editingId
  }
}

/**
 * Importing this module is enough to create the widget.
 */
export const crmSettingsModalWidget = CrmSettingsModalWidget.getInstance()
