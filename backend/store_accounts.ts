/*
 * Keeps the store accounts in the store_licenses tables of two endpoints. A change is written to
 * one endpoint in a transaction of its own and then carried to the other by copy, so the two can
 * differ for a moment, or for longer if the process stops in between; repairMirror closes that
 * gap. Lookups read the whole list of accounts and compare in memory, where belongsTo decides
 * whether a contact fits.
 */
import { randomInt } from 'node:crypto'
import type { Transaction } from '@electric-sql/pglite'
import type { Endpoint } from './endpoint.js'
import { isPhone, toInternationalPhone } from './phone.js'
import { hashPin } from './pins.js'
import { saveRows } from './rows.js'

/**
 * The query in listAccounts must select each of these fields, as its type argument is not checked
 * against the SQL.
 */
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

/**
 * What copy carries over. id is left out, so the endpoints may number their rows differently, and
 * store_id ties the copies together.
 */
const SHARED_COLUMNS =
  'store_id, store_name, whatsapp, owner_email, pin_hash, edc_settings, last_login_at, created_at, updated_at'
const ID_CHARACTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'
/**
 * Checked only when an id is drawn: create takes an id given by its caller as it is.
 */
const RESERVED_IDS = ['STR-MAIN', 'STR-DEMO']

/** The store accounts: the only rows that the server itself keeps equal on both endpoints. */
export class StoreAccounts {
  constructor(
    private readonly primary: Endpoint,
    private readonly mirror: Endpoint,
  ) {}

  /** Whoever an identifier may mean: a store id, an e-mail address or phone number, or a store name, in this order. */
  async find(endpoint: Endpoint, identifier: string): Promise<StoreAccount[]> {
    const text = identifier.trim().toLowerCase()
    if (!text) return []
    const accounts = await endpoint.run(listAccounts)
    const contact = { phone: isPhone(text) ? toInternationalPhone(text) : '', email: text }
    const meanings = [
      (account: StoreAccount) => account.store_id.toLowerCase() === text,
      (account: StoreAccount) => belongsTo(account, contact),
      (account: StoreAccount) => account.store_name.toLowerCase() === text,
    ]
    // The first meaning with a match wins: if the text is one store's number and another's name,
    // only the first store is returned. Several stores can fit the same meaning, so a caller must
    // be ready for more than one.
    return meanings.map((means) => accounts.filter(means)).find((found) => found.length > 0) ?? []
  }

  /**
   * The phone must already be in international form and the email in lower case, since belongsTo
   * converts only the stored side. Of several matches the one with the lowest id is returned.
   */
  async findByContact(contact: Contact): Promise<StoreAccount | undefined> {
    const accounts = await this.primary.run(listAccounts)
    return accounts.find((account) => belongsTo(account, contact))
  }

  /** Answers nothing when the number or the address already has an account. */
  async create(store: NewStore): Promise<StoreAccount | undefined> {
    // Hashing comes before the transaction so as not to hold it open. The check for an existing
    // account and the insert then share one transaction.
    const pinHash = await hashPin(store.pin)
    const created = await this.primary.run(async (tx) => {
      const accounts = await listAccounts(tx)
      if (accounts.some((account) => belongsTo(account, store))) return undefined
      const { rows } = await tx.query<StoreAccount>(
        `insert into store_licenses(store_id, store_name, whatsapp, owner_email, pin_hash)
         values ($1, $2, $3, $4, $5) returning *`,
        [store.id ?? newStoreId(accounts), store.name, store.phone || null, store.email || null, pinHash],
      )
      return rows[0]
    })
    if (created) await this.copy(this.primary, created.store_id)
    return created
  }

  async setPin(endpoint: Endpoint, storeId: string, pin: string, phone = ''): Promise<void> {
    const pinHash = await hashPin(pin)
    await endpoint.run((tx) =>
      tx.query(
        `update store_licenses set pin_hash = $2, whatsapp = coalesce(nullif($3, ''), whatsapp), updated_at = now()
         where store_id = $1`,
        [storeId, pinHash, phone],
      ),
    )
    await this.copy(endpoint, storeId)
  }

  async noteLogin(endpoint: Endpoint, storeId: string): Promise<void> {
    await endpoint.run((tx) =>
      tx.query('update store_licenses set last_login_at = now() where store_id = $1', [storeId]),
    )
    await this.copy(endpoint, storeId)
  }

  /** Brings the other endpoint's copy of an account up to date. */
  async copy(source: Endpoint, storeId: string): Promise<void> {
    // Any source but the primary is taken for the mirror. The row then travels as JSON from one
    // transaction to the next.
    const target = source === this.primary ? this.mirror : this.primary
    const account = `select ${SHARED_COLUMNS} from store_licenses where store_id = $1`
    const { rows } = await source.run((tx) =>
      tx.query<{ row: object }>(`select to_json(account) as row from (${account}) account`, [storeId]),
    )
    await target.run((tx) => saveRows(tx, 'store_licenses', rows.map(({ row }) => row), 'store_id'))
  }

  /** A server that was killed between the two writes of an account has left the mirror behind. */
  async repairMirror(): Promise<void> {
    // The primary's values win where the two differ, and accounts found only on the mirror are
    // left alone.
    for (const account of await this.primary.run(listAccounts)) await this.copy(this.primary, account.store_id)
  }
}

async function listAccounts(tx: Transaction): Promise<StoreAccount[]> {
  const { rows } = await tx.query<StoreAccount>(
    'select store_id, store_name, whatsapp, owner_email, created_at, pin_hash from store_licenses order by id',
  )
  return rows
}

function belongsTo({ whatsapp, owner_email }: StoreAccount, { phone, email }: Contact): boolean {
  // The test for '' keeps a contact without a number from matching an account that has none
  // either.
  const hasPhone = phone !== '' && toInternationalPhone(whatsapp ?? '') === phone
  return hasPhone || (email !== '' && owner_email?.toLowerCase() === email)
}

function newStoreId(accounts: StoreAccount[]): string {
  const taken = [...RESERVED_IDS, ...accounts.map((account) => account.store_id)]
  // Four places of 36 characters give 1,679,616 ids, so a second draw is rare while stores are
  // few. The loop ends only when a free id turns up.
  while (true) {
    const id = `STR-${Array.from({ length: 4 }, () => ID_CHARACTERS[randomInt(ID_CHARACTERS.length)]).join('')}`
    if (!taken.includes(id)) return id
  }
}
