import {
  isPlainObject,
  normalizeStoreId,
  type ProductRecord,
  STORAGE_KEYS,
  toFiniteNumber,
} from '../../domain/index.js'
import { readJson, readStorageItem, removeStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { writeLate } from '../../store/disk/late_writes.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { isLeftToTill } from '../../store/disk/owner_session.js'
import type { SettingsEntry } from '../../store/disk/schema.js'
import { takeStockTurn } from '../../store/disk/writing/stock_turn.js'
import type { StoredRecords, WritePlan } from '../../store/disk/writing/write_records.js'
import { pos } from '../../store/state/pos.js'
import { keptForSignIn, type SyncLink } from '../cycle/sync_link.js'
import { wholeStock } from '../rows/product_rows.js'
import { LayeredMap } from './layered_map.js'
import { withGroupNames } from './master_digest.js'

/** Deltas that have left the device in one request. */
export interface Parcel {
  deltas: Map<string, number>
  /** Until the primary is known to have them, they go again as they are. */
  isOpen: boolean
  /** What it adds to the tally. */
  mark: number
}

/**
 * What this device and the primary last agreed on, by the local id of each product. It is stored in one transaction
 * with the products: a baseline that is older than its stock would count sales twice.
 */
export interface Agreement {
  /** The primary's stock as last heard. What a product has beyond it is this device's own change. */
  baseline: LayeredMap<number>
  /** The digests of the master data as last pulled or sent. None where the primary isn't known to have the product. */
  masters: LayeredMap<string>
  /** Where the primary knows a product under another id. */
  rowIds: Map<string, string>
  /** The newest `updated_at` seen; empty when the next pull has to read everything. */
  cursor: string
  /** When the other tills' last known parcel arrived. Their movements until then are in the baseline. */
  heardUntil?: string
  /** When the last few parcels of each of them arrived, newest first, by the row of its tally. */
  heardAt?: ReadonlyMap<string, string[]>
  /** Until when what was entered here has been compared with what the others have counted. */
  comparedUntil?: string
  /** Until when it was on its way with a parcel. */
  packedUntil?: string
  /** By how much this till has taken stocks of the primary below 0. It brings back what nobody has counted or voided. */
  soldBelow?: ReadonlyMap<string, number>
  /** The row that tells which parcels of this till the primary has had, and what it said last. */
  tally?: { rowId: string; count: number; isShared?: boolean } | undefined
  /** The last one. A copy that was long on its way may arrive after the answer. */
  parcel?: Parcel
  /** Those before it, newest first. */
  overtaken?: Parcel[]
  /** New products whose rows this till has made. Another till may have made one for the same barcode just before. */
  madeRows?: Set<string>
  /** From a restore to the next full pull: a product may count as sent though this primary has never had it. */
  isRestored?: boolean
}

/** Changes the agreement in place and answers the products to store with it. It may wait for `stored` only. */
type Amendment = (agreement: Agreement, stored: StoredRecords) => Promise<ProductRecord[]> | ProductRecord[]

/** The stored record that every amendment writes. Its two maps hold only what differs from the base, if it names one. */
interface Head extends Omit<Agreement, 'baseline' | 'masters'> {
  baseline: Map<string, number | undefined>
  masters: Map<string, string | undefined>
  baseStamp?: string | undefined
  /** The open parcel of a former version. */
  unanswered?: Pick<Parcel, 'deltas'> | undefined
}

/** The stored record of all products. It is written when the head has grown long, and read once by a page. */
interface Base {
  stamp: string
  baseline: ReadonlyMap<string, number>
  masters: ReadonlyMap<string, string>
}

/** How many changes the head holds before they go into a new base. */
const LONGEST_HEAD = 400
/** In products. Up to here, writing the baseline's mirror isn't felt. */
const LONG_MIRROR = 1_000

const known = keptForSignIn(() => new Map<string, Pick<Agreement, 'baseline' | 'rowIds'>>())
const bases = keptForSignIn(() => new Map<string, Base>())

/** For code that can't wait. Until the object store has been asked, the mirror in the key-value store answers. */
export function knownBaseline(storeId: string): Pick<LayeredMap<number>, 'get' | 'has'> | undefined {
  return known().get(storeId)?.baseline ?? mirroredBaseline(storeId)
}

/** Under which id the backend and the other tills know a product. */
export function knownRowId(storeId: string, productId: string): string {
  return known().get(storeId)?.rowIds.get(productId) ?? productId
}

/** For a page that doesn't write: the agreement as another tab may just have stored it. */
export async function peekAgreement(storeId: string): Promise<Agreement> {
  const setting = async (key: string) => (await indexedDbHelper.get('settings', key))?.value
  return (await storedAgreement({ setting }, storeId)).agreement
}

export async function readAgreement(link: SyncLink): Promise<Agreement> {
  let agreement = firstAgreement()
  await link.write(['settings'], async (stored) => {
    agreement = (await storedAgreement(stored, link.storeId)).agreement
    return {}
  })
  if (!agreement.baseline.isEmpty) known().set(link.storeId, agreement)
  return agreement
}

/** Answers the amended agreement once it is stored. What `preview` answers is shown in the list before that. */
export function amendAgreement(link: SyncLink, amend: Amendment, preview?: () => ProductRecord[]): Promise<Agreement> {
  return takeStockTurn(async () => {
    let agreement = firstAgreement()
    const plan: WritePlan = async (stored) => {
      const before = await storedAgreement(stored, link.storeId)
      agreement = before.agreement
      const products = await amend(agreement, stored)
      return { products, settings: entriesOf(link.storeId, agreement, before.baseStamp) }
    }
    await link.write(['products', 'settings'], plan, preview && { products: preview() })
    known().set(link.storeId, agreement)
    return agreement
  })
}

export function mirrorAgreement(storeId: string, { baseline, cursor }: Agreement): void {
  const isLong = baseline.base.size + baseline.changes.size > LONG_MIRROR && pos._getPosDB()?.isAvailable
  // A long mirror is written from what is agreed by then, so nothing is written after a wipe.
  if (isLong) writeLate(baselineKey(storeId), () => mirrorBaseline(storeId, known().get(storeId)?.baseline))
  else mirrorBaseline(storeId, baseline)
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
  if (storeId === '' || !Array.isArray(products) || isLeftToTill('Baseline stok')) return
  const { entry, adopt } = restoredAgreement(storeId, agreementOn(products))
  adopt()
  await pos.saveRecords({ settings: [entry] }, { markDirty: false })
}

export type RestoredAgreement = ReturnType<typeof restoredAgreement>

/** For a restore, which stores `entry` in one transaction with its products and then calls `adopt`. */
export function restoredAgreement(storeId: string, agreement: Agreement) {
  const adopt = () => {
    if (!agreement.baseline.isEmpty) known().set(storeId, agreement)
    else known().delete(storeId)
    mirrorAgreement(storeId, agreement)
  }
  const head: Head = {
    ...agreement,
    baseline: new Map(agreement.baseline),
    masters: new Map(agreement.masters),
    isRestored: true,
  }
  return { entry: { key: baselineKey(storeId), value: head }, adopt }
}

/** An agreement on nothing but these counts. */
export function agreementOn(products: readonly { id: string; stock?: unknown }[]): Agreement {
  return firstAgreement(new Map(products.map((product) => [product.id, wholeStock(product)])))
}

export function firstAgreement(counts = new Map<string, number>()): Agreement {
  return { baseline: new LayeredMap(new Map(), counts), masters: new LayeredMap(), rowIds: new Map(), cursor: '' }
}

async function storedAgreement(
  stored: Pick<StoredRecords, 'setting'>,
  storeId: string,
): Promise<{ agreement: Agreement; baseStamp?: string | undefined }> {
  const value = await stored.setting(baselineKey(storeId))
  if (!isHead(value)) return { agreement: firstAgreement(mirroredBaseline(storeId)) }
  // Without an object store this is the stored value itself, which a failed write must leave as it was.
  const { baseStamp, unanswered, ...head } = pos._getPosDB()?.isAvailable ? value : structuredClone(value)
  if (unanswered) head.parcel = { deltas: unanswered.deltas, isOpen: true, mark: 1 }
  const base = baseStamp === undefined ? undefined : await storedBase(stored, storeId, baseStamp)
  const baseline = new LayeredMap(base?.baseline, head.baseline)
  return { agreement: { ...head, baseline, masters: new LayeredMap(base?.masters, readMasters(head)) }, baseStamp }
}

async function storedBase(stored: Pick<StoredRecords, 'setting'>, storeId: string, stamp: string): Promise<Base> {
  const kept = bases().get(storeId)
  const base = kept?.stamp === stamp ? kept : await stored.setting(baseKey(storeId))
  if (!isBase(base) || base.stamp !== stamp) throw new Error('Baseline stok di perangkat ini tidak terbaca.')
  if (base === kept) return base
  const read: Base = { ...base, masters: readMasters(base) }
  bases().set(storeId, read)
  return read
}

function readMasters<Digest extends string | undefined>({ masters }: { masters: ReadonlyMap<string, Digest> }) {
  return new Map(Array.from(masters, ([id, digest]) => [id, digest && withGroupNames(digest)]))
}

function entriesOf(storeId: string, agreement: Agreement, baseStamp: string | undefined): SettingsEntry[] {
  const { baseline, masters } = agreement
  const entry = (head: Head) => ({ key: baselineKey(storeId), value: head })
  if (baseline.changes.size + masters.changes.size <= LONGEST_HEAD) {
    return [entry({ ...agreement, baseline: baseline.changes, masters: masters.changes, baseStamp })]
  }
  const stamp = `${Date.now()}-${Math.random()}`
  const base: Base = { stamp, baseline: new Map(baseline), masters: new Map(masters) }
  // Should the write fail, no head names this stamp, and the former base is read again.
  bases().set(storeId, base)
  return [
    entry({ ...agreement, baseline: new Map(), masters: new Map(), baseStamp: stamp }),
    { key: baseKey(storeId), value: base },
  ]
}

function isHead(value: unknown): value is Head {
  return isPlainObject(value) && value.baseline instanceof Map
}

function isBase(value: unknown): value is Base {
  return isPlainObject(value) && typeof value.stamp === 'string'
}

function mirrorBaseline(storeId: string, baseline: LayeredMap<number> | undefined): void {
  if (!baseline) return
  // An object with thousands of keys takes several times as long to make as its text.
  const pairs = Array.from(baseline, ([id, stock]) => `${JSON.stringify(id)}:${stock}`)
  writeStorageItem(baselineKey(storeId), `{${pairs.join()}}`)
}

function mirroredBaseline(storeId: string): Map<string, number> | undefined {
  const entries = readJson(baselineKey(storeId))
  if (!isPlainObject(entries)) return undefined
  return new Map(Object.entries(entries).map(([id, stock]) => [id, toFiniteNumber(stock)]))
}

function baselineKey(storeId: string): string {
  return STORAGE_KEYS.STOCK_BASELINE_PREFIX + storeId
}

function baseKey(storeId: string): string {
  return `${baselineKey(storeId)}_base`
}
