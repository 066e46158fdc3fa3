import { attempt } from '../../attempt.js'
import { soundEffectsService } from '../../shell/device/sound.js'

const PULSE_MS = 80

/** Tells ear and hand that a code was read. */
export function giveScanFeedback(): void {
  soundEffectsService.beep()
  void attempt('[ScannerModal]', () => navigator.vibrate?.(PULSE_MS))
}
