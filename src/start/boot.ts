import { runAfterSplashDrawn } from '../shell/frame/splash.js'
import { showBootFailure } from './boot_failure.js'
import { startEngine } from './engine.js'

startEngine()
// The page's inline script looks for this mark.
document.documentElement.dataset.booted = ''
// Parsing the whole till would make the drawing stutter.
runAfterSplashDrawn(() => {
  import('./till.js').then(
    ({ loadMainModule }) => loadMainModule(),
    (error) => {
      console.error('[BootPOS] Gagal memuat modul utama POS:', error)
      showBootFailure()
    },
  )
})
