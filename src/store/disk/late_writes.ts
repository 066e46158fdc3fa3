/* Long texts for the key-value store. Each holds the page for milliseconds, so they wait for the sale, and go singly. */

const AFTER_THE_SALE_MS = 200
const A_FRAME_MS = 20

const waiting = new Map<string, () => void>()
let isScheduled = false

/** Of the writes that wait under one name, only the last is made. */
export function writeLate(name: string, write: () => void): void {
  waiting.set(name, write)
  schedule(AFTER_THE_SALE_MS)
}

export function cancelLateWrite(name: string): void {
  waiting.delete(name)
}

function schedule(delay: number): void {
  if (isScheduled || waiting.size === 0) return
  isScheduled = true
  setTimeout(writeNext, delay)
}

function writeNext(): void {
  isScheduled = false
  const [next] = waiting
  if (!next) return
  const [name, write] = next
  waiting.delete(name)
  schedule(A_FRAME_MS)
  write()
}
