import { joinSafeHtml } from '../../domain/index.js'
import { backupDialog, cloudRestoreDialog, localRestoreDialog } from './vel/backup.js'
import { cashDropDialog } from './vel/cash_drop.js'
import { dailyRecapDialog } from './vel/daily_recap.js'
import { damagedGoodsDialog } from './vel/damaged_goods.js'
import { discountTaxDialog } from './vel/discount_tax.js'
import { expenseDialog } from './vel/expense.js'
import { goodsReceiptDialog } from './vel/goods_receipt.js'
import { kasbonDialog } from './vel/kasbon.js'
import { klerkDialog } from './vel/klerk.js'
import { masterDataDialog } from './vel/master_data.js'
import { memberRulesDialog, membersDialog } from './vel/members.js'
import { ownPinDialog } from './vel/own_pin.js'
import { paymentSettingsDialog } from './vel/payment_settings.js'
import { printerDialog } from './vel/printer.js'
import { productsDialog } from './vel/products.js'
import { receiptsDialog } from './vel/receipts.js'
import { repackDialog } from './vel/repack.js'
import { returDialog } from './vel/retur.js'
import { shiftReportDialog } from './vel/shift_report.js'
import { staffDialog } from './vel/staff.js'
import { stockOpnameDialog } from './vel/stock_opname.js'
import { receiptPreviewDialog, storeProfileDialog } from './vel/store_profile.js'

/** The dialogs of the back office; at equal levels the later one lies on top. */
export const velModalsSafeHtml = joinSafeHtml([
  klerkDialog,
  receiptsDialog,
  returDialog,
  cashDropDialog,
  expenseDialog,
  kasbonDialog,
  goodsReceiptDialog,
  productsDialog,
  masterDataDialog,
  stockOpnameDialog,
  damagedGoodsDialog,
  repackDialog,
  staffDialog,
  ownPinDialog,
  shiftReportDialog,
  printerDialog,
  storeProfileDialog,
  receiptPreviewDialog,
  paymentSettingsDialog,
  membersDialog,
  memberRulesDialog,
  dailyRecapDialog,
  backupDialog,
  localRestoreDialog,
  cloudRestoreDialog,
  discountTaxDialog,
])
