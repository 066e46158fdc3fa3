import { isPinDigest, pinDigest, Turns, toTrimmedText } from '../../domain/index.js'
import { resultOf, runTransaction } from './database.js'
import { VAULT_DB_NAME, VAULT_STORE } from './schema.js'

/*
 * The PINs as they were typed, for the backend, which takes no digests. An entry is found by its digest and belongs to
 * nobody, so whichever copy of a record survives a power cut or a second tab finds its own PIN.
 */

interface VaultEntry {
  digest: string
  /** One for each entry, so that two tabs never have to agree on a key. */
  key: CryptoKey
  iv: Uint8Array<ArrayBuffer>
  ciphertext: ArrayBuffer
}

const CIPHER = 'AES-GCM'

const turns = new Turns()

/** A page on plain HTTP has no cipher. */
export function hasVault(): boolean {
  return Boolean(globalThis.crypto?.subtle && globalThis.indexedDB)
}

/** Rejects unless every PIN is on the disk and has been read back from there. */
export function keepPins(pins: readonly string[]): Promise<void> {
  return withVault(async (db) => {
    const entries = await Promise.all(pins.map(encrypt))
    await runTransaction(db, [VAULT_STORE], 'strict', (transaction) => {
      for (const entry of entries) transaction.objectStore(VAULT_STORE).put(entry)
    })
    for (const pin of pins) {
      if ((await readPin(db, pinDigest(pin))) !== pin) throw new Error('Brankas PIN tidak dapat dibaca kembali.')
    }
  })
}

/** A stored PIN as it was typed, for sending only. Nothing for a digest that the vault can't open. */
export async function revealPin(credential: unknown): Promise<string | undefined> {
  const stored = toTrimmedText(credential)
  if (!isPinDigest(stored)) return stored || undefined
  if (!hasVault()) return undefined
  try {
    return await withVault((db) => readPin(db, stored))
  } catch (error) {
    console.warn('[PinVault] PIN tidak dapat dibuka:', error)
    return undefined
  }
}

export async function emptyVault(): Promise<void> {
  if (!hasVault()) return
  await withVault((db) =>
    runTransaction(db, [VAULT_STORE], 'strict', (transaction) => transaction.objectStore(VAULT_STORE).clear()),
  )
}

/** In turns, so that a PIN on its way in can't arrive after the wipe. */
function withVault<Result>(work: (db: IDBDatabase) => Promise<Result>): Promise<Result> {
  return turns.take(async () => {
    const opening = indexedDB.open(VAULT_DB_NAME, 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore(VAULT_STORE, { keyPath: 'digest' })
    const db = await resultOf(opening)
    return work(db).finally(() => db.close())
  })
}

async function encrypt(pin: string): Promise<VaultEntry> {
  const key = await crypto.subtle.generateKey({ name: CIPHER, length: 256 }, false, ['encrypt', 'decrypt'])
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const ciphertext = await crypto.subtle.encrypt({ name: CIPHER, iv }, key, new TextEncoder().encode(pin))
  return { digest: pinDigest(pin), key, iv, ciphertext }
}

async function readPin(db: IDBDatabase, digest: string): Promise<string | undefined> {
  const entry: VaultEntry | undefined = await resultOf(db.transaction(VAULT_STORE).objectStore(VAULT_STORE).get(digest))
  if (!entry) return undefined
  const { key, iv, ciphertext } = entry
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: CIPHER, iv }, key, ciphertext))
}
