import { isPlainObject, type ProductRecord, toTrimmedText } from '../../domain/index.js'

const NO_BARCODE = ['', '-', '0', 'null', 'undefined']

/**
 * One row for each product, though it may come under two forms of its id, or with and without a barcode. The first
 * copy is kept, and takes from later ones, in place, only what it lacks.
 */
export function deduplicateOwnerProducts(rows: readonly ProductRecord[]): ProductRecord[] {
  const kept: ProductRecord[] = []
  const byId = new Map<string, ProductRecord>()
  const byBarcode = new Map<string, ProductRecord>()
  const byName = new Map<string, ProductRecord>()
  for (const row of Array.isArray(rows) ? rows : []) {
    if (!isRow(row) || row.isActive === false) continue
    const [id, barcode, name] = [canonicalId(row), usableBarcode(row), nameAndUnit(row)]
    const first = byId.get(id) ?? byBarcode.get(barcode) ?? unlessBarcodesDiffer(byName.get(name), barcode)
    if (first) fillGaps(first, row)
    else {
      kept.push(row)
      if (id) byId.set(id, row)
      if (name) byName.set(name, row)
    }
    const keeper = first ?? row
    if (barcode && usableBarcode(keeper) === barcode) byBarcode.set(barcode, keeper)
  }
  return kept
}

/** The list of a published function may be anybody's. No type guard, which would take the product's type away. */
function isRow(row: ProductRecord): boolean {
  return isPlainObject(row)
}

function fillGaps(kept: ProductRecord, copy: ProductRecord): void {
  const lacks = (field: 'stock' | 'price' | 'costPrice') => copy[field] > 0 && !(kept[field] > 0)
  if (lacks('stock')) kept.stock = copy.stock
  if (lacks('costPrice')) kept.costPrice = copy.costPrice
  if (lacks('price')) Object.assign(kept, { price: copy.price, priceA: copy.priceA || copy.price })
  if (usableBarcode(copy) && !usableBarcode(kept)) kept.barcode = usableBarcode(copy)
}

function unlessBarcodesDiffer(namesake: ProductRecord | undefined, barcode: string): ProductRecord | undefined {
  const other = namesake && usableBarcode(namesake)
  return barcode && other && barcode !== other ? undefined : namesake
}

/** "PRD-A1-77" and "PRD-77" are one product. */
function canonicalId({ id }: ProductRecord): string {
  return toTrimmedText(id).replace(/^PRD-[A-Za-z0-9]+-/, 'PRD-')
}

function usableBarcode({ barcode }: ProductRecord): string {
  const text = toTrimmedText(barcode)
  return NO_BARCODE.includes(text) ? '' : text
}

function nameAndUnit({ name, unit }: ProductRecord): string {
  const words = toTrimmedText(name)
    .toLowerCase()
    .replace(/[\s\-_.,/()]+/g, ' ')
    .trim()
  return words && `${words}__${toTrimmedText(unit).toLowerCase() || 'pcs'}`
}
