import { Turns } from '../../../domain/index.js'

const turns = new Turns()
let openTurns = 0
const waiting = new Set<() => void>()

/**
 * Runs work that reads stock and writes it back later, one piece after another. Two at once would start from the same
 * number, and one change would be lost. Work inside a turn must not wait for another turn.
 */
export function takeStockTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  openTurns++
  return turns.take(async () => {
    runWaiting()
    try {
      return await work()
    } finally {
      openTurns--
      runWaiting()
    }
  })
}

/** Runs work that writes stock at once: now, or as soon as nobody has the turn. */
export function betweenStockTurns(work: () => void): void {
  waiting.add(work)
  if (openTurns === 0) runWaiting()
}

function runWaiting(): void {
  const works = [...waiting]
  waiting.clear()
  for (const work of works) work()
}
