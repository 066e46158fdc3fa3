/*
 * These tests run the saves of the shared `pos` against a real database, with a shop that
 * `testShop` fills anew: 10 pieces of Kopi, Gula and one member. Writing to `posDB` directly plays
 * another tab, whose change the lists of this page don't show yet. `failNextWrite` makes a write
 * fail, and `reloadShop` shows what a restart finds. The stock cases share one rule: a save
 * carries the difference that the page made, not the total that it shows, so sales from elsewhere
 * survive.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  failNextWrite,
  gula,
  kopi,
  reloadShop,
  STORE_ID,
  STORE_NAME,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import {
  normalizeKasbonRecord,
  normalizeMemberRecord,
  normalizeStockMutationRecord,
  type ProductRecord,
  STORAGE_KEYS,
} from '../../domain/index.js'
import { resultOf } from '../disk/database.js'
import { readJson } from '../disk/key_value.js'
import { indexedDbHelper as posDB } from '../disk/object_store.js'
import { pos } from './pos.js'

const member = normalizeMemberRecord({ id: 'MBR-1', name: 'Bu Ani', points: 10 }, STORE_ID)
const debt = normalizeKasbonRecord({ id: 'KSB-1', memberId: member.id }, STORE_ID)
const movement = normalizeStockMutationRecord({ id: 'MUT-1', productId: kopi.id, qty: 5 }, STORE_ID)
const SAVED = { success: true }
/**
 * The wording of the error is left open; what counts is that the save answers with one instead of
 * rejecting.
 */
const FAILED = { success: false, error: expect.any(String) }

const notice = () => document.querySelector('#storage-full-notice')
/**
 * What the database holds, as opposed to `listedKopi`, which is what the page shows. The two
 * differ on purpose in many cases.
 */
const storedKopi = () => posDB.get('products', kopi.id)

function listedKopi(): ProductRecord {
  return pos.products.find(({ id }) => id === kopi.id) ?? expect.fail('Kopi is not listed.')
}

/** Books goods as the ledger does: shown at once, and added to what is stored. */
function receive(qty: number) {
  // The id follows from the quantity, so two bookings in one test need different quantities to
  // stay two movements.
  const mutations = [{ ...movement, id: `MUT-${qty}` }]
  return pos.updateRecords(
    ['products', 'mutations'],
    async (stored) => {
      // The sum starts from the stored product. The preview below starts from the listed one, so
      // the two disagree when another tab has sold.
      const product = await stored.get('products', kopi.id)
      return product ? { products: [{ ...product, stock: product.stock + qty }], mutations } : { error: 'Tidak ada' }
    },
    { preview: { products: [{ ...listedKopi(), stock: listedKopi().stock + qty }], mutations } },
  )
}

/**
 * With 2 sold the database holds 8, while this page goes on listing 10.
 */
const sellInOtherTab = (qty: number) => posDB.put('products', { ...kopi, stock: 10 - qty })

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await testShop({ products: [{ ...kopi, stock: 10 }, gula], members: [member] })
})
afterEach(() => {
  // The notice hangs in the document, so it would still be there for the next test.
  notice()?.remove()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

describe('saveRecords', () => {
  it('shows the records once they are stored, in the objects that the lists had', async () => {
    // Held on to from before the save, to prove that the new points arrive in this very object and
    // not in a replacement.
    const [listed] = pos.members
    const revision = pos.revisionOf('kasbonRecords')
    const saving = pos.saveRecords({
      members: [{ ...member, points: 25 }],
      kasbonRecords: [debt],
      settings: [{ key: 'baseline', value: { a: 1 } }],
    })
    // Checked before the `await`: unlike a preview, these records may not show until they are
    // stored.
    expect([listed?.points, pos.kasbonRecords]).toEqual([10, []])

    expect(await saving).toEqual(SAVED)
    expect([listed?.points, pos.members.length, pos.kasbonRecords]).toEqual([25, 1, [debt]])
    expect([await stored('members'), await stored('kasbonRecords')]).toEqual([pos.members, [debt]])
    expect(await posDB.get('settings', 'baseline')).toEqual({ key: 'baseline', value: { a: 1 } })
    expect(readJson(STORAGE_KEYS.KASBON_RECORDS)).toEqual([debt])
    expect([pos._membersDirty, pos._kasbonDirty, pos._productsDirty]).toEqual([true, true, false])
    // The debt has no `synced: true` yet. Saving the synced copy below takes its key out of the
    // set.
    expect([...pos.unsentKeys('kasbonRecords')]).toEqual([debt.id])
    expect(pos.revisionOf('kasbonRecords')).not.toBe(revision)

    await pos.saveRecords({ kasbonRecords: [{ ...debt, synced: true }] }, { markDirty: false })
    expect(pos.unsentKeys('kasbonRecords').size).toBe(0)
  })

  it.each([
    ['a full device', debt, true],
    ['a record without id', { ...debt, id: ' ' }, false],
  ])('changes nothing after %s', async (_, record, isFull) => {
    // Only the write of the debt fails, yet the member must keep its 10 points, because both
    // belong to one transaction.
    if (isFull) failNextWrite('kasbonRecords')
    expect(await pos.saveRecords({ members: [{ ...member, points: 25 }], kasbonRecords: [record] })).toEqual(FAILED)
    expect([pos.members, await stored('members'), pos.kasbonRecords]).toEqual([[member], [member], []])
    expect([pos._membersDirty, notice() !== null]).toEqual([false, isFull])
  })

  it('looks at no listed record to add a new one', async () => {
    await testShop({ mutations: [movement] })
    const readId = vi.fn(() => movement.id)
    // Counts direct reads of the id. As the property isn't enumerable, turning the record into
    // JSON doesn't read it.
    Object.defineProperty(pos.mutations[0], 'id', { get: readId, enumerable: false })
    vi.spyOn(Storage.prototype, 'getItem').mockReturnValue('x'.repeat(100_000))
    await pos.saveRecords({ mutations: [{ ...movement, id: 'MUT-2' }] })
    // Has to come before the next line, which reads the ids itself.
    expect(readId).not.toHaveBeenCalled()
    expect(pos.mutations.map(({ id }) => id)).toEqual(['MUT-2', 'MUT-1'])
  })
})

it.each<[string, () => Promise<unknown>]>([
  ['a changed copy', () => pos.saveRecords({ products: [{ ...listedKopi(), stock: 15, name: 'Baru' }] })],
  [
    'a record changed in place, and then its list',
    () =>
      Promise.all([
        pos.saveRecords({ products: [Object.assign(listedKopi(), { stock: 15, name: 'Baru' })] }),
        pos.saveProducts(),
      ]),
  ],
  [
    'a list',
    () => {
      // The page goes from 10 to 15 and the other tab has left 8, so the save must store 8 + 5 =
      // 13 rather than 15.
      Object.assign(listedKopi(), { stock: 15, name: 'Baru' })
      return pos.saveProducts()
    },
  ],
  [
    'a plan while the list is edited and saved',
    () => {
      const receiving = receive(3)
      // The preview already shows 13, so this makes 15. The list save may add only its own 2,
      // since the plan brings the 3: 8 + 3 + 2 = 13.
      Object.assign(listedKopi(), { stock: listedKopi().stock + 2, name: 'Baru' })
      return Promise.all([receiving, pos.saveProducts()])
    },
  ],
  [
    'two plans while the list is edited and not saved',
    () => {
      // The second preview builds on the first, 11 and then 15, while the plans take the stored 8
      // to 9 and then to 13.
      const receiving = [receive(1), receive(4)]
      listedKopi().name = 'Baru'
      return Promise.all(receiving)
    },
  ],
])('keeps the sale of another tab when saving %s', async (_, addFive) => {
  await sellInOtherTab(2)
  await addFive()
  // Writes the name where a case hasn't saved it, and proves that a further save doesn't add the 5
  // again.
  await pos.saveProducts()
  expect(await storedKopi()).toMatchObject({ stock: 13, name: 'Baru' })
})

describe('updateRecords', () => {
  it('shows a preview at once, and then what was written', async () => {
    await sellInOtherTab(2)
    const receiving = receive(5)
    // The preview adds to the listed 10. After the write the page shows 13, from the stored 8.
    expect([listedKopi().stock, pos.mutations.length]).toEqual([15, 1])
    expect(await receiving).toEqual(SAVED)
    expect([listedKopi().stock, pos.mutations.length]).toEqual([13, 1])
  })

  it('takes back its own preview alone, also from what was saved meanwhile', async () => {
    failNextWrite('mutations')
    // All four start at once, so the two list saves run while the preview of the failing booking
    // is still shown. Its 5 pieces and MUT-5 must vanish again, which leaves 10 + 1 = 11 and
    // MUT-1.
    const writes = [receive(5), pos.saveProducts(), pos.saveMutations(), receive(1)]
    expect(await Promise.all(writes)).toEqual([FAILED, SAVED, SAVED, SAVED])
    // Checked on the page and again after a restart, as the lists could be right while the stored
    // records still held the preview.
    for (const step of [() => {}, reloadShop]) {
      await step()
      expect([listedKopi().stock, pos.mutations.map(({ id }) => id)]).toEqual([11, ['MUT-1']])
    }
  })

  it('answers a refusal without a notice', async () => {
    // The plan finds no product and answers its own error. That is no trouble with the storage, so
    // no notice appears, though the preview is taken back.
    await posDB.delete('products', kopi.id)
    expect(await receive(5)).toEqual({ success: false, error: 'Tidak ada' })
    expect([listedKopi().stock, pos.mutations, notice()]).toEqual([10, [], null])
  })

  it('reads the lists where there is no object store', async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    vi.stubGlobal('indexedDB', undefined)
    await reloadShop()
    // The second plan has to see what the first one wrote to the lists: 10 becomes 11 and then 15.
    expect(await Promise.all([receive(1), receive(4)])).toEqual([SAVED, SAVED])
    expect(listedKopi().stock).toBe(15)
    expect(readJson(STORAGE_KEYS.MUTATIONS)).toHaveLength(2)
  })
})

describe('list saves', () => {
  it('tell of a full device in one notice, and write the change with the next save', async () => {
    listedKopi().stock = 15
    for (const _ of [1, 2]) {
      failNextWrite()
      expect(await pos.saveProducts()).toEqual(FAILED)
    }
    expect(document.querySelectorAll('#storage-full-notice')).toHaveLength(1)
    // The list hasn't changed since the failures, so the save must still know that the stock of 15
    // was never stored.
    expect(await pos.saveProducts()).toEqual(SAVED)
    expect(await storedKopi()).toMatchObject({ stock: 15 })
  })

  it('fail with the save before them that carried their change', async () => {
    listedKopi().stock = 15
    // One write fails, but both saves do: the second has nothing of its own to write and may not
    // report a success for a change that was lost.
    failNextWrite()
    expect(await Promise.all([pos.saveProducts(), pos.saveProducts()])).toEqual([FAILED, FAILED])
  })

  it('leave alone the further entries beside the settings', async () => {
    const entry = { key: 'baseline', value: 1 }
    // Makes sure that the entry found at the end is the one written here.
    await posDB.delete('settings', entry.key)
    await pos.saveRecords({ settings: [entry] })
    // Writes its own entry and, unlike the save of a list, must not delete the others in the
    // store.
    await pos.saveSettings()
    expect(await posDB.get('settings', entry.key)).toEqual(entry)
  })

  it('normalise a product that was edited in place', async () => {
    const product = Object.assign(listedKopi(), { stock: '5', barcode: ' 12 ' })
    await pos.saveProducts()
    // The values are mended inside the object, so code that already holds the product sees the
    // number 5 as well.
    expect(listedKopi()).toBe(product)
    for (const copy of [product, await storedKopi()]) expect(copy).toMatchObject({ stock: 5, barcode: '12' })
  })

  it.each([
    ['is refused', () => failNextWrite('kasbonRecords')],
    ['throws', () => expect.fail('Baris 3 rusak')],
  ])('write nothing of a batch that %s', async (_, fail) => {
    const result = await pos.batch(() => {
      pos.settings.storeName = 'Toko Baru'
      pos.saveSettings()
      pos.kasbonRecords.push(debt)
      // A batch within a batch must not write by itself, or the debt would be stored although the
      // outer one fails.
      pos.batch(() => void pos.saveKasbonRecords())
      // In the first case this arms a failure for the write at the end of the batch; in the second
      // it throws within the work.
      fail()
    })
    expect([result, await stored('kasbonRecords')]).toEqual([FAILED, []])
    expect(await posDB.get('settings', 'store_config')).not.toMatchObject({ value: { storeName: 'Toko Baru' } })
    // What the work changed in the lists stays there after a failure, so only a restart shows that
    // the mirrors weren't written either.
    await reloadShop()
    expect(pos).toMatchObject({ kasbonRecords: [], settings: { storeName: STORE_NAME } })
  })
})

it('gives way to a newer version in another tab, and refuses to write from then on', async () => {
  // Deleting an open database asks its connections to close, as an upgrade from another tab does,
  // and ends only once they have.
  await resultOf(indexedDB.deleteDatabase(posDB.dbName))
  expect([await pos.saveRecords({ kasbonRecords: [debt] }), await pos.saveMembers()]).toEqual([FAILED, FAILED])
})

describe('at the start', () => {
  it('deletes what is removed before its list is merged', async () => {
    const merging = pos.initIndexedDB()
    // Removed while the merge is under way. The stored Kopi must be deleted and not come back as a
    // record that the page lacks.
    pos.products = pos.products.filter(({ id }) => id !== kopi.id)
    pos.members = []
    await Promise.all([pos.saveProducts(), pos.saveMembers(), merging])
    expect([pos.products, pos.members]).toMatchObject([[{ id: gula.id }], []])
    expect([await stored('products'), await stored('members')]).toMatchObject([[{ id: gula.id }], []])
  })

  it('adds to the stored stock, not to that of an old mirror', async () => {
    await sellInOtherTab(2)
    // The page lists 10 and the database holds 8. The booking counts once, whether the merge or
    // the plan brings it: 13, not 15 or 18.
    await Promise.all([pos.initIndexedDB(), receive(5)])
    await pos.saveProducts()
    expect([listedKopi(), await storedKopi()]).toMatchObject([{ stock: 13 }, { stock: 13 }])
  })

  it('mends a stock that is stored as text', async () => {
    await posDB.put('products', Object.assign({ ...kopi }, { stock: '7' }))
    await reloadShop()
    // The number is written back during the start, but mending it isn't a local change, so the
    // dirty flag stays off.
    expect([await storedKopi(), pos._productsDirty]).toMatchObject([{ stock: 7 }, false])
  })
})
