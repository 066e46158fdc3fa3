import { STORAGE_KEYS } from '../domain/index.js'
import { expectBackOffice, missBackOffice } from '../shell/frame/back_office.js'
import { writeStorageItem } from '../store/disk/key_value.js'
import { publishTillGlobals } from './page_globals.js'
import { startPosApp } from './start.js'

publishTillGlobals()
// The owner page asks how it was reached.
writeStorageItem(STORAGE_KEYS.ACCESS_SOURCE, 'vel', true)
expectBackOffice()
startPosApp()

/** The main module brings the back office. Imported from here, it shares the till's file instead of splitting it. */
export async function loadMainModule(): Promise<void> {
  // A hidden tab paints nothing.
  if (!document.hidden) await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)))
  try {
    await import('./main.js')
  } catch (error) {
    console.error('[BootPOS] Gagal memuat menu:', error)
    missBackOffice()
  }
}
