import { attempt } from '../../attempt.js'
import { isPlainObject, type PlainRecord, pinDigest, STORAGE_KEYS, toTrimmedText } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { resultOf, runTransaction } from '../disk/database.js'
import { readJson, writeIfRoom } from '../disk/key_value.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { hasVault, keepPins, revealPin } from '../disk/pin_vault.js'
import type { POSStore } from './pos_state.js'
import { SETTINGS_ENTRY } from './stored_settings.js'

/*
 * Sealing is no save: each copy of a PIN changes its form where it lies, and nothing is carried from one copy to
 * another. So no record becomes newer or unsent, a PIN changed meanwhile stays, and any step may fail or be forgotten.
 */

const PIN_FIELDS = ['pin', 'supervisorPin', 'cosPin', 'ownerPin']
const PIN_KEYS = [STORAGE_KEYS.EMPLOYEES, STORAGE_KEYS.SETTINGS, STORAGE_KEYS.LICENSE, STORAGE_KEYS.LEGACY_LICENSE]

/** PINs as they were typed, by the form in which the records have them. */
type TypedPins = ReadonlyMap<string, string>

/** Seals what the start has found, and from then on what is saved. */
export function startSealingPins(pos: POSStore): Promise<void> {
  pos.pinSealer = new PinSealer(pos)
  return pos.pinSealer.seal()
}

/** Moves the PINs that the device holds as text into the vault, and leaves their digests in their place. */
export class PinSealer {
  readonly #pos: POSStore
  #lastRound = Promise.resolve()
  #isRoundWaiting = false

  constructor(pos: POSStore) {
    this.#pos = pos
  }

  /** Never rejects: what stays text works as well, and the next change or start tries again. */
  seal(): Promise<void> {
    if (this.#isRoundWaiting || !hasVault()) return this.#lastRound
    this.#isRoundWaiting = true
    this.#lastRound = this.#lastRound.then(async () => {
      await this.#pos.loaded.documents
      this.#isRoundWaiting = false
      await attempt('[PinVault]', () => sealPins(this.#pos))
    })
    return this.#lastRound
  }

  /** For a PIN that was typed and found right: a vault that has been lost has no other way to learn it. */
  async refill(pin: string): Promise<void> {
    if (hasVault()) await attempt('[PinVault]', () => keepPins([pin]))
  }
}

async function sealPins(pos: POSStore): Promise<void> {
  const [employees, settings] = await Promise.all([
    indexedDbHelper.getAll('employees'),
    indexedDbHelper.get('settings', SETTINGS_ENTRY),
  ])
  const copies = [employees, settings?.value, ...PIN_KEYS.map((key) => readJson(key)), ...copiesInPage(pos)]
  const pins = await findUnsealed(copies.flatMap(recordsOf))
  if (pins.size === 0) return
  await keepPins([...pins.values()])

  for (const copy of copiesInPage(pos)) putDigests(copy, pins)
  for (const key of PIN_KEYS) {
    const mirror = readJson(key)
    if (putDigests(mirror, pins)) writeIfRoom(key, JSON.stringify(mirror))
  }
  await sealObjectStore(pins)
}

/** Text, and digests made with another salt: no typed PIN would match those, and offline nobody could sign in. */
async function findUnsealed(records: readonly PlainRecord[]): Promise<TypedPins> {
  const pins = new Map<string, string>()
  for (const stored of new Set(records.flatMap((record) => PIN_FIELDS.map((field) => toTrimmedText(record[field]))))) {
    const pin = await revealPin(stored)
    if (pin && pinDigest(pin) !== stored) pins.set(stored, pin)
  }
  return pins
}

/** With what the page knows to be stored, or its next save would take the digest for an edit. */
function copiesInPage({ employees, settings, currentUser }: POSStore): unknown[] {
  const baseline = indexedDbHelper.baselineOf('employees')
  const saved = employees.map(({ nik }) => baseline.copyOf(nik))
  return [employees, saved, settings, currentUser, lookup('authStore')?.currentUser]
}

async function sealObjectStore(pins: TypedPins): Promise<void> {
  const { db } = indexedDbHelper
  if (!db) return
  await runTransaction(db, ['employees', 'settings'], 'strict', async (transaction) => {
    const [employees, settings] = [transaction.objectStore('employees'), transaction.objectStore('settings')]
    for (const employee of await resultOf(employees.getAll())) if (putDigests(employee, pins)) employees.put(employee)
    const entry: unknown = await resultOf(settings.get(SETTINGS_ENTRY))
    if (isPlainObject(entry) && putDigests(entry.value, pins)) settings.put(entry)
  })
}

/** In place, in a record or a list, and only for the PINs that the vault has taken. Answers whether there was one. */
function putDigests(copy: unknown, pins: TypedPins): boolean {
  let hasChanged = false
  for (const record of recordsOf(copy)) {
    for (const field of PIN_FIELDS) {
      const pin = pins.get(toTrimmedText(record[field]))
      if (!pin) continue
      record[field] = pinDigest(pin)
      hasChanged = true
    }
  }
  return hasChanged
}

function recordsOf(copy: unknown): PlainRecord[] {
  return [copy].flat().filter(isPlainObject)
}
