import { refreshVelSupplierDatalist } from './common/suppliers.js'
import { countOperations } from './opname/count_dialog.js'
import { receiptOperations } from './receipt/receipt_dialog.js'
import { repackOperations } from './repack/repack_dialog.js'
import { catalogSearchOperations } from './search/catalog_search.js'
import { wasteOperations } from './waste/waste_dialog.js'

/** What the page may ask of the stock dialogs: each is a method of the host and a published name. */
export const operations = {
  ...catalogSearchOperations,
  ...receiptOperations,
  ...countOperations,
  ...wasteOperations,
  ...repackOperations,
  refreshVelSupplierDatalist,
}
