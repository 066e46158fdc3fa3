/*
 * Checks the two merges of a backup into a shop as plain functions, without a page or a backend.
 * Each test lays a small file over the same `device` and looks at the lists and settings that come
 * back. A smart merge adds what the device lacks and keeps its stock, while a full one takes the
 * file's lists. Neither may reopen a counted sale, change a PIN or move the till to another
 * backend.
 */
import { expect, test } from 'vitest'
import { cashier, gula, kopi, member, mie, owner, STORE_ID, storeHead } from '../../../test/support/samples.js'
import {
  normalizeExpenseRecord,
  normalizeReturnRecord,
  normalizeTransactionRecord,
  normalizeWasteRecord,
  withDoubtedPin,
} from '../../domain/index.js'
import { type BackupPayload, buildBackupPayload, isBackupPayload, type Shop } from './backup_file.js'
import { mergeFull, mergeSmart } from './restore_rules.js'

/**
 * The own image, the sent return and the waste record without a `synced` mark are there to be told
 * apart from what a file brings.
 */
const device: Shop = {
  ...{ transactions: [], mutations: [], lpbRecords: [], klerkHistory: [], expenses: [], supplierReturns: [] },
  ...{ repackLogs: [], cashDrops: [], kasbonRecords: [], kasbonPayments: [], attendance: [] },
  products: [{ ...kopi, image: 'data:own' }, gula],
  members: [member],
  employees: [owner, cashier],
  returns: [normalizeReturnRecord({ id: 'RET-1', synced: true }, STORE_ID)],
  wasteRecords: [normalizeWasteRecord({ id: 'WST-1' }, STORE_ID)],
  settings: { storeId: STORE_ID, supervisorPin: owner.pin, supabaseUrl: 'https://own.test', terminalSlot: 'K2' },
}

/**
 * Throws on a payload that isn't a backup, so a typing slip in a test can't pass as an empty file.
 * `lists` may replace the default products and settings.
 */
function file(lists: object): BackupPayload {
  const payload = { products: [], settings: { storeId: STORE_ID }, ...lists }
  if (!isBackupPayload(payload)) throw new Error('No backup.')
  return payload
}

/**
 * Values that no device product has, so each result shows which side it came from: price 1 is the
 * file's, stock 99 too.
 */
const old = { stock: 99, price: 1, image: 'data:old' }

// Each row has the file's products and the expected id, price and stock, with the file's products
// first and the device's remaining ones after them. An id match goes before a barcode match: in
// the moved-barcode row kopi has gula's barcode and still stays kopi. In the last row the deleted
// X leaves gula to Y, and Z finds it taken, so X and Z come in as products of their own with the
// file's stock of 99.
test.each([
  [
    'by id',
    [{ ...kopi, ...old }],
    [
      [kopi.id, 1, 12],
      [gula.id, 15_000, 1],
    ],
  ],
  [
    'by barcode',
    [{ ...gula, ...old, id: 'X' }],
    [
      [gula.id, 1, 1],
      [kopi.id, 5000, 12],
    ],
  ],
  [
    'by nothing',
    [{ ...mie, ...old }],
    [
      [mie.id, 1, 99],
      [kopi.id, 5000, 12],
      [gula.id, 15_000, 1],
    ],
  ],
  [
    'with a barcode that has moved',
    [
      { ...kopi, ...old, barcode: gula.barcode },
      { ...gula, ...old, barcode: '' },
    ],
    [
      [kopi.id, 1, 12],
      [gula.id, 1, 1],
    ],
  ],
  [
    'beside its deleted twin and a double',
    [
      { ...gula, ...old, id: 'X', isActive: false },
      { ...gula, ...old, id: 'Y' },
      { ...gula, ...old, id: 'Z' },
    ],
    [
      ['X', 1, 99],
      [gula.id, 1, 1],
      ['Z', 1, 99],
      [kopi.id, 5000, 12],
    ],
  ],
])("a smart restore gives a product found %s the file's price and the device's stock", (_, products, expected) => {
  const merged = mergeSmart(device, file({ products }), STORE_ID).lists.products
  expect(merged.map(({ id, price, stock }) => [id, price, stock])).toEqual(expected)
  expect(merged.find(({ id }) => id === kopi.id)?.image).toBe('data:own')
})

test('a smart restore adds only the members and documents that the device lacks', () => {
  // The first has the device member's id, B the same phone and C no phone at all, so only D is
  // added. The known member keeps its own phone, not 0800.
  const members = [
    { ...member, phone: '0800' },
    { id: 'B', phone: member.phone },
    { id: 'C' },
    { id: 'D', phone: '0811' },
  ]
  // RET-1 is known, so its reason stays empty and isn't 'lama'. RET-0 is added however old it is,
  // and a return without an id is left out.
  const returns = [
    { id: 'RET-1', reason: 'lama' },
    { id: 'RET-0', createdAt: '2020-01-01T00:00:00Z' },
    { reason: 'tanpa id' },
  ]
  const { lists } = mergeSmart(device, file({ members, returns, employees: [storeHead] }), STORE_ID)
  expect(lists.members).toMatchObject([member, { id: 'D', storeId: STORE_ID }])
  expect(lists.returns).toMatchObject([{ id: 'RET-1', reason: '' }, { id: 'RET-0' }])
  // A smart restore leaves the staff alone, even when the file has someone new.
  expect(lists.employees).toEqual(device.employees)
})

// An absent list means two things: for returns and members it counts as empty, while waste records
// and staff stay as they are. The return made under the guest store goes with the others.
test('a full restore empties the first lists that the file lacks, and keeps the later ones', () => {
  const triedOut = normalizeReturnRecord({ id: 'RET-0' }, 'STR-GUEST')
  const here = { ...device, returns: [...device.returns, triedOut] }
  const { returns, members, wasteRecords, employees } = mergeFull(here, file({}), STORE_ID).lists
  expect([returns, members, wasteRecords, employees]).toEqual([[], [], device.wasteRecords, device.employees])
})

// The file was made while the sale and the expense were still open. The device's closing id and
// void must win in both modes, or the next closing would count the same money twice. TRX-2 is
// known only to the file and stays open.
test('a backup made in mid-shift opens nothing that a closing has counted since, or a void has ended', () => {
  const made = { createdAt: '2026-03-01T03:00:00Z', date: '2026-03-01' }
  const sale = { ...made, id: 'TRX-1', klerkId: null }
  const expense = { ...made, id: 'EXP-1', amount: 5000 }
  const here: Shop = {
    ...device,
    transactions: [normalizeTransactionRecord({ ...sale, klerkId: 'KLR-1' }, STORE_ID)],
    expenses: [normalizeExpenseRecord({ ...expense, klerkId: 'KLR-1', status: 'VOID' }, STORE_ID)],
  }
  const backup = file({ transactions: [sale, { ...sale, id: 'TRX-2' }], expenses: [expense] })
  for (const merge of [mergeFull, mergeSmart]) {
    const { transactions = [], expenses } = merge(here, backup, STORE_ID).lists
    expect(Object.fromEntries(transactions.map(({ id, klerkId }) => [id, klerkId]))).toEqual({
      'TRX-1': 'KLR-1',
      'TRX-2': null,
    })
    expect(expenses).toMatchObject([{ klerkId: 'KLR-1', status: 'VOID' }])
  }
})

test("no file changes a PIN, the device's backend, slot or account, or locks the owner out", () => {
  // Of all these only the tagline may come through. Some keys are in snake case, so the rule has
  // to hold for both spellings.
  const settings = {
    supervisorPin: '0',
    cosPin: '0',
    ownerPin: '0',
    supabaseUrl: 'https://evil.test',
    terminal_slot: 'K1',
    store_name: 'Lama',
    storePhone: '0811',
    newAccountPhone: '0811',
    storeTagline: 'Hemat',
  }
  const employees = [{ ...cashier, pin: '0' }, { nik: '7', role: 'OWNER', pin: '0' }, { nik: '8' }]
  const restored = mergeFull(device, file({ settings, employees }), STORE_ID)
  expect(restored.settings).toEqual({ ...device.settings, storeTagline: 'Hemat' })
  // The cashier keeps the device's PIN, the file's OWNER gets the present owner's instead of '0',
  // and nik 8, who is no owner, gets none. An empty staff list leaves the device's owner in place,
  // so someone can still sign in as one.
  expect(restored.lists.employees?.map(({ pin }) => pin)).toEqual([cashier.pin, owner.pin, ''])
  expect(mergeFull(device, file({ employees: [] }), STORE_ID).lists.employees).toEqual([owner])
})

// The cashier's PIN is in doubt on the device, while the file has it from before the doubt.
// Restoring must keep the doubt, or a PIN that was put aside would work again.
test('a backup gives no PIN away by a digest, and brings none back; whom it makes an owner gets the present one', () => {
  const doubted = withDoubtedPin(cashier)
  const shop = { ...device, employees: [owner, doubted, storeHead] }
  expect(JSON.stringify(buildBackupPayload(shop, ''))).not.toContain(doubted.doubtedPin)
  const employees = [owner, cashier, { ...storeHead, role: 'OWNER' }]
  expect(mergeFull(shop, file({ employees }), STORE_ID).lists.employees).toMatchObject([
    owner,
    doubted,
    { nik: storeHead.nik, pin: owner.pin },
  ])
})

// A store id decides when the file has one: the same id is enough despite an older name, and
// another id rules the file out despite the same name. Without an id the names are compared,
// ignoring case.
test.each([
  ['the same store', { storeId: STORE_ID, storeName: 'Toko Uji Lama' }, true],
  ['another store', { storeId: 'STR-B', storeName: 'Toko Uji' }, false],
  ['a till without an account', { storeName: 'toko uji' }, true],
  ["another shop's till without an account", { storeName: 'Toko B' }, false],
])('a file of %s brings its payment settings and the texts of its receipts: %3$s', (_, store, isTaken) => {
  const theirs = { qrisPayload: '000201B', midtransClientKey: 'B', storeAddress: 'Jl. B', receiptFooter: 'Salam B' }
  const own = { storeName: 'Toko Uji', qrisPayload: '000201A', bankAccountNumber: '111', storeAddress: 'Jl. A' }
  const payload = file({ settings: { ...store, ...theirs, qris_nmid: 'ID-B', taxRate: 11 } })
  for (const merge of [mergeSmart, mergeFull]) {
    const { settings } = merge({ ...device, settings: { ...device.settings, ...own } }, payload, STORE_ID)
    // The own bank account number stays even when the file's settings are taken, since the file
    // has none. `qris_nmid` arrives as qrisNmid, and the tax rate of 11 is taken from any of the
    // four files.
    const expected = isTaken ? { ...theirs, qrisNmid: 'ID-B' } : {}
    expect(settings).toEqual({ ...device.settings, ...own, ...expected, taxRate: 11 })
  }
})

// The id PRD-STR-B-TEH has its store part replaced, and the sale's item must change in the same
// way or it would point to no product. `synced` turns false because the product is new to this
// store and has still to be sent.
test("another store's records become this store's, ids and references included", () => {
  const sale = normalizeTransactionRecord({ id: 'TRX-STR-B-1', items: [{ productId: 'PRD-STR-B-TEH' }] }, 'STR-B')
  const products = [{ id: 'PRD-STR-B-TEH', store_id: 'STR-B', name: 'Teh', synced: true }]
  const { lists, settings } = mergeFull(
    device,
    file({ settings: { storeId: 'STR-B' }, products, transactions: [sale] }),
    STORE_ID,
  )
  const productId = `PRD-${STORE_ID}-TEH`
  expect(settings.storeId).toBe(STORE_ID)
  expect(lists.products).toMatchObject([{ id: productId, storeId: STORE_ID, synced: false }])
  expect(lists.transactions).toMatchObject([{ id: `TRX-${STORE_ID}-1`, storeId: STORE_ID, items: [{ productId }] }])
})
