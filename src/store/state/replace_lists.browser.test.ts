/*
 * Checks that a restore survives a competing save and that a refused one leaves no trace in the
 * stored stamp. Both tests go through the real database helper.
 */
import { expect, test } from 'vitest'
import { reloadShop, testShop } from '../../../test/support/shop.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { pos } from './pos.js'
import { missedReplacement, replaceLists } from './replace_lists.js'

test('restored settings outlast a save of the former ones that comes during the restore', async () => {
  await testShop({ settings: { storeAddress: 'Lama' } })
  let save: Promise<unknown> | undefined
  await replaceLists(pos, () => {
    // The clock may not have moved on by itself.
    pos.settingsSavedAt.latest += 1_000
    pos.settings.cashierName = 'Rina'
    // Started inside the plan, after replaceLists has noted the last save time; the changed time
    // makes it save the restored settings once more.
    save = pos.saveSettings()
    return { lists: {}, settings: { ...pos.settings, storeAddress: 'Baru' } }
  })
  // Without this wait the reload could come before the competing save has ended.
  await save
  await reloadShop()
  expect(pos.settings.storeAddress).toBe('Baru')
})

test('a restore that its plan refuses does not make the next start distrust the mirrors', async () => {
  await testShop()
  expect(await replaceLists(pos, () => ({ error: 'Tidak' }))).toEqual({ success: false, error: 'Tidak' })
  expect(await missedReplacement(indexedDbHelper)).toBeUndefined()
})
