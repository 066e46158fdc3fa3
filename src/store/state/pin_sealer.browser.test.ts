/*
 * These tests check that sealing replaces each PIN held as text by its digest, wherever a copy
 * lies, and changes nothing else, even when it is interrupted or a PIN changes meanwhile. Most
 * compare the object store, localStorage and the page before and after a round, through
 * `everything` and `pinsAsText`. `revealPin` then shows that the vault can still give the typed
 * PIN back for a digest.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  cashier,
  failNextWrite,
  owner,
  reloadShop,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { pinDigest, pinMatches } from '../../domain/index.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { emptyVault, revealPin } from '../disk/pin_vault.js'
import { forgetStore } from './forget_store.js'
import { startSealingPins } from './pin_sealer.js'
import { pos } from './pos.js'
import { readStoreAccount } from './repairs/pos_heal.js'

/**
 * In the order of the employees, since the first test compares the revealed PINs with this list by
 * position.
 */
const PINS = [owner.pin, cashier.pin, storeHead.pin]

async function everything(): Promise<string> {
  const onDisk = [await stored('employees'), await indexedDbHelper.getAll('settings')]
  // Sorted, so that two snapshots don't differ merely by the order of the keys.
  return JSON.stringify([onDisk, Object.entries(localStorage).sort(), pos.employees, pos.settings, pos.currentUser])
}

async function pinsAsText(pins = PINS): Promise<string[]> {
  // The texts of localStorage are JSON within JSON, with escaped quotes. Without the backslashes
  // one search finds a PIN at both depths, and the quotes keep it from matching digits inside a
  // longer number.
  const text = (await everything()).replaceAll('\\', '')
  return pins.filter((pin) => text.includes(`"${pin}"`))
}

function withoutCipher(): void {
  vi.stubGlobal('crypto', {})
  onTestFinished(() => void vi.unstubAllGlobals())
}

function ownerPins(): unknown[] {
  return [readStoreAccount()?.pin, pos.settings.supervisorPin, pos.settings.cosPin, pos.employees[0]?.pin]
}

test('every PIN gives way to its digest, and nothing else changes', async () => {
  await testShop()
  const [before, revision] = [await everything(), pos.revisionOf('employees')]
  await startSealingPins(pos)
  // The closing quote may have a backslash before it, as in the nested texts of localStorage.
  const quotedPin = new RegExp(`(?<=")(${PINS.join('|')})(?=\\\\?")`, 'g')
  expect(await everything()).toBe(before.replace(quotedPin, (pin) => pinDigest(pin)))
  expect(pos.revisionOf('employees')).toBe(revision)
  expect(await Promise.all(pos.employees.map(({ pin }) => revealPin(pin)))).toEqual(PINS)
})

test('a PIN that is changed while the vault is busy stays changed, and is sealed in its turn', async () => {
  await testShop()
  const { encrypt } = crypto.subtle
  // The round has collected the PINs by now, so it doesn't know 9753 and leaves it as text. The
  // save asks for another round, which nobody awaits here; hence the polling below.
  vi.spyOn(crypto.subtle, 'encrypt').mockImplementationOnce(async (...args) => {
    await pos.saveRecords({ employees: [{ ...cashier, pin: '9753' }] })
    return encrypt.apply(crypto.subtle, args)
  })
  await startSealingPins(pos)
  await expect.poll(() => pinsAsText([...PINS, '9753'])).toEqual([])
  expect(await revealPin((await stored('employees'))[1]?.pin)).toBe('9753')
})

test("another tab's new PIN outlives this tab's sealing and its next save", async () => {
  await testShop()
  // Written past `pos`, as another tab would do it: the page still has the old PIN, and its save
  // must not put that back.
  await indexedDbHelper.put('employees', { ...cashier, pin: '9753' })
  await startSealingPins(pos)
  await pos.saveEmployees()
  expect((await stored('employees'))[1]?.pin).toBe(pinDigest('9753'))
})

// The copies are touched only after the vault has taken the PINs, so a failure up to then leaves
// the text everywhere and sign-in works as before.
test.each([
  ['the vault refuses', () => failNextWrite()],
  ['the vault forgets', () => vi.spyOn(crypto.subtle, 'decrypt').mockRejectedValue(new Error('No such key.'))],
  ['there is no cipher', withoutCipher],
])('when %s, all stays as it was', async (_, arrange) => {
  await testShop()
  const before = await everything()
  arrange()
  await startSealingPins(pos)
  expect(await everything()).toBe(before)
})

test.each([
  ['a power cut', () => withPowerCut(() => startSealingPins(pos))],
  [
    'a refused write',
    () => {
      // The object store comes last in a round, so the page and the mirrors have their digests
      // when this write is refused.
      failNextWrite('employees')
      return startSealingPins(pos).then(reloadShop)
    },
  ],
])('after %s, the next start finishes the work and has nothing to send', async (_, interrupt) => {
  await testShop()
  await interrupt()
  // Makes sure that the interruption did leave text behind; otherwise the rest would prove
  // nothing.
  expect(await pinsAsText()).not.toEqual([])
  await startSealingPins(pos)
  expect(await pinsAsText()).toEqual([])
  expect(await Promise.all(ownerPins().map(revealPin))).toEqual(Array(4).fill(owner.pin))
  // Neither round may make a record newer or unsent, or the sync would send PINs that nobody has
  // changed.
  expect([pos._employeesDirty, pos._settingsDirty, pos.employees[0]?.updatedAt]).toEqual([
    false,
    false,
    owner.updatedAt,
  ])
})

test("the owner's new PIN outlives a power cut that brings the former digest back", async () => {
  await testShop()
  await startSealingPins(pos)
  await withPowerCut(async () => {
    await pos.batch(() => void pos.syncOwnerPinEverywhere('135790'))
    // Awaited, so the new PIN is sealed before the power cut takes back what localStorage had.
    await pos.pinSealer?.seal()
  })
  expect(await Promise.all(ownerPins().map(revealPin))).toEqual(Array(4).fill('135790'))
})

test('a lost vault locks nobody out, and the typed PIN refills it without counting as a change', async () => {
  await testShop()
  await startSealingPins(pos)
  await emptyVault()
  // A digest is enough to check a typed PIN, but only the vault can turn it back into one.
  expect(ownerPins().every((pin) => pinMatches(owner.pin, pin))).toBe(true)
  expect(await revealPin(readStoreAccount()?.pin)).toBeUndefined()

  // The same PIN again, as after a successful sign-in: the vault learns it, while the records stay
  // unedited.
  pos.syncOwnerPinEverywhere(owner.pin)
  await expect.poll(() => pinsAsText()).toEqual([])
  expect(await revealPin(readStoreAccount()?.pin)).toBe(owner.pin)
  expect([pos._employeesDirty, pos._settingsDirty, pos.employees[0]?.updatedAt]).toEqual([
    false,
    false,
    owner.updatedAt,
  ])
})

test('the wipe empties the vault', async () => {
  await testShop()
  await startSealingPins(pos)
  await forgetStore()
  // Asked by the digest itself, so the answer doesn't depend on a record that the wipe may have
  // removed.
  expect(await revealPin(pinDigest(cashier.pin))).toBeUndefined()
})
