import type { ProductRecord } from '../../domain/index.js'

/** The fields of a product that the backend keeps, in groups that are edited as one. */
const GROUPS: readonly (readonly (keyof ProductRecord)[])[] = [
  ['name'],
  ['barcode'],
  ['category'],
  ['unit'],
  ['costPrice'],
  ['price', 'priceA', 'priceB', 'minQtyB', 'priceC', 'minQtyC', 'autoSwitchTier', 'hasWholesale'],
  ['wholesaleBarcode', 'barcodeDus', 'dusQty'],
  ['description'],
  ['minStock'],
  ['isActive'],
]

/** The digest of a product that the backend has, but of which this device has edited nobody knows what. */
export const ALL_EDITED = ''

/** One short digest for each group. Stock and times aren't in it, so a movement is no edit. */
export function masterDigest(product: ProductRecord): string {
  return digestsOf(product).join()
}

/**
 * The backend's version with the groups that this device has edited since `agreed`: a new cost from a delivery here
 * and a new price from the other till both stay. The edited groups keep their old digest until they are sent.
 */
export function mergeMaster(local: ProductRecord, theirs: ProductRecord, agreed: string) {
  const [before, ours, digests] = [agreed.split(','), digestsOf(local), digestsOf(theirs)]
  const product = { ...theirs }
  for (const [index, fields] of GROUPS.entries()) {
    if (ours[index] === before[index]) continue
    for (const field of fields) Object.assign(product, { [field]: local[field] })
    digests[index] = before[index] ?? ALL_EDITED
  }
  product.wholesalePrice = product.hasWholesale ? product.priceB : 0
  product.wholesaleMinQty = product.hasWholesale ? product.minQtyB : 0
  return { product, digest: digests.join() }
}

/**
 * What is agreed while an edit is on its way: without an answer nobody knows which version the backend has. A mistake
 * that is put right meanwhile has to count as an edit, or it would come back with the next pull.
 */
export function digestOnTheWay(sent: ProductRecord, agreed: string): string {
  const before = agreed.split(',')
  return digestsOf(sent)
    .map((digest, index) => (digest === before[index] ? digest : ALL_EDITED))
    .join()
}

function digestsOf(product: ProductRecord): string[] {
  // Empty fields at the end don't count: a field that joins a group leaves the digests of goods without it as they were.
  const textOf = (fields: (typeof GROUPS)[number]) => fields.map((field) => product[field] ?? '').join('|')
  return GROUPS.map((fields) => fnv1a(textOf(fields).replace(/\|+$/, '')))
}

function fnv1a(text: string): string {
  let hash = 0x811c9dc5
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193)
  return (hash >>> 0).toString(36)
}
