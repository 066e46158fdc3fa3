/*
 * Clicks are turned into calls here: the table maps each value of `data-pos-action` to a function
 * that gets the acting element and its event. The rows are built once, when the module loads, but
 * attributes are read and global functions looked up by name at the time of the click, so a
 * function may be published later than this table. Rows from `run` and its relatives cover the
 * plain cases. The ones written out by hand are for calls whose shape depends on which attributes
 * are present, and the helpers below the table chain several steps or stand in for a missing
 * value.
 */
import { randomBarcode } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { focusField, writeFields } from '../page_elements.js'
import {
  always,
  callGlobalHandler,
  callGlobalMethod,
  flag,
  int,
  num,
  type Row,
  readInt,
  run,
  runWithAttribute,
  runWithId,
  runWithIndex,
  runWithOptional,
  self,
  text,
} from './args.js'

/** What a click does, by the value of `data-pos-action`. */
export const clickRows = {
  'add-lpb-draft-item': run('addLpbDraftItem'),
  'add-lpb-item-search': run('addLpbItemFromSearch'),
  'add-to-cart': runWithId('addToCart', 'data-product-id'),
  'cancel-google-signup': run('cancelGoogleSignup'),
  'cancel-print-queue': run('cancelOrClearPrintQueue'),
  'cancel-supervisor-auth': run('cancelSupervisorAuth'),
  'capture-product-photo': run('captureProductPhotoFromWebcam'),
  'change-pos-last-scanned-qty': run('changePosLastScannedQty', int('data-delta', 1)),
  'clear-all-store-products': run('clearAllStoreProducts'),
  'clear-all-vel-item-promos': run('clearAllVelItemPromos'),
  'clear-cloud-master-products': run('clearCloudMasterProducts'),
  'clear-guide-search': run('clearGuideSearch'),
  'clear-inventory-selection': run('clearInventorySelection'),
  'clear-labels-selection': run('clearLabelsSelection'),
  'clear-lpb-product-selection': run('clearLpbProductSelection'),
  'clear-product-image': run('clearProductImage'),
  'clear-settings-search': run('clearSettingsSearch'),
  'clear-vel-product-image': run('clearVelProductImage'),
  'close-barcode-camera-scanner': run('closeBarcodeCameraScanner'),
  'close-import-modal': run('closeImportModal'),
  'close-klerk-receipt-modal': run('onCloseKlerkReceiptModal'),
  'close-mockup-about-modal': run('closeMockupAboutModal'),
  'close-pos-camera-scanner': run('closePosCameraScanner'),
  'close-product-camera-modal': run('closeProductCameraModal'),
  'close-quick-update-modal': run('closeQuickUpdateModal'),
  'close-repack-modal': run('closeRepackModal'),
  'close-restore-cloud-modal': run('closeRestoreCloudModal'),
  'close-shift-modal-to-standby': run('closeShiftModalToStandby'),
  'close-smart-restore-modal': run('closeSmartRestoreModal'),
  'close-store-account-modal': run('closeStoreAccountModal'),
  'close-store-login-modal': run('closeStoreLoginModal'),
  'close-store-sync-guard': run('closeStoreSyncGuardModal'),
  'close-vel-member-form': run('closeVelMemberForm'),
  'close-vel-modal': runWithId('closeVelModal', 'data-modal-id'),
  'confirm-open-shift': run('confirmOpenShiftAction'),
  'confirm-supplier-replacement': runWithAttribute('confirmSupplierReplacementReceived', 'data-claim-id'),
  'connect-bluetooth-printer': run('connectBluetoothPrinter'),
  'connect-usb-printer': run('connectUsbPrinter'),
  'copy-bluetooth-flag-url': run('copyBluetoothFlagUrl'),
  'copy-store-id': run('copyStoreIdToClipboard'),
  'copy-store-owner-link': run('copyStoreOwnerLink'),
  'copy-transfer-account': run('copyTransferAccount'),
  'delete-employee': runWithAttribute('deleteEmployee', 'data-emp-nik'),
  'delete-product': runWithId('deleteProduct', 'data-product-id'),
  'delete-vel-member': runWithAttribute('deleteVelMember', 'data-member-id'),
  'delete-vel-product': runWithAttribute('deleteVelProduct', 'data-product-id'),
  'delete-vel-staff': runWithAttribute('deleteVelStaff', 'data-emp-nik'),
  'download-apk-update': run('downloadApkUpdate'),
  'download-database-backup': run('downloadDatabaseBackup'),
  'download-product-template': run('downloadProductTemplate'),
  'edit-vel-product': runWithAttribute('editVelProduct', 'data-product-id'),
  'edit-vel-staff': runWithAttribute('editVelStaff', 'data-emp-nik'),
  'execute-batch-delete-products': run('executeBatchDeleteProducts'),
  'execute-local-import': run('executeLocalImport'),
  'execute-print-labels-bluetooth': run('executePrintLabelsBluetooth'),
  'execute-print-labels-system': run('executePrintLabelsSystem'),
  'execute-repack-process': run('executeRepackProcess'),
  'execute-repacking': run('executeRepacking'),
  'execute-restore-cloud': run('executeRestoreFromCloud'),
  'execute-smart-restore': run('executeSmartRestore'),
  'execute-stock-adjustment': run('executeStockAdjustment'),
  'export-products-excel': run('exportProductsToExcel'),
  'export-transactions-excel': run('exportTransactionsToExcel'),
  'fetch-cloud-catalog': run('fetchAndApplyCloudCatalog', text('data-category', 'all')),
  'filter-guide-category': run('filterGuideCategory', text('data-cat', 'all')),
  'filter-vel-receipts-method': run('filterVelReceiptsByMethod', text('data-method', 'all')),
  'finish-klerk-session': run('finishKlerkSession'),
  'finish-pos-scanning-pay': run('finishPosScanningAndPay'),
  'force-app-cache-reset': run('forceAppCacheReset'),
  'force-logout-store-account': run('handleForceLogoutStoreAccount'),
  'generate-random-barcode': run('generateRandomBarcodeForForm'),
  'handle-exit-app': run('handleExitApp'),
  'isolate-single-label': runWithId('isolateSingleProductForLabel', 'data-product-id'),
  'jump-payment-settings': run('jumpToPaymentSettings'),
  'kasbon-close-pay': run('closeVelKasbonPayPanel'),
  'kasbon-filter': run('setVelKasbonFilter', text('data-filter', 'active')),
  'kasbon-open-pay': runWithId('openVelKasbonPayPanel', 'data-kasbon-id'),
  'kasbon-pay-full': run('setVelKasbonPayFull'),
  'kasbon-print-trx': runWithId('printVelKasbonReceipt', 'data-trx-id'),
  'kasbon-send-wa': runWithId('sendVelKasbonWhatsApp', 'data-kasbon-id'),
  'kasbon-submit-pay': run('submitVelKasbonPayment'),
  'load-more-inventory': run('loadMoreInventory', int('data-limit', 50)),
  'load-more-stock-opname': run('loadMoreStockOpname', int('data-limit', 50)),
  'login-with-store-pin': run('loginWithStorePin'),
  'logout-store-account': run('logoutStoreAccount'),
  'lpb-show-all-products': run('handleLpbShowAllProducts'),
  'open-barcode-scanner': run('openBarcodeCameraScanner', text('data-target-id')),
  'open-batch-print': run('openBatchPrintModal', text('data-mode', 'shelf')),
  'open-employee-modal': runWithOptional('openEmployeeModal', 'data-emp-nik'),
  'open-import-modal': run('openImportModal'),
  'open-klerk-modal': run('openKlerkModal'),
  'open-modal': runWithId('openModal', 'data-modal-id'),
  'open-product-modal': runWithOptional('openProductModal', 'data-product-id'),
  'open-receipt-modal': runWithId('openReceiptModalById', 'data-trx-id'),
  'open-repack-modal': runWithOptional('openRepackModal', 'data-product-id'),
  'open-restore-cloud-modal': run('openRestoreCloudModal'),
  'open-retur-modal': runWithOptional('openReturModal', 'data-trx-id'),
  'open-scanner-test-modal': run('openScannerTestModal'),
  'open-single-print-modal': runWithId('openSinglePrintModal', 'data-product-id'),
  'open-store-login-or-account': run('openStoreLoginOrAccountModal'),
  'open-welcome-user-guide': run('openWelcomeUserGuide'),
  'pos-manual-barcode-input': run('handlePosManualBarcodeInput'),
  'preview-vel-profile-receipt': run('previewVelProfileReceipt'),
  'print-current-sales-report': run('printCurrentTabSalesReport'),
  'print-current-vel-product-label': run('printCurrentVelProductLabel'),
  'print-klerk-receipt': run('printKlerkReceipt'),
  'print-klerk-receipt-system': run('printKlerkReceiptSystem'),
  'print-receipt': run('printReceipt'),
  'print-repack-receipt': runWithId('printRepackReceipt', 'data-repack-id'),
  'print-vel-daily-recap': run('printVelDailyRecapReceipt'),
  'print-vel-lpb-receipt': runWithAttribute('printVelLpbReceiptById', 'data-lpb-id'),
  'print-vel-shift-report': run('printVelShiftReportReceipt'),
  'print-vel-test-qris': run('printVelTestQris'),
  'process-payment': run('processPayment'),
  'process-save-lpb': run('processSaveLpbDocument', flag('data-print')),
  'process-vel-retur': run('processVelRetur'),
  'reauth-store-session': run('handleReauthStoreSession'),
  'remove-lpb-draft-item': runWithAttribute('removeLpbDraftItem', 'data-product-id'),
  'remove-vel-item-promo': run('removeVelItemPromo', text('data-product-id')),
  'remove-vel-so-item': runWithId('removeVelSoItem', 'data-product-id'),
  'render-repack-history': run('renderRepackHistoryTable'),
  'render-returns-history': run('renderReturnsHistoryTable'),
  'reopen-cashier-session': run('reopenCashierSession'),
  'reprint-cash-drop': runWithAttribute('reprintCashDropById', 'data-drop-id'),
  'reprint-transaction': runWithId('reprintTransactionById', 'data-trx-id'),
  'reprint-vel-klerk': runWithAttribute('reprintVelKlerkById', 'data-klerk-id'),
  'reprint-vel-retur': runWithAttribute('reprintVelReturById', 'data-retur-id'),
  'request-forgot-pin-email-otp': run('requestForgotPinEmailOtp'),
  'request-forgot-pin-otp': run('requestForgotPinOtp'),
  'request-forgot-pin-via-email': run('requestForgotPinViaEmailPrompt'),
  'request-otp-via-email': run('requestOtpViaEmailPrompt'),
  'resend-forgot-pin-otp': run('resendForgotPinOtp'),
  'resend-signup-otp': run('resendSignupOtp'),
  'reset-all-product-stocks': run('resetAllProductStocksToZero'),
  'reset-repack-form': run('resetRepackForm'),
  'reset-vel-product-form': run('resetVelProductForm'),
  'restore-auto-snapshot': run('restoreAutoDetectedSnapshot'),
  'save-and-print-klerk': run('saveAndPrintKlerk', flag('data-print')),
  'save-stock-mutation': run('saveStockMutation'),
  'save-store-settings': run('saveStoreSettings'),
  'save-vel-cashdrop': run('saveVelCashDrop'),
  'save-vel-discount-tax': run('saveVelDiscountTax'),
  'save-vel-employee': run('saveVelEmployee'),
  'save-vel-expense': run('saveVelExpense'),
  'save-vel-item-promo': run('saveVelItemPromo'),
  'save-vel-lpb': run('saveVelLpb'),
  'cancel-vel-lpb': run('cancelVelLpb'),
  'save-vel-member': run('saveVelMember'),
  'save-vel-points-rules': run('saveVelPointsRules'),
  'save-vel-product': run('saveVelProduct', flag('data-print')),
  'save-vel-profile': run('saveVelProfile'),
  'save-vel-qris': run('saveVelQris'),
  'save-vel-self-pin': run('saveVelSelfPin'),
  'save-vel-so': run('saveVelSo'),
  'save-vel-supplier-return': run('saveVelSupplierReturn'),
  'save-vel-waste': run('saveVelWaste'),
  'scan-bluetooth-devices-modal': run('scanBluetoothDevicesInModal'),
  'search-vel-transaction-retur': run('searchVelTransactionForRetur'),
  'select-all-labels-printing': run('selectAllLabelsForPrinting'),
  'select-edc-bank': run('selectEdcBank', text('data-bank', 'BCA')),
  'select-employee-role': run('onEmployeeRoleChange', text('data-emp-role', 'KASIR')),
  'select-instock-labels-printing': run('selectInStockLabelsForPrinting'),
  'select-lpb-product': runWithAttribute('selectLpbProduct', 'data-product-id'),
  'select-member-for-cart': runWithAttribute('selectMemberForCart', 'data-member-id'),
  'select-payment-method': run('selectPaymentMethod', text('data-method', 'cash')),
  'select-vel-member-to-cart': runWithAttribute('selectVelMemberToCart', 'data-member-id'),
  'select-vel-paper-width': run('selectVelPaperWidth', text('data-width', '58mm')),
  'select-vel-printer-driver': run('selectVelPrinterDriver', text('data-driver', 'bluetooth')),
  'select-vel-retur-recent-trx': runWithAttribute('selectVelReturRecentTrx', 'data-trx-id'),
  'select-vel-staff-role': run('onVelStaffRoleChange', text('data-vel-staff-role', 'KASIR')),
  'send-receipt-wa': run('sendReceiptToWhatsApp'),
  'set-label-copies': run('setLabelCopies', int('data-copies', 1)),
  'set-quick-redeem-points': run('setQuickRedeemPoints', text('data-points', 'reset')),
  'set-report-filter': run('setReportFilter', text('data-filter', 'today')),
  'set-vel-cashdrop-preset': run('setVelCashDropPreset', int('data-amount', 0)),
  'set-vel-expense-preset': run('setVelExpensePreset', int('data-amount', 0)),
  'set-vel-expense-source': run('setVelExpenseSource', text('data-source', 'DRAWER')),
  'show-lpb-detail-modal': runWithId('showLpbDetailModal', 'data-lpb-id'),
  'start-inventory-camera-fallback': run('startInventoryNativeCameraFallback'),
  'submit-blind-klerk': run('submitBlindKlerk'),
  'submit-direct-signup': run('submitDirectSignup'),
  'submit-google-complete-signup': run('submitGoogleCompleteSignup'),
  'submit-reset-pin-with-otp': run('submitResetPinWithOtp'),
  'submit-verify-otp': run('submitVerifyOtp'),
  'switch-auth-layer': run('switchAuthLayer', text('data-layer', 'login')),
  'switch-edc-transfer-mode': run('switchEdcTransferMode', text('data-mode', 'edc')),
  'switch-import-tab': run('switchImportTab', text('data-tab', 'local')),
  'switch-label-mode': run('switchLabelMode', text('data-mode', 'shelf')),
  'switch-member-tab': run('switchMemberTab', text('data-tab', 'search')),
  'switch-mockup-about-tab': run('switchMockupAboutTab', text('data-tab', 'info')),
  'switch-pos-scanner-camera': run('switchPosScannerCamera'),
  'switch-product-modal-tab': run('switchProductModalTab', text('data-tab', 'list')),
  'switch-repack-tab': run('switchRepackTab', text('data-tab', 'form')),
  'switch-staff-modal-tab': run('switchStaffModalTab', text('data-tab', 'list')),
  'switch-usb-cable-mode': run('switchToUsbCableMode'),
  'switch-vel-cashdrop-tab': run('switchVelCashDropTab', text('data-tab', 'form')),
  'switch-vel-dt-tab': run('switchVelDiscountTaxTab', text('data-tab', 'global')),
  'switch-vel-expense-tab': run('switchVelExpenseTab', text('data-tab', 'input')),
  'switch-vel-klerk-tab': run('switchVelKlerkTab', text('data-tab', 'form')),
  'switch-vel-lpb-tab': run('switchVelLpbTab', text('data-tab', 'form')),
  'switch-vel-payment-settings-tab': run('switchVelPaymentSettingsTab', text('data-tab', 'qris')),
  'switch-vel-repack-tab': run('switchVelRepackTab', text('data-tab', 'form')),
  'switch-vel-retur-tab': run('switchVelReturTab', text('data-tab', 'form')),
  'switch-vel-so-tab': run('switchVelSoTab', text('data-tab', 'form')),
  'switch-vel-waste-history-subtab': run('switchVelWasteHistorySubTab', text('data-subtab', 'klaim')),
  'switch-vel-waste-tab': run('switchVelWasteTab', text('data-tab', 'pemusnahan')),
  'sync-guard-primary': run('handleSyncGuardPrimaryAction'),
  'toggle-financial-censor': run('toggleFinancialCensorWithAuth'),
  'toggle-guide-accordion': runWithId('toggleGuideAccordion', 'data-guide-id'),
  'toggle-inventory-sort': runWithId('toggleInventorySort', 'data-sort-col'),
  'toggle-logistics-catalog': run('toggleLogisticsCatalog', text('data-context')),
  'toggle-pos-scanner-torch': run('togglePosScannerTorch'),
  'toggle-printer-driver-quick': run('togglePrinterDriverModeQuick'),
  'toggle-setting-section': runWithId('toggleSettingSection', 'data-section-id'),
  'toggle-store-pin-visibility': run('toggleStorePinVisibility'),
  'toggle-sync-guard-emergency': run('toggleSyncGuardEmergencyMode'),
  'toggle-valuation-accordion': run('toggleValuationReportAccordion'),
  'toggle-vel-lpb-detail': runWithAttribute('toggleVelLpbDetail', 'data-detail-id'),
  'trigger-logistics-camera-scan': run('triggerLogisticsCameraScan', text('data-context')),
  'trigger-product-camera': run('triggerProductCamera'),
  'trigger-pwa-install': run('triggerPwaInstall'),
  'trigger-vel-product-camera': run('triggerVelProductCamera'),
  'unlock-cashier-override': run('unlockCashierOverridePrompt'),
  'void-vel-expense': run('voidVelExpense', text('data-expense-id')),
  'void-vel-lpb': runWithAttribute('voidVelLpb', 'data-lpb-id'),
  'welcome-dismiss': run('handleWelcomeDismiss'),
  'welcome-guide-open': run('handleWelcomeGuideOpen'),

  'close-modal': runWithId('closeModal', 'data-modal-id'),
  'open-vel-modal': (element) => {
    // The row ends in one of three calls, and the order of the checks matters. A named tab wins
    // over `data-keep-drawer-open`, and since it passes true itself, that attribute makes no
    // difference beside it.
    const id = element.getAttribute('data-modal-id')
    // An absent and an empty identifier both stop here, as they do in `runWithId`.
    if (!id) return
    // The tab is read now and kept for the callback, so what happens to the clicked element while
    // the dialog waits has no influence on it.
    const lpbTab = element.getAttribute('data-lpb-tab')
    // The dialog starts on its first tab, and may have to wait for a supervisor before that.
    if (lpbTab) callGlobalHandler('openVelModal', id, true, () => callGlobalHandler('switchVelLpbTab', lpbTab))
    else if (element.getAttribute('data-keep-drawer-open') === 'true') callGlobalHandler('openVelModal', id, true)
    else callGlobalHandler('openVelModal', id)
  },
  'confirm-exit-to-klerk': inOrder(run('closeModal', always('modal-confirm-exit')), run('openKlerkModal')),
  'confirm-exit-to-lock': inOrder(run('closeModal', always('modal-confirm-exit')), run('lockCashierScreen')),
  'check-apk-update': run('checkForApkUpdate', always(true)),
  'contact-helpdesk-wa': inOrder(stayOnPage, run('contactHelpdeskWhatsApp')),
  'open-owner-dashboard': (element, event) => {
    // Without the authorised opening the link keeps its own way to the owner page.
    if (typeof lookup('openOwnerDashboardWithAuth') !== 'function') return
    // The link is stopped only after the check above. The other way round, a click without the
    // global function would neither follow the link nor open anything.
    stayOnPage(element, event)
    // This looks the name up a second time, through the common dispatch, and passes no arguments.
    // The earlier check only decided whether the link may be stopped.
    callGlobalHandler('openOwnerDashboardWithAuth')
  },
  'session-guard-close-tab': () => {
    // The method is called on its object, so `this` is `SessionGuard` inside it. Unlike a missing
    // function in `callGlobalHandler`, a missing object or method is passed over without a
    // warning, and the false that reports it is dropped here.
    callGlobalMethod('SessionGuard', 'closeOrExitTab')
  },
  'update-auth-help-wa': run('updateAuthHelpWaHref', self, text('data-auth-help-mode', 'login')),
  'switch-forgot-channel': run('switchForgotChannel', oneOf('data-channel', 'whatsapp', 'email')),
  'start-google-auth': run('startGoogleAuth', oneOf('data-google-mode', 'signup', 'login')),
  'toggle-cos-pin-visibility': run('toggleCosPinVisibility', text('data-target-id'), self),
  'import-cloud-fmcg-directly': run('importCloudFmcgCatalogDirectly', self),
  'set-quick-initial-cash': run('setQuickInitialCash', num('data-amount')),
  'set-kasbon-due-days': run('setKasbonDueDays', (element) => Number(element.getAttribute('data-days') || 7)),
  'set-quick-cash': run('setQuickCash', (element) => {
    // An absent or empty amount counts as the word 'clear', so a button without an amount sends
    // that word and not a zero.
    const amount = element.getAttribute('data-amount') || 'clear'
    // Only a string made up of digits becomes a number: '50000' is passed as 50000 and '0' as 0,
    // while 'clear' stays text. A sign or a decimal point also keeps the value a string, so
    // amounts in the markup have to be plain whole numbers.
    return /^\d+$/.test(amount) ? Number(amount) : amount
  }),
  'expand-all-settings': run('expandAllSettingSections', flag('data-expand')),
  'switch-lpb-tab': run('switchLpbTab', int('data-tab', 1)),
  'print-lpb-document': run(
    'printLpbDocument',
    (element) => element.getAttribute('data-lpb-id') ?? (lookup('currentLpbDetailId') || null),
  ),
  'toggle-label-product-picker': (element) => {
    // Only the exact text 'false' is passed on, as a boolean. With any other value, 'true'
    // included, or with no attribute, the function is called without an argument and decides for
    // itself.
    if (element.getAttribute('data-state') === 'false') callGlobalHandler('toggleLabelProductPicker', false)
    else callGlobalHandler('toggleLabelProductPicker')
  },
  'load-more-label-picker': run('loadMoreLabelProductPicker', (element) => {
    // This has to come before the number is read, because 'all' is no number and would end up as
    // the default of 40.
    if (element.getAttribute('data-load-more') === 'all') return 'all'
    // An absent attribute or one that does not start with a number becomes 0, which the next line
    // treats like any other count that is not positive.
    const count = readInt(element, 'data-load-more') ?? 0
    // Zero and negative counts fall back to 40, so the function gets either 'all' or a positive
    // number: '25' gives 25, '0' and '-5' give 40. The two other rows with a default of 40 replace
    // only a missing number and let a zero through.
    return count > 0 ? count : 40
  }),
  'load-more-logistics-products': run('loadMoreLogisticsProducts', text('data-context'), (element) =>
    element.getAttribute('data-increment') === 'all' ? 'all' : (readInt(element, 'data-increment') ?? 40),
  ),
  'load-more-vel-products': run('loadMoreVelProducts', int('data-increment', 40)),
  'clear-target-input': clearTargetInput,
  'universal-connect-printer': inOrder(run('handleUniversalConnectClick'), closeAfterwards),
  'universal-disconnect-printer': inOrder(run('handleUniversalDisconnectClick'), closeAfterwards),
  'test-print-receipt': inOrder(run('testPrintReceipt'), closeAfterwards),
  'connect-bluetooth-device-by-id': (element) => {
    // The identifier is required and the name is not. Without an identifier, or with an empty one,
    // nothing is called, while a missing name is passed as an empty string so that the second
    // argument is a string in either case.
    const id = element.getAttribute('data-device-id')
    if (id) callGlobalHandler('connectBluetoothDeviceById', id, element.getAttribute('data-device-name') ?? '')
  },
  'disconnect-usb-printer': inOrder(run('disconnectUsbPrinter'), run('updateVelPrinterModalUI')),
  'disconnect-bluetooth-printer': inOrder(run('disconnectBluetoothPrinter'), run('updateVelPrinterModalUI')),
  'randomize-vel-prod-barcode': () => writeFields({ 'vel-prod-barcode': randomBarcode() }),
  'new-vel-product-form': inOrder(run('resetVelProductForm'), run('switchProductModalTab', always('form'))),
  'new-vel-staff-form': inOrder(run('resetVelStaffForm'), run('switchStaffModalTab', always('form'))),
  'open-import-from-master-data': inOrder(
    run('openImportModal'),
    run('closeVelModal', always('vel-modal-master-data')),
  ),
  'open-vel-member-form': (element) => {
    // Here an absent attribute and an empty one differ. Without the attribute the form is opened
    // with no argument, whereas an empty value is still passed on as an identifier.
    // `runWithOptional` would treat both as missing, so it cannot replace this row.
    const id = element.getAttribute('data-member-id')
    if (id === null) callGlobalHandler('openVelMemberForm')
    else callGlobalHandler('openVelMemberForm', id)
  },
  'dec-vel-so-qty': stepOpnameQuantity(-1),
  'inc-vel-so-qty': stepOpnameQuantity(1),
  'so-count-step': (element) => {
    // The identifier is only compared with null further down, so an empty one is passed on too,
    // unlike in the two rows above that step the quantity by one.
    const id = element.getAttribute('data-product-id')
    const count = readInt(element, 'data-count')
    // The count is compared with undefined because 0 is a valid count: `data-count="0"` calls the
    // function with 0, where a plain truth check would drop the click. A missing or unreadable
    // count calls nothing.
    if (id !== null && count !== undefined) callGlobalHandler('onSoCountChange', id, count)
  },
  'print-repack-target-stickers': run('printRepackTargetStickers', text('data-target-id'), int('data-target-qty', 1)),
  'step-vel-retur-qty': (element, event) => {
    // The position, the identifier and the step are all required. `readInt` gives undefined for
    // what is no number, which keeps that case apart from position 0, the first row.
    const index = readInt(element, 'data-idx')
    const id = element.getAttribute('data-product-id')
    const delta = readInt(element, 'data-delta')
    // The comparisons are spelled out so that position 0, a step of 0 and an empty identifier
    // still get through. Only what is really absent or unreadable ends the click.
    if (index === undefined || id === null || delta === undefined) return
    // `num` builds a reader, which is called at once with this element and event. It keeps
    // fractions, so '12500.5' stays 12500.5 where `readInt` would cut it to 12500, and it gives 0
    // for a missing or unreadable value. A missing limit or price therefore reaches the function
    // as 0 and does not stop the call.
    const [maxQty, unitPrice] = [num('data-max-qty')(element, event), num('data-unit-price')(element, event)]
    // The last two arguments are both numbers, so the compiler would not notice if the limit and
    // the price changed places.
    callGlobalHandler('stepVelReturQty', index, id, delta, maxQty, unitPrice)
  },
  'update-cart-qty': (element) => {
    // Position and quantity are whole numbers read from the start of their attributes, so '3 pcs'
    // counts as 3. If either is missing, nothing is called.
    const index = readInt(element, 'data-index')
    const quantity = readInt(element, 'data-qty')
    // Both are compared with undefined because 0 is meaningful for each: the first row has
    // position 0, and a quantity of 0 is passed on as it stands, just like a negative one. What
    // these do to the cart is up to the called function.
    if (index !== undefined && quantity !== undefined) callGlobalHandler('updateCartQtyByIndex', index, quantity)
  },
  'void-cart-item': runWithIndex('voidCartItemByIndex', 'data-index'),
  'remove-vel-lpb-item': runWithIndex('removeVelLpbItem', 'data-idx'),
  'select-logistics-product': (element) => {
    // Only a missing identifier stops the call. A missing context is replaced by an empty string,
    // the same fallback that `text('data-context')` gives the other rows for logistics.
    const id = element.getAttribute('data-product-id')
    if (id !== null) callGlobalHandler('selectLogisticsProduct', id, element.getAttribute('data-context') ?? '')
  },
  'confirm-supplier-credit': (element) => {
    // An empty claim identifier is passed on, as it is by `runWithAttribute` in the row for
    // supplier replacements. Only a missing attribute ends the click.
    const id = element.getAttribute('data-claim-id')
    if (id === null) return
    // The comparison is exact, so everything other than 'CASH_DRAWER', including a missing
    // attribute or another spelling, is settled as 'CREDIT_NOTE'. The function thus gets one of
    // two known words and not the raw attribute. A third kind of settlement would need its own
    // case here.
    const cash = element.getAttribute('data-settlement') === 'CASH_DRAWER'
    callGlobalHandler('confirmSupplierCreditSettled', id, cash ? 'CASH_DRAWER' : 'CREDIT_NOTE')
  },
} satisfies Record<string, Row>

/**
 * The type follows the table, so adding or removing a row changes it without further work. This
 * depends on `satisfies` above: it checks each row but keeps the exact keys, where an annotation
 * as `Record<string, Row>` would widen them to string.
 */
export type ClickAction = keyof typeof clickRows

/**
 * Joins several rows into one. This helper and the ones below are function declarations for a
 * reason: the table above calls some of them while the module loads, which works because
 * declarations are hoisted. As constants they would not be initialised yet, and loading would
 * fail.
 */
function inOrder(...steps: Row[]): Row {
  return (element, event) => {
    // The steps run one after the other in the same click, with the same element and event. A
    // promise returned by a called function is not waited for. A step whose function is missing
    // does not hold up the next one, but a step that throws ends the row.
    for (const step of steps) step(element, event)
  }
}

/**
 * As a step it belongs before the call that does the work: once the default is prevented, the link
 * is not followed even if the next step throws.
 */
function stayOnPage(element: HTMLElement, event: Event): void {
  // Only links are held back. A button that carries the same action keeps its default behaviour,
  // such as submitting its form.
  if (element instanceof HTMLAnchorElement) event.preventDefault()
}

/**
 * Used as the last step of the printer rows. The attribute is optional, so the same action can
 * serve a button in a dialog that should close afterwards and a button elsewhere, where this step
 * does nothing.
 */
function closeAfterwards(element: HTMLElement): void {
  const id = element.getAttribute('data-after-close-modal')
  // The dialog is closed through the published function, as in the 'close-modal' row, so a dialog
  // that `closeModal` refuses to close stays open here as well.
  if (id) callGlobalHandler('closeModal', id)
}

/**
 * Reads an attribute that knows only two values. `Choice` is inferred from both words together, so
 * the reader's type is the union of the two and fits a parameter that accepts just these.
 */
function oneOf<Choice extends string>(attribute: string, choice: Choice, otherwise: Choice) {
  // Only an exact match gives the first word; a missing, empty or unknown value gives the second.
  // For 'switch-forgot-channel', 'whatsapp' gives 'whatsapp', while 'sms' or no attribute at all
  // gives 'email'.
  return (element: HTMLElement) => (element.getAttribute(attribute) === choice ? choice : otherwise)
}

/**
 * The step is fixed when the table is built, -1 for one button and 1 for the other, while the
 * product is read anew at each click. One row can therefore serve the buttons of all products.
 */
function stepOpnameQuantity(delta: number): Row {
  return (element) => {
    const id = element.getAttribute('data-product-id')
    // An empty identifier is dropped together with a missing one. The new quantity is not worked
    // out here: only the difference is passed on, so any lower limit is up to the called function.
    if (id) callGlobalHandler('adjustVelSoItemQty', id, delta)
  }
}

/**
 * What may be redrawn once a field has been emptied, by the value of `data-after-clear`. `Partial`
 * makes the compiler treat each entry as possibly undefined, since the key comes from the markup.
 * The constant stands below the table that leads to it, which works because it is read only on a
 * click, when the module has long been loaded.
 */
const RENDER_AFTER_CLEAR: Partial<Record<string, () => void>> = {
  'render-inventory': () => callGlobalHandler('renderInventoryTable'),
  'render-so': () => callGlobalHandler('renderStockOpnameTable'),
  'render-vel-receipts': () => callGlobalHandler('renderVelReceiptsList', ''),
}

/**
 * Empties the field named by `data-target-id`, then redraws and focuses as far as the element asks
 * for it. The table refers to this function directly, so it has the shape of a row and simply
 * leaves out the event.
 */
function clearTargetInput(element: HTMLElement): void {
  const id = element.getAttribute('data-target-id')
  // Without a target nothing else happens either: there is no redraw and no change of focus.
  if (!id) return
  // The field is emptied before the redraw, so a list that takes its filter from the field finds
  // it empty.
  writeFields({ [id]: '' })
  // Without the attribute, or with a name that the table does not hold, the optional call does
  // nothing and the field is still cleared.
  RENDER_AFTER_CLEAR[element.getAttribute('data-after-clear') ?? '']?.()
  // The focus comes last, so that a redraw cannot take it away again. It is moved only when the
  // attribute is exactly 'true'.
  if (element.getAttribute('data-focus') === 'true') focusField(id)
}
