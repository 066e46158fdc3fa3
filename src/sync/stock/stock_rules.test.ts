/*
 * Checks how a till's own changes and the primary's are brought together, on plain values and
 * without a sync link. The stock cases add up numbers. The master data cases take a local product,
 * a row made by `rowOf` and the digest last agreed on, and look at both results of the merge: the
 * product and the new digest. Where those two differ, an edit is still to be sent. The last cases
 * pair rows with a product that has no agreement yet.
 */
import { expect, test } from 'vitest'
import { kopi, mie, STORE_ID } from '../../../test/support/samples.js'
import type { ProductRecord } from '../../domain/index.js'
import { productRow } from '../rows/product_rows.js'
import { rowContext } from '../rows/row_context.js'
import { ALL_EDITED, digestOnTheWay, isAsAgreed, masterDigest, withGroupNames } from './master_digest.js'
import { matchRows } from './row_matching.js'
import { netMovements, stockAfterPull, takeMasterData } from './stock_rules.js'

// In the first case 2 were sold here and 3 elsewhere: 38 + 37 - 40 = 35. The second would make -1
// and is cut at 0. In the third the primary has no news, so even a stock below 0 stays as it is.
// The fourth keeps the half that only the device knows of.
test.each([
  { local: 38, agreed: 40, cloud: 37, after: 35 },
  { local: 0, agreed: 1, cloud: 0, after: 0 },
  { local: -2, agreed: 3, cloud: 3, after: -2 },
  { local: 9.5, agreed: 10, cloud: 14, after: 13.5 },
])('$local here, agreed $agreed and $cloud there make $after', ({ local, agreed, cloud, after }) => {
  expect(stockAfterPull(local, agreed, cloud)).toBe(after)
})

// The type gives a sale and a delivery their sign, whatever sign was stored, while ADJUST keeps
// its own: -3 + 10 - 1 = 6.
test('movements count by their type, and money rows not at all', () => {
  const quantities = { OUT_SALE: 3, IN_SUPPLIER: -10, ADJUST: -1, OPEX_EXPENSE: 1, META_NOTE: 50 }
  const movements = Object.entries(quantities).map(([type, qty]) => ({ productId: 'P', type, qty }))
  expect(netMovements(movements).get('P')).toBe(6)
})

const rowOf = (product: ProductRecord) => productRow(product, rowContext(STORE_ID, false))

// Only the cost differs from the agreed digest here, so 2600 stays and the row's name and price
// come in. The new digest keeps the old cost, which marks 2600 as unsent. Without a digest,
// `synced: false` makes every group count as edited, and nothing of the row gets in.
test('edits of two tills to one product both stay, and only the own one is left to send', () => {
  const local = { ...mie, costPrice: 2600, synced: false }
  const row = rowOf({ ...mie, name: 'Mie Baru', priceB: 3100 })
  const { product, digest } = takeMasterData(local, row, masterDigest(mie))
  expect(product).toMatchObject({ name: 'Mie Baru', priceB: 3100, wholesalePrice: 3100, costPrice: 2600 })
  expect(digest).toBe(masterDigest({ ...product, costPrice: mie.costPrice }))
  expect(takeMasterData(local, row, undefined).product).toMatchObject({ name: mie.name, priceB: mie.priceB })
})

// Without a digest the time decides, unless the product was only moved: a sale also makes it
// newer, and would otherwise bring back an old price.
test.each([
  ['an older', '2026-03-01T00:00:00Z', false, 6000],
  ['an older, where only a sale made the product newer,', '2026-03-01T00:00:00Z', true, 5000],
  ['a newer', '2026-03-03T00:00:00Z', false, 5000],
])('a product from before there were digests, and %s row', (_, updated_at, moved, priceA) => {
  const local = { ...mie, priceA: 6000, price: 6000, updatedAt: '2026-03-02T00:00:00Z' }
  const row = { ...rowOf({ ...mie, priceA: 5000, price: 5000 }), updated_at }
  expect(takeMasterData(local, row, undefined, moved).product).toMatchObject({ priceA })
})

// Whether the row already shows the switch or not, the state chosen here last must win, also when
// the product was switched on again meanwhile.
test.each([
  ['as it was agreed on', masterDigest(mie)],
  ['that the backend has in an unknown version', ALL_EDITED],
])('a product %s is switched off with all others: what is done here meanwhile stays', (_, before) => {
  const off = { ...mie, priceA: 4000, isActive: false, synced: false }
  const agreed = digestOnTheWay(off, before, 'active')
  for (const isActive of [true, false]) {
    const row = rowOf({ ...mie, priceA: 3900, isActive })
    expect(takeMasterData(off, row, agreed).product).toMatchObject({ priceA: 4000, isActive: false })
    expect(takeMasterData({ ...off, isActive: true }, row, agreed).product).toMatchObject({
      priceA: 4000,
      isActive: true,
    })
  }
})

// The digest is taken from what the row itself says, not from the cost filled in from here.
// Otherwise the cost would pass for arrived and never be sent.
test('a cost that the row of a new product lacks is still to be sent', () => {
  const { product, digest } = takeMasterData({ ...mie, synced: false }, rowOf({ ...mie, costPrice: 0 }), undefined)
  expect(isAsAgreed(masterDigest(product), digest)).toBe(false)
})

// The literal must not be renewed from the code's output: with another hash, what devices have
// stored would no longer match, and untouched products would look edited.
test('the digests of a product are those that devices have stored', () => {
  const product = { ...mie, barcodeDus: '18990', dusQty: 40, description: 'Goreng', minStock: 5 }
  const stored =
    'name=1hejfin|barcode=1dahyza|category=1zgsip|unit=pm2y45|cost=15s26qz|price=2z2mee|carton=fgy9yg|description=35wzhd|minStock=dby8y8|active=lk2v39'
  // Groups may be added or change places.
  expect(masterDigest(product).split('|')).toEqual(expect.arrayContaining(stored.split('|')))
})

// A group that the stored digest lacks must not count as an edit, or each new group would mark all
// products as unsent.
test.each([
  [
    'stored before the groups had names',
    withGroupNames('1hejfin,1dahyza,1zgsip,pm2y45,15s26qz,2z2mee,ztntfp,ztntfp,dby8y8,lk2v39'),
  ],
  ['stored in another order', masterDigest(mie).split('|').reverse().join('|')],
  ['that lacks a newer group', masterDigest(mie).replace(/carton=\w+\|/, '')],
])('a digest %s tells an edit from what is agreed', (_, agreed) => {
  const renamed = { ...mie, name: 'Mie Baru' }
  expect([mie, renamed].map((product) => isAsAgreed(masterDigest(product), agreed))).toEqual([true, false])
  expect(takeMasterData(renamed, rowOf({ ...mie, costPrice: 1 }), agreed)).toMatchObject({
    product: { name: 'Mie Baru', costPrice: 1 },
    digest: masterDigest({ ...mie, costPrice: 1 }),
  })
  // While the new name is on its way, going back to the old one is an edit too, since the primary
  // may already have taken the new one.
  expect(isAsAgreed(masterDigest(mie), digestOnTheWay(renamed, agreed))).toBe(false)
})

// A barcode pairs only when all rows are known and none is the product's own; among some rows, its
// own may just be absent. An unpaired row gets an id of its own, and two rows of one product make
// a single match.
test.each([
  ['its barcode, among all rows', [{ id: 'X', barcode: kopi.barcode }], true, [kopi.id]],
  ['its barcode, among some rows', [{ id: 'X', barcode: kopi.barcode }], false, [`PRD-${STORE_ID}-X`]],
  [
    'its barcode beside its own row',
    [{ id: 'X', barcode: kopi.barcode }, { id: kopi.id }],
    true,
    [`PRD-${STORE_ID}-X`, kopi.id],
  ],
  ['its barcode, but withdrawn', [{ id: 'X', barcode: kopi.barcode, is_active: false }], true, [`PRD-${STORE_ID}-X`]],
  ['its id of an older version', [{ id: 'KOPI' }], true, [kopi.id]],
  ['its id of an older version beside its own row', [{ id: 'KOPI' }, { id: kopi.id }], true, [kopi.id]],
  ['a barcode that is none', [{ id: 'X', barcode: '-' }], true, [`PRD-${STORE_ID}-X`], { ...kopi, barcode: '-' }],
])('a product that was never agreed on, and a row with %s', (_, rows, areAllRows, ids, local = kopi) => {
  const scopedId = (id: string) => (id.includes(STORE_ID) ? id : `PRD-${STORE_ID}-${id}`)
  const catalog = { products: [local], agreement: { masters: new Map(), rowIds: new Map() }, scopedId }
  expect(matchRows(rows, areAllRows, catalog).map(({ id }) => id)).toEqual(ids)
})
