/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
<<<<<<< Updated upstream
    closeVelKasbonPayPanel: () => void
    copyTransferAccount: () => void
    detachMemberFromCart: () => void
    handleMainPayClick: () => void
    handleRegisterMember: (event: Event) => void
    onCashInputChange: (value: string) => void
    onCustomEdcBankInput: (element: HTMLElement) => void
    onEdcRefInput: (element: HTMLElement) => void
    onKasbonDpChange: (value: string) => void
    onPointsRedeemChange: (value: string) => void
    openCheckoutModal: () => void
    openReceiptModalById: (trxId: string) => void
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
=======
    changePosLastScannedQty: (delta: number) => void
    closePosCameraScanner: () => void
    finishPosScanningAndPay: () => void
    handleMainPayClick: () => void
    handlePosManualBarcodeInput: () => void
    handleScannerTestResult: (code: string, intervalMs?: number) => void
    openPosCameraScanner: () => void
    openScannerTestModal: () => void
    openShiftModalFromCart: () => void
    switchPosScannerCamera: () => void
    togglePosScannerMultiScan: (checked: boolean) => void
    togglePosScannerTorch: () => void
>>>>>>> Stashed changes
  }
}

export {}
