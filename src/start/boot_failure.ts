import { showFailureScreen } from '../shell/failure_screen.js'

export function showBootFailure(): void {
  showFailureScreen('boot-error', 'Aplikasi kasir belum dapat dimuat. Periksa koneksi internet lalu coba lagi.')
}
