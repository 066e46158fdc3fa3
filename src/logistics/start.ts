import { listenToSearches } from './search/search_keys.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startLogistics(): void {
  listenToSearches()
}
