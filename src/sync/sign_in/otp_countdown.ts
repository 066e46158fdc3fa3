/*
 * Counts down the seconds until another OTP can be asked for, on one timer shared by the module.
 */
import { setDisabled, setShown, writeText } from '../../shell/page_elements.js'

const RESEND_AFTER_SECONDS = 60

let otpTimer: ReturnType<typeof setInterval> | undefined

/** Another code can be asked for when it has run out. */
export function startOtpCountdown(seconds = RESEND_AFTER_SECONDS): void {
  stopOtpCountdown()
  // 59.9 starts at 59, a negative number at 0 and NaN at 60.
  let left = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : RESEND_AFTER_SECONDS
  otpTimer = setInterval(() => show(--left), 1_000)
  // Drawn after the timer is set, so that a start at 0 stops it at once.
  show(left)
}

export function stopOtpCountdown(): void {
  clearInterval(otpTimer)
}

function show(left: number): void {
  writeText('otp-countdown', `${left}s`)
  setShown('otp-timer-text', left > 0)
  setShown('btn-resend-otp', left === 0)
  setDisabled('btn-resend-otp', left > 0)
  if (left === 0) stopOtpCountdown()
}
