const PATIENCE_MS = 10_000

/** Whether the page itself could be had anew, past every cache. */
export async function isServerThere(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(PATIENCE_MS)
    const page = await fetch('./', { cache: 'no-store', signal })
    // As `isTill` of the offline worker, which can share no module with the page.
    return (await page.text()).includes('id="app-splash-screen"')
  } catch {
    return false
  }
}
