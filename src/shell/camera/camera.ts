import { attempt } from '../../attempt.js'
import { readBarcode } from './barcode_reader.js'

declare global {
  interface MediaTrackCapabilities {
    torch?: boolean
  }
  interface MediaTrackConstraintSet {
    torch?: boolean
  }
}

/** `stopped`: the camera was stopped, or started anew, while the device was still answering. */
export type CameraStart = { status: 'running' } | { status: 'stopped' } | { status: 'failed'; error: Error }

export interface CameraDevice {
  id: string
  label: string
}

/** The size of the middle part of a picture in which codes are looked for. */
export type ScanBox = (width: number, height: number) => { width: number; height: number }

/** At most twenty reads a second, and the page breathes between two of them. */
const SCAN_PAUSE_MS = 50

const wholePicture: ScanBox = (width, height) => ({ width, height })

/** False on a page that came over plain http, too. */
export function hasCameraAccess(): boolean {
  return typeof navigator.mediaDevices?.getUserMedia === 'function'
}

/** The labels are empty until the user has allowed the camera once. A device that won't tell has none. */
export async function listCameras(): Promise<CameraDevice[]> {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices()
    return devices.filter(({ kind }) => kind === 'videoinput').map(({ deviceId, label }) => ({ id: deviceId, label }))
  } catch (error) {
    console.warn('[Camera] Daftar kamera tidak terbaca:', error)
    return []
  }
}

/** The device's camera, shown in one video element. Its dialog calls `stop` from `onOverlayHidden`. */
export class Camera {
  readonly #video: HTMLVideoElement
  #stream: MediaStream | undefined
  /** Replaced by every stop, so that a start or a read that is under way can tell that it comes too late. */
  #run = Symbol()

  constructor(video: HTMLVideoElement) {
    this.#video = video
  }

  get stream(): MediaStream | undefined {
    return this.#stream
  }

  get deviceId(): string | undefined {
    return this.#track?.getSettings().deviceId
  }

  get #track(): MediaStreamTrack | undefined {
    return this.#stream?.getVideoTracks()[0]
  }

  /** Asks for one wish after the other (`true` is any camera) until one is granted; fails with the last refusal. */
  async start(wishes: readonly (MediaTrackConstraints | true)[]): Promise<CameraStart> {
    this.stop()
    const run = this.#run
    let error = new Error('Perangkat atau browser tidak mendukung akses kamera langsung.')
    for (const wish of hasCameraAccess() ? wishes : []) {
      const answer = await navigator.mediaDevices.getUserMedia({ video: wish, audio: false }).catch(toError)
      if (run !== this.#run) {
        if (answer instanceof MediaStream) release(answer)
        return { status: 'stopped' }
      }
      if (answer instanceof MediaStream) {
        this.#show(answer)
        return { status: 'running' }
      }
      error = answer
    }
    return { status: 'failed', error }
  }

  /** Call once after a start: hands over the code of every frame that shows one, repeats too, until the stop. */
  async scan(onCode: (code: string) => unknown, box: ScanBox = wholePicture): Promise<void> {
    const run = this.#run
    const canvas = document.createElement('canvas')
    while (this.#stream && run === this.#run) {
      const code = this.#drawFrame(canvas, box) ? await readBarcode(canvas) : undefined
      if (code && run === this.#run) void attempt('[Camera]', () => onCode(code))
      await new Promise((resume) => setTimeout(resume, SCAN_PAUSE_MS))
    }
  }

  /** False when the camera has no torch, or refuses. */
  async setTorch(torch: boolean): Promise<boolean> {
    const track = this.#track
    // Browsers pass over an advanced constraint that they can't meet, without a word.
    if (!track?.getCapabilities?.().torch) return false
    try {
      await track.applyConstraints({ ...track.getConstraints(), advanced: [{ torch }] })
      return true
    } catch (error) {
      console.warn('[Camera] Toggle torch not supported:', error)
      return false
    }
  }

  stop(): void {
    this.#run = Symbol()
    if (this.#stream) release(this.#stream)
    this.#stream = undefined
    this.#video.srcObject = null
  }

  #show(stream: MediaStream): void {
    this.#stream = stream
    // Phones play nothing by themselves that has sound or would fill the screen.
    this.#video.muted = true
    this.#video.playsInline = true
    this.#video.srcObject = stream
    void attempt('[Camera]', () => this.#video.play())
  }

  #drawFrame(canvas: HTMLCanvasElement, box: ScanBox): boolean {
    const { videoWidth, videoHeight, readyState } = this.#video
    if (readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return false
    const { width, height } = box(videoWidth, videoHeight)
    canvas.width = Math.min(width, videoWidth)
    canvas.height = Math.min(height, videoHeight)
    const [left, top] = [(videoWidth - canvas.width) >> 1, (videoHeight - canvas.height) >> 1]
    canvas.getContext('2d', { willReadFrequently: true })?.drawImage(this.#video, -left, -top)
    return true
  }
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** A wish that no camera meets is refused without a message, and in some browsers not with an `Error`. */
function toError(refusal: { name?: string; message?: string }): Error {
  return new Error(refusal.message || refusal.name, { cause: refusal })
}
