declare global {
  /** The platform's own reader: Android has one, desktop browsers mostly don't. */
  var BarcodeDetector:
    | (new (options: {
        formats: string[]
      }) => { detect(picture: HTMLCanvasElement): Promise<{ rawValue: string }[]> })
    | undefined
}

const GOODS_FORMATS = ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39']

type Decoder = typeof import('./barcode_decoder.js')

let decoder: Promise<Decoder | undefined> | undefined

/** Loads the decoder ahead of the first frame, or tries again after a failure; false when no code can be read. */
export async function loadBarcodeReader(): Promise<boolean> {
  if (decoder && !(await decoder)) decoder = undefined
  return (await loadDecoder()) !== undefined || globalThis.BarcodeDetector !== undefined
}

/** The trimmed text of an EAN, UPC, Code 128, Code 39 or QR code in the picture. Never rejects. */
export async function readBarcode(picture: HTMLCanvasElement): Promise<string | undefined> {
  return (await detect(picture, [...GOODS_FORMATS, 'qr_code'])) ?? (await loadDecoder())?.decodeAnyCode(picture)
}

/** The trimmed text of a QR code in the picture; barcodes beside it are passed over. Never rejects. */
export async function readQrCode(picture: HTMLCanvasElement): Promise<string | undefined> {
  return (await detect(picture, ['qr_code'])) ?? (await loadDecoder())?.decodeQrCode(picture)
}

async function detect(picture: HTMLCanvasElement, formats: string[]): Promise<string | undefined> {
  if (!globalThis.BarcodeDetector) return undefined
  try {
    const [first] = await new globalThis.BarcodeDetector({ formats }).detect(picture)
    return first?.rawValue.trim() || undefined
  } catch {
    // Some devices have the detector but not the service behind it; the decoder reads the picture then.
    return undefined
  }
}

function loadDecoder(): Promise<Decoder | undefined> {
  decoder ??= import('./barcode_decoder.js').catch((error) => {
    console.warn('[Camera] Gagal memuat pembaca barcode:', error)
    return undefined
  })
  return decoder
}
