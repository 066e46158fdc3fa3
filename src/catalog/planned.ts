/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  // Merges these signatures into the interface that globals.ts declares, for the type checker
  // only: nothing here creates a function at run time. A name declared there as well must have the
  // identical type, or compilation fails.
  interface GlobalKeys {
    applyVelProdMarkup: (tier?: string) => void
    captureProductPhotoFromWebcam: () => void
    changeInventorySort: (value: string) => void
    clearAllStoreProducts: () => void
    /**
     * A `void` result also accepts a function that returns a promise, as the one in
     * master_data_dialog.ts does, so this type does not show that the work goes on after the call
     * returns.
     */
    clearCloudMasterProducts: () => void
    clearInventorySelection: () => void
    clearProductImage: () => void
    clearVelProductImage: () => void
    closeBarcodeCameraScanner: () => void
    closeImportModal: () => void
    closeProductCameraModal: () => void
    debounceInventorySearch: () => void
    deleteProduct: (productId: string) => void
    deleteVelProduct: (productId: string) => void
    downloadProductTemplate: () => void
    editVelProduct: (productId: string) => void
    executeBatchDeleteProducts: () => void
    executeLocalImport: () => void
    fetchAndApplyCloudCatalog: (category: string) => void
    generateRandomBarcodeForForm: () => void
    handleProductFileUpload: (event: Event) => void
    handleProductImageUpload: (event: Event) => void
    handleSaveProductForm: (event: Event) => void
    handleVelProductImageUpload: (event: Event) => void
    /**
     * Stricter than the implementation, which also takes no button or null and then runs without
     * the busy display.
     */
    importCloudFmcgCatalogDirectly: (button: HTMLElement) => void
    loadMoreInventory: (limit: number) => void
    loadMoreVelProducts: (increment: number) => void
    openBarcodeCameraScanner: (targetId: string) => void
    openFindProductModal: () => void
    openImportModal: () => void
    openProductModal: (productId?: string) => void
    printCurrentVelProductLabel: () => void
    renderInventoryTable: () => void
    renderQuickFindProducts: () => void
    renderVelProductsModal: () => void
    resetAllProductStocksToZero: () => void
    resetVelProductForm: () => void
    saveVelProduct: (print: boolean) => void
    startInventoryNativeCameraFallback: () => void
    switchImportTab: (tab: string) => void
    switchProductModalTab: (tab: string) => void
    syncVelProdMarkupFromCost: () => void
    syncVelProdMarkupFromPrice: (tier?: string) => void
    toggleInventorySort: (sortCol: string) => void
    toggleProductFormWholesale: (checked: boolean) => void
    toggleProductSelection: (productId: string, selected: boolean) => void
    toggleSelectAllInventory: (checked: boolean) => void
    triggerProductCamera: () => void
    triggerVelProductCamera: () => void
    updateMarginPreview: () => void
  }
}

/**
 * Makes the file a module. Without an import or export at the top level, the block above would not
 * extend the existing module, and its relative path would be an error.
 */
export {}
