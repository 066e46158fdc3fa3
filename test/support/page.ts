import { mountBackOffice } from '../../src/start/back_office.js'
import '../../src/styles/index.css'
import './shop.js'
import { onTestFinished } from 'vitest'
import type { GlobalName } from '../../src/globals.js'
import { shownOverlays } from '../../src/shell/dialogs/overlays.js'
import { navigationRouterService } from '../../src/shell/frame/navigation.js'
import { installAlertToastOverride } from '../../src/shell/notices/toast.js'
import { publishTillGlobals } from '../../src/start/page_globals.js'
import { mountTill } from '../../src/start/start.js'
import { rememberMarkup } from './markup_snapshot.js'

export * from './approval.js'
export * from './sign_in.js'
export * from './user.js'

/** What would go online behind a test's back. A test of the sync imports it, or stubs the name with the real thing. */
const SYNC_STARTERS: readonly GlobalName[] = [
  'startAutoSyncTimer',
  'syncProductsStockToCloud',
  'syncRepackLogToCloud',
  'syncSingleLpbToCloud',
  'syncStockMutationToCloud',
  'syncStorePinToCloud',
  'syncToSupabase',
  'triggerBackgroundSync',
  'triggerSmartMorningSync',
]

let restoreMarkup: (() => void) | undefined

/**
 * The till's page as the user finds it, after `testShop()`; only the sync and the offline worker aren't started.
 * As on the real page it is mounted once, and put back as it was when a test ends.
 */
export function mountPage(): void {
  if (!restoreMarkup) {
    installAlertToastOverride()
    publishTillGlobals()
    for (const name of SYNC_STARTERS) Reflect.deleteProperty(globalThis, name)
    mountTill()
    mountBackOffice()
    restoreMarkup = rememberMarkup(document.body)
  }
  navigationRouterService.initApp()
  onTestFinished(leavePage)
}

async function leavePage(): Promise<void> {
  for (const question of document.querySelectorAll('dialog[open]')) question.dispatchEvent(new Event('cancel'))
  for (const popover of document.querySelectorAll<HTMLElement>(':popover-open')) popover.hidePopover()
  for (const overlay of shownOverlays()) overlay.classList.add('hidden')
  // The overlays' clean-ups run in a microtask, and may still draw.
  await Promise.resolve()
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  restoreMarkup?.()
}
