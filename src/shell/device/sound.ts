/*
 * Plays short tones made on the spot with Web Audio, with no sound files. Each named sound ends in
 * `playTone`, either directly or through a list whose later tones wait on timers. All tones share
 * one audio context, made when the first is played, and the sound setting is read anew for each
 * tone.
 */
import { pos } from '../../store/state/pos.js'

interface Tone {
  frequency: number
  seconds: number
  wave?: OscillatorType
  /**
   * Counted from the start of the whole sound, not from the end of the tone before.
   */
  afterMs?: number
}

/**
 * The tones follow without a gap: 0 to 80 ms, 80 to 160 ms, then 160 to 340 ms.
 */
const CASH_REGISTER: readonly Tone[] = [
  { frequency: 659.25, seconds: 0.08 },
  { frequency: 880, seconds: 0.08, afterMs: 80 },
  { frequency: 1318.51, seconds: 0.18, afterMs: 160 },
]

const WARNING: readonly Tone[] = [
  { frequency: 440, seconds: 0.1, wave: 'triangle' },
  { frequency: 349.23, seconds: 0.15, wave: 'triangle', afterMs: 100 },
]

/** Short synthesised sounds; a device that can't play them stays silent. */
export class SoundEffectsService {
  static #instance: SoundEffectsService | undefined

  audioCtx: AudioContext | undefined

  static getInstance(): SoundEffectsService {
    SoundEffectsService.#instance ??= new SoundEffectsService()
    return SoundEffectsService.#instance
  }

  beep(): void {
    this.playTone(880, 0.08)
  }

  cashRegister(): void {
    this.#play(CASH_REGISTER)
  }

  success(): void {
    this.#play(CASH_REGISTER)
  }

  warning(): void {
    this.#play(WARNING)
  }

  error(): void {
    this.playTone(220, 0.2, 'sawtooth')
  }

  playTone(frequency: number, seconds = 0.1, wave: OscillatorType = 'sine'): void {
    // Only an explicit `false` silences; a setting that is missing still sounds.
    if (pos.settings.enableSound === false) return
    try {
      this.audioCtx ??= new AudioContext()
      const { audioCtx } = this
      // Browsers may hold a context suspended until the user has touched the page. Its clock
      // stands still meanwhile, so a tone set to start now is heard once it resumes.
      if (audioCtx.state === 'suspended') void audioCtx.resume()
      const start = audioCtx.currentTime
      const gain = new GainNode(audioCtx, { gain: 0.1 })
      gain.gain.setValueAtTime(0.1, start)
      // An exponential ramp can't end at zero, so the tone fades to a tenth of its volume and is
      // then stopped.
      gain.gain.exponentialRampToValueAtTime(0.01, start + seconds)
      // An oscillator can be started only once, so each tone needs a new one.
      const oscillator = new OscillatorNode(audioCtx, { type: wave, frequency })
      oscillator.connect(gain).connect(audioCtx.destination)
      oscillator.start(start)
      oscillator.stop(start + seconds)
    } catch {
      // No sound is no reason to stop a sale.
    }
  }

  #play(tones: readonly Tone[]): void {
    for (const { frequency, seconds, wave, afterMs } of tones) {
      if (afterMs) setTimeout(() => this.playTone(frequency, seconds, wave), afterMs)
      else this.playTone(frequency, seconds, wave)
    }
  }
}

export const soundEffectsService = SoundEffectsService.getInstance()

/** The older, smaller face of the same sounds. */
export class SoundFx {
  readonly service = soundEffectsService

  beep(): void {
    this.service.beep()
  }

  success(): void {
    this.service.success()
  }

  warning(): void {
    this.service.warning()
  }

  applause(): void {}
}
