/*
 * Plays thousands of seeded days on which one till edits a product while its sync succeeds, is
 * cut, or loses the request or the answer. An edit goes into the till's product and into the
 * fields expected at the end. A sync first merges the primary's row through `takeMasterData`, then
 * sends what is still unsynced, and the agreed digest carries over from one sync to the next.
 * Edits may also fall in the middle of a sync.
 */
import { expect, test } from 'vitest'
import { Dice } from '../../../test/journeys/support/dice.js'
import { mie, STORE_ID } from '../../../test/support/samples.js'
import type { ProductRecord } from '../../domain/index.js'
import { productRow } from '../rows/product_rows.js'
import { rowContext } from '../rows/row_context.js'
import { digestHeard, digestOnTheWay, isAsAgreed, masterDigest } from './master_digest.js'
import { takeMasterData } from './stock_rules.js'

const DAYS = 5_000
const STEPS = 8
const PACKS = [
  { barcodeDus: '18990', dusQty: 40 },
  { barcodeDus: '', dusQty: 0 },
  { wholesaleBarcode: '18991' },
  { wholesaleBarcode: '' },
]

test('on a bad line a new product ends as it was entered last, here and at the primary', () => {
  for (let seed = 1; seed <= DAYS; seed++) {
    const day = new Day(seed)
    for (let step = 0; step < STEPS; step++) day.step()
    // The first may still have to send an edit, and the second then pulls the row that this made.
    for (const _ of [1, 2]) day.sync('good')
    for (const product of [day.product, day.primary])
      expect(product, `seed ${seed}: ${day.story.join(', ')}`).toMatchObject(day.entered)
  }
})

/** One till's side of the sync, without disk and requests. */
class Day {
  readonly entered: Partial<ProductRecord> = { price: mie.price, priceA: mie.price, costPrice: 0, isActive: true }
  readonly story: string[] = []
  product: ProductRecord = { ...mie, costPrice: 0, synced: false }
  primary: ProductRecord | undefined
  #agreed: string | undefined
  readonly #dice: Dice

  constructor(seed: number) {
    this.#dice = new Dice(seed)
  }

  step(): void {
    if (this.#dice.falls(50)) this.#edit()
    else this.sync(this.#dice.pick(['good', 'cut', 'request lost', 'answer lost']), () => this.#edit())
  }

  sync(line: 'good' | 'cut' | 'request lost' | 'answer lost', meanwhile?: () => void): void {
    this.story.push(`sync: ${line}`)
    if (this.primary) {
      const row = productRow(this.primary, rowContext(STORE_ID, false))
      // The row is read by now but not merged, so this edit has to survive a row that is older
      // than it.
      meanwhile?.()
      const { product, digest } = takeMasterData(this.product, row, this.#agreed)
      this.product = { ...product, synced: isAsAgreed(masterDigest(product), digest) }
      this.#agreed = digest
    }
    if (this.product.synced || line === 'cut') return
    const sent = this.product
    // This is noted before the request leaves, as its answer may never come. With a price going
    // from 3000 to 4000 the group holds both versions, so going back to 3000 still counts as an
    // edit.
    if (this.#agreed !== undefined) this.#agreed = digestOnTheWay(sent, this.#agreed)
    if (line !== 'request lost') this.primary = sent
    meanwhile?.()
    // The digest heard is that of `sent`, not of the product as it is now, so an edit made during
    // the request stays unsynced.
    if (line === 'good') this.#agreed = digestHeard(this.product, masterDigest(sent))
  }

  #edit(): void {
    const edit = this.#dice.pick(['none', 'price', 'cost', 'pack', 'switch', 'empty'] as const)
    const price = this.#dice.pick([3000, 4000, 5000])
    if (edit === 'price') this.#enter({ price, priceA: price })
    if (edit === 'cost') this.#enter({ costPrice: this.#dice.pick([0, 2000, 2500]) })
    if (edit === 'pack') this.#enter(this.#dice.pick(PACKS))
    if (edit === 'switch') this.#enter({ isActive: !this.product.isActive })
    if (edit === 'empty') this.#emptyCatalogue()
  }

  #enter(fields: Partial<ProductRecord>): void {
    this.story.push(JSON.stringify(fields))
    this.product = { ...this.product, ...fields, synced: false }
    Object.assign(this.entered, fields)
  }

  /** The primary hears of it in a request of its own. */
  #emptyCatalogue(): void {
    // The product is switched off first, since the digest is taken from it. Only the active group
    // is on its way, and a waiting price stays an edit.
    this.#enter({ isActive: false })
    if (this.#agreed !== undefined) this.#agreed = digestOnTheWay(this.product, this.#agreed, 'active')
    if (this.primary) this.primary = { ...this.primary, isActive: false }
  }
}
