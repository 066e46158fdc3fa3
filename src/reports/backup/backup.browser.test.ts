/*
 * Tests backup and restore against a shop in a real page, checking both what the page holds in
 * memory and what is in the object store. Most tests prepare a shop, restore a file or the
 * automatic snapshot, and compare the lists before and after, often again after a reload. They
 * cover the full round trip, refused files, failed or interrupted restores, rights over staff,
 * data of another store and saving through the app's file bridge.
 */
import { expect, test, vi } from 'vitest'
import { catchDownloads, chooseFile } from '../../../test/support/files.js'
import { click, isVisible, mountPage, press, textOf, toastText } from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import { scan } from '../../../test/support/selling.js'
import {
  cashier,
  failNextWrite,
  gula,
  kopi,
  member,
  owner,
  reloadShop,
  STORE_ID,
  STORE_NAME,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { tradingDay } from '../../../test/support/trading_day.js'
import { normalizeKasbonRecord, STORAGE_KEYS } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { collections, isListField } from '../../store/disk/collections.js'
import { pos } from '../../store/state/pos.js'
import { hasLocalStockDelta } from '../../sync/pending/pending_changes.js'
import { downloadDatabaseBackup } from './backup_dialog.js'
import { applySmartRestore } from './file_restore.js'

const CHOOSER = '#vel-modal-backup input[type="file"]'
const DIALOG = 'modal-smart-restore-local'
/**
 * The smallest file that a restore accepts here. Its stock of 40 and its old store name show
 * afterwards which parts were taken from it.
 */
const ONLY_GULA = { settings: { storeId: STORE_ID, storeName: 'Toko Lama' }, products: [{ ...gula, stock: 40 }] }

/**
 * Sets up the shop first, then the page, then opens the dialog. Called without options, it uses
 * the records of a trading day.
 */
async function openBackupDialog(options = tradingDay()) {
  const shop = await testShop(options)
  mountPage()
  callGlobal('openVelModal', 'vel-modal-backup')
  return shop
}

/** A waiting cart is sold or dropped where it was parked. */
const KEPT = Object.keys(collections)
  .filter(isListField)
  .filter((field) => field !== 'holdCarts')

/** Every list as the page and the object store have it, without PINs. */
async function everything() {
  const lists = KEPT.map(async (field) => {
    // Records become sorted text, so two lists are equal whatever order they are kept in. The PIN
    // is blanked because a backup does not carry it, and it would otherwise differ after a
    // restore.
    const texts = (records: readonly object[]) => records.map((each) => JSON.stringify({ ...each, pin: '' })).sort()
    return { field, shown: texts(pos[field]), kept: texts(await stored(field)) }
  })
  return Promise.all(lists)
}

test('a backup brings every list back to an emptied device, and holds no secret', async () => {
  await openBackupDialog({ ...tradingDay(), settings: { midtransServerKey: 'rahasia', storeTagline: 'Murah' } })
  // The page's lists serve as the expected content of the object store too, so the restore has to
  // bring both to the same state.
  const before = (await everything()).map(({ field, shown }) => ({ field, shown, kept: shown }))
  // An empty list would pass the round trip without proving anything, so the shop must start with
  // something in each.
  expect(before.filter(({ shown }) => shown.length === 0)).toEqual([])
  const downloads = catchDownloads()
  click('#vel-modal-backup [data-pos-action="download-database-backup"]')
  const file = await downloads.next()
  // Neither the server key set above nor any PIN field may be in the file.
  expect(await file.text()).not.toMatch(/rahasia|246810|"pin"|Pin"/)
  expect(textOf('vel-backup-autodetect-box')).toContain('Isi: 3 SKU • 6 Transaksi')

  // A second shop with no products and only its owner stands for the emptied device.
  await testShop({ user: owner, products: [], employees: [owner] })
  chooseFile(CHOOSER, file)
  await expect.poll(() => isVisible(DIALOG)).toBe(true)
  expect(textOf(DIALOG)).toContain('📦 3 SKU • 6 Struk Kasir: Toko Masih Kosong (0 SKU)')
  click('btn-run-smart-restore')
  expect(textOf('btn-run-smart-restore')).toBe('⏳ Memulihkan Data...')
  // Escape is pressed while the restore is running, which must still end in success.
  press('Escape')
  await expect.poll(toastText).toBe('✅ Database lokal berhasil dipulihkan secara penuh!')
  expect(textOf('vel-backup-trx-count')).toBe('6 Struk')
  expect(await everything()).toEqual(before)

  await reloadShop()
  // After the reload the lists come from storage, so this shows that the restore was kept and not
  // merely displayed.
  expect(await everything()).toEqual(before)
  // The owner, who was already on the device, keeps the stored PIN. The two employees who came
  // from the file have none.
  expect(pos.employees.map(({ pin }) => pin)).toEqual([storedPin(owner.pin), '', ''])
  expect(pos.settings.storeTagline).toBe('Murah')
  // The restored members are marked as changed, but the restored stock must not count as a local
  // stock movement.
  expect([pos._membersDirty, hasLocalStockDelta()]).toEqual([true, false])
})

test('the snapshot restores the prices, keeps the stock and empties the cart', async () => {
  const { posStore } = await testShop({ user: owner, members: [member] })
  mountPage()
  catchDownloads()
  // The download also leaves the automatic snapshot that is restored further down.
  await downloadDatabaseBackup()
  // Price and stock both change after the snapshot. The restore takes the price back to 5000 but
  // leaves the stock at 3, so sales made since are not undone.
  await pos.saveRecords({ products: [{ ...kopi, price: 9000, priceA: 9000, stock: 3 }] })
  await scan(kopi)
  callGlobal('selectMemberForCart', member.id)

  callGlobal('openVelModal', 'vel-modal-backup')
  click('[data-pos-action="restore-auto-snapshot"]')
  click('btn-run-smart-restore')
  await expect.poll(toastText).toContain('secara CERDAS')
  expect((await stored('products')).find(({ id }) => id === kopi.id)).toMatchObject({ price: 5000, stock: 3 })
  // The cart and its member are cleared along with the restore, since the scanned item was priced
  // before it.
  expect([posStore.items, pos.activeMember, isVisible(DIALOG)]).toEqual([[], null, false])
})

test('what a full restore has replaced stays gone, also after a power cut', async () => {
  await openBackupDialog()
  await withPowerCut(() => applySmartRestore(ONLY_GULA, 'full'))
  // The first pass looks at the page as the cut left it, the second at what a fresh start reads
  // from storage.
  for (const start of [() => {}, reloadShop]) {
    await start()
    expect(pos).toMatchObject({
      products: [{ stock: 40 }],
      transactions: [],
      members: [],
      settings: { storeName: STORE_NAME },
    })
    // Transactions are emptied although the file has no such list, while the three expenses stay.
    expect([await stored('transactions'), pos.expenses.length]).toEqual([[], 3])
  }
})

// Each text spoils an acceptable file in one way or lacks its shape. Cutting off the last nine
// characters, for instance, leaves JSON that cannot be parsed.
test.each([
  ['truncated', JSON.stringify(ONLY_GULA).slice(0, -9)],
  ["another program's", '{"settings":{},"products":[{"title":"Sepatu"}]}'],
  ['holding a list that is none', JSON.stringify({ ...ONLY_GULA, returns: null })],
  ['holding a record that is none', JSON.stringify({ ...ONLY_GULA, members: ['Rina'] })],
  ['holding a setting that would break the screens', JSON.stringify({ ...ONLY_GULA, settings: { storeName: [] } })],
])('a file that is %s is refused', async (_, text) => {
  await openBackupDialog()
  chooseFile(CHOOSER, new File([text], 'cadangan.json'))
  await expect.poll(toastText).toBe('Gagal membaca file backup: Format file JSON cadangan tidak valid!')
  // A refused file must fail on reading, before the restore dialog offers it.
  expect(isVisible(DIALOG)).toBe(false)
})

// Each row names the obstacle, the lists added to the file and a step that sets the obstacle up.
// The member's toString is a number instead of a function, so turning the name into text throws.
test.each([
  ['the disk refuses its last list', { attendance: [{ id: 'ABS-2' }] }, () => failNextWrite('attendance')],
  ['a record cannot be read', { members: [{ id: 'M', name: { toString: 1 } }] }, () => {}],
  ['the history is incomplete', {}, () => Object.assign(pos.loaded, { isComplete: false })],
  ['a store head asks for it', {}, () => pos.saveCurrentUser({ ...storeHead })],
])('a restore changes nothing when %s', async (_, lists, prepare) => {
  await openBackupDialog()
  const before = await everything()
  // The obstacle is set up only after the lists have been recorded, so they show the shop as it
  // was before.
  prepare()
  expect(await applySmartRestore({ ...ONLY_GULA, ...lists }, 'full')).toBe(false)
  expect(toastText()).toMatch(/^Gagal memulihkan data: |belum terbaca|^Akses ditolak/)
  // Nothing may have changed, neither now nor after the reload below, which would reveal a
  // half-written restore.
  expect(await everything()).toEqual(before)
  await reloadShop()
  expect([await everything(), pos.settings.storeName]).toEqual([before, 'Toko Uji'])
})

test('only an owner brings back staff, among whom a file may name another owner', async () => {
  // This user may manage employees but is not an owner, which is the case that tells the two
  // rights apart.
  const manager = { ...storeHead, canManageEmployees: true }
  await testShop({ user: manager, employees: [owner, manager] })
  mountPage()
  // The file tries to raise the same user to owner.
  const employees = [owner, { ...storeHead, role: 'OWNER' }]
  expect(await applySmartRestore({ ...ONLY_GULA, employees }, 'full')).toBe(true)
  // The restore itself succeeds, yet the staff list keeps its two records and the manager's old
  // role.
  expect(await stored('employees')).toMatchObject([{ nik: owner.nik }, { nik: manager.nik, role: manager.role }])
})

test("another store's snapshot is not offered, and its file survives the next start", async () => {
  const data = {
    settings: { storeId: 'STR-B' },
    products: [{ id: 'PRD-STR-B-TEH', storeId: 'STR-B', name: 'Teh', stock: 7 }],
  }
  // The snapshot is placed in storage beforehand and names store STR-B, so the dialog must not
  // offer it.
  await openBackupDialog({ user: owner, storage: { [STORAGE_KEYS.LATEST_AUTO_SNAPSHOT]: { data } } })
  expect(isVisible('vel-backup-autodetect-box')).toBe(false)
  await applySmartRestore(data)
  await reloadShop()
  // Restored directly and without a mode, the other store's product joins the three that were
  // there, and a restart does not remove it.
  expect(pos.products.map(({ name }) => name).sort()).toEqual(['Gula B', 'Kopi A', 'Mie C', 'Teh'])
})

test('the app saves the plain JSON also when the snapshot has no room, and tells of a failure', async () => {
  // The ballast takes up most of the storage, so a snapshot that includes the 50,000-character
  // image no longer fits. The file must be saved all the same.
  await openBackupDialog({
    user: owner,
    products: [{ ...kopi, name: 'Kopi ☕', image: 'x'.repeat(50_000) }],
    storage: { ballast: 'x'.repeat(5_160_000) },
  })
  const save = vi.fn((_base64: string) => 'OK')
  vi.stubGlobal('NativeFileBridge', { saveBase64FileToDownloads: save })
  await downloadDatabaseBackup()
  // atob gives one character per byte, so the bytes are rebuilt and decoded as UTF-8; otherwise
  // "☕" would come out garbled.
  const bytes = Uint8Array.from(atob(save.mock.lastCall?.[0] ?? ''), (letter) => letter.charCodeAt(0))
  // With ignoreBOM the decoder keeps a byte order mark in the text, and JSON.parse would fail on
  // it. The test thus also proves that the file has none.
  expect(JSON.parse(new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes)).products[0].name).toBe('Kopi ☕')
  expect(isVisible('vel-backup-autodetect-box')).toBe(false)

  // The bridge reports failure by its return value and does not throw, so the text has to be
  // examined.
  save.mockReturnValue('ERROR: penuh')
  await downloadDatabaseBackup()
  expect(toastText()).toMatch(/^Gagal menyimpan file/)

  pos.saveCurrentUser({ ...cashier })
  await downloadDatabaseBackup()
  // The count stays at two, from the owner's two downloads: a cashier's attempt never reaches the
  // bridge.
  expect(save).toHaveBeenCalledTimes(2)
})

test("a full restore deletes around what it adds, and around another store's debts", async () => {
  const debts = (...ids: string[]) => ids.map((id) => ({ id, synced: true }))
  // The ids leave gaps on purpose: C will belong to another store and E will come from the file,
  // so the records to delete lie on both sides of each.
  await openBackupDialog({ user: owner, kasbonRecords: debts('A', 'B', 'D', 'F', 'G') })
  // Written straight to the object store, because this debt belongs to store STR-B and not to the
  // open shop.
  await pos._getPosDB()?.putMany('kasbon_records', [normalizeKasbonRecord({ id: 'C', synced: true }, 'STR-B')])
  await reloadShop()
  await applySmartRestore({ ...ONLY_GULA, kasbonRecords: debts('E') }, 'full')
  // A, B, D, F and G are gone. Deleting the whole range from A to G would have taken C and E too.
  expect(await stored('kasbonRecords')).toMatchObject(debts('C', 'E'))
})
