import {
  isRealStoreId,
  type PlainRecord,
  type ProductRecord,
  readRecordStoreId,
  STORE_SENTINELS,
  toTrimmedText,
} from '../../domain/index.js'
import { isInactive } from './lists.js'

/** `viewed` is the store of the page, `signedIn` that of the device. A record that names no store is judged by its id. */
export function belongsToActiveStore(record: PlainRecord, viewed: string, signedIn: string): boolean {
  const own = readRecordStoreId(record)
  if (own !== '') return own === viewed
  if (viewed !== signedIn && (viewed.startsWith('STR-') || (viewed !== '' && signedIn !== ''))) return false
  const id = toTrimmedText(record.id)
  const { LEGACY_DEFAULT, LEGACY_DEV } = STORE_SENTINELS
  if (id.startsWith(LEGACY_DEFAULT) || id.startsWith(LEGACY_DEV) || id.includes('DEMO')) return false
  const namesAStore = id.startsWith('PRD-STR-') || (id.startsWith('TRX-') && id.includes('STR-'))
  return !isRealStoreId(viewed) || !namesAStore || id.slice('PRD-'.length).startsWith(viewed)
}

/** Tells the products that were deleted at the till, which stay hidden while the backend still lists them. */
export function hiddenProductsOf(rows: readonly PlainRecord[], storeId: string): (product: ProductRecord) => boolean {
  const inactive = rows.filter(isInactive)
  const scope = `PRD-${storeId}-`
  const scoped = (id: string) => (id.startsWith(scope) ? id : id.replace(/^PRD-/, () => scope))
  const ids = new Set(inactive.map(({ id }) => toTrimmedText(id)).flatMap((id) => [id, scoped(id)]))
  const barcodes = new Set(inactive.map(({ barcode }) => toTrimmedText(barcode)).filter(Boolean))
  for (const row of rows) if (!isInactive(row)) barcodes.delete(toTrimmedText(row.barcode))
  return ({ id, barcode }) => ids.has(id) || barcodes.has(toTrimmedText(barcode))
}
