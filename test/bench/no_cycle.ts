import type { Page } from 'playwright-core'
import { inPage } from '../journeys/support/till.js'

/** Waits for the long cycle that follows a start, too: what it does would be counted with whatever is measured. */
export async function untilNoCycleRuns(till: Page): Promise<Page> {
  await inPage(till, async ({ syncStore }) => {
    const hasEnded = () => syncStore.status === 'offline' || /\d/.test(syncStore.lastSyncTime)
    while (syncStore.status === 'syncing' || !hasEnded()) await new Promise((resolve) => setTimeout(resolve, 100))
  })
  return till
}
