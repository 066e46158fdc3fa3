/*
 * Plays logouts and changes of store on a till page against a test backend, and checks what is
 * left in memory, on disk and on the backend. The setup leaves one unsent sale, which by itself is
 * enough to stop an ordinary logout and bring up the sync guard. Tests that need to get past that
 * point send the sale, mark it as synced or force the logout. Many refusals end in
 * expectNothingLost, so a stopped logout must leave both the sale and the account in place.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { TEST_STORE, testBackend } from '../../../test/support/backend.js'
import { typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
  answerInWriting,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { storedPin } from '../../../test/support/pins.js'
import { cashier, owner, reloadShop, stored, storeHead, testShop } from '../../../test/support/shop.js'
import { pinDigest, STORAGE_KEYS } from '../../domain/index.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import { indexedDbHelper } from '../../store/disk/object_store.js'
import { guestSettings } from '../../store/state/guest_settings.js'
import { pos } from '../../store/state/pos.js'
import { repairSettings } from '../../store/state/repairs/settings_repair.js'
import { connectionManager } from '../connection/connection_manager.js'
import { storeAuthService } from '../connection/store_auth.js'
import { syncToSupabase } from '../cycle/sync_cycle.js'
import { storeAccountModalWidget as widget } from '../sign_in/widget.js'
import { getStoreAccount } from './account_record.js'
import {
  finalizeStoreLogout,
  forceLogoutStoreAccountWithOwnerPin,
  logoutStoreAccount,
  resetStoreToCleanSlate,
} from './logout.js'
import { verifyLocalOwnerPinForForceLogout } from './owner_account.js'

let backend: Awaited<ReturnType<typeof testBackend>>

/** A till with one sale that the backend hasn't heard of. Nothing is sent unless the test asks for it. */
beforeEach(async () => {
  backend = await testBackend()
  // The connection and the session outlive a test, so both are put back before the shop is set up.
  connectionManager.switchToPrimary()
  storeAuthService.clear()
  onTestFinished(() => {
    vi.restoreAllMocks()
  })
  await testShop({
    transactions: [{ id: 'TRX-1', klerkId: 'KLR-1', synced: false }],
    settings: { paperWidth: '80mm', autoPrintReceipt: false, bankAccountNumber: '123' },
  })
  mountPage()
})

async function expectNothingLost(): Promise<void> {
  // One sale in memory and one on disk: a logout that had emptied just one of the two would show
  // here.
  expect([pos.transactions.length, (await stored('transactions')).length]).toEqual([1, 1])
  expect(getStoreAccount()?.storeId).toBe(TEST_STORE.id)
}

test('a logout sends what is waiting first, and leaves only the settings of the hardware', async () => {
  // False means only that the logout hasn't happened yet: the guard is open, and its main button
  // sends the sale before the questions come.
  expect(await logoutStoreAccount()).toBe(false)
  expect(isVisible('sync-guard-pending-list')).toBe(true)
  click('btn-sync-guard-primary')
  await answerConfirm('yes')
  expect(await approveAs(owner)).toContain(TEST_STORE.id)
  await expect.poll(toastText).toContain('Anda telah keluar dari akun toko')
  expect(await backend.primary.rows('transactions')).toHaveLength(1)
  expect(isVisible('modal-activation-lock')).toBe(true)
  // The reload builds the state from storage again, so the settings below are those that were
  // written and not leftovers in memory.
  await reloadShop()
  expect(pos.settings).toMatchObject({ storeId: 'STR-GUEST', paperWidth: '80mm', autoPrintReceipt: false })
  expect(pos.settings.bankAccountNumber).not.toBe('123')
  // Neither the store's id nor its PIN may remain in either browser storage, be it in a key or in
  // a value.
  expect(JSON.stringify([localStorage, sessionStorage])).not.toMatch(new RegExp(`${TEST_STORE.id}|${TEST_STORE.pin}`))
})

test('a store whose records could not be read is not left, though the disk answers again by then', async () => {
  // With the database closed, the copy in localStorage gone and each new opening failing, the
  // start finds no sales, although the database still holds one.
  indexedDbHelper.close()
  localStorage.removeItem('drovi_pos_transactions')
  const opening = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('FILE_ERROR_NO_SPACE', 'UnknownError')
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  pos.start()
  await pos.loaded.all
  // The disk works again from here, so the refusal has to rest on what the failed load left noted
  // and not on a new try.
  opening.mockRestore()
  expect(await logoutStoreAccount()).toBe(false)
  await expect(resetStoreToCleanSlate('STR-B', 'Toko B')).rejects.toThrow('belum terbaca')
  expect(toastText()).toContain('Data toko belum terbaca seluruhnya')
  expect(await stored('transactions')).toHaveLength(1)
})

// Each row names a failure, a way to cause it and the status the guard must show. The refused sale
// answers with 200 letters, and the status keeps 147 characters and three dots, 150 in all.
test.for([
  ['offline', () => vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false), /^Perangkat sedang offline/],
  ['with only the mirror', () => backend.primary.loseRequests(), /^Data sudah tersimpan ke Cloud Cadangan/],
  [
    'with a refused sale',
    () => backend.primary.refuse({ method: 'POST', path: '/rest/v1/transactions' }, 400, { message: 'x'.repeat(200) }),
    /^Sebagian data gagal tersinkron: .{147}\.\.\.$/,
  ],
] as const)('%s, the guard says why the logout must wait', async ([, fail, reason]) => {
  await fail()
  connectionManager.lastHealthCheck = 0
  await logoutStoreAccount()
  await widget.handleSyncGuardPrimaryAction()
  expect(textOf('sync-guard-status')).toMatch(reason)
  await expectNothingLost()
})

test('after the PIN was changed elsewhere, the new one renews the session and the logout goes on', async () => {
  const till = await backend.primary.signIn()
  // Another till changes the PIN on the backend, so the PIN this device has stored no longer
  // renews its session.
  await till.call('set_store_pin', { p_store_id: TEST_STORE.id, p_pin: '975310', p_phone: '' })
  await logoutStoreAccount()
  await widget.handleSyncGuardPrimaryAction()
  expect(textOf('sync-guard-title')).toBe('Perbarui Sesi Cloud')
  fill('sync-guard-pin-input', TEST_STORE.pin)
  await widget.handleSyncGuardPrimaryAction()
  expect(textOf('sync-guard-status')).toBe('PIN Toko salah.')

  // The refused PIN is typed over.
  typeKeys('975310')
  click('btn-sync-guard-primary')
  // The no stops the logout at its question. The sale has reached the backend by then, since
  // sending comes first.
  expect(await answerConfirm('no')).toContain('Apakah Anda yakin ingin keluar')
  expect(await backend.primary.rows('transactions')).toHaveLength(1)
  // The new PIN must replace the old one in both the account and the settings.
  expect([getStoreAccount()?.pin, pos.settings.supervisorPin]).toEqual([storedPin('975310'), storedPin('975310')])
})

test('Enter asks for the forced logout, and a no leaves neither the PIN nor a loss', async () => {
  await logoutStoreAccount()
  click('btn-sync-guard-toggle-emergency')
  typeKeys(TEST_STORE.pin, 'Enter')
  expect(await answerConfirm('no')).toContain('DIHAPUS PERMANEN')
  expect(fieldValue('sync-guard-pin-input')).toBe('')
  await expectNothingLost()
})

test("the owner's PIN is never asked for in the clear", async () => {
  await logoutStoreAccount()
  click('btn-sync-guard-toggle-emergency')
  // The PIN field is empty here, so the button has to ask for the PIN in a dialog of its own.
  click('btn-sync-guard-emergency')
  expect(element('dialog[open] input')).toHaveAttribute('type', 'password')
  expect(await answerInWriting(TEST_STORE.pin)).toContain('Masukkan PIN OWNER')
  expect(await answerConfirm('no')).toContain('DIHAPUS PERMANEN')
  await expectNothingLost()
})

test('a store is not left before its drawer is counted, and the question names what only this device has', async () => {
  // The sale is sent but belongs to no closing, so the unsent check passes and the drawer check is
  // the one that refuses.
  await testShop({ transactions: [{ id: 'TRX-1', cashierNik: cashier.nik, klerkId: null, synced: true }] })
  expect(await logoutStoreAccount()).toBe(false)
  expect(toastText()).toContain('Tutup shift dulu (Klerk [F8])')
  await expect(resetStoreToCleanSlate('STR-LAIN', 'Toko Lain')).rejects.toThrow('uang di laci belum dihitung')
  await expectNothingLost()
  await klerkRepository.saveClosing(0)
  // The closing just saved is unsent itself, so this logout opens the guard once more before the
  // question.
  await logoutStoreAccount()
  click('btn-sync-guard-primary')
  expect(await answerConfirm('yes')).toMatch(/teks struk, QRIS .+ aturan poin, dan promo/)
  await approveAs(owner)
  await expect.poll(toastText).toContain('Anda telah keluar dari akun toko')
})

test('after five wrong PINs the forced logout waits ten seconds, also for the right one', async () => {
  // Only Date is faked. Dialogs and polls still run on real timers, and the test can move the
  // clock without waiting.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  for (let tries = 0; tries < 5; tries++) expect(await forceLogoutStoreAccountWithOwnerPin('000000')).toBe(false)
  expect(toastText()).toContain('hanya dapat dilakukan dengan PIN OWNER')
  // The pause has to outlast a reload, and it is checked before the PIN, so the right one is
  // refused as well.
  await reloadShop()
  expect(await forceLogoutStoreAccountWithOwnerPin(TEST_STORE.pin)).toBe(false)
  expect(toastText()).toBe('❌ Terlalu banyak PIN salah. Coba lagi dalam 10 detik.')
  vi.setSystemTime(Date.now() + 10_000)
  // The logout waits for its question, so the answer has to run beside it; awaiting the call first
  // would hang.
  await Promise.all([forceLogoutStoreAccountWithOwnerPin(TEST_STORE.pin), answerConfirm('no')])
  await expectNothingLost()
})

test("guest settings that a slow tab has saved over a sign-in don't rename the store", () => {
  const account = { storeId: 'STR-BARU', clientName: 'Toko Baru', activeSlot: 'K1' } as const
  // The account decides here: its storeId and clientName replace the guest values in the settings.
  expect(repairSettings(guestSettings({}), account)).toMatchObject({ storeId: 'STR-BARU', storeName: 'Toko Baru' })
})

test("only the owner's PIN forces a logout, by any copy of it", () => {
  // A second copy of the owner's PIN with another value, so two different PINs pass. The digest
  // itself isn't a PIN and fails, like the PINs of the store head and the cashier.
  localStorage.setItem(STORAGE_KEYS.OWNER_PIN_HASH_PREFIX + TEST_STORE.id, pinDigest('864200'))
  const pins = [TEST_STORE.pin, '864200', storeHead.pin, cashier.pin, pinDigest('864200')]
  expect(pins.map(verifyLocalOwnerPinForForceLogout)).toEqual([true, true, false, false, false])
})

test('a device that cannot be emptied keeps all it has, and says so', async () => {
  const { clear } = IDBObjectStore.prototype
  vi.spyOn(IDBObjectStore.prototype, 'clear').mockImplementation(function (this: IDBObjectStore) {
    // One failing object store is enough: the sale must still be on disk even if its own clear had
    // already run.
    if (this.name === 'expenses') throw new DOMException('The disk has failed.', 'UnknownError')
    return clear.call(this)
  })
  expect(await finalizeStoreLogout()).toBe(false)
  expect(toastText()).toBe('Gagal logout: Penyimpanan lokal menolak pembersihan data toko.')
  await expectNothingLost()
})

test('a sync that begins while the device is emptied brings nothing of the store back', async () => {
  expect(await syncToSupabase(false)).toMatchObject({ success: true })
  const empty = indexedDbHelper.clearAllStoreScopedData.bind(indexedDbHelper)
  // The sync is slipped in between emptying the records and clearing the session, when the store's
  // rows could still be fetched.
  vi.spyOn(indexedDbHelper, 'clearAllStoreScopedData').mockImplementation(async () => {
    const isEmpty = await empty()
    await syncToSupabase(false)
    return isEmpty
  })
  expect(await finalizeStoreLogout()).toBe(true)
  expect([...pos.employees, ...(await stored('employees'))].map(({ name }) => name)).not.toContain(owner.name)
})

test("another store can't take the device while a sale is unsent", async () => {
  const other = { store_id: 'STR-LAIN', store_name: 'Toko Lain' }
  await expect(widget.completeStoreTerminalLogin(other, '111111')).rejects.toThrow('Gagal berganti toko')
  await expect(resetStoreToCleanSlate(other.store_id, other.store_name)).rejects.toThrow('Gagal reset toko')
  await expectNothingLost()
})

test("a store is only left by its owner's PIN, also for another one", async () => {
  // With the sale marked as synced, the check for losses lets the change through to the owner's
  // question.
  await pos.saveRecords({ transactions: pos.transactions.map((sale) => ({ ...sale, synced: true })) })
  const switching = widget.completeStoreTerminalLogin({ store_id: 'STR-LAIN', store_name: 'Toko Lain' }, '111111')
  // The expectation is attached before the dialogs are answered, because the promise rejects on
  // the cancel and would otherwise risk counting as an unhandled rejection.
  const refused = expect(switching).rejects.toThrow('masih masuk di toko STR-UJI1')
  expect(await answerConfirm('yes')).toContain('keluar')
  await expect(approveAs(storeHead)).rejects.toThrow('PIN OWNER')
  click('[data-pos-action="cancel-supervisor-auth"]')
  await refused
  await expectNothingLost()
})
