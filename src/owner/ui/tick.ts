/*
 * Gives one short vibration and one falling click per accepted call. The time of the last tick and
 * the audio context are module state, so all callers share one gap and one context.
 */
import { attempt } from '../../attempt.js'

const LEAST_GAP_MS = 28

const TICKS = {
  strong: { vibrationMs: 7, from: 1450, to: 480, volume: 0.045 },
  weak: { vibrationMs: 5, from: 1050, to: 360, volume: 0.025 },
}

let lastTickAt = 0
let audio: AudioContext | undefined

/** The click of a gauge, felt and heard. Answers false when the last one was too recent. */
export function triggerHeroScrubTactileFeedback(isStrong = true, now = Date.now()): boolean {
  // A refused call leaves lastTickAt alone, so quick calls can't hold ticks off for good: calls at
  // 0, 20 and 40 ms tick at 0 and 40.
  if (now - lastTickAt < LEAST_GAP_MS) return false
  lastTickAt = now
  const tick = isStrong ? TICKS.strong : TICKS.weak
  navigator.vibrate?.(tick.vibrationMs)
  void attempt('[Tick]', () => sound(tick))
  return true
}

async function sound({ from, to, volume }: typeof TICKS.strong): Promise<void> {
  if (!audio || audio.state === 'closed') audio = new AudioContext()
  const start = audio.currentTime
  const oscillator = new OscillatorNode(audio, { type: 'triangle' })
  oscillator.frequency.setValueAtTime(from, start).exponentialRampToValueAtTime(to, start + 0.011)
  const stage = new GainNode(audio)
  // An exponential ramp can't start at or reach zero, so 0.0001 serves as silence at both ends.
  stage.gain
    .setValueAtTime(0.0001, start)
    .linearRampToValueAtTime(volume, start + 0.0015)
    .exponentialRampToValueAtTime(0.0001, start + 0.014)
  oscillator.connect(stage).connect(audio.destination)
  oscillator.addEventListener('ended', () => {
    oscillator.disconnect()
    stage.disconnect()
  })
  oscillator.start(start)
  oscillator.stop(start + 0.016)
  // The clock of a suspended context stands still, so the scheduled click waits for this.
  if (audio.state === 'suspended') await audio.resume()
}
