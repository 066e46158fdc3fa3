/*
 * Gathers the editor's functions, which live in separate modules, into one object for callers that
 * want a single entry point. It adds no logic: each member is the imported function itself, and
 * what they share, such as the paging and the filled form, stays in those modules. A second
 * instance would therefore work on the same state.
 */
import {
  clearCloudMasterProducts,
  importCloudFmcgCatalogDirectly,
  pullCatalog,
  removeCatalog,
} from '../master/master_data_dialog.js'
import { reactivateProduct } from '../product_changes.js'
import { editVelProduct, resetVelProductForm } from './editor_form.js'
import {
  deleteVelProduct,
  executeDeleteVelProduct,
  loadMoreVelProducts,
  productPaging,
  renderVelProductsModal,
  restoreVelProduct,
  switchProductModalTab,
} from './editor_list.js'
import { clearVelProductImage, handleVelProductImageUpload, triggerVelProductCamera } from './editor_photo.js'
import {
  executeSaveVelProduct,
  isManualStockChangeRequested,
  printCurrentVelProductLabel,
  saveVelProduct,
} from './editor_save.js'
import { applyMarkupToTierPrice, syncMarkupFromCost, syncMarkupFromPrices } from './markup_calculator.js'

/** The product master as one object, which the back office's host offers as its `productEditor`. */
export class ProductMasterEditor {
  /**
   * Held as plain function references that don't use the object, so they can be passed around
   * detached from it.
   */
  readonly renderVelProductsModal = renderVelProductsModal
  readonly loadMoreVelProducts = loadMoreVelProducts
  readonly switchProductModalTab = switchProductModalTab
  readonly resetVelProductForm = resetVelProductForm
  readonly editVelProduct = editVelProduct
  readonly applyMarkupToTierPrice = applyMarkupToTierPrice
  readonly syncMarkupFromCost = syncMarkupFromCost
  readonly syncMarkupFromPrices = syncMarkupFromPrices
  readonly handleVelProductImageUpload = handleVelProductImageUpload
  readonly triggerVelProductCamera = triggerVelProductCamera
  readonly clearVelProductImage = clearVelProductImage
  readonly saveVelProduct = saveVelProduct
  /**
   * Does not ask for the right itself, unlike saveVelProduct; an approver goes in as the second
   * argument and is recorded as the operator.
   */
  readonly executeSaveVelProduct = executeSaveVelProduct
  readonly printCurrentVelProductLabel = printCurrentVelProductLabel
  readonly deleteVelProduct = deleteVelProduct
  readonly executeDeleteVelProduct = executeDeleteVelProduct
  readonly restoreVelProduct = restoreVelProduct
  readonly importCloudFmcgCatalogDirectly = importCloudFmcgCatalogDirectly
  readonly clearCloudMasterProducts = clearCloudMasterProducts
  readonly _isManualStockChangeRequested = isManualStockChangeRequested
  /**
   * The step that restoreVelProduct runs inside withProductRight; called here directly, it comes
   * without that question.
   */
  readonly _executeRestoreVelProductAuthorized = reactivateProduct
  readonly _executeImportCloudFmcgCatalogAuthorized = pullCatalog
  readonly _executeClearCloudMasterProductsAuthorized = removeCatalog

  /**
   * A getter, since the limit grows with each further portion and a field would keep the value
   * from construction.
   */
  get velProductsRenderLimit(): number {
    return productPaging.limit
  }
}

export const productMasterEditor = new ProductMasterEditor()
