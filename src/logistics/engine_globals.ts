import { enteredCounts, sheetGlobals, sheetPaging } from './opname/sheet_dialog.js'
import { StockOpnameService, stockOpnameService } from './opname/stock_opname_service.js'
import { workbenchGlobals } from './repack/workbench_dialog.js'

/** The names that both pages have: the repack workbench, and the count of the whole store. */
export const logisticsEngineGlobals = {
  ...workbenchGlobals,
  ...sheetGlobals,
  StockOpnameService,
  stockOpnameService,
  get soPhysicalCounts() {
    return enteredCounts()
  },
  get soRenderLimit() {
    return sheetPaging.limit
  },
}
