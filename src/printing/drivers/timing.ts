export function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms))
}

/** The task isn't stopped when the time runs out. */
export function raceWithTimeout<Result>(task: Promise<Result>, ms: number, fallback: Result): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, ms, fallback)
    task.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
