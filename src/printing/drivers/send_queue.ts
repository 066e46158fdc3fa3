import { Turns } from '../../domain/index.js'

/** One transfer at a time: the chunks of two jobs would spoil both papers. */
export class SendQueue {
  #turns = new Turns()
  #cancel = new AbortController()

  /** True from a `clear` until the next job. */
  get isCancelled(): boolean {
    return this.#cancel.signal.aborted
  }

  /** The transfer looks at its signal between chunks. One that is cancelled while it waits answers false. */
  add(transfer: (signal: AbortSignal) => Promise<boolean>): Promise<boolean> {
    if (this.isCancelled) this.#cancel = new AbortController()
    const { signal } = this.#cancel
    return this.#turns.take(async () => !signal.aborted && transfer(signal))
  }

  /** Later jobs don't wait for what was cancelled: a printer without paper may never answer it. */
  clear(): void {
    this.#cancel.abort()
    this.#turns = new Turns()
  }
}

export function* chunksOf(bytes: Uint8Array, size: number): Generator<Uint8Array> {
  for (let at = 0; at < bytes.length; at += size) yield bytes.slice(at, at + size)
}
