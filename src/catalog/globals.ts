/*
 * Gathers the catalog's functions, classes and shared objects under the names by which the rest of
 * the program can reach them as globals, and adds the types of these names to GlobalKeys. Nothing
 * is called or attached to the window here: the object just holds references to what the imported
 * modules export. Most entries are the very functions of those modules, so a call through this
 * object and a direct import run the same code on the same state. Three entries are getters, since
 * they stand for values of the inventory's view and not for functions.
 */
import { selectedInventoryIds } from '../printing/labels/label_selection.js'
import { compressImageFile } from '../shell/files/image_compression.js'
import {
  closeBarcodeCameraScanner,
  onInventoryBarcodeScanned,
  openBarcodeCameraScanner,
  startBarcodeScannerDetection,
  startInventoryNativeCameraFallback,
} from './barcode_camera.js'
import { editVelProduct, resetVelProductForm } from './editor/editor_form.js'
import {
  deleteVelProduct,
  executeDeleteVelProduct,
  loadMoreVelProducts,
  renderVelProductsModal,
  restoreVelProduct,
  switchProductModalTab,
} from './editor/editor_list.js'
import { clearVelProductImage, handleVelProductImageUpload, triggerVelProductCamera } from './editor/editor_photo.js'
import { executeSaveVelProduct, printCurrentVelProductLabel, saveVelProduct } from './editor/editor_save.js'
import { applyMarkupToTierPrice, syncMarkupFromCost, syncMarkupFromPrices } from './editor/markup_calculator.js'
import { productMasterEditor } from './editor/product_master_editor.js'
import {
  executeSaveProductForm,
  generateRandomBarcodeForForm,
  handleSaveProductForm,
  openProductModal,
  toggleProductFormWholesale,
  updateMarginPreview,
} from './form/product_form_dialog.js'
import {
  captureProductPhotoFromWebcam,
  clearProductImage,
  closeProductCameraModal,
  handleProductImageUpload,
  openProductCameraModal,
  triggerProductCamera,
} from './form/product_photo.js'
import { applyProductsToStore } from './import/apply_import.js'
import { clearAllStoreProducts, loadStarterPackProducts, resetAllProductStocksToZero } from './import/bulk_actions.js'
import { isLikelyProductHeaderRow } from './import/import_columns.js'
import {
  closeImportModal,
  executeLocalImport,
  executeOpenImportModal,
  fetchAndApplyCloudCatalog,
  handleProductFileUpload,
  openImportModal,
  switchImportTab,
} from './import/import_dialog.js'
import { extractSheetRowsWithSmartHeader } from './import/import_file.js'
import {
  clearImportPreview,
  renderImportPreview,
  takeImportRows,
  updateImportForecast,
} from './import/import_preview.js'
import { normalizeProductRow } from './import/import_row.js'
import { downloadProductTemplate } from './import/import_template.js'
import { parseSmartIndonesianNumber } from './import/indonesian_number.js'
import { ProductImportService, productImportService } from './import/product_import_service.js'
import { parseCSVLine } from './import/text_table.js'
import {
  deleteProduct,
  executeBatchDeleteProducts,
  executeDeleteProduct,
  restoreProduct,
  runBatchDeleteProducts,
} from './inventory/inventory_delete.js'
import { sortInventoryList } from './inventory/inventory_rules.js'
import { InventoryScreen, inventoryScreen } from './inventory/inventory_screen.js'
import {
  clearInventorySelection,
  getSelectedInventoryIdList,
  toggleProductSelection,
  toggleSelectAllInventory,
  updateInventoryBatchBar,
  updateInventorySelectAllCheckbox,
} from './inventory/inventory_selection.js'
import {
  changeInventorySort,
  changeInventoryStatusFilter,
  debounceInventorySearch,
  inventoryView,
  loadMoreInventory,
  renderInventoryTable,
  toggleInventorySort,
  updateInventorySortIcons,
} from './inventory/inventory_table.js'
import { closeFindProductModal, openFindProductModal, renderQuickFindProducts } from './inventory/quick_find.js'
import { clearCloudMasterProducts, importCloudFmcgCatalogDirectly } from './master/master_data_dialog.js'

/**
 * Taken from the object itself, so a new entry there is typed without a second list to keep in
 * step. The object may stand further down, because typeof in a type is resolved without running
 * anything.
 */
type CatalogGlobals = typeof catalogGlobals

/**
 * Merges into the interface that ../globals.js declares. The path has to lead to that very module,
 * or the names would not reach its GlobalKeys.
 */
declare module '../globals.js' {
  // The body stays empty because the members come from the extended type. Should another extended
  // type bring the same name with a different type, the compiler reports the clash instead of
  // letting one hide the other.
  interface GlobalKeys extends CatalogGlobals {}
}

/**
 * The key is the public name. In the short form it is also the name of the import, so renaming a
 * function in its module and here changes the global too, unless the old key is written out, as
 * with applyVelProdMarkup or resetLocalImportState. toggleProductFormMultiUnit and
 * toggleProductFormWholesale are two names for one function, so a change to it reaches the callers
 * of both.
 */
export const catalogGlobals = {
  // The product master
  renderVelProductsModal,
  loadMoreVelProducts,
  switchProductModalTab,
  deleteVelProduct,
  executeDeleteVelProduct,
  restoreVelProduct,
  resetVelProductForm,
  editVelProduct,
  applyVelProdMarkup: applyMarkupToTierPrice,
  syncVelProdMarkupFromCost: syncMarkupFromCost,
  syncVelProdMarkupFromPrice: syncMarkupFromPrices,
  handleVelProductImageUpload,
  triggerVelProductCamera,
  clearVelProductImage,
  saveVelProduct,
  executeSaveVelProduct,
  printCurrentVelProductLabel,
  importCloudFmcgCatalogDirectly,
  clearCloudMasterProducts,
  productMasterEditor,

  // The inventory tab
  InventoryScreen,
  inventoryScreen,
  renderInventoryTable,
  debounceInventorySearch,
  changeInventorySort,
  toggleInventorySort,
  updateInventorySortIcons,
  loadMoreInventory,
  changeInventoryStatusFilter,
  // A getter reads the view at each access, where a plain entry would keep the value from the
  // moment this module was loaded. Whoever copies this object must copy the property descriptors:
  // a spread or Object.assign calls the getter once and stores a fixed text.
  get inventorySortBy(): string {
    return inventoryView.sortBy
  },
  // There is no setter, so assigning to this name doesn't change the filter, and in a module it
  // throws a TypeError. The filter is changed through changeInventoryStatusFilter.
  get inventoryStatusFilter(): string {
    return inventoryView.status
  },
  // Goes through paging at each access, so it stays right even if the view is given another paging
  // object.
  get inventoryRenderLimit(): number {
    return inventoryView.paging.limit
  },
  sortInventoryList,
  selectedInventoryIds,
  toggleProductSelection,
  toggleSelectAllInventory,
  updateInventorySelectAllCheckbox,
  clearInventorySelection,
  updateInventoryBatchBar,
  getSelectedInventoryIdList,
  deleteProduct,
  executeDeleteProduct,
  executeBatchDeleteProducts,
  runBatchDeleteProducts,
  restoreProduct,
  openFindProductModal,
  closeFindProductModal,
  renderQuickFindProducts,

  // The inventory's product form and the cameras
  openProductModal,
  handleSaveProductForm,
  executeSaveProductForm,
  updateMarginPreview,
  toggleProductFormWholesale,
  toggleProductFormMultiUnit: toggleProductFormWholesale,
  generateRandomBarcodeForForm,
  handleProductImageUpload,
  triggerProductCamera,
  openProductCameraModal,
  closeProductCameraModal,
  captureProductPhotoFromWebcam,
  clearProductImage,
  compressImageFile,
  openBarcodeCameraScanner,
  startInventoryNativeCameraFallback,
  startBarcodeScannerDetection,
  onInventoryBarcodeScanned,
  closeBarcodeCameraScanner,

  // The import
  openImportModal,
  executeOpenImportModal,
  closeImportModal,
  switchImportTab,
  resetLocalImportState: clearImportPreview,
  handleProductFileUpload,
  renderImportPreview,
  updateImportForecast,
  takeImportRows,
  executeLocalImport,
  fetchAndApplyCloudCatalog,
  downloadProductTemplate,
  parseCSVLine,
  extractSheetRowsWithSmartHeader,
  parseSmartIndonesianNumber,
  isLikelyProductHeaderRow,
  normalizeProductRow,
  applyProductsToStore,
  clearAllStoreProducts,
  resetAllProductStocksToZero,
  loadStarterPackProducts,
  ProductImportService,
  productImportService,
}
