/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    applyAboutConfigToUI: () => void
    changePaperWidth: (width: string) => void
    changePrinterDriverMode: (mode: string) => void
    clearAllVelItemPromos: () => void
    clearSettingsSearch: () => void
    closeVelMemberForm: () => void
    contactHelpdeskWhatsApp: () => void
    copyStoreIdToClipboard: () => void
    deleteVelMember: (memberId: string) => void
    expandAllSettingSections: (expand: boolean) => void
    fetchAndApplyAboutConfig: () => Promise<void>
    filterSettingsSections: (value: string) => void
    filterVelItemPromoProducts: () => void
    handleQrisImageUpload: (event: Event) => void
    jumpToPaymentSettings: () => void
    loadSettingsToForm: () => void
    onQrisModeChange: () => void
    openVelMemberForm: (memberId?: string) => void
    previewVelProfileReceipt: () => void
    printVelTestQris: () => void
    removeVelItemPromo: (productId: string) => void
    saveStoreSettings: () => void
    saveVelDiscountTax: () => void
    saveVelItemPromo: () => void
    saveVelMember: () => void
    saveVelPointsRules: () => void
    saveVelProfile: () => void
    saveVelQris: () => void
    searchVelMembers: () => void
    selectVelMemberToCart: (memberId: string) => void
    settingsScreen: { loadSettingsToForm: () => void }
    switchVelDiscountTaxTab: (tab: string) => void
    switchVelPaymentSettingsTab: (tab: string) => void
    toggleScannerAutoEnter: (checked: boolean) => void
    toggleSettingSection: (sectionId: string) => void
    updateQrisPreviewFromUrl: () => void
    updateVelPointsRulesSimulation: () => void
  }
}

export {}
