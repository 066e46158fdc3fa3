import type { ProductRecord } from '../domain/index.js'

/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    addLpbDraftItem: () => void
    addLpbItemFromSearch: () => void
    adjustVelSoItemQty: (productId: string, delta: number) => void
    calculateRepackPreview: () => void
    clearLpbProductSelection: () => void
    closeRepackModal: () => void
    confirmSupplierCreditSettled: (claimId: string, settlement: 'CASH_DRAWER' | 'CREDIT_NOTE') => void
    confirmSupplierReplacementReceived: (claimId: string) => void
    currentLpbDetailId: string | null
    debounceStockOpnameSearch: () => void
    executeRepacking: () => void
    executeRepackProcess: () => void
    executeStockAdjustment: () => void
    filterRepackProducts: (side: string, query: string) => void
    handleLpbBarcodeDetected: (code: string) => void
    handleLpbProductSearchInput: (value: string) => void
    handleLpbProductSearchKeyDown: (event: Event) => void
    handleLpbShowAllProducts: () => void
    loadMoreStockOpname: (limit: number) => void
    lpbModalWidget: { open: () => unknown }
    onRepackSourceChange: () => void
    onRepackTargetChange: () => void
    onSoCountChange: (productId: string, count: number | string) => void
    openMutationModal: () => void
    openRepackModal: (productId?: string) => void
    openStockOpnameModal: () => void
    printLpbDocument: (lpbId: string | null) => void
    printRepackReceipt: (repackId: string) => void
    printRepackTargetStickers: (productId: string, quantity: number) => void
    printVelLpbReceiptById: (lpbId: string) => void
    processSaveLpbDocument: (print: boolean) => void
    refreshLpbSupplierList: () => void
    removeLpbDraftItem: (productId: string) => void
    removeVelLpbItem: (index: number) => void
    removeVelSoItem: (productId: string) => void
    renderLpbHistoryTable: () => void
    renderRepackHistoryTable: () => void
    renderStockOpnameTable: () => void
    renderVelLpbHistory: () => void
    resetRepackForm: () => void
    saveStockMutation: () => void
    saveVelLpb: () => void
    saveVelSo: () => void
    saveVelSupplierReturn: () => void
    saveVelWaste: () => void
    selectLpbProduct: (productId: string) => void
    selectVelSoProduct: (product: ProductRecord) => void
    selectVelSupReturnProduct: (product: ProductRecord) => void
    selectVelWasteProduct: (product: ProductRecord) => void
    setVelSoItemQty: (productId: string, quantity: string) => void
    showLpbDetailModal: (lpbId: string) => void
    switchLpbTab: (tab: number) => void
    switchRepackTab: (tab: string) => void
    switchVelLpbTab: (tab: string) => void
    switchVelRepackTab: (tab: string) => void
    switchVelSoTab: (tab: string) => void
    switchVelWasteHistorySubTab: (subtab: string) => void
    switchVelWasteTab: (tab: string) => void
    toggleVelLpbDetail: (detailId: string) => void
    updateRepackSummary: () => void
    updateVelSoDifference: () => void
    updateVelSupReturnCalc: () => void
    updateVelWasteCalc: () => void
    voidVelLpb: (lpbId: string) => void
  }
}
