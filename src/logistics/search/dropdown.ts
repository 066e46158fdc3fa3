/*
 * Draws the list of found products beneath a search field and lets it grow by steps. A new search
 * stores its result for the context and starts at the first step; asking for more draws the stored
 * result again with a higher limit, without searching anew. Both ways end in the same drawing
 * function, which records how many rows it drew, and the next request counts on from there.
 */
import { type ProductRecord, safeHtml } from '../../domain/index.js'
import { type MoreRows, Paging } from '../../markup/paging.js'
import { optional, renderInto, setShown } from '../../shell/page_elements.js'
import { dropdownRows, nothingFound } from './search_markup.js'

const STEP = 40

/** For each context the list that it has shown last, and how many of its rows are drawn. */
export const logisticsDropdownItems = new Map<string, readonly ProductRecord[]>()
export const logisticsDropdownRenderLimits = new Map<string, number>()

/** Some contexts only scan, and have none. */
export function dropdownOf(context: string): HTMLElement | null {
  return optional(`${context}-search-dropdown`)
}

export function renderLogisticsDropdown(products: readonly ProductRecord[], context: string): void {
  logisticsDropdownItems.set(context, products)
  renderLogisticsDropdownItems(products, context, STEP)
}

export function loadMoreLogisticsProducts(context: string, increment: MoreRows = STEP): void {
  const products = logisticsDropdownItems.get(context)
  if (!products?.length) return
  const shown = logisticsDropdownRenderLimits.get(context) ?? STEP
  // With 40 rows drawn and no increment given, the new limit is 80; 'all' takes the length of the
  // stored list.
  const limit = increment === 'all' ? products.length : shown + rowsAskedFor(increment)
  renderLogisticsDropdownItems(products, context, limit, true)
}

export function renderLogisticsDropdownItems(
  products: readonly ProductRecord[],
  context: string,
  limit: number,
  keepScroll = false,
): void {
  const dropdown = dropdownOf(context)
  if (!dropdown) return
  const page = Object.assign(new Paging(STEP), { limit }).pageOf(products)
  const scrollTop = keepScroll ? dropdown.scrollTop : 0
  // Keeps the rows really drawn, not the limit asked for, so the next step starts from what is on
  // screen.
  logisticsDropdownRenderLimits.set(context, page.rows.length)
  renderInto(dropdown, products.length > 0 ? dropdownRows(page, context) : nothingFound(context))
  setShown(dropdown, true)
  // Set after the rows are in and the list is shown, since an element that is not displayed cannot
  // be scrolled. A new search starts at the top.
  dropdown.scrollTop = scrollTop
}

/**
 * The stored list and its count stay in the maps; just the element is emptied.
 */
export function hideDropdown(context: string): void {
  setShown(dropdownOf(context), false)
  renderInto(dropdownOf(context), safeHtml``)
}

function rowsAskedFor(increment: number): number {
  // 2.7 gives 2, and 0 or -5 gives 1, so a request always asks for at least one more row. NaN and
  // Infinity fall back to a whole step.
  return Number.isFinite(increment) ? Math.max(1, Math.floor(increment)) : STEP
}
