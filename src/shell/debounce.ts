export interface Debounced<Args extends unknown[]> {
  (...args: Args): void
  /** Forgets the call that is waiting, as when its dialog closes. */
  cancel(): void
}

/** Runs once, with the latest arguments, when no further call has come for `quietMs`. */
export function debounce<Args extends unknown[]>(run: (...args: Args) => void, quietMs: number): Debounced<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)
  const call = (...args: Args) => {
    cancel()
    timer = setTimeout(() => run(...args), quietMs)
  }
  return Object.assign(call, { cancel })
}
