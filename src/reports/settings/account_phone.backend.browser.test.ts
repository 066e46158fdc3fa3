/*
 * Changes the receipt's phone number through the profile dialog and checks when it also becomes
 * the number the store signs in with. Each test compares the account's row in the backend, read
 * after a sync, with the settings on the device. The number has to pass a question and then the
 * owner's PIN, may be kept for the receipt alone, and must not arrive through a restored file.
 */
import { expect, test } from 'vitest'
import { TEST_STORE } from '../../../test/support/backend.js'
import {
  answerConfirm,
  approveAs,
  click,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { kopi, owner, reloadShop, STORE_ID, storeHead } from '../../../test/support/shop.js'
import { syncedShop, syncNow } from '../../../test/support/sync.js'
import { toInternationalPhone } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../../sync/account/account_record.js'
import { applySmartRestore } from '../backup/file_restore.js'

const COUNTER = '0813-3333-4444'

/** What the store signs in with, where it is kept. */
async function accountIn(primary: Awaited<ReturnType<typeof syncedShop>>['primary']) {
  // The sync comes first so that pending settings have been sent before the row is read, and the
  // flag shows that none are still waiting.
  await syncNow()
  expect(pos._settingsDirty).toBe(false)
  const [row] = await primary.rows('store_licenses')
  return [row?.store_name, row?.whatsapp]
}

async function saveProfileWith(phone: string): Promise<void> {
  callGlobal('openVelModal', 'vel-modal-profile')
  fill('vel-profile-phone', phone)
  click('[data-pos-action="save-vel-profile"]')
  // The dialog closes only after the click has been handled, so the settings are read once it is
  // gone.
  await expect.poll(() => isVisible('vel-modal-profile')).toBe(false)
  expect(pos.settings.storePhone).toBe(phone)
}

test("the receipt's number signs the store in only after its owner's PIN, which a signed-in owner types too", async () => {
  const { primary } = await syncedShop({ user: owner })
  mountPage()
  const before = await accountIn(primary)
  await saveProfileWith(COUNTER)
  await answerConfirm('yes')
  // The PIN of a store head is refused and the prompt stays open, so it has to be cancelled before
  // the save can go on to its warning.
  await expect(approveAs(storeHead)).rejects.toThrow('PIN OWNER')
  click('[data-pos-action="cancel-supervisor-auth"]')
  await expect.poll(toastText).toContain('masih yang lama')
  expect(await accountIn(primary)).toEqual(before)

  // The profile has the number by now, and the account still doesn't.
  await saveProfileWith(COUNTER)
  await answerConfirm('yes')
  expect(await approveAs(owner)).toContain('081333334444 untuk masuk dan reset PIN')
  // This is set only after the PIN is accepted, so it is polled for. The reload that follows,
  // before any sync, proves that the pending number survives on the device.
  await expect.poll(() => pos.settings.newAccountPhone).toBe(toInternationalPhone(COUNTER))
  await reloadShop()
  expect(await accountIn(primary)).toEqual([before[0], toInternationalPhone(COUNTER)])
  expect(getStoreAccount()?.ownerPhone).toBe(toInternationalPhone(COUNTER))

  // Another till has given the account a newer number since.
  await primary.sql(`update store_licenses set whatsapp = '6281100001111'`)
  // The settings still carry the number approved here, and saving them again must not put it back
  // over the newer one.
  await pos.saveSettings()
  expect(await accountIn(primary)).toEqual([before[0], '6281100001111'])
})

test('a number that is for the receipt alone is asked about once', async () => {
  const { primary } = await syncedShop({ user: owner })
  mountPage()
  const before = await accountIn(primary)
  await saveProfileWith(COUNTER)
  expect(await answerConfirm('no')).toContain('081333334444 juga untuk masuk')
  await expect.poll(() => pos.settings.receiptOnlyPhone).toBe(toInternationalPhone(COUNTER))
  // The first number matches the one kept for the receipt. The second text holds two numbers, so
  // it isn't a single mobile number and is only printed.
  for (const phone of [COUNTER, '0812-1111-2222 / 0813-3333-4444']) {
    await saveProfileWith(phone)
    expect([document.querySelector('dialog:modal'), await accountIn(primary)]).toEqual([null, before])
  }
})

test.for(['smart', 'full'])(
  "a %s restore of another shop's file leaves the store its name and number",
  async (mode) => {
    const { primary } = await syncedShop({ user: owner })
    mountPage()
    const before = await accountIn(primary)
    // The file also carries a newAccountPhone, which would change the sign-in number if the
    // restore took it over.
    const settings = { storeId: 'STR-LAIN', storeName: 'Toko Teman', storePhone: COUNTER, newAccountPhone: COUNTER }
    expect(await applySmartRestore({ settings, products: [kopi] }, mode)).toBe(true)
    // A function, because the same three places are read after the restore and again after the
    // reload. The header shows the name in capitals.
    const shown = () => [textOf('top-header-store-name'), pos.settings.storeName, getStoreAccount()?.clientName]
    const names = [TEST_STORE.name.toUpperCase(), TEST_STORE.name, TEST_STORE.name]
    expect(shown()).toEqual(names)
    expect(await accountIn(primary)).toEqual(before)
    await reloadShop()
    expect([shown(), pos.settings.storeId]).toEqual([names, STORE_ID])
  },
)
