import { startOfNeededRecords, startOfRecentRecords } from '../data/filters.js'
import { dashboardData, emptyLists } from '../data/state.js'
import type { RemoteAnswer } from './cascade.js'
import type { ChangedRows } from './changes.js'
import { buildLists, joinList, type Lists, newestFirst } from './lists.js'
import type { LocalRecords } from './local_records.js'
import { underDevice, underDeviceStock, withMirror } from './overlay.js'

/** What the page has of one store, from the sign-in to the lock. A load for a released one shows nothing. */
export class HeldStore {
  local: LocalRecords | undefined
  /** Kept from load to load, so that no card falls to nothing while the backend is asked or doesn't answer. */
  primary: Lists | undefined
  /** Kept as well: what a till has sent to the mirror alone comes to the primary later. */
  mirror: Lists | undefined
  /** Whether the primary's lists lack nothing but what its channels tell of. */
  isFollowing = false
  #maxTerminals = 1
  /** Of what is older than this, the primary may have more. */
  #reachesBackTo = startOfRecentRecords()

  constructor(readonly storeId: string) {}

  get isReleased(): boolean {
    return held !== this
  }

  /** An empty mirror alone says nothing about a shop: its tills send there only while the primary is away. */
  get isKnown(): boolean {
    const { transactions = [], products = [] } = this.mirror ?? {}
    return this.local !== undefined || this.primary !== undefined || transactions.length + products.length > 0
  }

  get lacksChosenPeriod(): boolean {
    return startOfNeededRecords() < this.#reachesBackTo
  }

  async readRemote(read: (since: number) => Promise<RemoteAnswer | null>): Promise<RemoteAnswer | null> {
    const since = startOfNeededRecords()
    const answer = await read(since)
    this.isFollowing = answer !== null && !answer.isOfMirror && answer.incomplete.size === 0
    if (!answer) return null

    const { lists, incomplete, isOfMirror, maxTerminals } = answer
    const source = isOfMirror ? 'mirror' : 'primary'
    const before = this[source] ?? emptyLists()
    this[source] = buildLists((name) =>
      incomplete.has(name) ? joinList(name, lists[name], before[name]) : lists[name],
    )
    if (!isOfMirror) this.#reachesBackTo = this.isFollowing ? since : Math.max(since, this.#reachesBackTo)
    this.#maxTerminals = Math.max(this.#maxTerminals, maxTerminals ?? 1)
    return answer
  }

  /** Puts the rows in the place of their former copies. One that didn't come is gone. */
  takeChanges(changes: ChangedRows, rows: Lists): void {
    const before = this.primary ?? emptyLists()
    this.primary = buildLists((name) => {
      const ids = changes.get(name) ?? new Set()
      if (ids.size + rows[name].length === 0) return before[name]
      const others = before[name].filter(({ id }) => !ids.has(id))
      return newestFirst(name, joinList(name, rows[name], others))
    })
  }

  /** Fills `dashboardData`. */
  show(): void {
    const own = this.#visible(this.local?.lists)
    const primary = this.#visible(this.primary)
    const mirror = this.#visible(this.mirror)
    const known: Lists = {
      ...buildLists((name) => (name === 'products' ? [] : underDevice(name, own[name], primary[name]))),
      products: underDeviceStock(own.products, primary.products, this.local?.unsentStock ?? new Map()),
    }
    Object.assign(
      dashboardData,
      buildLists((name) => withMirror(name, known[name], mirror[name])),
      {
        settings: this.local?.settings ?? {},
        maxTerminals: Math.max(this.#maxTerminals, this.local?.maxTerminals ?? 1),
      },
    )
  }

  #visible(lists: Lists = emptyLists()): Lists {
    return { ...lists, products: lists.products.filter((product) => !this.local?.isHiddenProduct(product)) }
  }
}

let held: HeldStore | undefined

export function heldStore(): HeldStore | undefined {
  return held
}

export function holdStore(storeId: string): HeldStore {
  held = new HeldStore(storeId)
  held.show()
  return held
}

/** Empties `dashboardData`. Answers whether a store was held. */
export function releaseStore(): boolean {
  if (!held) return false
  held = undefined
  Object.assign(dashboardData, emptyLists(), { settings: {}, maxTerminals: 1 })
  return true
}
