export interface Timing {
  /** Until the work was done. */
  took: number
  /** Until the browser had drawn the next frame after it. */
  painted: number
  /** The longest time that the page couldn't answer, by the work or by what it left for later. */
  held: number
}

declare global {
  /** Work that answers an `error` ends the bench: a refusal is always quick. */
  var timeWork: (work: () => unknown) => Promise<Timing>
  /** Answers the longest hold since the page began to load, and stops watching. */
  var endStartWatch: () => number
}

/** Runs in the page before its own scripts. A message that the page sends itself arrives late while it is held. */
export function startStopwatch(): void {
  const watchHolds = () => {
    const { port1, port2 } = new MessageChannel()
    let last = performance.now()
    let longest = 0
    port1.onmessage = () => {
      const now = performance.now()
      longest = Math.max(longest, now - last)
      last = now
      port2.postMessage(null)
    }
    port2.postMessage(null)
    return () => {
      port1.close()
      return longest
    }
  }
  const after = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

  globalThis.endStartWatch = watchHolds()
  globalThis.timeWork = async (work) => {
    globalThis.endStartWatch()
    await after(300)
    const endWatch = watchHolds()
    const start = performance.now()
    const answer = await work()
    const took = performance.now() - start
    if (typeof answer === 'object' && answer && 'error' in answer) throw new Error(`It failed: ${answer.error}`)
    await new Promise(requestAnimationFrame)
    await after(0)
    const painted = performance.now() - start
    await after(400)
    return { took, painted, held: endWatch() }
  }
}
