import { Turns } from '../../domain/index.js'

/** A printer that takes nothing for so long lacks paper or power. */
const NO_ANSWER_MS = 5000

/** A job that isn't half out by then goes on for at least as long: time enough to read how far it is. */
const SLOW_MS = 1500

export interface PrintProgress {
  /** Most jobs are out before anybody looks, and stay quiet. */
  state: 'quiet' | 'slow' | 'stuck'
  /** All that isn't out yet, and 0 while it is quiet. */
  jobs: number
  /** Of the job under way. */
  percent: number
}

/** Says after each chunk that the printer has taken it, and what share of the job it was. */
type Transfer = (signal: AbortSignal, answered: (share: number) => void) => Promise<boolean>

/** One transfer at a time: the chunks of two jobs would spoil both papers. */
export class SendQueue {
  #turns = new Turns()
  #cancel = new AbortController()
  #jobs = new Set<symbol>()
  #timer: ReturnType<typeof setTimeout> | undefined
  #state: PrintProgress['state'] = 'quiet'
  #share = 0
  #startedAt = 0
  #told = ''
  readonly #onProgress: () => void

  /** The callback runs whenever `progress` has changed. */
  constructor(onProgress = () => {}) {
    this.#onProgress = onProgress
  }

  /** True from a `clear` until the next job. */
  get isCancelled(): boolean {
    return this.#cancel.signal.aborted
  }

  get progress(): PrintProgress {
    if (this.#state === 'quiet') return { state: 'quiet', jobs: 0, percent: 0 }
    return { state: this.#state, jobs: this.#jobs.size, percent: Math.round(this.#share * 100) }
  }

  /** The transfer looks at its signal between chunks. One that is cancelled while it waits answers false. */
  add(transfer: Transfer): Promise<boolean> {
    if (this.isCancelled) this.#cancel = new AbortController()
    const { signal } = this.#cancel
    const [jobs, job] = [this.#jobs, Symbol()]
    jobs.add(job)
    if (jobs.size === 1) this.#waitForAnswer()
    this.#tell()
    return this.#turns
      .take(async () => {
        if (signal.aborted) return false
        this.#share = 0
        return transfer(signal, (share) => !signal.aborted && this.#takeAnswer(share))
      })
      .finally(() => {
        jobs.delete(job)
        if (jobs === this.#jobs) this.#waitForAnswer()
      })
  }

  /** Later jobs don't wait for what was cancelled: a printer without paper may never answer it. */
  clear(): void {
    this.#cancel.abort()
    this.#turns = new Turns()
    this.#jobs = new Set()
    this.#waitForAnswer()
  }

  #takeAnswer(share: number): void {
    if (this.#share === 0) this.#startedAt = performance.now()
    this.#share += share
    if (this.#share < 0.5 && performance.now() - this.#startedAt > SLOW_MS) this.#state = 'slow'
    this.#waitForAnswer()
  }

  /** From now on the printer has its time again. */
  #waitForAnswer(): void {
    clearTimeout(this.#timer)
    if (this.#jobs.size > 0) this.#timer = setTimeout(() => this.#showStuck(), NO_ANSWER_MS)
    if (this.#jobs.size === 0) this.#state = 'quiet'
    else if (this.#state === 'stuck') this.#state = 'slow'
    this.#tell()
  }

  #showStuck(): void {
    this.#state = 'stuck'
    this.#tell()
  }

  #tell(): void {
    const news = Object.values(this.progress).join()
    if (this.#told === news) return
    this.#told = news
    this.#onProgress()
  }
}

export function* chunksOf(bytes: Uint8Array, size: number): Generator<Uint8Array> {
  for (let at = 0; at < bytes.length; at += size) yield bytes.slice(at, at + size)
}
