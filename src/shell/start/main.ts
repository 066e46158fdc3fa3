/*
 * Starts the till as soon as it is loaded, and doubles as the entry that embedders import. The
 * staff and layout globals are published first, because startPosApp finds several helpers by their
 * global names instead of importing them. Importing anything from here therefore also publishes
 * those names, writes the access source to storage and starts the app. The exports hand on classes
 * together with ready instances, whose names begin with "default".
 */
import { publish } from '../../globals.js'
import { layoutGlobals } from '../../layout/globals.js'
import { staffGlobals } from '../../staff/globals.js'
import { writeStorageItem } from '../../store/key_value.js'
import { SoundFx } from '../sound.js'
import { mountModalsToDom } from './modal_mount.js'
import { Velmoran } from './namespace.js'
import { startPosApp } from './start.js'

/**
 * Merges two keys into the known globals, so that publish and lookup can be typed for them. This
 * has no effect at run time: the values get there by the publish call below.
 */
declare module '../../globals.js' {
  interface GlobalKeys {
    mountModalsToDom: typeof mountModalsToDom
    Velmoran: object
  }
}

publish('page', staffGlobals)
publish('page', layoutGlobals)
// The shorthand makes the import names the global names, so renaming an import here would also
// rename what the page can look up.
publish('page', { mountModalsToDom, Velmoran })
// The owner page asks how it was reached.
writeStorageItem('drovi_pos_access_source', 'vel', true)
startPosApp()
// Logged once startPosApp has returned, which doesn't wait for the sync it has begun.
console.log('🚀 [Velmoran Duzud] Mesin aplikasi kasir siap.')

/* For embedders: the same parts under names of their own. */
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
} from '../../domain/index.js'
export { LayoutTemplate } from '../../layout/app_layout.js'
export { defaultVelDrawer, VelDrawer } from '../../layout/drawer.js'
export { AuthStore, authStore as defaultAuthStore } from '../../store/auth_store.js'
export { PosStore, posStore as defaultPosStore } from '../../store/cart_store.js'
export { InventoryStore, inventoryStore as defaultInventoryStore } from '../../store/inventory_store.js'
export { KlerkDao } from '../../store/klerk_dao.js'
export { KlerkRepository } from '../../store/klerk_repository.js'
export { LogisticsDao, logisticsDao as defaultLogisticsDao } from '../../store/logistics_dao.js'
export { IndexedDbHelper, indexedDbHelper as defaultIndexedDbHelper } from '../../store/object_store.js'
export { POSStore } from '../../store/pos_state.js'
export { ProductDao, productDao as defaultProductDao } from '../../store/product_dao.js'
export { ProductRepository, productRepository as defaultProductRepository } from '../../store/product_repository.js'
export { SupabaseDatasource, supabaseDatasource as defaultSupabaseDatasource } from '../../store/rest_datasource.js'
export { TransactionDao, transactionDao as defaultTransactionDao } from '../../store/transaction_dao.js'
export {
  TransactionRepository,
  transactionRepository as defaultTransactionRepository,
} from '../../store/transaction_repository.js'
export { AppBootstrapService } from '../bootstrap.js'
export { NativeDeviceService, nativeDeviceService as defaultNativeDeviceService } from '../device.js'
export {
  NavigationRouterService,
  navigationRouterService as defaultNavigationRouterService,
} from '../navigation.js'
export { closeAllModals, closeModal, openModal } from '../overlays.js'
export { PwaService } from '../pwa.js'
export { SoundEffectsService, SoundFx, soundEffectsService as defaultSoundEffectsService } from '../sound.js'
export { SystemStatusService } from '../status_indicators.js'
export { getProductImageSrc, getProductThumbnailSvg } from '../thumbnails.js'
export { showToast } from '../toast.js'
export { AppUpdaterService, appUpdaterService as defaultAppUpdaterService } from '../updater.js'
export { pos as defaultPOSStore } from './engine.js'
export { ModalRegistry } from './modal_mount.js'
/**
 * The same object that was published above, so the global and the export can't drift apart.
 */
export { Velmoran }

/**
 * Unlike the defaults above, which come ready from their modules, this one is created here, and
 * only after startPosApp has been called.
 */
export const defaultSoundFx = new SoundFx()
