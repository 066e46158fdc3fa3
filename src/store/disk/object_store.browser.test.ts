/*
 * Runs IndexedDbHelper and writeLists against the browser's IndexedDB. Each helper has its own
 * baselines and memory cache, so two helpers on one database name behave like two tabs that share
 * only the stored records. The tests seed or write records, save lists that may disagree with the
 * store, and read back what is left. A fresh database name before each test keeps their records
 * apart.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { normalizeKasbonRecord, normalizeProductRecord, normalizeTransactionRecord } from '../../domain/index.js'
import { resultOf } from './database.js'
import { IndexedDbHelper } from './object_store.js'
import { POS_DB_STORES, POS_DB_VERSION, type StoreName } from './schema.js'
import { writeLists } from './writing/write_lists.js'

const product = (id: string, stock = 12) => normalizeProductRecord({ id, name: `Barang ${id}`, stock })
const sale = (id: string) => normalizeTransactionRecord({ id, items: [{ id: 'P1', qty: 1, price: 5000 }] }, 'TOKO1')

let dbName = ''

async function openTab(): Promise<IndexedDbHelper> {
  const tab = new IndexedDbHelper(dbName)
  await tab.init()
  return tab
}

const saveList = (tab: IndexedDbHelper, store: StoreName, list: object[]) => writeLists(tab, new Map([[store, list]]))

async function storedIds(tab: IndexedDbHelper, store: 'products' | 'transactions'): Promise<string[]> {
  return (await tab.getAll(store)).map(({ id }) => id)
}

beforeEach(() => {
  dbName = `object_store_${crypto.randomUUID()}`
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// The third case has the right version and the schema's stores, so only the missing indexes show
// that it needs an upgrade. The last is newer than POS_DB_VERSION, which IndexedDB refuses to open
// at the lower number.
it.each([
  ['of an older version', POS_DB_VERSION - 1, {}],
  ['that lacks stores of its own version', POS_DB_VERSION, {}],
  ['that lacks only indexes', POS_DB_VERSION, POS_DB_STORES],
  ['of a later version', POS_DB_VERSION + 3, {}],
])('opens a database %s, with every store, index and record', async (_, version, stores) => {
  const request = indexedDB.open(dbName, version)
  request.onupgradeneeded = () => {
    // A full schema overrides the products entry instead of adding a second one, since creating a
    // store twice throws. No case creates an index.
    for (const [name, { keyPath }] of Object.entries({ products: { keyPath: 'id' }, ...stores }))
      request.result.createObjectStore(name, { keyPath })
    request.transaction?.objectStore('products').put(product('P1'))
  }
  const old = await resultOf(request)
  // An upgrade waits until older connections are closed, so this one would block the helper.
  old.close()

  // The second round opens what the first one left behind, and must still find the record.
  for (const _start of [1, 2]) {
    const tab = new IndexedDbHelper(dbName)
    const [first, second] = await Promise.all([tab.init(), tab.init()])
    expect(first).toBe(second)
    expect(tab.hasStores('hold_carts', 'kasbon_payments')).toBe(true)
    expect([...(first?.transaction('products').objectStore('products').indexNames ?? [])]).toEqual([
      'barcode',
      'category',
    ])
    expect(await storedIds(tab, 'products')).toEqual(['P1'])
    tab.close()
  }
})

describe.each([
  ['the database', () => undefined],
  ['memory alone', () => vi.stubGlobal('indexedDB', undefined)],
])('record access with %s', (_, prepare) => {
  it('reads what was written', async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    prepare()
    const tab = await openTab()
    await tab.putMany('products', [product('P1'), product('P2'), product('P3')])
    // Replaces P1 to P3; the record with the blank id is not kept. From P4 and P5, the next puts
    // and the delete lead to P5 and P6.
    await tab.setAll('products', [product('P4'), product('P5'), product('  ')])
    await tab.put('products', product('P5', 3))
    await tab.put('products', product('P6'))
    await tab.delete('products', 'P4')
    expect(await storedIds(tab, 'products')).toEqual(['P5', 'P6'])
    expect(await tab.get('products', 'P5')).toMatchObject({ stock: 3 })
    expect(await tab.get('products', 'P1')).toBeUndefined()
    expect(await tab.clearAllStoreScopedData()).toBe(true)
    expect(await tab.getAll('products')).toEqual([])
  })
})

it('writes a whole list or nothing of it', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const tab = await openTab()
  await tab.setAll('hold_carts', [{ id: 'H1' }])
  // A function can't be cloned into IndexedDB, so H3 fails after the same transaction has cleared
  // the store. Its abort brings H1 back.
  expect(await tab.setAll('hold_carts', [{ id: 'H2' }, { id: 'H3', total: () => 5000 }])).toBe(false)
  expect(await tab.getAll('hold_carts')).toEqual([{ id: 'H1' }])
})

describe('saveLists', () => {
  it('leaves alone what another tab has written since', async () => {
    const [till, other] = [await openTab(), await openTab()]
    const olderSales = [sale('TRX-1')]
    await saveList(till, 'products', [product('P1'), product('P2')])
    other.remember('products', await other.getAll('products'))
    await saveList(other, 'transactions', olderSales)

    await saveList(till, 'products', [product('P1', 11), product('P2')])
    await saveList(till, 'transactions', [sale('TRX-2')])
    // This tab remembers P1 with stock 12 and still lists 12, so only P2 counts as changed and the
    // other tab's 11 survives.
    await saveList(other, 'products', [product('P1'), product('P2', 5)])
    // TRX-2 is absent here but was never in this tab's baseline, so it isn't taken for deleted.
    await saveList(other, 'transactions', olderSales)

    expect(await till.getAll('products')).toMatchObject([{ stock: 11 }, { stock: 5 }])
    expect(await storedIds(till, 'transactions')).toEqual(['TRX-1', 'TRX-2'])
  })

  it('deletes only what the list itself held', async () => {
    const tab = await openTab()
    await tab.putMany('transactions', [sale('TRX-1'), sale('TRX-2'), sale('TRX-3')])
    tab.remember('transactions', [sale('TRX-1'), sale('TRX-2')])
    await saveList(tab, 'transactions', [sale('TRX-1'), sale('TRX-2'), sale('TRX-4')])
    expect(await storedIds(tab, 'transactions')).toEqual(['TRX-1', 'TRX-2', 'TRX-3', 'TRX-4'])

    // By now the baseline holds TRX-1, TRX-2 and TRX-4. The two that this list drops are deleted,
    // while TRX-3, which it never held, stays.
    await saveList(tab, 'transactions', [sale('TRX-1')])
    expect(await storedIds(tab, 'transactions')).toEqual(['TRX-1', 'TRX-3'])
  })

  it('refuses a list whose store is missing', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    const tab = await openTab()
    // Opening an unused name without an upgrade handler gives a database with no stores, and
    // hasStores reads it through this getter.
    vi.spyOn(tab, 'db', 'get').mockReturnValue(await resultOf(indexedDB.open(`${dbName}_without_stores`)))
    expect(await saveList(tab, 'hold_carts', [{ id: 'H1' }])).toMatchObject({ success: false })
  })

  it('writes again what a failed save left out', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    const tab = await openTab()
    const cart = { id: 'H1', total: 5000 }
    expect(await saveList(tab, 'hold_carts', [cart, { id: 'H2', total: () => 5000 }])).toMatchObject({ success: false })
    // Had the failed save entered this cart in the baseline, it would now be skipped as unchanged
    // and never stored.
    expect(await saveList(tab, 'hold_carts', [cart])).toEqual({ success: true })
    expect(await tab.getAll('hold_carts')).toEqual([cart])
  })
})

it('wipes the data of the store that leaves, except the kasbon, and names what it could not wipe', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const tab = await openTab()
  await tab.put('products', product('P1'))
  await tab.put('settings', { key: 'store_config', value: {} })
  await tab.put('settings', { key: 'printer', value: {} })
  await saveList(tab, 'kasbon_records', [normalizeKasbonRecord({ id: 'KSB-1' }, 'TOKO1')])

  await tab.clearAllStoreScopedData()
  expect(await tab.getAll('products')).toEqual([])
  expect(await tab.getAll('settings')).toEqual([{ key: 'printer', value: {} }])
  // The wipe dropped the kasbon baseline, so the empty list doesn't count KSB-1 as removed,
  // although this tab had saved it.
  await saveList(tab, 'kasbon_records', [])
  expect(await tab.getAll('kasbon_records')).toHaveLength(1)

  // The other stores are still tried after a failure, and the message follows the order of
  // collections, not of this array.
  vi.spyOn(tab, 'clear').mockImplementation(async (store) => !['returns', 'members'].includes(store))
  await expect(tab.clearAllStoreScopedData()).rejects.toThrow('Gagal membersihkan store IndexedDB: members, returns')
})
