type Listener<State> = (state: State) => void

/** A store that tells its subscribers of every change. */
export abstract class ObservableStore<State> {
  readonly listeners = new Set<Listener<State>>()
  readonly #tag: string

  constructor(tag: string) {
    this.#tag = tag
  }

  abstract getState(): State

  /** Answers the function that ends the subscription. */
  subscribe(listener: Listener<State>): () => void {
    if (typeof listener === 'function') this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  protected notify(): void {
    if (this.listeners.size === 0) return
    const state = this.getState()
    for (const listener of this.listeners) {
      try {
        listener(state)
      } catch (error) {
        console.error(`[${this.#tag}] Listener error:`, error)
      }
    }
  }
}
