import { accessSync, constants, existsSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { PGlite, type Transaction, types } from '@electric-sql/pglite'

const ENDPOINTS = ['primary', 'mirror']

export type Work<T> = (tx: Transaction) => Promise<T>

/** The one database of the server, with a schema for each endpoint. */
export class Database {
  private constructor(private readonly client: PGlite) {}

  /** Without a folder the data lives in memory. */
  static async open(folder?: string): Promise<Database> {
    if (!folder) return Database.make('memory://')
    if (!existsSync(folder)) await Database.makeFolder(folder)
    // PGlite fails without saying why.
    accessSync(folder, constants.W_OK)
    const database = new Database(await connect(folder))
    // A folder of an earlier version lacks some of these.
    await database.transaction(async (tx) => {
      await tx.exec(readSchema('sessions'))
      for (const endpoint of ENDPOINTS) await tx.exec(`set local search_path = "${endpoint}"; ${readSchema('live')}`)
    })
    return database
  }

  /** The folder appears when it is complete: a first start that was cut short leaves nothing half made. */
  private static async makeFolder(folder: string): Promise<void> {
    const draft = `${folder}.new`
    rmSync(draft, { recursive: true, force: true })
    const database = await Database.make(draft)
    await database.close()
    renameSync(draft, folder)
  }

  private static async make(path: string): Promise<Database> {
    const database = new Database(await connect(path))
    await database.rebuild()
    return database
  }

  /** Drops everything and makes the empty tables. */
  async rebuild(): Promise<void> {
    await this.transaction(async (tx) => {
      await tx.exec('drop schema if exists internal, "primary", mirror cascade')
      for (const part of ['internal', 'sessions']) await tx.exec(readSchema(part))
      for (const endpoint of ENDPOINTS) {
        await tx.exec(`create schema "${endpoint}"; set local search_path = "${endpoint}"`)
        for (const part of ['shared', endpoint, 'rights', 'live']) await tx.exec(readSchema(part))
      }
    })
  }

  /** There is one connection: every transaction waits for its turn and is alone while it runs. */
  transaction<T>(work: Work<T>): Promise<T> {
    return this.client.transaction(work)
  }

  close(): Promise<void> {
    return this.client.close()
  }
}

function connect(path: string): Promise<PGlite> {
  // Parameters arrive as text and are read by the database; PGlite itself would refuse a boolean sent that way.
  return PGlite.create(path, { serializers: { [types.BOOL]: String } })
}

function readSchema(part: string): string {
  return readFileSync(new URL(`schema/${part}.sql`, import.meta.url), 'utf8')
}
