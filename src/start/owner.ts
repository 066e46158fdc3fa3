/*
 * Sets the owner's theme class and starts the engine at once, but loads the portal itself after
 * the splash is drawn, and shows a boot failure if that import fails.
 */
import { initEarlyOwnerThemeClass } from '../owner/ui/theme.js'
import { runAfterSplashDrawn } from '../shell/frame/splash.js'
import { showBootFailure } from './boot_failure.js'
import { startEngine } from './engine.js'

initEarlyOwnerThemeClass()
startEngine()
// The page's inline script looks for this mark.
document.documentElement.dataset.booted = ''
runAfterSplashDrawn(() => {
  import('./owner_main.js').catch((error) => {
    console.error('[BootOwner] Gagal memuat modul Portal Owner:', error)
    showBootFailure()
  })
})
