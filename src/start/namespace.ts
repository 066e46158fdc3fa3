/*
 * Gathers classes, shared instances and constants of the till into one object, sorted by role.
 * Much of it is picked by name from the tables of globals that the areas keep for themselves, and
 * the rest is imported directly. The object is put together once, while the module loads, so the
 * tables must be filled by then, and an entry replaced in a table later is not followed. Instances
 * are shared and not copied: what a caller changes on one of them changes the running till. Where
 * groups are spread into one another, the later one wins on an equal name.
 */
import { cashierGlobals as cashier } from '../cashier/globals.js'
import { catalogGlobals as catalog } from '../catalog/globals.js'
import {
  AppConstants,
  Barcode128Generator,
  CartItemModel,
  CurrencyFormatter,
  DateFormatter,
  KlerkModel,
  LpbModel,
  ProductModel,
  SupabaseConstants,
  TransactionModel,
} from '../domain/index.js'
import { LayoutTemplate } from '../layout/app_layout.js'
import { defaultVelDrawer, VelDrawer } from '../layout/drawer.js'
import { ModalRegistry } from '../layout/modal_mount.js'
import { logisticsGlobals as logistics } from '../logistics/globals.js'
import { EscPosBuilder } from '../printing/escpos_builder.js'
import { printerModal } from '../printing/globals.js'
import { PrinterService, printerService } from '../printing/printer_service.js'
import { reportsGlobals as reports } from '../reports/globals.js'
import { SystemStatusService } from '../shell/frame/status_indicators.js'
import { shellGlobals as shell } from '../shell/globals.js'
import { CashierOpsModalWidget, cashierOpsModalWidget } from '../staff/cashier_ops/cashier_ops_widget.js'
import { klerkModal } from '../staff/closing/klerk_globals.js'
import { employeeModal } from '../staff/session_globals.js'
import { storeGlobals as store } from '../store/globals.js'
import { pos } from '../store/state/pos.js'
import { cycleGlobals } from '../sync/cycle/globals.js'
import { syncEngineGlobals as sync } from '../sync/engine_globals.js'

/** The parts of the running till, for developers and embedders. No code of the till reads it. */
export const Velmoran = {
  constants: { ...AppConstants, ...SupabaseConstants },
  utils: { ...CurrencyFormatter, ...DateFormatter, ...Barcode128Generator },
  network: pick(sync, 'ConnectionManager', 'connectionManager', 'SupabaseClient', 'supabaseClient'),
  services: {
    PrinterService,
    printerService,
    EscPosBuilder,
    SystemStatus: SystemStatusService,
    ...pick(sync, 'StoreAccountService', 'storeAccountService', 'SessionGuardService', 'sessionGuardService'),
    ...pick(shell, 'AppBootstrapService', 'NativeDeviceService', 'nativeDeviceService'),
    ...pick(sync, 'OfflineSyncEngine', 'offlineSyncEngine'),
    ...pick(shell, 'NavigationRouterService', 'navigationRouterService'),
    ...pick(shell, 'SoundEffectsService', 'soundEffectsService'),
    ...pick(store, 'StockLedgerService', 'stockLedgerService', 'getEffectiveUnitCost', 'upsertProduct'),
    ...pick(store, 'applyStockMutations', 'normalizeLogisticsCatalogAndLpb'),
    ...pick(shell, 'PwaService'),
  },
  data: {
    ...pick(store, 'IndexedDbHelper', 'indexedDbHelper', 'SupabaseDatasource', 'supabaseDatasource'),
    ProductModel,
    TransactionModel,
    LpbModel,
    CartItemModel,
    KlerkModel,
    ...pick(store, 'ProductDao', 'productDao', 'TransactionDao', 'transactionDao'),
    ...pick(store, 'LogisticsDao', 'logisticsDao', 'KlerkDao', 'ProductRepository', 'productRepository'),
    ...pick(store, 'TransactionRepository', 'transactionRepository', 'KlerkRepository'),
    ...pick(cycleGlobals, 'SyncRepository', 'syncRepository'),
  },
  stores: {
    ...pick(cycleGlobals, 'SyncStore', 'syncStore'),
    ...pick(store, 'AuthStore', 'authStore', 'InventoryStore', 'inventoryStore', 'PosStore', 'posStore', 'POSStore'),
    posCoreStore: pos,
    pos,
  },
  widgets: {
    ...pick(cashier, 'CheckoutModalWidget', 'checkoutModalWidget', 'ScannerModalWidget', 'scannerModalWidget'),
    ...pick(logistics, 'LpbModalWidget', 'lpbModalWidget'),
    printerModal,
    klerkModal,
    employeeModal,
    ...pick(cashier, 'MemberModalWidget', 'memberModalWidget'),
    ...pick(reports, 'CrmSettingsModalWidget', 'crmSettingsModalWidget'),
    ...pick(logistics, 'LogisticsModalWidget', 'logisticsModalWidget'),
    ...pick(cashier, 'PosCashierModalWidget', 'posCashierModalWidget'),
    CashierOpsModalWidget,
    cashierOpsModalWidget,
    ...pick(cashier, 'VelKasbonModalWidget', 'velKasbonModalWidget'),
    ...pick(reports, 'ReportsAnalyticsModalWidget', 'reportsAnalyticsModalWidget'),
    VelDrawer,
    velDrawer: defaultVelDrawer,
  },
  screens: {
    ...pick(cashier, 'PosScreen', 'posScreen'),
    ...pick(catalog, 'InventoryScreen', 'inventoryScreen'),
    ...pick(reports, 'ReportsScreen', 'reportsScreen', 'SettingsScreen', 'settingsScreen'),
  },
  templates: { layoutTemplate: LayoutTemplate, modalRegistry: ModalRegistry },
}

/**
 * Takes the named entries out of a table, under the same names. The names are checked against the
 * table's keys, so a misspelt or removed one fails to compile. The return type is a bare object,
 * though, which hides the picked names from TypeScript: services.PrinterService is known to it,
 * while services.offlineSyncEngine is there at run time only and needs a cast.
 */
function pick<Table extends object>(table: Table, ...names: (keyof Table)[]): object {
  // Each entry is read at this moment and its value kept. No names give an empty object, and a
  // name given twice gives one entry.
  return Object.fromEntries(names.map((name) => [name, table[name]]))
}
