import { randomInt } from 'node:crypto'
import type { Transaction } from '@electric-sql/pglite'
import type { Endpoint } from '../database/endpoint.js'
import { isPhone, toInternationalPhone } from './phone.js'
import { hashPin, pinMatchesHash } from './pins.js'
import { endSessions } from './sessions.js'

export interface StoreAccount {
  store_id: string
  store_name: string
  whatsapp: string | null
  owner_email: string | null
  created_at: Date
  pin_hash: string | null
}

/** What a store signs up with: a number and an address, either may be empty. */
export interface Contact {
  phone: string
  email: string
}

export interface NewStore extends Contact {
  id?: string
  name: string
  pin: string
}

const ID_CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'
const RESERVED_IDS = ['STR-MAIN', 'STR-DEMO']

/** The store accounts, which the database keeps equal on both endpoints. */
export class StoreAccounts {
  onSessionsEnded: (storeId: string, keptDevice: string) => void = () => {}

  constructor(private readonly primary: Endpoint) {}

  /** Whoever an identifier may mean: a store id, an e-mail address or phone number, or a store name, in this order. */
  async find(identifier: string): Promise<StoreAccount[]> {
    const text = identifier.trim().toLowerCase()
    if (!text) return []
    const accounts = await this.primary.run(listAccounts)
    const contact = { phone: isPhone(text) ? toInternationalPhone(text) : '', email: text }
    const meanings: ((account: StoreAccount) => boolean)[] = [
      (account) => account.store_id.toLowerCase() === text,
      (account) => belongsTo(account, contact),
      (account) => account.store_name.toLowerCase() === text,
    ]
    return meanings.map((means) => accounts.filter(means)).find((found) => found.length > 0) ?? []
  }

  /** A store may write any number into its account, so several can have the same. */
  async findByContact(contact: Contact): Promise<StoreAccount[]> {
    const accounts = await this.primary.run(listAccounts)
    return accounts.filter((account) => belongsTo(account, contact))
  }

  /** Answers nothing when the number or the address already has an account. */
  async create(store: NewStore): Promise<StoreAccount | undefined> {
    const pinHash = await hashPin(store.pin)
    return this.primary.run(async (tx) => {
      const accounts = await listAccounts(tx)
      if (accounts.some((account) => belongsTo(account, store))) return undefined
      const { rows } = await tx.query<StoreAccount>(
        `insert into store_licenses(store_id, store_name, whatsapp, owner_email, pin_hash)
         values ($1, $2, $3, $4, $5) returning *`,
        [store.id ?? newStoreId(accounts), store.name, store.phone || null, store.email || null, pinHash],
      )
      return rows[0]
    })
  }

  /**
   * A phone number given with the PIN replaces the account's own. Another PIN than before ends all sessions, but for
   * those of the device that sets it.
   */
  async setPin(storeId: string, pin: string, { phone = '', deviceId = '' } = {}): Promise<void> {
    const [account] = await this.find(storeId)
    const isNew = !(await pinMatchesHash(pin, account?.pin_hash ?? null))
    const pinHash = await hashPin(pin)
    await this.primary.run(async (tx) => {
      await tx.query(
        `update store_licenses set pin_hash = $2, whatsapp = coalesce(nullif($3, ''), whatsapp), updated_at = now()
         where store_id = $1`,
        [storeId, pinHash, phone],
      )
      if (isNew) await endSessions(tx, storeId, deviceId)
    })
    if (isNew) this.onSessionsEnded(storeId, deviceId)
  }

  async noteLogin(storeId: string): Promise<void> {
    await this.primary.run((tx) =>
      tx.query('update store_licenses set last_login_at = now() where store_id = $1', [storeId]),
    )
  }
}

async function listAccounts(tx: Transaction): Promise<StoreAccount[]> {
  const { rows } = await tx.query<StoreAccount>(
    'select store_id, store_name, whatsapp, owner_email, created_at, pin_hash from store_licenses order by id',
  )
  return rows
}

function belongsTo({ whatsapp, owner_email }: StoreAccount, { phone, email }: Contact): boolean {
  const hasPhone = phone !== '' && toInternationalPhone(whatsapp ?? '') === phone
  return hasPhone || (email !== '' && owner_email?.toLowerCase() === email.toLowerCase())
}

function newStoreId(accounts: StoreAccount[]): string {
  const taken = [...RESERVED_IDS, ...accounts.map((account) => account.store_id)]
  while (true) {
    const id = `STR-${Array.from({ length: 4 }, () => ID_CHARACTERS[randomInt(ID_CHARACTERS.length)]).join('')}`
    if (!taken.includes(id)) return id
  }
}
