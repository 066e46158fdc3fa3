import { joinSafeHtml } from '../../domain/index.js'
import { barcodeCameraDialog } from './pos/barcode_camera.js'
import { bluetoothSheetDialog } from './pos/bluetooth_sheet.js'
import { cashierCameraDialog } from './pos/cashier_camera.js'
import { checkoutDialog } from './pos/checkout.js'
import { goodsReceiptDetailDialog } from './pos/goods_receipt_detail.js'
import { klerkReceiptDialog } from './pos/klerk_receipt.js'
import { labelsDialog } from './pos/labels.js'
import { olderGoodsReceiptDialog } from './pos/older_goods_receipt.js'
import { olderRepackDialog } from './pos/older_repack.js'
import { olderStockOpnameDialog } from './pos/older_stock_opname.js'
import { parkedCartDialog } from './pos/parked_cart.js'
import { photoCameraDialog } from './pos/photo_camera.js'
import { printerHelpDialog } from './pos/printer_help.js'
import { productFinderDialog } from './pos/product_finder.js'
import { productFormDialog } from './pos/product_form.js'
import { productImportDialog } from './pos/product_import.js'
import { receiptDialog } from './pos/receipt.js'
import { scannerTestDialog } from './pos/scanner_test.js'

/** The dialogs of the till and its catalogue; at equal levels the later one lies on top. */
export const posModalsSafeHtml = joinSafeHtml([
  olderStockOpnameDialog,
  olderGoodsReceiptDialog,
  goodsReceiptDetailDialog,
  olderRepackDialog,
  checkoutDialog,
  receiptDialog,
  printerHelpDialog,
  labelsDialog,
  productFinderDialog,
  scannerTestDialog,
  parkedCartDialog,
  klerkReceiptDialog,
  productImportDialog,
  productFormDialog,
  photoCameraDialog,
  cashierCameraDialog,
  barcodeCameraDialog,
  bluetoothSheetDialog,
])
