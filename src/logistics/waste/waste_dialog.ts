/*
 * Hooks the opening of the 'vel-modal-waste' dialog into the shell and offers the write-off and
 * supplier return functions in two forms, as a plain object and as a class. Nothing is registered
 * until startWasteDialog is called. On opening, leftovers of the last visit are dealt with first:
 * the searches are closed and the picks kept in `shared` are looked up again. The badge and the
 * tab follow. The class puts the same functions on its instance and adds the storing steps and the
 * state of the two saves.
 */
import { findProduct, type ProductRecord } from '../../domain/index.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { activeProducts } from '../../store/state/active_products.js'
import { refreshVelSupplierDatalist } from '../common/suppliers.js'
import { closeSearch } from '../search/catalog_search.js'
import { shared, withSharedFields } from '../shared_fields.js'
import { applyAndPersistSupplierReturnStock, claimSave } from './claim_save.js'
import {
  confirmSupplierCreditSettled,
  confirmSupplierReplacementReceived,
  receiveMoney,
  receiveReplacement,
} from './claim_settlement.js'
import {
  holdDamaged,
  holdSentBack,
  selectVelSupReturnProduct,
  selectVelWasteProduct,
  updateVelSupReturnCalc,
  updateVelWasteCalc,
} from './goods_forms.js'
import { executeSaveVelSupplierReturn, saveVelSupplierReturn } from './supplier_return.js'
import {
  renderVelSupplierClaimsHistory,
  renderVelWasteBapHistory,
  switchVelWasteHistorySubTab,
  switchVelWasteTab,
  updateVelWastePendingBadge,
} from './waste_tabs.js'
import { applyAndPersistWasteStock, executeSaveVelWaste, saveVelWaste, wasteSave } from './write_off.js'

export function startWasteDialog(): void {
  registerDialogOpener('vel-modal-waste', initVelWasteModal)
}

function initVelWasteModal(): void {
  refreshVelSupplierDatalist()
  closeSearch('waste')
  closeSearch('sup-return')
  // Both picks are renewed before switchVelWasteTab runs, because that call recalculates the form
  // of the tab it shows.
  holdDamaged(onShelf(shared.selectedWasteProduct))
  holdSentBack(onShelf(shared.selectedSupReturnProduct))
  updateVelWastePendingBadge()
  switchVelWasteTab(shared.activeVelWasteTab || 'pemusnahan')
}

/** A pick outlives the dialog, and its product may have been deleted since. */
function onShelf(pick: ProductRecord | null): ProductRecord | null {
  // The lookup goes by id, so the form receives the record from the current list, not the object
  // picked earlier. No match becomes null.
  return findProduct(activeProducts(), pick?.id) ?? null
}

export const wasteOperations = {
  initVelWasteModal,
  switchVelWasteTab,
  switchVelWasteHistorySubTab,
  updateVelWastePendingBadge,
  renderVelWasteBapHistory,
  selectVelWasteProduct,
  updateVelWasteCalc,
  saveVelWaste,
  executeSaveVelWaste,
  selectVelSupReturnProduct,
  updateVelSupReturnCalc,
  saveVelSupplierReturn,
  executeSaveVelSupplierReturn,
  renderVelSupplierClaimsHistory,
  confirmSupplierReplacementReceived,
  confirmSupplierCreditSettled,
}

/** Write-offs, supplier returns and their claims as one object. */
export class WasteReturnsManager {
  readonly refreshVelSupplierDatalist = refreshVelSupplierDatalist
  readonly applyAndPersistWasteStock = applyAndPersistWasteStock
  readonly applyAndPersistSupplierReturnStock = applyAndPersistSupplierReturnStock
  /**
   * The names of these two fields differ from the functions behind them, receiveReplacement and
   * receiveMoney, so a search for callers has to cover both.
   */
  readonly _executeConfirmSupplierReplacementAuthorized = receiveReplacement
  readonly _executeConfirmSupplierCreditAuthorized = receiveMoney

  constructor() {
    // Object.assign returns the instance itself, so withSharedFields receives the manager with the
    // operations already on it.
    withSharedFields(Object.assign(this, wasteOperations))
  }

  /**
   * A getter, since the flag changes during a save; a field would keep the value it had at
   * construction.
   */
  get isWasteProcessing(): boolean {
    return wasteSave.isRunning
  }

  get isSupplierReturnProcessing(): boolean {
    return claimSave.isRunning
  }
}
