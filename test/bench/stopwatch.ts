export interface Timing {
  /** Until the work was done. */
  took: number
  /** The longest time that the page couldn't answer, by the work or by what it left for later. */
  held: number
}

declare global {
  var timeWork: (work: () => unknown) => Promise<Timing>
  var longestHold: number
}

/** Runs in the page before its own scripts. A message that the page sends itself arrives late while it is held. */
export function startStopwatch(): void {
  const { port1, port2 } = new MessageChannel()
  let last = performance.now()
  globalThis.longestHold = 0
  port1.onmessage = () => {
    const now = performance.now()
    globalThis.longestHold = Math.max(globalThis.longestHold, now - last)
    last = now
    port2.postMessage(null)
  }
  port2.postMessage(null)

  const rest = () => new Promise((resolve) => setTimeout(resolve, 400))
  globalThis.timeWork = async (work) => {
    await rest()
    globalThis.longestHold = 0
    const start = performance.now()
    await work()
    const took = performance.now() - start
    await rest()
    return { took, held: globalThis.longestHold }
  }
}
