import { renderSVG } from 'uqr'

/** The address of a QR picture for an `img`, drawn on the device; empty for a text that no QR code can hold. */
export function qrCodeImage(text: string): string {
  try {
    // Readers need four modules of white around the code.
    return `data:image/svg+xml,${encodeURIComponent(renderSVG(text, { ecc: 'M', border: 4 }))}`
  } catch (error) {
    if (error instanceof RangeError) return ''
    throw error
  }
}
