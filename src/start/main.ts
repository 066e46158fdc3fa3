/*
 * Starts the back office as a side effect of being imported, and offers the parts of the till to
 * embedders under stable names. The start runs once, however many modules import from here, and
 * there is no way to take a class from this module without it. By convention a class keeps its
 * name and its shared instance gets the prefix "default"; since these are re-exports, an embedder
 * holds the very instance that the till works with. The export names are a contract with code
 * outside, so a rename inside the till belongs on the left of "as", never on the right.
 */
import { refreshScreens } from '../globals.js'
import { SoundFx } from '../shell/device/sound.js'
import { announceBackOffice } from '../shell/frame/back_office.js'
import { mountBackOffice } from './back_office.js'
import { Velmoran } from './namespace.js'

// Runs after every module named in this file has been evaluated, including those of the export
// lists further down, because imports and re-exports are resolved before the first statement. A
// module in those lists therefore cannot count on the page being mounted while it loads.
mountBackOffice()
// Comes after the mount, so that the screens are there to be refreshed. The two names are strings,
// and a rename that follows identifiers will pass them by.
refreshScreens('loadSettingsToForm', 'fetchAndApplyAboutConfig')
// Goes out once mounting and refreshing have returned. None of these calls is awaited, so work
// that one of them leaves running may still be under way at this point.
announceBackOffice()
// Appears only if the three calls above have returned without throwing, which makes it a quick
// sign in the console of how far the start has come.
console.log('🚀 [Velmoran Duzud] Mesin aplikasi kasir siap.')

/* For embedders: the same parts under names of their own. */
export {
  PosCashierModalWidget,
  posCashierModalWidget as defaultPosCashierModalWidget,
} from '../cashier/cart/cart_controller.js'
export { PosScreen, posScreen as defaultPosScreen } from '../cashier/cart/pos_screen.js'
export {
  CheckoutModalWidget,
  checkoutModalWidget as defaultCheckoutWidget,
} from '../cashier/checkout/checkout_widget.js'
export {
  VelKasbonModalWidget,
  velKasbonModalWidget as defaultVelKasbonModalWidget,
} from '../cashier/kasbon/kasbon_dialog.js'
export { MemberModalWidget, memberModalWidget as defaultMemberModalWidget } from '../cashier/members/member_dialog.js'
export { ScannerModalWidget, scannerModalWidget as defaultScannerWidget } from '../cashier/scanner/scanner_widget.js'
export {
  ProductImportService,
  productImportService as defaultProductImportService,
} from '../catalog/import/product_import_service.js'
export { InventoryScreen, inventoryScreen as defaultInventoryScreen } from '../catalog/inventory/inventory_screen.js'
export {
  AppConstants,
  Barcode128Generator,
  CartItemModel,
  CurrencyFormatter,
  DateFormatter,
  formatRupiahCurrency,
  formatRupiahSimple as formatAngka,
  KlerkModel,
  LpbModel,
  MemberModel,
  ProductModel,
  SupabaseConstants,
  TransactionModel,
} from '../domain/index.js'
export { LayoutTemplate } from '../layout/app_layout.js'
export { defaultVelDrawer, VelDrawer } from '../layout/drawer.js'
export { ModalRegistry } from '../layout/modal_mount.js'
export { LogisticsModalWidget, logisticsModalWidget as defaultLogisticsModalWidget } from '../logistics/host.js'
export {
  StockOpnameService,
  stockOpnameService as defaultStockOpnameService,
} from '../logistics/opname/stock_opname_service.js'
export { RepackService, repackService as defaultRepackService } from '../logistics/repack/repack_service.js'
export { EscPosBuilder } from '../printing/escpos_builder.js'
export { printerModal as PrinterModalWidget } from '../printing/globals.js'
export { PrinterService, printerService as defaultPrinterService } from '../printing/printer_service.js'
export {
  CrmSettingsModalWidget,
  crmSettingsModalWidget as defaultCrmSettingsModalWidget,
} from '../reports/dialogs/crm_widget.js'
export { SettingsScreen, settingsScreen as defaultSettingsScreen } from '../reports/settings/settings_screen.js'
export { ReportsScreen, reportsScreen as defaultReportsScreen } from '../reports/tab/reports_screen.js'
export {
  ReportsAnalyticsModalWidget,
  reportsAnalyticsModalWidget as defaultReportsAnalyticsModalWidget,
} from '../reports/today/reports_widget.js'
export { AppBootstrapService } from '../shell/bootstrap.js'
export { NativeDeviceService, nativeDeviceService as defaultNativeDeviceService } from '../shell/device/device.js'
export {
  SoundEffectsService,
  SoundFx,
  soundEffectsService as defaultSoundEffectsService,
} from '../shell/device/sound.js'
export { closeAllModals, closeModal, openModal } from '../shell/dialogs/overlays.js'
export {
  NavigationRouterService,
  navigationRouterService as defaultNavigationRouterService,
} from '../shell/frame/navigation.js'
export { SystemStatusService } from '../shell/frame/status_indicators.js'
export { showToast } from '../shell/notices/toast.js'
export { PwaService } from '../shell/offline/pwa.js'
export { AppUpdaterService, appUpdaterService as defaultAppUpdaterService } from '../shell/offline/updater.js'
export { getProductImageSrc, getProductThumbnailSvg } from '../shell/thumbnails.js'
export {
  CashierOpsModalWidget,
  cashierOpsModalWidget as defaultCashierOpsModalWidget,
} from '../staff/cashier_ops/cashier_ops_widget.js'
export { KlerkDao } from '../store/closing/klerk_dao.js'
export { KlerkRepository } from '../store/closing/klerk_repository.js'
export { IndexedDbHelper, indexedDbHelper as defaultIndexedDbHelper } from '../store/disk/object_store.js'
export { AuthStore, authStore as defaultAuthStore } from '../store/live/auth_store.js'
export { PosStore, posStore as defaultPosStore } from '../store/live/cart_store.js'
export { InventoryStore, inventoryStore as defaultInventoryStore } from '../store/live/inventory_store.js'
export { LogisticsDao, logisticsDao as defaultLogisticsDao } from '../store/repositories/logistics_dao.js'
export { ProductDao, productDao as defaultProductDao } from '../store/repositories/product_dao.js'
export {
  ProductRepository,
  productRepository as defaultProductRepository,
} from '../store/repositories/product_repository.js'
export {
  SupabaseDatasource,
  supabaseDatasource as defaultSupabaseDatasource,
} from '../store/repositories/rest_datasource.js'
export { TransactionDao, transactionDao as defaultTransactionDao } from '../store/repositories/transaction_dao.js'
export {
  TransactionRepository,
  transactionRepository as defaultTransactionRepository,
} from '../store/repositories/transaction_repository.js'
export { pos as defaultPOSStore } from '../store/state/pos.js'
export { POSStore } from '../store/state/pos_state.js'
export {
  StoreAccountService,
  storeAccountService as defaultStoreAccountService,
} from '../sync/account/store_account.js'
export {
  ConnectionManager,
  connectionManager as defaultConnectionManager,
} from '../sync/connection/connection_manager.js'
export { SupabaseClient, supabaseClient as defaultSupabaseClient } from '../sync/connection/rest_client.js'
export { SyncRepository, syncRepository as defaultSyncRepository } from '../sync/cycle/sync_repository.js'
export { SyncStore, syncStore as defaultSyncStore } from '../sync/cycle/sync_store.js'
export { OfflineSyncEngine, offlineSyncEngine as defaultOfflineSyncEngine } from '../sync/engine.js'
export { SessionGuardService, sessionGuardService as defaultSessionGuardService } from '../sync/guard/session_guard.js'
/**
 * Goes out under its own name with no "default" twin, since it is a ready object and not a class
 * with an instance.
 */
export { Velmoran }

/**
 * A new instance made for embedders, unlike the other defaults, which pass on an instance that
 * exists already. It is created last: reading it earlier, from a module in an import cycle or
 * during the mount, throws a ReferenceError, and if a call above throws it is never created.
 */
export const defaultSoundFx = new SoundFx()
