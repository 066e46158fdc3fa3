/*
 * Runs the dialog in which the favourites of the quick buttons are ticked. Each change goes
 * through `keepFavourites`, which stores the ids and then redraws the buttons and the picker. A
 * redraw reads the products, the stored ids and the search field afresh; only `favouritePaging`
 * remembers something between draws, namely how many rows are shown. The elements must be in the
 * page before `bindFavourites` runs.
 */
import { type MoreRows, Paging } from '../../markup/paging.js'
import { closeModal, openModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, readText, setShown, setTone, writeFields, writeText } from '../../shell/page_elements.js'
import { redrawInPlace } from '../../shell/redraw.js'
import { inventoryStore } from '../../store/live/inventory_store.js'
import { favouritePicker } from './quick_markup.js'
import { drawQuickProducts, getQuickFavoriteIds, saveQuickFavoriteIds } from './quick_products.js'
import { listForPicker, MAX_FAVOURITES } from './quick_rules.js'

const SHEET = 'pos-quick-fav-modal'
const SEARCH = 'pos-quick-fav-search'
const CLEAR = 'btn-clear-quick-fav-search'
const LIST = 'pos-quick-fav-list'
const BADGE = 'pos-quick-fav-count-badge'

export const QUICK_FAV_PAGE_SIZE = 40

/**
 * Shared by all draws of the picker. With 95 products it shows 40 rows, then 80, then all 95.
 */
export const favouritePaging = new Paging(QUICK_FAV_PAGE_SIZE)

export function bindFavourites(): void {
  const onClick = (run: () => void, ...ids: string[]) => {
    for (const id of ids) byId(id).addEventListener('click', run)
  }
  onClick(openQuickFavModal, 'btn-toggle-quick-favs', 'btn-toggle-quick-favs-mob')
  onClick(closeQuickFavModal, 'btn-close-quick-fav-modal', 'btn-done-quick-fav-modal')
  onClick(() => keepFavourites([]), 'btn-reset-quick-favs')
  onClick(clearSearch, CLEAR)
  byId(SEARCH).addEventListener('input', showSearch)
  // Listens on the list and not on the boxes, so that rows drawn later are covered too.
  byId(LIST).addEventListener('change', ({ target }) => {
    if (target instanceof HTMLInputElement) toggleFavourite(target)
  })
  // Clicks on the product rows arrive here as well, but have no such ancestor and leave `more`
  // undefined. The attribute holds text: 'all' is passed on as it is, "40" becomes the number 40.
  byId(LIST).addEventListener('click', ({ target }) => {
    const asking = target instanceof Element ? target.closest<HTMLElement>('[data-quick-fav-load-more]') : null
    const more = asking?.dataset.quickFavLoadMore
    if (more !== undefined) loadMoreQuickFavProducts(more === 'all' ? more : Number(more))
  })
}

export function openQuickFavModal(): void {
  // Out of the cart's column, so that it covers the whole page.
  if (byId(SHEET).parentElement !== document.body) document.body.append(byId(SHEET))
  // The field is emptied before `showSearch` reads it, so each opening starts with the whole list
  // at its first page.
  writeFields({ [SEARCH]: '' })
  openModal(SHEET)
  showSearch()
}

/** Every tick is saved at once, so there is nothing to confirm or to cancel. */
export function closeQuickFavModal(): void {
  closeModal(SHEET)
}

export function loadMoreQuickFavProducts(more: MoreRows = QUICK_FAV_PAGE_SIZE): void {
  favouritePaging.showMore(more)
  renderQuickFavPicker()
}

export function renderQuickFavPicker(): void {
  const [products, ids, query] = [
    inventoryStore.getActiveProducts(),
    getQuickFavoriteIds(),
    readText(SEARCH).toLowerCase(),
  ]
  // Counts only favourites that are still active products, whereas the limit in `toggleFavourite`
  // counts every stored id. With A, B, C and a deleted X stored, the badge says 3 / 4 and a
  // further tick is refused.
  const count = products.filter(({ id }) => ids.includes(id)).length
  writeText(BADGE, `${count} / ${MAX_FAVOURITES} dipilih`)
  setTone(BADGE, count >= MAX_FAVOURITES ? 'warn' : count > 0 ? 'ok' : 'plain')
  redrawInPlace(byId(LIST), favouritePicker(favouritePaging.pageOf(listForPicker(products, ids, query)), ids, query))
}

/**
 * Another query means another list, so paging and scroll position start over. The reset comes
 * before the draw, which asks the paging for its rows. Ticks and "load more" call
 * `renderQuickFavPicker` directly and keep both.
 */
function showSearch(): void {
  setShown(CLEAR, readText(SEARCH) !== '')
  favouritePaging.reset()
  renderQuickFavPicker()
  byId(LIST).scrollTo(0, 0)
}

function clearSearch(): void {
  writeFields({ [SEARCH]: '' })
  focusField(SEARCH)
  showSearch()
}

function toggleFavourite(box: HTMLInputElement): void {
  const { favToggleId: id = '' } = box.dataset
  const others = getQuickFavoriteIds().filter((stored) => stored !== id)
  // Has to be read before the box is set back below, since it tells what the tap asked for.
  const { checked } = box
  // The box goes back to what is drawn: the list is about to be reordered, and it may stand for another product then.
  box.checked = box.defaultChecked
  // Removing is allowed at any count. Adding needs fewer than four others: with four stored, a
  // fifth finds `others.length` at 4 and ends in the toast.
  if (!checked) keepFavourites(others)
  else if (others.length < MAX_FAVOURITES) keepFavourites([...others, id])
  else toast('Maksimal 4 produk favorit. Hapus 1 pilihan dulu untuk mengganti.', 'warning')
}

/**
 * Storing comes first because both draws read the ids back from storage.
 */
function keepFavourites(ids: readonly string[]): void {
  saveQuickFavoriteIds(ids)
  drawQuickProducts()
  renderQuickFavPicker()
}
