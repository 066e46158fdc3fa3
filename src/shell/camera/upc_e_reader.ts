import { BarcodeFormat, type BitArray, NotFoundException, OneDReader, Result } from '@zxing/library'

/** The widths of each digit's two spaces and two bars in odd parity; even parity reverses them. */
const DIGIT_WIDTHS = ['3211', '2221', '2122', '1411', '1132', '1231', '1114', '1312', '1213', '3112']

const SYMBOLS = DIGIT_WIDTHS.flatMap((text, digit) => {
  const widths = [...text].map(Number)
  return [
    { digit, parity: 'O', widths },
    { digit, parity: 'E', widths: [...widths].reverse() },
  ]
})

/** The check digit has no bars of its own: the parities of the six digits spell it. */
const CHECK_PARITIES = 'EEEOOO EEOEOO EEOOEO EEOOOE EOEEOO EOOEEO EOOOEE EOEOEO EOEOOE EOOEOE'.split(' ')

const RUNS = 33
const MODULES = 51
const QUIET_MODULES = 5

/** UPC-E, the short code of small packs. The library's own reader for it finds none, whatever the picture. */
export class UpcEReader extends OneDReader {
  decodeRow(_rowNumber: number, row: BitArray): Result {
    const runs = runLengths(row)
    for (let space = 0; space + RUNS + 1 < runs.length; space += 2) {
      const code = readCode(runs.slice(space, space + RUNS + 2))
      if (code) return new Result(code, new Uint8Array(), 0, [], BarcodeFormat.UPC_E)
    }
    throw new NotFoundException()
  }
}

/** The widths of the row's spaces and bars in turn, beginning with a space. */
function runLengths(row: BitArray): number[] {
  const runs: number[] = []
  for (let from = 0; from < row.getSize(); ) {
    const to = runs.length % 2 === 0 ? row.getNextSet(from) : row.getNextUnset(from)
    runs.push(to - from)
    from = to
  }
  return runs
}

/** Takes a code's runs with the quiet zone on either side. */
function readCode([before = 0, ...runs]: number[]): string | undefined {
  const after = runs.pop() ?? 0
  const module = total(runs) / MODULES
  const guards = [...runs.slice(0, 3), ...runs.slice(-6)]
  if (Math.min(before, after) < QUIET_MODULES * module) return undefined
  if (guards.some((width) => Math.abs(width / module - 1) > 0.6)) return undefined
  const symbols = [3, 7, 11, 15, 19, 23].map((at) => readSymbol(runs.slice(at, at + 4)))
  const check = CHECK_PARITIES.indexOf(symbols.map((symbol) => symbol?.parity).join(''))
  const digits = symbols.map((symbol) => symbol?.digit).join('')
  return check >= 0 && check === checkDigit(digits) ? `0${digits}${check}` : undefined
}

function readSymbol(runs: number[]) {
  const module = total(runs) / 7
  return SYMBOLS.find(({ widths }) => widths.every((width, at) => Math.abs((runs[at] ?? 0) / module - width) < 0.5))
}

/** Reckoned over the UPC-A that the six digits stand for; the last one tells where zeros were left out. */
function checkDigit(digits: string): number {
  const last = Number(digits[5])
  const kept = last <= 2 ? `${digits.slice(0, 2)}${last}` : digits.slice(0, Math.min(last, 5))
  const tail = last <= 2 ? digits.slice(2, 5) : last <= 4 ? digits.slice(last, 5) : String(last)
  const expanded = `0${kept}${tail.padStart(10 - kept.length, '0')}`
  return (10 - (total([...expanded].map((digit, at) => Number(digit) * (at % 2 === 0 ? 3 : 1))) % 10)) % 10
}

function total(numbers: readonly number[]): number {
  return numbers.reduce((sum, number) => sum + number, 0)
}
