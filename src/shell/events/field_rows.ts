/*
 * Holds the tables that turn an attribute's value into an action for typing, changes, form
 * submission and the Enter key. The dispatch picks a row by its key and calls it with the element
 * and the event. Most rows are built by `run` from the name of a global function and the readers
 * that supply its arguments; rows that must check an attribute, choose between actions or stop the
 * browser's default are written out. The keys are the contract with the markup, so renaming one
 * means changing the attributes that use it.
 */
import { isShown } from '../dialogs/overlays.js'
import { byId, focusField, readText } from '../page_elements.js'
import {
  always,
  callGlobalHandler,
  callGlobalMethod,
  checked,
  num,
  type Row,
  readInt,
  run,
  runWithOptional,
  self,
  text,
  theEvent,
  value,
} from './args.js'

/** What typing does, by the value of `data-pos-input`. */
export const inputRows = {
  'debounce-inventory-search': () => {
    // The table is rendered directly only when the debounced call returns something falsy.
    if (!callGlobalHandler('debounceInventorySearch')) callGlobalHandler('renderInventoryTable')
  },
  'debounce-so-search': () => {
    if (!callGlobalHandler('debounceStockOpnameSearch')) callGlobalHandler('renderStockOpnameTable')
  },
  'filter-settings-sections': run('filterSettingsSections', value),
  'filter-user-guide': run('filterUserGuide', value),
  'lpb-product-search': run('handleLpbProductSearchInput', value),
  'points-redeem-change': run('onPointsRedeemChange', value),
  'cash-input-change': run('onCashInputChange', value),
  'kasbon-dp-change': run('onKasbonDpChange', value),
  'kasbon-search': run('setVelKasbonSearch', value),
  'filter-label-product-picker': run('filterLabelProductPicker', value),
  'render-vel-receipts': run('renderVelReceiptsList', value),
  'search-vel-retur-history': run('searchVelReturHistory', value),
  'format-rupiah-input': run('formatRupiahInput', self),
  'custom-edc-bank': run('onCustomEdcBankInput', self),
  'edc-ref': run('onEdcRefInput', self),
  'klerk-input-format': run('handleKlerkInputFormat', self),
  'filter-vel-item-promo-products': run('filterVelItemPromoProducts'),
  'update-qris-preview-url': run('updateQrisPreviewFromUrl'),
  'render-member-search-results': run('renderMemberSearchResults'),
  'render-all-members-table': run('renderAllMembersTable'),
  'refresh-lpb-supplier-list': run('refreshLpbSupplierList'),
  'render-lpb-history': run('renderLpbHistoryTable'),
  'calculate-repack-preview': run('calculateRepackPreview'),
  'update-vel-points-sim': run('updateVelPointsRulesSimulation'),
  'render-quick-find-products': run('renderQuickFindProducts'),
  'calculate-klerk-totals': run('calculateKlerkTotals'),
  'update-margin-preview': run('updateMarginPreview'),
  'update-vel-so-diff': run('updateVelSoDifference'),
  'update-vel-waste-calc': run('updateVelWasteCalc'),
  'update-vel-sup-return-calc': run('updateVelSupReturnCalc'),
  'update-repack-summary': run('updateRepackSummary'),
  'search-vel-members': run('searchVelMembers'),
  'sync-vel-prod-markup-from-cost': run('syncVelProdMarkupFromCost'),
  'filter-repack-products': run('filterRepackProducts', text('data-repack-side', 'source'), value),
  'logistics-search': run('handleLogisticsSearch', value, text('data-context')),
  'set-vel-so-qty': (element, event) => {
    const id = element.getAttribute('data-product-id')
    // The last argument tells real typing from a script: a browser's text edit arrives as an
    // InputEvent and gives true, while a plain `new Event('input')` gives false.
    if (id) callGlobalHandler('setVelSoItemQty', id, value(element, event), event instanceof InputEvent)
  },
  'vel-retur-qty-input': (element, event) => {
    const index = readInt(element, 'data-idx')
    const id = element.getAttribute('data-product-id')
    // Compared with undefined because index 0 is a valid first line, which a plain falsy test
    // would drop. An id that is present but empty passes.
    if (index === undefined || id === null) return
    const [maxQty, unitPrice] = [num('data-max-qty')(element, event), num('data-unit-price')(element, event)]
    // The maximum quantity goes before the unit price here; toggleVelReturItemSelection takes the
    // same two the other way round. Both are numbers, so the type checker won't notice a swap.
    callGlobalHandler('onVelReturQtyInput', index, id, maxQty, unitPrice)
  },
  'apply-vel-prod-markup': runWithOptional('applyVelProdMarkup', 'data-tier'),
  'sync-vel-prod-markup-from-price': runWithOptional('syncVelProdMarkupFromPrice', 'data-tier'),
} satisfies Record<string, Row>

/** What a committed change does, by the value of `data-pos-change`. */
export const changeRows = {
  'inventory-sort': run('changeInventorySort', value),
  'employee-role-change': run('onEmployeeRoleChange', value),
  'toggle-select-all-inventory': run('toggleSelectAllInventory', checked),
  'toggle-scanner-auto-enter': run('toggleScannerAutoEnter', checked),
  'toggle-product-form-wholesale': run('toggleProductFormWholesale', checked),
  'toggle-pos-scanner-multiscan': run('togglePosScannerMultiScan', checked),
  'toggle-vel-autoprint': run('toggleVelAutoPrintReceipt', checked),
  'handle-qris-image-upload': run('handleQrisImageUpload', theEvent),
  'restore-database-backup': run('restoreDatabaseBackup', theEvent),
  'handle-product-file-upload': run('handleProductFileUpload', theEvent),
  'review-import': run('updateImportForecast'),
  'take-import-rows': run('takeImportRows', num('data-position'), text('data-doubt'), checked),
  'handle-product-image-upload': run('handleProductImageUpload', theEvent),
  'vel-product-image-upload': run('handleVelProductImageUpload', theEvent),
  'apply-vel-prod-markup-all': run('applyVelProdMarkup', always('all')),
  'qris-mode-change': run('onQrisModeChange'),
  'render-lpb-history': run('renderLpbHistoryTable'),
  'repack-source-change': run('onRepackSourceChange'),
  'repack-target-change': run('onRepackTargetChange'),
  'label-format-change': run('onLabelFormatChange'),
  'render-label-preview': run('renderLabelPreview'),
  'vel-staff-role-change': run('onVelStaffRoleChange'),
  'select-smart-restore-mode': run('selectSmartRestoreMode', valueOr('smart')),
  'update-restore-range': run('updateRestoreRangeSelection', valueOr('30')),
  'change-paper-width': (element, event) => {
    // An empty `data-width` falls through to the control's own value. With `data-width="80"` and a
    // value of "58", 80 is passed on; if both are empty, nothing is called.
    const width = element.getAttribute('data-width') || value(element, event)
    if (width) callGlobalHandler('changePaperWidth', width)
  },
  'change-printer-driver-mode': (element, event) => {
    // Same precedence as for the paper width: the attribute first, then the control's value, and
    // no call when neither has text.
    const mode = element.getAttribute('data-mode') || value(element, event)
    if (mode) callGlobalHandler('changePrinterDriverMode', mode)
  },
  'toggle-product-selection': (element, event) => {
    // `data-id` counts only when `data-product-id` is absent altogether. An empty
    // `data-product-id` is kept and passed on, since only null stops the call.
    const id = element.getAttribute('data-product-id') ?? element.getAttribute('data-id')
    if (id !== null) callGlobalHandler('toggleProductSelection', id, checked(element, event))
  },
  'so-count-change': (element, event) => {
    const id = element.getAttribute('data-product-id')
    if (id !== null) callGlobalHandler('onSoCountChange', id, value(element, event))
  },
  'toggle-vel-retur-item': (element, event) => {
    // Both the line index and the product id are needed; if either is missing, the change is
    // dropped without a call, though the dispatch still marks the event as handled.
    const index = readInt(element, 'data-idx')
    const id = element.getAttribute('data-product-id')
    if (index === undefined || id === null) return
    const [unitPrice, maxQty] = [num('data-unit-price')(element, event), num('data-max-qty')(element, event)]
    // Unit price before maximum quantity, the reverse of onVelReturQtyInput.
    callGlobalHandler('toggleVelReturItemSelection', index, id, unitPrice, maxQty)
  },
  'cart-qty-input': (element, event) => {
    const index = readInt(element, 'data-index')
    // Index 0 must get through, hence the comparison with undefined. The quantity is handed over
    // as the `value` reader gives it, with no parsing or range check in this row.
    if (index !== undefined) callGlobalHandler('onCartQtyInputChange', index, value(element, event))
  },
  'cart-tier-change': (element, event) => {
    const index = readInt(element, 'data-index')
    if (index !== undefined) callGlobalHandler('onCartTierChange', index, value(element, event))
  },
} satisfies Record<string, Row>

/** What a submitted form does, by the value of `data-pos-submit`. The handlers prevent the page's own submission. */
export const submitRows = {
  'register-member': run('handleRegisterMember', theEvent),
  'save-employee': run('handleSaveEmployee', theEvent),
  'first-time-setup': run('handleFirstTimeSetup', theEvent),
  'employee-login-auth': run('handleEmployeeLoginAuth', theEvent),
  'supervisor-auth': run('handleSupervisorAuthSubmit', theEvent),
  'save-product-form': run('handleSaveProductForm', theEvent),
  'sq-owner-pin': (_element, event) => {
    // This row has to stop the submission itself, because the method below is called without the
    // event and could not do it. Otherwise the browser would submit the form and leave the page.
    event.preventDefault()
    callGlobalMethod('SessionGuard', 'submitEmergencyPinForm')
  },
} satisfies Record<string, Row>

/** What Enter does in a field, by the value of `data-pos-enter`. */
export const enterRows = {
  /** As in a form, for fields whose button stands in the dialog's footer. */
  'press-target': (element, event) => {
    // Comes before the check for a held key, so that repeats of a held Enter have their default
    // action stopped too.
    event.preventDefault()
    // Holding Enter sends further keydown events with `repeat` set. The first one clicks the
    // button and the rest do nothing, so one press gives one click.
    const isHeld = event instanceof KeyboardEvent && event.repeat
    if (!isHeld) byId(element.dataset.targetId ?? '').click()
  },
  'focus-or-login-pin': () => {
    // With the PIN still empty, Enter only puts the cursor in its field; the login is called once
    // there is text.
    if (readText('act-store-pin-input') === '') focusField('act-store-pin-input')
    else callGlobalHandler('loginWithStorePin')
  },
  'login-with-store-pin': run('loginWithStorePin'),
  'submit-verify-otp': run('submitVerifyOtp'),
  'request-forgot-pin-otp': run('requestForgotPinOtp'),
  'request-forgot-pin-email-otp': run('requestForgotPinEmailOtp'),
  'submit-google-complete-signup': run('submitGoogleCompleteSignup'),
  'submit-reset-pin-with-otp': run('submitResetPinWithOtp'),
  'submit-sync-guard-pin': (_element, event) => {
    event.preventDefault()
    // Enter follows what the dialog currently shows: while the emergency button is visible it
    // forces the logout, otherwise it takes the primary action.
    if (isShown('btn-sync-guard-emergency')) callGlobalHandler('handleForceLogoutStoreAccount')
    else callGlobalHandler('handleSyncGuardPrimaryAction')
  },
  'focus-or-save-self-pin': (element) => {
    // Finds the first empty field, in the order new, then confirm. Enter in the new field with
    // confirm empty moves on to confirm; Enter in confirm with new empty goes back to new.
    const emptyField = ['vel-self-pin-new', 'vel-self-pin-confirm'].find((id) => readText(id) === '')
    // When the empty field found is the one Enter was pressed in, focus has nowhere to go and the
    // save handler is called, so it can be reached with a blank value.
    if (emptyField && emptyField !== element.id) focusField(emptyField)
    else callGlobalHandler('saveVelSelfPin')
  },
  'search-vel-transaction-retur': run('searchVelTransactionForRetur'),
  'focus-select-lpb-hpp': (_element, event) => {
    // Enter only moves to the next field here, so its default, such as submitting an enclosing
    // form, is stopped first.
    event.preventDefault()
    focusField('lpb-item-hpp')
  },
  'add-lpb-draft-item': (_element, event) => {
    // Stopped before the call, so the default stays off even if the handler throws.
    event.preventDefault()
    callGlobalHandler('addLpbDraftItem')
  },
  'pos-manual-barcode-input': (_element, event) => {
    event.preventDefault()
    callGlobalHandler('handlePosManualBarcodeInput')
  },
} satisfies Record<string, Row>

/**
 * These are unions of the exact keys, because `satisfies` checks the tables without widening them.
 * Annotating a table as Record<string, Row> would turn its type here into plain string.
 */
export type InputAction = keyof typeof inputRows
export type ChangeAction = keyof typeof changeRows
export type SubmitAction = keyof typeof submitRows
export type EnterAction = keyof typeof enterRows

/**
 * Replaces an empty value, not just a missing one: '' becomes 'smart' or '30' in the rows above.
 * It must stay a function declaration, which is hoisted; changeRows calls it while the module
 * loads, and a const down here would not be initialised yet.
 */
function valueOr(fallback: string) {
  return (element: HTMLElement, event: Event) => value(element, event) || fallback
}
