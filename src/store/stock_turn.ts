let lastTurn: Promise<unknown> = Promise.resolve()

/**
 * Runs work that reads stock and writes it back later, one piece after another. Two at once would start from the same
 * number, and one change would be lost. Work inside a turn must not wait for another turn.
 */
export function takeStockTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const turn = lastTurn.then(work)
  lastTurn = turn.catch(() => undefined)
  return turn
}
