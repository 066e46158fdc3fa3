/*
 * Gathers the cart's actions in one object, under the names by which code outside the modules
 * calls them. Most entries are thin arrows that call the one shared controller, so its methods
 * keep their `this` however an entry is called. Several names lead to the same action, and those
 * that clear the cart lead to the void request. Changing a quantity by dialog and refreshing the
 * product displays are put together here.
 */
import { numberField } from '../../markup/controls.js'
import { askForText } from '../../shell/dialogs/confirm_dialog.js'
import { focusField, optional } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import { productGrid } from '../search/product_grid.js'
import { PosCashierModalWidget, posCashierModalWidget as till } from './cart_controller.js'
import { PosScreen, posScreen } from './pos_screen.js'
import type { Sellable } from './product_lookup.js'

/**
 * These four are named once because each is published under more than one name below.
 */
const requestVoidCart = () => till.requestVoidCart()
const removeCartItem = (index: number) => till.removeCartItem(index)
const voidSelectedItem = () => till.voidSelectedItem()
const togglePendingCart = () => till.togglePendingCart()

export const cartGlobals = {
  PosCashierModalWidget,
  posCashierModalWidget: till,
  PosScreen,
  posScreen,

  addToCart: (product: Sellable | string, qty?: number) => till.addToCart(product, qty),
  processScannedBarcode: (code: string) => till.processScannedBarcode(code),
  focusBarcodeScanner: () => focusField(optional('pos-barcode-search')),

  updateCartQtyByIndex: (index: number, qty: number) => till.updateCartQtyByIndex(index, qty),
  // The text of the field becomes a whole number: "12" gives 12, "3.7" gives 3, and empty or
  // unreadable text gives 0. That 0 is still passed on, for the controller's own check to judge.
  onCartQtyInputChange: (index: number, text: string) =>
    till.updateCartQtyByIndex(index, Number.parseInt(text, 10) || 0),
  onCartTierChange: (index: number, tier: string) => till.onCartTierChange(index, tier),
  promptChangeQty,

  // No published name empties the cart without the right to void it.
  clearCart: requestVoidCart,
  executeClearCart: requestVoidCart,
  removeCartItem,
  voidCartItemByIndex: removeCartItem,
  voidSelectedItem,
  executeVoidItem: voidSelectedItem,

  togglePendingCart,
  holdCurrentCart: togglePendingCart,
  pendingCurrentCart: () => till.pendingCurrentCart(),
  unpendingCart: () => till.unpendingCart(),
  updatePendingUI: () => till.updatePendingUI(),

  quickTenderAction: (amount: 'exact' | number) => till.quickTenderAction(amount),
  getCartTotals: () => till.getCartTotals(),
  renderPosCart: () => till.renderPosCart(),
  renderTouchGrid,

  // Embedders still call these two; lines price themselves, and the till has one view.
  recalculateItemWholesale: <Value>(value: Value) => value,
  togglePosViewMode: (_mode?: string) => {},
}

/** For whoever has changed products: the quick buttons and an open list show names, prices and stock. */
function renderTouchGrid(): void {
  till.renderTouchGrid()
  productGrid.refresh()
}

/**
 * Works on the last line of the cart, whichever is selected. In an empty cart the index is -1, no
 * row is found and no dialog opens.
 */
async function promptChangeQty(): Promise<void> {
  const index = till.posStore.items.length - 1
  const row = till.posStore.items[index]
  if (!row) return
  const label = `Ubah jumlah untuk "${row.name}":`
  const field = numberField({ id: 'cart-new-qty', label, value: row.qty, attributes: { inputmode: 'numeric' } })
  const typed = await askForText({ title: 'Ubah jumlah', field, confirmLabel: 'Simpan' })
  // Null and empty text become 0 and other unreadable text becomes NaN. Neither is above 0, so the
  // line then keeps its quantity. A fraction such as 1.5 passes that test and is left to
  // `areWholePieces`.
  const qty = Number(typed)
  if (qty > 0 && areWholePieces({ name: row.name, qty })) till.updateCartQtyByIndex(index, qty)
}
