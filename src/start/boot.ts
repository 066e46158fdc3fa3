import { showFailureScreen } from '../shell/failure_screen.js'
import { runAfterSplashDrawn } from '../shell/frame/splash.js'
import { startEngine } from './engine.js'

startEngine()
// Parsing the whole till would make the drawing stutter.
runAfterSplashDrawn(() => {
  import('./main.js').catch((error) => {
    console.error('[BootPOS] Gagal memuat modul utama POS:', error)
    showFailureScreen('boot-error', 'Aplikasi kasir belum dapat dimuat. Periksa koneksi internet lalu coba lagi.')
  })
})
