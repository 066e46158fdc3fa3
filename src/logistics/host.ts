/*
 * Gathers the stock dialogs, the shared stock operations and the product master's functions into
 * one object that embedders can hold. The class builds one manager per dialog and is kept as a
 * single instance; at load, the operations and the forwarding functions are copied onto that
 * instance, and the result of withSharedFields is exported. Calls to the product master go through
 * the global registry by name, so no import of its module is needed here.
 */
import { callGlobal, type FunctionName, lookup, type ParametersOf } from '../globals.js'
import { closeVelModal } from '../shell/dialogs/overlays.js'
import { type ToastType, toast } from '../shell/notices/toast.js'
import { pos } from '../store/state/pos.js'
import { operations } from './operations.js'
import { StockOpnameManager } from './opname/count_dialog.js'
import { LpbReceivingManager } from './receipt/receipt_dialog.js'
import { RepackManager } from './repack/repack_dialog.js'
import { LogisticsCatalogSearch } from './search/catalog_search.js'
import { withSharedFields } from './shared_fields.js'
import { WasteReturnsManager } from './waste/waste_dialog.js'

/** The stock dialogs and the product master as one object, for embedders. The dialogs themselves don't need it. */
export class LogisticsModalWidget {
  static instance: LogisticsModalWidget | undefined

  readonly catalogSearch = new LogisticsCatalogSearch()
  readonly lpbManager = new LpbReceivingManager()
  readonly stockOpnameManager = new StockOpnameManager()
  readonly wasteReturnsManager = new WasteReturnsManager()
  readonly repackManager = new RepackManager()

  /**
   * Builds the managers on the first call and returns the same object afterwards. The module
   * itself makes that first call while loading, so importers of the module find the instance in
   * place.
   */
  static getInstance(): LogisticsModalWidget {
    LogisticsModalWidget.instance ??= new LogisticsModalWidget()
    return LogisticsModalWidget.instance
  }

  get productEditor() {
    return lookup('productMasterEditor')
  }

  /**
   * Reads through the lookup on each access instead of keeping a copy, so a changed limit is seen
   * at once; without an editor the answer is undefined.
   */
  get velProductsRenderLimit(): number | undefined {
    return this.productEditor?.velProductsRenderLimit
  }

  _getPos(): typeof pos {
    return pos
  }

  _showToast(message: string, type: ToastType = 'info', durationMs = 3000): void {
    toast(message, type, durationMs)
  }

  _closeModal(dialogId: string): void {
    closeVelModal(dialogId)
  }
}

/** The product master lies beside this folder and publishes these itself. */
const productEditorOperations = {
  handleVelProductImageUpload: forward('handleVelProductImageUpload'),
  triggerVelProductCamera: forward('triggerVelProductCamera'),
  clearVelProductImage: forward('clearVelProductImage'),
  switchProductModalTab: forward('switchProductModalTab'),
  renderVelProductsModal: forward('renderVelProductsModal'),
  loadMoreVelProducts: forward('loadMoreVelProducts'),
  resetVelProductForm: forward('resetVelProductForm'),
  editVelProduct: forward('editVelProduct'),
  applyVelProdMarkup: forward('applyVelProdMarkup'),
  syncVelProdMarkupFromCost: forward('syncVelProdMarkupFromCost'),
  syncVelProdMarkupFromPrice: forward('syncVelProdMarkupFromPrice'),
  saveVelProduct: forward('saveVelProduct'),
  executeSaveVelProduct: forward('executeSaveVelProduct'),
  printCurrentVelProductLabel: forward('printCurrentVelProductLabel'),
  deleteVelProduct: forward('deleteVelProduct'),
  executeDeleteVelProduct: forward('executeDeleteVelProduct'),
  restoreVelProduct: forward('restoreVelProduct'),
  importCloudFmcgCatalogDirectly: forward('importCloudFmcgCatalogDirectly'),
  clearCloudMasterProducts: forward('clearCloudMasterProducts'),
}

/**
 * Object.assign writes onto the instance itself, so getInstance() also returns an object with
 * these operations. Where both sources share a key, productEditorOperations comes last and wins.
 */
export const logisticsModalWidget = withSharedFields(
  Object.assign(LogisticsModalWidget.getInstance(), operations, productEditorOperations),
)

/**
 * The name is resolved when the returned function runs, not when it is made, so load order between
 * the product master and this module doesn't matter. As a hoisted declaration it can be used by
 * the constants above.
 */
function forward<Name extends FunctionName>(name: Name) {
  return (...args: ParametersOf<Name>) => callGlobal(name, ...args)
}
