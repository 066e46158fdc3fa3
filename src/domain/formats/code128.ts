/*
 * Draws a text as a Code 128 barcode in SVG, using code set B. The text becomes symbol values,
 * framed by the start, check and stop symbols; their patterns are joined into one row of widths.
 * The drawing walks along that row, painting the bars and leaving the spaces empty. Coordinates
 * are in modules, the narrowest width, and the caller's box decides the size on the screen.
 */
import { toTrimmedText } from '../base/fields.js'
import { type SafeHtml, safeHtml } from './safe_html.js'

/** Widths of bars and spaces in turn, by symbol value. */
export const CODE128_PATTERNS: readonly string[] = Object.freeze(
  `212222 222122 222221 121223 121322 131222 122213 122312 132212 221213
   221312 231212 112232 122132 122231 113222 123122 123221 223211 221132
   221231 213212 223112 312131 311222 321122 321221 312212 322112 322211
   212123 212321 232121 111323 131123 131321 112313 132113 132311 211313
   231113 231311 112133 112331 132131 113123 113321 133121 313121 211331
   231131 213113 213311 213131 311123 311321 331121 312113 312311 332111
   314111 221411 431111 111224 111422 121124 121421 141122 141221 112214
   112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
   111242 121142 121241 114212 124112 124211 411212 421112 421211 212141
   214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
   114131 311141 411131 211412 211214 211232 2331112`.split(/\s+/),
)

/**
 * Both an index into the table and the first term of the check sum.
 */
const START_B = 104
/**
 * Its pattern has seven widths instead of six, so that the code ends with a bar.
 */
const STOP = 106
/**
 * Empty modules on either side, which scanners need to find where the code begins and ends.
 */
const QUIET_ZONE = 10
const DEFAULT_HEIGHT = 30

export interface Code128Options {
  height?: number
  className?: string
}

export function generateCode128SafeHtml(text: unknown, options: Code128Options = {}): SafeHtml {
  const content = toTrimmedText(text)
  // A blank text gives an empty fragment instead of a barcode with no content.
  if (content === '') return safeHtml``

  const { height = DEFAULT_HEIGHT, className = '' } = options
  // A default in the destructuring covers only undefined; this also catches 0, negative numbers,
  // NaN and Infinity.
  const barHeight = Number.isFinite(height) && height > 0 ? height : DEFAULT_HEIGHT
  const bars: SafeHtml[] = []
  let x = QUIET_ZONE
  for (const [index, digit] of [...moduleWidths(content)].entries()) {
    if (index % 2 === 0) {
      bars.push(
        safeHtml`<rect x="${x}" y="0" width="${digit}" height="${barHeight}" fill="#000000" shape-rendering="crispEdges"/>`,
      )
    }
    // Spaces move the position too, though nothing is drawn for them.
    x += Number(digit)
  }
  // `preserveAspectRatio="none"` lets the drawing stretch to any box; bars keep their widths
  // relative to each other, which is what a scanner reads.
  return safeHtml`<svg class="${className}" viewBox="0 0 ${x + QUIET_ZONE} ${barHeight}" preserveAspectRatio="none" xmlns="http://www.w3.org/2000/svg">${bars}</svg>`
}

export function generateCode128SVG(text: unknown, options?: Code128Options): string {
  return generateCode128SafeHtml(text, options).html
}

/** Bars stand at the even places: every symbol but the last has six widths. */
function moduleWidths(content: string): string {
  // `Array.from` splits by code point, so an emoji becomes one blank, not two.
  const values = Array.from(content, symbolValue)
  // Each value is weighted by its place, counted from 1, so that swapped characters usually change
  // the sum. `A1` gives (104 + 33·1 + 17·2) % 103 = 68.
  const check = values.reduce((sum, value, index) => sum + value * (index + 1), START_B) % 103
  return [START_B, ...values, check, STOP].map((value) => CODE128_PATTERNS[value]).join('')
}

function symbolValue(character: string): number {
  // Set B begins at the blank, code 32: `A` is 65 and gives 33. Values outside 0 to 95 become 0, a
  // blank, so the barcode then reads differently from the text.
  const value = character.charCodeAt(0) - 32
  return value >= 0 && value <= 95 ? value : 0
}
