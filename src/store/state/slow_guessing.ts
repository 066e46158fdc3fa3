import type { EmployeeRecord } from '../../domain/index.js'
import { forgetWrongPins, noteWrongPin, pauseText } from './pin_brake.js'

/**
 * What comes of a PIN that was tried on these people. While it is somebody's turn to wait, not even their right PIN
 * counts, or whoever guesses would learn it. Without an answer from the backend a wrong one counts as well: the line is
 * easily unplugged.
 */
export function slowGuessing(
  found: EmployeeRecord | string,
  triedOn: readonly EmployeeRecord[],
): EmployeeRecord | string {
  if (typeof found !== 'string' && !pauseText([found.nik])) {
    forgetWrongPins(found.nik)
    return found
  }
  const niks = triedOn.map(({ nik }) => nik)
  const pause = pauseText(niks)
  if (typeof found === 'string') noteWrongPin(niks.filter((nik) => !pauseText([nik])))
  return pause || found
}
