import type { HeldStore } from './held_store.js'

/** What a load is wanted for. */
export interface Wanted {
  /** The user has asked, and is told how it went. */
  isManual?: boolean
  /** Only the rows that the backend has told of. */
  isForChanges?: boolean
}

/** The load that runs for a store, and the one more that is wanted after it. */
interface Turn {
  done: Promise<void>
  next?: Wanted | undefined
}

/** The loads from one source. One sale is many changes, so whatever is asked for during a load is done once, after it. */
export class Reloads {
  readonly #turns = new WeakMap<HeldStore, Turn>()

  constructor(private readonly load: (store: HeldStore, wanted: Wanted) => Promise<void>) {}

  isBusyWith(store: HeldStore): boolean {
    return this.#turns.has(store)
  }

  /** Answers when no more is wanted. */
  ask(store: HeldStore, { isManual = false, isForChanges = false }: Wanted = {}): Promise<void> {
    const running = this.#turns.get(store)
    const turn: Turn = running ?? { done: Promise.resolve() }
    const { next } = turn
    turn.next = {
      isManual: isManual || next?.isManual === true,
      isForChanges: isForChanges && next?.isForChanges !== false,
    }
    if (!running) {
      this.#turns.set(store, turn)
      turn.done = this.#takeTurns(store, turn)
    }
    return turn.done
  }

  async #takeTurns(store: HeldStore, turn: Turn): Promise<void> {
    try {
      while (turn.next && !store.isReleased) {
        const wanted = turn.next
        turn.next = undefined
        await this.load(store, wanted)
      }
    } finally {
      this.#turns.delete(store)
    }
  }
}
