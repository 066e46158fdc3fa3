import { timeOf } from '../../sync/rows/row_context.js'
import { startOfNeededRecords, startOfRecentRecords } from '../data/filters.js'
import { dashboardData, emptyLists } from '../data/state.js'
import { buildLists, joinList, type Lists } from './lists.js'
import type { LocalRecords } from './local_records.js'
import type { Reach, StoreRemoteBundle } from './remote_bundle.js'

/** What the page has of one store, from the sign-in to the lock. A load for a released one shows nothing. */
export class HeldStore {
  local: LocalRecords | undefined
  /** Kept from load to load, so that no card falls to nothing while the backend is asked or doesn't answer. */
  remote: Lists | undefined
  #maxTerminals = 1
  /** The sales that were made before this moment are as the backend has them. */
  #salesKnownUntil = 0
  /** Of what is older than this, the backend may have more. */
  #reachesBackTo = startOfRecentRecords()

  constructor(readonly storeId: string) {}

  get isReleased(): boolean {
    return held !== this
  }

  get lacksChosenPeriod(): boolean {
    return startOfNeededRecords() < this.#reachesBackTo
  }

  rereadSalesSince(time: number): void {
    this.#salesKnownUntil = Math.min(this.#salesKnownUntil, time)
  }

  /** Takes what `read` brings. Changes that are told of meanwhile count for the next read. */
  async readRemote(read: (reach: Reach) => Promise<StoreRemoteBundle | null>): Promise<StoreRemoteBundle | null> {
    const since = startOfNeededRecords()
    const until = this.lacksChosenPeriod ? 0 : this.#salesKnownUntil
    const before: Lists = this.remote ?? emptyLists()
    const known = before.transactions.filter(({ createdAt }) => timeOf(createdAt) < until)
    this.#salesKnownUntil = Number.POSITIVE_INFINITY
    const bundle = await read({ since, knownSales: new Set(known.map(({ id }) => id)) })
    if (!bundle || bundle.incomplete.has('transactions')) this.rereadSalesSince(until)
    if (!bundle) return null

    const fresh: Lists = { ...bundle.lists, transactions: joinList('transactions', bundle.lists.transactions, known) }
    this.remote = buildLists((name) =>
      bundle.incomplete.has(name) ? joinList(name, fresh[name], before[name]) : fresh[name],
    )
    this.#reachesBackTo = bundle.incomplete.size === 0 ? since : Math.max(since, this.#reachesBackTo)
    this.#maxTerminals = Math.max(this.#maxTerminals, bundle.maxTerminals ?? 1)
    return bundle
  }

  /** Fills `dashboardData`. Of a record that both sources have, the one that was read last counts. */
  show(latest: 'local' | 'remote'): void {
    const [local, remote] = [this.#visible(this.local?.lists), this.#visible(this.remote)]
    const [first, second] = latest === 'local' ? [local, remote] : [remote, local]
    Object.assign(
      dashboardData,
      buildLists((name) => joinList(name, first[name], second[name])),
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
  held.show('local')
  return held
}

/** Empties `dashboardData`. Answers whether a store was held. */
export function releaseStore(): boolean {
  if (!held) return false
  held = undefined
  Object.assign(dashboardData, emptyLists(), { settings: {}, maxTerminals: 1 })
  return true
}

/** The next load reads the sales back to this moment, though it has some of them. */
export function rereadSalesSince(time: number): void {
  held?.rereadSalesSince(time)
}
