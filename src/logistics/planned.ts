/*
 * Adds signatures of global entry points to the GlobalKeys interface by declaration merging, so
 * that they can be named and type-checked. It holds types alone: nothing here defines a function
 * or exists at run time. The import also makes this a module, which lets the block below extend
 * the other module's types.
 */
import type { ProductRecord } from '../domain/index.js'

/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    calculateRepackPreview: () => void
    closeRepackModal: () => void
    /**
     * Only these two literals compile as a settlement; a plain string has to be narrowed before it
     * is passed.
     */
    confirmSupplierCreditSettled: (claimId: string, settlement: 'CASH_DRAWER' | 'CREDIT_NOTE') => void
    confirmSupplierReplacementReceived: (claimId: string) => void
    executeRepacking: () => void
    executeRepackProcess: () => void
    filterRepackProducts: (side: string, query: string) => void
    onRepackSourceChange: () => void
    onRepackTargetChange: () => void
    openRepackModal: (productId?: string) => void
    populateMutationProductSelect: () => void
    printRepackReceipt: (repackId: string) => void
    printRepackTargetStickers: (productId: string, quantity: number) => void
    renderMutationHistoryTable: () => void
    renderRepackHistoryTable: () => void
    resetRepackForm: () => void
    saveStockMutation: () => void
    saveVelSupplierReturn: () => void
    saveVelWaste: () => void
    selectVelSupReturnProduct: (product: ProductRecord) => void
    selectVelWasteProduct: (product: ProductRecord) => void
    switchRepackTab: (tab: string) => void
    switchVelRepackTab: (tab: string) => void
    switchVelWasteHistorySubTab: (subtab: string) => void
    switchVelWasteTab: (tab: string) => void
    updateRepackSummary: () => void
    updateVelSupReturnCalc: () => void
    updateVelWasteCalc: () => void
  }
}
