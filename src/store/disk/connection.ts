import { type OpenedDatabase, openDatabase } from './database.js'
import { DATABASE_OUTDATED, failedOpening, type RefusedSave, WRITE_FAILED } from './save_result.js'

/** A page's connection to its database. The browser may close it at any time, as it does on a full device. */
export class Connection {
  db: IDBDatabase | null = null
  /** Whether the browser has begun the database for this page. */
  isNew = false
  /** Why nothing can be written, although the browser has an object store. */
  refusal: RefusedSave | undefined
  /** Called once, when the database is open after all, and before anyone who waits for it goes on. */
  onceReopened: (() => void) | undefined
  /** Called whenever it is open again, also before the others: the user may have cleared it under this page. */
  onReopened: ((db: IDBDatabase) => void) | undefined

  readonly #name: string
  readonly #version: number
  #opening: Promise<IDBDatabase | null> | undefined
  #isSettled = false

  constructor(name: string, version: number) {
    this.#name = name
    this.#version = version
  }

  /** Whether `open` would change nothing. */
  get isSettled(): boolean {
    return this.#isSettled
  }

  /** Tries again after a failure: there may be room by now. Nothing where the browser has no object store. */
  open(): Promise<IDBDatabase | null> {
    this.#opening ??= this.#open()
    return this.#opening
  }

  close(): void {
    this.db?.close()
    this.#lose()
    this.refusal = undefined
    this.onceReopened = undefined
    this.onReopened = undefined
  }

  async #open(): Promise<IDBDatabase | null> {
    if (globalThis.indexedDB) {
      try {
        this.#adopt(await this.#openDatabase())
      } catch (error) {
        this.#lose(failedOpening(error))
        return null
      }
    }
    this.#isSettled = true
    return this.db
  }

  /** While the browser clears its data, it also ends what is being opened. A second end has another cause. */
  #openDatabase(): Promise<OpenedDatabase> {
    const open = () => openDatabase(this.#name, this.#version)
    return open().catch((error) => {
      if (error instanceof DOMException && error.name === 'AbortError') return open()
      throw error
    })
  }

  #adopt({ db, isNew }: OpenedDatabase): void {
    this.db = db
    this.isNew = isNew
    this.refusal = undefined
    // An upgrade in another tab would wait for this one for ever.
    db.addEventListener('versionchange', () => this.#giveWay(db))
    db.addEventListener('close', () => {
      this.#lose({ success: false, error: WRITE_FAILED })
      // If the browser's data were cleared, only this page has them still, and it may be left before its next write.
      if (this.onReopened) queueMicrotask(() => void this.open())
    })
    this.onReopened?.(db)
    this.onceReopened?.()
    this.onceReopened = undefined
  }

  #lose(refusal?: RefusedSave): void {
    this.db = null
    this.refusal = refusal
    this.#opening = undefined
    this.#isSettled = false
  }

  /** A newer version of the app has taken the database over; this page can't write any more. */
  #giveWay(db: IDBDatabase): void {
    db.close()
    this.db = null
    this.refusal = { success: false, error: DATABASE_OUTDATED }
    this.#opening = Promise.resolve(null)
  }
}
