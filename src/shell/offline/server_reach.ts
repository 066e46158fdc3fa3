const PATIENCE_MS = 10_000

/** Whether the page itself could be had anew, past every cache. */
export async function isServerThere(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(PATIENCE_MS)
    return (await fetch('./', { method: 'HEAD', cache: 'no-store', signal })).ok
  } catch {
    return false
  }
}
