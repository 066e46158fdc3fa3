import type { HeldStore } from './held_store.js'

/** The load that runs for a store, and the one more that is wanted after it. */
interface Turn {
  done: Promise<void>
  next?: { isManual: boolean } | undefined
}

/** The loads from one source. One sale is many changes, so whatever is asked for during a load is done once, after it. */
export class Reloads {
  readonly #turns = new WeakMap<HeldStore, Turn>()

  constructor(private readonly load: (store: HeldStore, isManual: boolean) => Promise<void>) {}

  isBusyWith(store: HeldStore): boolean {
    return this.#turns.has(store)
  }

  /** Answers when no more is wanted. */
  ask(store: HeldStore, isManual: boolean): Promise<void> {
    const running = this.#turns.get(store)
    const turn: Turn = running ?? { done: Promise.resolve() }
    turn.next = { isManual: isManual || turn.next?.isManual === true }
    if (!running) {
      this.#turns.set(store, turn)
      turn.done = this.#takeTurns(store, turn)
    }
    return turn.done
  }

  async #takeTurns(store: HeldStore, turn: Turn): Promise<void> {
    try {
      while (turn.next && !store.isReleased) {
        const { isManual } = turn.next
        turn.next = undefined
        await this.load(store, isManual)
      }
    } finally {
      this.#turns.delete(store)
    }
  }
}
