/*
 * Shows a failure screen whose text names the owner portal or, on any other page, the till.
 */
import { showFailureScreen } from '../shell/notices/failure_screen.js'

export function showBootFailure(): void {
  const page = document.documentElement.dataset.page === 'owner' ? 'Portal Owner' : 'Aplikasi kasir'
  showFailureScreen('boot-error', `${page} belum dapat dimuat. Periksa koneksi internet lalu coba lagi.`)
}
