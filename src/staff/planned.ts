/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    calculateKlerkTotals: () => void
    closeShiftModalToStandby: () => void
    confirmOpenShiftAction: () => void
    deleteEmployee: (empNik: string) => void
    deleteVelStaff: (empNik: string) => void
    editVelStaff: (empNik: string) => void
    finishKlerkSession: () => void
    handleEmployeeLoginAuth: (event: Event) => void
    handleFirstTimeSetup: (event: Event) => void
    handleKlerkInputFormat: (element: HTMLElement) => void
    handleSaveEmployee: (event: Event) => void
    lastCompletedRetur: object | null
    lockCashierScreen: () => void
    onCloseKlerkReceiptModal: () => void
    onEmployeeRoleChange: (empRole: string) => void
    onVelReturQtyInput: (index: number, productId: string, maxQty: number, unitPrice: number) => void
    onVelStaffRoleChange: (role?: string) => void
    openEmployeeModal: (empNik?: string) => void
    openKlerkModal: () => void
    openReturModal: (trxId?: string) => void
    populateLoginEmployeeDropdown: () => void
    printKlerkReceipt: () => void
    printKlerkReceiptSystem: () => void
    processVelRetur: () => void
    renderAttendanceTable: () => void
    renderEmployeeHeader: () => void
    renderEmployeeTable: () => void
    renderKlerkHistoryTable: () => void
    renderReturnsHistoryTable: () => void
    reprintCashDropById: (dropId: string) => void
    reprintVelKlerkById: (klerkId: string) => void
    reprintVelReturById: (returId: string) => void
    resetEmployeeModalState: () => void
    resetVelStaffForm: () => void
    saveAndPrintKlerk: (print: boolean) => void
    saveVelCashDrop: () => void
    saveVelEmployee: () => void
    saveVelExpense: () => void
    saveVelSelfPin: () => void
    searchVelReturHistory: (value: string) => void
    searchVelTransactionForRetur: () => void
    selectVelReturRecentTrx: (trxId: string) => void
    setQuickInitialCash: (amount: number) => void
    setVelCashDropPreset: (amount: number) => void
    setVelExpensePreset: (amount: number) => void
    setVelExpenseSource: (source: string) => void
    stepVelReturQty: (index: number, productId: string, delta: number, maxQty: number, unitPrice: number) => void
    submitBlindKlerk: () => void
    switchStaffModalTab: (tab: string) => void
    switchVelCashDropTab: (tab: string) => void
    switchVelExpenseTab: (tab: string) => void
    switchVelKlerkTab: (tab: string) => void
    switchVelReturTab: (tab: string) => void
    toggleVelReturItemSelection: (index: number, productId: string, unitPrice: number, maxQty: number) => void
    unlockCashierOverridePrompt: () => void
    voidVelExpense: (expenseId: string) => void
  }
}

export {}
