/*
 * Stores the favourite ids on the device and draws the quick buttons from them. Each draw reads
 * the active products and the ids anew and puts the same markup into both holders. Saving does not
 * draw, so whoever changes the ids calls `drawQuickProducts` afterwards.
 */
import { type ProductRecord, STORAGE_KEYS } from '../../domain/index.js'
import { optional } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { readJson, writeStorageItem } from '../../store/disk/key_value.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { quickButtons } from './quick_markup.js'
import { chooseQuickProducts } from './quick_rules.js'

/** In the cockpit of a wide screen, and under the cart of a narrow one. */
const HOLDERS = ['pos-quick-products-grid', 'pos-quick-products-mob-list']

/** A setting of the device, whatever store it serves. */
export function getQuickFavoriteIds(): string[] {
  // Anything but an array counts as no favourites. Entries become strings because they are
  // compared strictly with product ids: a stored 7 would never equal '7'.
  const stored = readJson(STORAGE_KEYS.QUICK_FAV_IDS)
  return Array.isArray(stored) ? stored.map(String) : []
}

export function saveQuickFavoriteIds(ids: readonly string[]): void {
  writeStorageItem(STORAGE_KEYS.QUICK_FAV_IDS, JSON.stringify(ids))
}

export function drawQuickProducts(): void {
  const buttons = quickButtons(chooseQuickProducts(inventoryStore.getActiveProducts(), getQuickFavoriteIds()))
  for (const holder of HOLDERS.map(optional)) if (holder) redrawInPlace(holder, buttons)
}

/**
 * Call it once, with the holders in the page: a second call adds a second listener, and one tap
 * would then add the product twice. Redrawn buttons need no new call, as the holders do the
 * listening.
 */
export function onQuickProductTapped(add: (product: ProductRecord) => void): void {
  for (const holder of HOLDERS.map(optional)) {
    holder?.addEventListener('click', ({ target }) => {
      const tapped = target instanceof Element ? target.closest<HTMLElement>('[data-quick-product-id]') : null
      // Looked up at the moment of the tap, so a product that is no longer active adds nothing. A
      // tap beside the buttons has no id and matches none.
      const product = inventoryStore.getActiveProducts().find(({ id }) => id === tapped?.dataset.quickProductId)
      if (product) add(product)
    })
  }
}
