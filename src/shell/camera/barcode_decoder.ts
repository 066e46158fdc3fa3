import {
  BarcodeFormat,
  BinaryBitmap,
  DecodeHintType,
  HybridBinarizer,
  MultiFormatOneDReader,
  QRCodeReader,
  type Reader,
  RGBLuminanceSource,
} from '@zxing/library'
import { UpcEReader } from './upc_e_reader.js'

/* Large, and so imported by barcode_reader.ts alone, on first use. */

const { EAN_13, EAN_8, UPC_A, CODE_128, CODE_39 } = BarcodeFormat

const hints = new Map([[DecodeHintType.POSSIBLE_FORMATS, [EAN_13, EAN_8, UPC_A, CODE_128, CODE_39]]])

// Not the library's MultiFormatReader: that one logs a warning for every frame without a code.
const barReader = new MultiFormatOneDReader(hints)
const upcEReader = new UpcEReader()
const qrReader = new QRCodeReader()

export function decodeAnyCode(picture: HTMLCanvasElement): string | undefined {
  return decode(picture, [barReader, upcEReader, qrReader])
}

export function decodeQrCode(picture: HTMLCanvasElement): string | undefined {
  return decode(picture, [qrReader])
}

function decode(picture: HTMLCanvasElement, readers: readonly Reader[]): string | undefined {
  let bitmap: BinaryBitmap | undefined
  for (const reader of readers) {
    try {
      bitmap ??= toBitmap(picture)
      return reader.decode(bitmap, hints).getText().trim() || undefined
    } catch {
      // Throwing is a reader's way to say that it found no code.
    }
  }
  return undefined
}

function toBitmap(picture: HTMLCanvasElement): BinaryBitmap {
  const { width, height } = picture
  const rgba = picture.getContext('2d')?.getImageData(0, 0, width, height).data ?? []
  const grey = new Uint8ClampedArray(width * height)
  for (let pixel = 0, at = 0; pixel < grey.length; pixel++, at += 4) {
    grey[pixel] = ((rgba[at] ?? 0) + 2 * (rgba[at + 1] ?? 0) + (rgba[at + 2] ?? 0)) >> 2
  }
  return new BinaryBitmap(new HybridBinarizer(new RGBLuminanceSource(grey, width, height)))
}
