import type { ProductRecord } from '../../domain/index.js'

/**
 * The fields of a product that the backend keeps, in groups that are edited as one. Devices store the names of the groups,
 * and digests that another order of fields within one would change.
 */
const GROUPS: Readonly<Record<string, readonly (keyof ProductRecord)[]>> = {
  name: ['name'],
  barcode: ['barcode'],
  category: ['category'],
  unit: ['unit'],
  cost: ['costPrice'],
  price: ['price', 'priceA', 'priceB', 'minQtyB', 'priceC', 'minQtyC', 'autoSwitchTier', 'hasWholesale'],
  carton: ['wholesaleBarcode', 'barcodeDus', 'dusQty'],
  description: ['description'],
  minStock: ['minStock'],
  active: ['isActive'],
}

/** A stored format: the groups of the digests that devices have from before those bore names, in their order. */
const UNNAMED = 'name barcode category unit cost price carton description minStock active'.split(' ')

/** The digest of a product that the backend has, but of which this device has edited nobody knows what. */
export const ALL_EDITED = ''

/** Between the versions of a group whose edits are on their way. */
const TO = '>'

/** A digest as it is stored, with the names of its groups. */
export function withGroupNames(stored: string): string {
  if (stored === ALL_EDITED || stored.includes('=')) return stored
  return textOf(new Map(stored.split(',').map((digest, index) => [UNNAMED[index] ?? '', digest])))
}

/** Such as "name=1x2y3z|barcode=…". Stock and times aren't in it, so a movement is no edit. */
export function masterDigest(product: ProductRecord): string {
  return textOf(digestsOf(product))
}

/** Whether a product is as it was agreed on. A group that the stored digest doesn't know yet is. */
export function isAsAgreed(digest: string, agreed: string | undefined): boolean {
  if (agreed === undefined || agreed === ALL_EDITED) return false
  if (agreed === digest) return true
  const before = readDigest(agreed)
  return [...readDigest(digest)].every(([group, ours]) => (before.get(group) ?? ours) === ours)
}

/**
 * The backend's version with the groups that this device has edited since `agreed`: a new cost from a delivery here
 * and a new price from the other till both stay. The edited groups keep their old digest until they are sent. What
 * `theirs` has only been filled up with from here isn't `said` by the row.
 */
export function mergeMaster(local: ProductRecord, theirs: ProductRecord, said: () => ProductRecord, agreed: string) {
  const [before, digests] = [readDigest(agreed), digestsOf(theirs)]
  const product = { ...theirs }
  let inRow: ReadonlyMap<string, string> | undefined
  for (const [group, ours] of digestsOf(local)) {
    const known = before.get(group) ?? ours
    if (known === ours) continue
    // Most rows of a pull meet no edit, and sales wait for all of them.
    inRow ??= digestsOf(said())
    if (isOutdated(ours, known.split(TO), inRow.get(group))) continue
    for (const field of GROUPS[group] ?? []) Object.assign(product, { [field]: local[field] })
    // An unknown version is known from its row on, or an edit that is lost next would yield to that row.
    digests.set(group, known === ALL_EDITED ? (inRow.get(group) ?? known) : known)
  }
  product.wholesalePrice = product.hasWholesale ? product.priceB : 0
  product.wholesaleMinQty = product.hasWholesale ? product.minQtyB : 0
  return { product, digest: digestHeard(product, textOf(digests)) }
}

/**
 * What is agreed while an edit is on its way: any of the versions that the backend may have by now. A mistake that is
 * put right meanwhile has to count as an edit, or it would come back with the next pull. Where `only` one group is sent,
 * the others still wait, and so does an edit of a version that nobody knows.
 */
export function digestOnTheWay(sent: ProductRecord, agreed: string, only?: 'active'): string {
  const before = readDigest(agreed)
  const digests = digestsOf(sent)
  for (const [group, digest] of digests) {
    const known = before.get(group) ?? digest
    const isWaiting = only && (group !== only || known === ALL_EDITED)
    if (known !== digest) digests.set(group, isWaiting || known.endsWith(TO + digest) ? known : known + TO + digest)
  }
  return textOf(digests)
}

/**
 * What is agreed when the backend's version is `heard`. A whole catalogue is switched off in a request of its own, which
 * may have arrived since: what is switched on again here has to count as an edit.
 */
export function digestHeard(product: ProductRecord, heard: string): string {
  return digestOnTheWay(product, heard, 'active')
}

/** Whether an edit that has left this device, and got no answer, has met a version that only another till can have made. */
function isOutdated(ours: string, versions: readonly string[], theirs = ''): boolean {
  return versions.length > 1 && ours === versions.at(-1) && !versions.slice(0, -1).includes(theirs)
}

function digestsOf(product: ProductRecord): Map<string, string> {
  // Empty fields at the end don't count: a field that joins a group leaves the digests of goods without it as they were.
  const contentOf = (fields: readonly (keyof ProductRecord)[]) =>
    fields
      .map((field) => product[field] ?? '')
      .join('|')
      .replace(/\|+$/, '')
  return new Map(Object.entries(GROUPS).map(([group, fields]) => [group, fnv1a(contentOf(fields))]))
}

function textOf(digests: ReadonlyMap<string, string>): string {
  return Array.from(digests, ([group, digest]) => `${group}=${digest}`).join('|')
}

function readDigest(text: string): Map<string, string> {
  if (text === ALL_EDITED) return new Map(Object.keys(GROUPS).map((group) => [group, ALL_EDITED]))
  return new Map(text.split('|').map((part) => [part.slice(0, part.indexOf('=')), part.slice(part.indexOf('=') + 1)]))
}

function fnv1a(text: string): string {
  let hash = 0x811c9dc5
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193)
  return (hash >>> 0).toString(36)
}
