import type { KlerkRecord } from '../domain/index.js'

/* Entry points that others call already. Each leaves this list when globals.ts publishes it. */

declare module '../globals.js' {
  interface GlobalKeys {
    cancelOrClearPrintQueue: () => void
    changePaperWidth: (width: string) => void
    changePrinterDriverMode: (mode: string) => void
    clearLabelsSelection: () => void
    connectBluetoothDeviceById: (deviceId: string, name: string) => void
    connectBluetoothPrinter: () => void
    connectUsbPrinter: () => void
    copyBluetoothFlagUrl: () => void
    disconnectBluetoothPrinter: () => void
    disconnectUsbPrinter: () => void
    executePrintLabelsBluetooth: () => void
    executePrintLabelsSystem: () => void
    filterLabelProductPicker: (value: string) => void
    handleBluetoothIndicatorClick: () => void
    handleUniversalConnectClick: () => void
    handleUniversalDisconnectClick: () => void
    initUniversalPrinterDriver: () => void
    isBluetoothConnected: () => boolean
    isolateSingleProductForLabel: (productId: string) => void
    isUsbConnected: () => boolean
    loadMoreLabelProductPicker: (count: number | 'all') => void
    onLabelFormatChange: () => void
    openBatchPrintModal: (mode: string) => void
    openSinglePrintModal: (productId: string) => void
    preparePrintableReturReceipt: (retur: object) => void
    printKlerkReceiptUniversal: (record?: KlerkRecord) => Promise<boolean>
    renderLabelPreview: () => void
    scanBluetoothDevicesInModal: () => void
    selectAllLabelsForPrinting: () => void
    selectInStockLabelsForPrinting: () => void
    selectVelPaperWidth: (width: string) => void
    selectVelPrinterDriver: (driver: string) => void
    setLabelCopies: (copies: number) => void
    stopBluetoothScanInModal: () => void
    switchLabelMode: (mode: string) => void
    switchToUsbCableMode: () => void
    testPrintReceipt: () => void
    toggleLabelProductPicker: (open?: boolean) => void
    togglePrinterDriverModeQuick: () => void
    toggleVelAutoPrintReceipt: (checked: boolean) => void
    updateVelPrinterModalUI: () => void
  }
}
