import { AuthStore, authStore } from './auth_store.js'
import { PosStore, posStore } from './cart_store.js'
import { onMockTierChange, recalculateCartRow, updateMockCartSummary, updateMockItemQty } from './demo_cart_rows.js'
import { InventoryStore, inventoryStore } from './inventory_store.js'

type StoreGlobals = typeof storeGlobals

declare module '../globals.js' {
  interface GlobalKeys extends StoreGlobals {}
}

/** What other rooms, embedders and tests find on the page's global object. */
export const storeGlobals = {
  AuthStore,
  authStore,
  InventoryStore,
  inventoryStore,
  PosStore,
  posStore,
  recalculateCartRow,
  updateMockCartSummary,
  onMockTierChange,
  updateMockItemQty,
}
