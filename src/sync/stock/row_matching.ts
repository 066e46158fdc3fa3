import { type PlainRecord, type ProductRecord, toTrimmedText } from '../../domain/index.js'
import { isTally } from '../rows/product_rows.js'

export interface Match {
  row: PlainRecord
  rowId: string
  /** The id that the row's product has or gets on this device. */
  id: string
  product: ProductRecord | undefined
}

interface Catalog {
  products: readonly ProductRecord[]
  agreement: {
    masters: { has(id: string): boolean }
    rowIds: ReadonlyMap<string, string>
    madeRows?: ReadonlySet<string>
  }
  scopedId(id: string): string
}

/**
 * Pairs each row with at most one product, and each product with at most one row: two rows that move one stock would
 * count it twice. Only among all rows of the store is it known that a product has none of its own, so only then may it
 * take the row that another till has made for the same barcode, or one with an id of an older version.
 */
export function matchRows(rows: readonly PlainRecord[], areAllRows: boolean, catalog: Catalog): Match[] {
  const { products, agreement, scopedId } = catalog
  const rowsById = new Map(rows.filter((row) => !isTally(row)).map((row) => [toTrimmedText(row.id), row]))
  rowsById.delete('')
  const rowIdOf = ({ id }: ProductRecord) => agreement.rowIds.get(id) ?? id
  // The pull after a sale brings a few rows, and only the products that they name are looked at.
  const named = areAllRows ? undefined : new Set([...rowsById.keys()].flatMap((rowId) => [rowId, scopedId(rowId)]))
  const candidates = named ? products.filter((product) => named.has(rowIdOf(product))) : products
  const byRowId = new Map(candidates.map((product) => [rowIdOf(product), product]))
  const withoutRow = new Map<string, ProductRecord>()
  for (const [rowId, product] of areAllRows ? byRowId : []) {
    if (rowsById.has(rowId)) continue
    withoutRow.set(product.id, product)
    const isNew = product.isActive && namesProduct(product.barcode) && !agreement.masters.has(product.id)
    if (isNew) withoutRow.set(`barcode ${product.barcode}`, product)
  }

  // Which of two rows for one new barcode stays is decided in `twin_rows.ts`, so until then the other makes no product.
  const { madeRows } = agreement
  const undecided = new Set(
    madeRows?.size ? products.flatMap(({ id, barcode }) => (madeRows.has(id) ? barcode : [])) : [],
  )
  const taken = new Set<string>()
  return [...rowsById].flatMap(([rowId, row]) => {
    const twin = row.is_active === false ? undefined : withoutRow.get(`barcode ${toTrimmedText(row.barcode)}`)
    const scoped = scopedId(rowId)
    const product = byRowId.get(rowId) ?? withoutRow.get(scoped) ?? (twin && !taken.has(twin.id) ? twin : undefined)
    const id = product?.id ?? scoped
    const belongsToOtherRow = !product && id !== rowId && (byRowId.has(id) || rowsById.has(id))
    const isGivenUp = !product && agreement.rowIds.has(rowId)
    const isUndecided = !product && undecided.has(toTrimmedText(row.barcode))
    if (belongsToOtherRow || isGivenUp || isUndecided || taken.has(id)) return []
    taken.add(id)
    return [{ row, rowId, id, product }]
  })
}

/** Goods without a barcode are often entered with "-" or "0", and such a one tells no two of them apart. */
export function namesProduct(barcode: string): boolean {
  return /[1-9a-z]/i.test(barcode)
}

/** A withdrawn or nameless row makes no product. */
export function isSellable(row: PlainRecord): boolean {
  return row.is_active !== false && Boolean(row.name)
}
