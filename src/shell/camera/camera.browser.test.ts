import { encode } from 'uqr'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { EAN_13, EAN_13_BARS, ean, upcE } from '../../../test/support/barcodes.js'
import { Barcode128Generator } from '../../domain/index.js'
import { loadBarcodeReader, readBarcode, readQrCode } from './barcode_reader.js'
import { Camera, listCameras } from './camera.js'

/** A picture of the camera's size with rows of modules in its middle. */
function draw(rows: string[], moduleWidth = 4, rowHeight = 200): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('No canvas.')
  pen.fillStyle = '#ddd'
  pen.fillRect(0, 0, 640, 480)
  pen.fillStyle = '#222'
  for (const [y, row] of rows.entries()) {
    const [left, top] = [(640 - row.length * moduleWidth) / 2, (480 - rows.length * rowHeight) / 2]
    for (const [x, module] of [...row].entries()) {
      if (module === '1') pen.fillRect(left + x * moduleWidth, top + y * rowHeight, moduleWidth, rowHeight)
    }
  }
  return canvas
}

const drawQr = (text: string) =>
  draw(
    encode(text).data.map((row) => row.map(Number).join('')),
    8,
    8,
  )

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('reading a picture', () => {
  test.each([
    ['EAN-13', EAN_13_BARS, EAN_13],
    ['EAN-8', ean('9638', 'LLLL', '5074'), '96385074'],
    ['UPC-A', ean('036000', 'LLLLLL', '291452'), '036000291452'],
    ['UPC-E', upcE('425261', 'GLGGLL'), '04252614'],
    ['UPC-E that ends in 3', upcE('123453', 'GGLGLL'), '01234531'],
    ['UPC-E that ends in 4', upcE('123454', 'GGLLLG'), '01234543'],
    ['UPC-E that ends in 6', upcE('123456', 'GLLGGL'), '01234565'],
    ['a UPC-E with a wrong check digit', upcE('123456', 'GLGGLL'), undefined],
    ['Code 39', '100101101101011010100101101101001010110100101101101', 'A1'],
    ['an EAN-13 with a wrong check digit', ean('992761', 'LGLGGL', '111114'), undefined],
    ['a picture without a code', '', undefined],
  ])('%s', async (_, bars, code) => {
    expect(await readBarcode(draw([bars]))).toBe(code)
  })

  test("the Code 128 of the shop's own labels", async () => {
    const label = new Image()
    label.src = `data:image/svg+xml,${encodeURIComponent(Barcode128Generator.generateCode128SVG('PRD-0042'))}`
    await label.decode()
    const picture = draw([])
    picture.getContext('2d')?.drawImage(label, 40, 140, 560, 200)
    expect(await readBarcode(picture)).toBe('PRD-0042')
  })

  test('a QR code is read by both readers, a barcode is no QR code', async () => {
    expect(await loadBarcodeReader()).toBe(true)
    expect(await readBarcode(drawQr(' MBR-0812 '))).toBe('MBR-0812')
    expect(await readQrCode(drawQr('000201'))).toBe('000201')
    expect(await readQrCode(draw([EAN_13_BARS]))).toBeUndefined()
  })

  test("the platform's detector comes first, and the decoder reads when that one fails", async () => {
    const detect = vi
      .fn()
      .mockResolvedValueOnce([{ rawValue: ' 123 ' }])
      .mockRejectedValue(new Error('no service'))
    vi.stubGlobal(
      'BarcodeDetector',
      class {
        detect = detect
      },
    )
    expect(await readBarcode(draw([EAN_13_BARS]))).toBe('123')
    expect(await readBarcode(draw([EAN_13_BARS]))).toBe(EAN_13)
  })
})

describe('Camera', () => {
  /** A live stream of the picture; a canvas sends a frame only when it is drawn on. */
  function film(picture = draw([EAN_13_BARS])): MediaStream {
    const timer = setInterval(() => picture.getContext('2d')?.fillRect(0, 0, 1, 1), 30)
    onTestFinished(() => clearInterval(timer))
    return picture.captureStream()
  }

  function setUp() {
    const video = document.body.appendChild(document.createElement('video'))
    const camera = new Camera(video)
    onTestFinished(() => {
      camera.stop()
      video.remove()
    })
    return { video, camera, ask: vi.spyOn(navigator.mediaDevices, 'getUserMedia') }
  }

  test('takes the first wish that is granted, reads its frames, and is off after the stop', async () => {
    const { video, camera, ask } = setUp()
    const stream = film()
    ask.mockRejectedValueOnce(new DOMException('', 'OverconstrainedError')).mockResolvedValueOnce(stream)
    const wishes = [{ facingMode: { exact: 'environment' } }, { facingMode: 'environment' }]
    expect(await camera.start([...wishes, true])).toEqual({ status: 'running' })
    expect(ask.mock.calls.map(([request]) => request?.video)).toEqual(wishes)

    const codes: string[] = []
    await camera.scan(
      (code) => {
        if (codes.push(code) === 1) throw new Error("A listener's fault doesn't end the scan.")
        camera.stop()
      },
      () => ({ width: 480, height: 140 }),
    )
    expect(codes).toEqual([EAN_13, EAN_13])
    expect([stream.active, video.srcObject, camera.stream]).toEqual([false, null, undefined])
  })

  test('a code that was being read at the stop is dropped', async () => {
    const { camera, ask } = setUp()
    ask.mockResolvedValue(film())
    vi.stubGlobal(
      'BarcodeDetector',
      class {
        async detect() {
          camera.stop()
          return [{ rawValue: EAN_13 }]
        }
      },
    )
    const onCode = vi.fn()
    await camera.start([true])
    await camera.scan(onCode)
    expect(onCode).not.toHaveBeenCalled()
  })

  test('a camera that is granted after the stop, or after the next start, is released at once', async () => {
    const { camera, ask } = setUp()
    const [first, second, third] = [film(), film(), film()]
    ask.mockResolvedValueOnce(first).mockResolvedValueOnce(second).mockResolvedValueOnce(third)
    const stopped = camera.start([true])
    camera.stop()
    const starts = await Promise.all([stopped, camera.start([true]), camera.start([true])])
    expect(starts.map(({ status }) => status)).toEqual(['stopped', 'stopped', 'running'])
    expect([first.active, second.active, third.active]).toEqual([false, false, true])
  })

  test('fails with the last refusal', async () => {
    const { camera, ask } = setUp()
    ask.mockRejectedValueOnce(new Error('busy')).mockRejectedValue(new DOMException('Permission denied'))
    expect(await camera.start([true, true])).toMatchObject({
      status: 'failed',
      error: { message: 'Permission denied' },
    })
  })

  test('lights the torch only of a camera that has one', async () => {
    const { camera, ask } = setUp()
    ask.mockResolvedValue(film())
    await camera.start([true])
    expect(await camera.setTorch(true)).toBe(false)

    vi.spyOn(MediaStreamTrack.prototype, 'getCapabilities').mockReturnValue({ torch: true })
    const apply = vi.spyOn(MediaStreamTrack.prototype, 'applyConstraints').mockResolvedValue()
    expect(await camera.setTorch(true)).toBe(true)
    expect(apply).toHaveBeenCalledWith({ advanced: [{ torch: true }] })
  })

  test('lists cameras only', async () => {
    const device = (kind: MediaDeviceKind) => ({ kind, deviceId: kind, label: 'Belakang', groupId: '', toJSON() {} })
    vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue([device('audioinput'), device('videoinput')])
    expect(await listCameras()).toEqual([{ id: 'videoinput', label: 'Belakang' }])
  })
})
