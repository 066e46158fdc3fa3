import {
  isPlainObject,
  normalizeStoreId,
  type ProductRecord,
  STORAGE_KEYS,
  toFiniteNumber,
} from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { takeStockTurn } from '../../store/disk/writing/stock_turn.js'
import type { StoredRecords, WritePlan } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { wholeStock } from '../rows/product_rows.js'

/** Deltas that have left the device. Whether the primary has added them is not known yet. */
export interface SentDeltas {
  deltas: Map<string, number>
  sentAt: string
  /** The backend was too slow, and may add them yet. */
  hasTimedOut?: boolean
  /** When the primary was first asked about them, and its figures proved nothing. */
  doubtedAt?: number
}

/**
 * What this device and the primary last agreed on, by the local id of each product. It is stored in one transaction
 * with the products: a baseline that is older than its stock would count sales twice.
 */
export interface Agreement {
  /** The primary's stock as last heard. What a product has beyond it is this device's own change. */
  baseline: Map<string, number>
  /** The digests of the master data as last pulled or sent. None where the primary isn't known to have the product. */
  masters: Map<string, string>
  /** Where the primary knows a product under another id. */
  rowIds: Map<string, string>
  /** The newest `updated_at` seen; empty when the next pull has to read everything. */
  cursor: string
  /** When another till last changed a stock, as far as seen. Its later movements aren't in the baseline yet. */
  othersHeardAt?: string
  unanswered?: SentDeltas | undefined
  /** From a restore to the next full pull: a product may count as sent though this primary has never had it. */
  isRestored?: boolean
}

/** Changes the agreement in place and answers the products to store with it. It may wait for `stored` only. */
type Amendment = (agreement: Agreement, stored: StoredRecords) => Promise<ProductRecord[]> | ProductRecord[]

const baselines = keptForSignIn(() => new Map<string, Map<string, number> | undefined>())

/** For code that can't wait. Until the object store has been asked, the mirror in the key-value store answers. */
export function knownBaseline(storeId: string): ReadonlyMap<string, number> | undefined {
  return baselines().get(storeId) ?? mirroredBaseline(storeId)
}

export async function readAgreement(link: SyncLink): Promise<Agreement> {
  let agreement = firstAgreement()
  await link.write(['settings'], async (stored) => {
    agreement = await storedAgreement(stored, link.storeId)
    return {}
  })
  if (agreement.baseline.size > 0) baselines().set(link.storeId, agreement.baseline)
  return agreement
}

/** Answers the amended agreement once it is stored. What `preview` answers is shown in the list before that. */
export function amendAgreement(link: SyncLink, amend: Amendment, preview?: () => ProductRecord[]): Promise<Agreement> {
  return takeStockTurn(async () => {
    let agreement = firstAgreement()
    const plan: WritePlan = async (stored) => {
      agreement = await storedAgreement(stored, link.storeId)
      const products = await amend(agreement, stored)
      return { products, settings: [{ key: baselineKey(link.storeId), value: agreement }] }
    }
    await link.write(['products', 'settings'], plan, preview && { products: preview() })
    baselines().set(link.storeId, agreement.baseline)
    return agreement
  })
}

export function mirrorAgreement(storeId: string, { baseline, cursor }: Agreement): void {
  writeStorageItem(baselineKey(storeId), JSON.stringify(Object.fromEntries(baseline)))
  const cursorKey = STORAGE_KEYS.STOCK_LAST_PULL_PREFIX + storeId
  if (cursor === '') removeStorageItem(cursorKey)
  else if (readStorageItem(cursorKey) !== cursor) writeStorageItem(cursorKey, cursor)
}

/** Restored counts are no movements: they become the baseline, and the next pull reads every product. */
export async function setStockBaselineAfterRestore(
  givenStoreId: string,
  products: readonly { id: string; stock?: unknown }[],
): Promise<void> {
  const storeId = normalizeStoreId(givenStoreId)
  if (storeId === '' || !Array.isArray(products)) return
  const { entry, adopt } = restoredAgreement(storeId, agreementOn(products))
  adopt()
  await pos.saveRecords({ settings: [entry] }, { markDirty: false })
}

export type RestoredAgreement = ReturnType<typeof restoredAgreement>

/** For a restore, which stores `entry` in one transaction with its products and then calls `adopt`. */
export function restoredAgreement(storeId: string, agreement: Agreement) {
  const adopt = () => {
    if (agreement.baseline.size > 0) baselines().set(storeId, agreement.baseline)
    else baselines().delete(storeId)
    mirrorAgreement(storeId, agreement)
  }
  return { entry: { key: baselineKey(storeId), value: { ...agreement, isRestored: true } }, adopt }
}

/** An agreement on nothing but these counts. */
export function agreementOn(products: readonly { id: string; stock?: unknown }[]): Agreement {
  return firstAgreement(new Map(products.map((product) => [product.id, wholeStock(product)])))
}

export function firstAgreement(baseline = new Map<string, number>()): Agreement {
  return { baseline, masters: new Map(), rowIds: new Map(), cursor: '' }
}

async function storedAgreement(stored: StoredRecords, storeId: string): Promise<Agreement> {
  const value = await stored.setting(baselineKey(storeId))
  if (!isAgreement(value)) return firstAgreement(mirroredBaseline(storeId))
  // Without an object store this is the stored value itself, which a failed write must leave as it was.
  return pos._getPosDB()?.isAvailable ? value : structuredClone(value)
}

function isAgreement(value: unknown): value is Agreement {
  return isPlainObject(value) && value.baseline instanceof Map
}

function mirroredBaseline(storeId: string): Map<string, number> | undefined {
  const entries = readJson(baselineKey(storeId))
  if (!isPlainObject(entries)) return undefined
  return new Map(Object.entries(entries).map(([id, stock]) => [id, toFiniteNumber(stock)]))
}

function baselineKey(storeId: string): string {
  return STORAGE_KEYS.STOCK_BASELINE_PREFIX + storeId
}
