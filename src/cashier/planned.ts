/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    changePosLastScannedQty: (delta: number) => void
    closePosCameraScanner: () => void
    closeVelKasbonPayPanel: () => void
    copyTransferAccount: () => void
    detachMemberFromCart: () => void
    finishPosScanningAndPay: () => void
    handleMainPayClick: () => void
    handlePosManualBarcodeInput: () => void
    handleRegisterMember: (event: Event) => void
    handleScannerTestResult: (code: string, intervalMs?: number) => void
    onCashInputChange: (value: string) => void
    onCustomEdcBankInput: (element: HTMLElement) => void
    onEdcRefInput: (element: HTMLElement) => void
    onKasbonDpChange: (value: string) => void
    onPointsRedeemChange: (value: string) => void
    openCheckoutModal: () => void
    openPosCameraScanner: () => void
    openReceiptModalById: (trxId: string) => void
    openScannerTestModal: () => void
    openShiftModalFromCart: () => void
    openVelKasbonPayPanel: (kasbonId: string) => void
    printReceipt: () => void
    printVelKasbonReceipt: (trxId: string) => void
    processPayment: () => void
    renderAllMembersTable: () => void
    renderMemberSearchResults: () => void
    reprintTransactionById: (trxId: string) => void
    selectEdcBank: (bank: string) => void
    selectMemberForCart: (memberId: string) => void
    selectPaymentMethod: (method: string) => void
    sendReceiptToWhatsApp: () => void
    sendVelKasbonWhatsApp: (kasbonId: string) => void
    setKasbonDueDays: (days: number) => void
    setQuickCash: (amount: number | string) => void
    setQuickRedeemPoints: (points: string) => void
    setVelKasbonFilter: (filter: string) => void
    setVelKasbonPayFull: () => void
    setVelKasbonSearch: (value: string) => void
    submitVelKasbonPayment: () => void
    switchEdcTransferMode: (mode: string) => void
    switchMemberTab: (tab: string) => void
    switchPosScannerCamera: () => void
    togglePosScannerMultiScan: (checked: boolean) => void
    togglePosScannerTorch: () => void
  }
}

export {}
