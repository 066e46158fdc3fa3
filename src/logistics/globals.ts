import { LogisticsModalWidget, logisticsModalWidget } from './host.js'
import { LpbModalWidget, lpbModalWidget } from './older_receipt/lpb_modal_widget.js'
import { olderReceiptGlobals } from './older_receipt/older_dialog.js'
import { activeLpbDraft } from './older_receipt/older_draft.js'
import { currentLpbDetailId } from './older_receipt/older_history.js'
import { operations } from './operations.js'
import { enteredCounts, sheetGlobals, sheetPaging } from './opname/sheet_dialog.js'
import { StockOpnameService, stockOpnameService } from './opname/stock_opname_service.js'
import { workbenchGlobals } from './repack/workbench_dialog.js'
import { withSharedFields } from './shared_fields.js'
import { olderDamageGlobals } from './waste/older_damage_form.js'

type LogisticsGlobals = typeof logisticsGlobals

declare module '../globals.js' {
  interface GlobalKeys extends LogisticsGlobals {}
}

/** Typed as its class alone: its operations look up published names, whose types this table is part of. */
const host: LogisticsModalWidget = logisticsModalWidget

export const logisticsGlobals = withSharedFields({
  LogisticsModalWidget,
  logisticsModalWidget: host,
  ...operations,
  ...workbenchGlobals,

  // The older goods receipt
  ...olderReceiptGlobals,
  ...olderDamageGlobals,
  LpbModalWidget,
  lpbModalWidget,
  get activeLpbDraft() {
    return activeLpbDraft
  },
  get currentLpbDetailId() {
    return currentLpbDetailId
  },

  // The count of the whole store
  ...sheetGlobals,
  StockOpnameService,
  stockOpnameService,
  get soPhysicalCounts() {
    return Object.fromEntries(enteredCounts)
  },
  get soRenderLimit() {
    return sheetPaging.limit
  },
})
