/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  // These are types only: they let callers compile, but put no function in place. Once GlobalKeys
  // also inherits a name from the staff globals, the type here must fit the inherited one, or the
  // compiler objects.
  interface GlobalKeys {
    calculateKlerkTotals: () => void
    finishKlerkSession: () => void
    handleKlerkInputFormat: (element: HTMLElement) => void
    /**
     * The only entry that is data and not a function; readers have to allow for null.
     */
    lastCompletedRetur: object | null
    onCloseKlerkReceiptModal: () => void
    onVelReturQtyInput: (index: number, productId: string, maxQty: number, unitPrice: number) => void
    openKlerkModal: () => void
    openReturModal: (trxId?: string) => void
    printKlerkReceipt: () => void
    printKlerkReceiptSystem: () => void
    processVelRetur: () => void
    renderKlerkHistoryTable: () => void
    renderReturnsHistoryTable: () => void
    reprintCashDropById: (dropId: string) => void
    reprintVelKlerkById: (klerkId: string) => void
    reprintVelReturById: (returId: string) => void
    saveAndPrintKlerk: (print: boolean) => void
    saveVelCashDrop: () => void
    saveVelExpense: () => void
    saveVelSelfPin: () => void
    searchVelReturHistory: (value: string) => void
    searchVelTransactionForRetur: () => void
    selectVelReturRecentTrx: (trxId: string) => void
    setVelCashDropPreset: (amount: number) => void
    setVelExpensePreset: (amount: number) => void
    setVelExpenseSource: (source: string) => void
    stepVelReturQty: (index: number, productId: string, delta: number, maxQty: number, unitPrice: number) => void
    submitBlindKlerk: () => void
    switchVelCashDropTab: (tab: string) => void
    switchVelExpenseTab: (tab: string) => void
    switchVelKlerkTab: (tab: string) => void
    switchVelReturTab: (tab: string) => void
    /**
     * Here unitPrice comes before maxQty, the reverse of onVelReturQtyInput and stepVelReturQty.
     * Both are numbers, so the compiler won't notice a swap.
     */
    toggleVelReturItemSelection: (index: number, productId: string, unitPrice: number, maxQty: number) => void
    voidVelExpense: (expenseId: string) => void
  }
}

/**
 * Makes this a module, so that the block above extends globals.js instead of declaring a module of
 * its own.
 */
export {}
