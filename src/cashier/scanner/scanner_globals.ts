/*
 * Publishes the camera scanner and the scanner test dialog under flat names. The arrows call
 * methods of the one shared widget and return what it returns, so a caller can wait for a camera
 * switch.
 */
import { handleScannerTestResult, openScannerTestModal } from './scanner_test_dialog.js'
import { type CodeReceiver, ScannerModalWidget, scannerModalWidget as scanner } from './scanner_widget.js'

export const scannerGlobals = {
  ScannerModalWidget,
  scannerModalWidget: scanner,
  // A function given as target receives the code in place of the cart.
  openPosCameraScanner: (target?: string | CodeReceiver, title?: string) => scanner.open(target, title),
  closePosCameraScanner: () => scanner.close(),
  switchPosScannerCamera: () => scanner.switchCamera(),
  togglePosScannerTorch: () => scanner.toggleTorch(),
  togglePosScannerMultiScan: (isOn: boolean) => scanner.toggleMultiScan(isOn),
  handlePosManualBarcodeInput: () => scanner.handlePosManualBarcodeInput(),
  changePosLastScannedQty: (delta?: number) => scanner.changePosLastScannedQty(delta),
  finishPosScanningAndPay: () => scanner.finishPosScanningAndPay(),
  openScannerTestModal,
  handleScannerTestResult,
}
