import { Turns } from '../../domain/index.js'

/** A printer that takes nothing for so long lacks paper or power. */
const NO_ANSWER_MS = 5000

/** One transfer at a time: the chunks of two jobs would spoil both papers. */
export class SendQueue {
  #turns = new Turns()
  #cancel = new AbortController()
  #jobs = new Set<symbol>()
  #timer: ReturnType<typeof setTimeout> | undefined
  #isStuck = false
  readonly #onStuckChange: () => void

  /** The callback runs when the printer stops answering, with each job that comes or goes then, and when it goes on. */
  constructor(onStuckChange = () => {}) {
    this.#onStuckChange = onStuckChange
  }

  /** True from a `clear` until the next job. */
  get isCancelled(): boolean {
    return this.#cancel.signal.aborted
  }

  /** So many jobs wait for a printer that has stopped answering. */
  get stuckJobs(): number {
    return this.#isStuck ? this.#jobs.size : 0
  }

  /** The transfer looks at its signal between chunks. One that is cancelled while it waits answers false. */
  add(transfer: (signal: AbortSignal) => Promise<boolean>): Promise<boolean> {
    if (this.isCancelled) this.#cancel = new AbortController()
    const { signal } = this.#cancel
    const [jobs, job] = [this.#jobs, Symbol()]
    jobs.add(job)
    if (jobs.size === 1) this.printerAnswered()
    if (this.#isStuck) this.#onStuckChange()
    return this.#turns
      .take(async () => !signal.aborted && transfer(signal))
      .finally(() => {
        jobs.delete(job)
        if (jobs === this.#jobs) this.printerAnswered()
      })
  }

  /** A transfer says so after each chunk, and from then on the printer has its time again. */
  printerAnswered(): void {
    clearTimeout(this.#timer)
    if (this.#jobs.size > 0) this.#timer = setTimeout(() => this.#setStuck(true), NO_ANSWER_MS)
    this.#setStuck(false)
  }

  /** Later jobs don't wait for what was cancelled: a printer without paper may never answer it. */
  clear(): void {
    this.#cancel.abort()
    this.#turns = new Turns()
    this.#jobs = new Set()
    this.printerAnswered()
  }

  #setStuck(isStuck: boolean): void {
    if (this.#isStuck === isStuck) return
    this.#isStuck = isStuck
    this.#onStuckChange()
  }
}

export function* chunksOf(bytes: Uint8Array, size: number): Generator<Uint8Array> {
  for (let at = 0; at < bytes.length; at += size) yield bytes.slice(at, at + size)
}
