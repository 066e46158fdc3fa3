/*
 * Feeds `ScannerBuffer` keys with made-up times, so no real clock is involved, and compares the
 * scans that come out, each written as its code and last interval.
 */
import { expect, test } from 'vitest'
import { ScannerBuffer } from './scanner_buffer.js'

const BARCODE = '8992775210115'

/** Each key with the milliseconds since the one before. */
function scansOf(keys: [key: string, gap: number][]): string[] {
  const buffer = new ScannerBuffer()
  let now = 60_000
  return keys.flatMap(([key, gap]) => {
    now += gap
    const scan = buffer.type({ key, ctrlKey: false, altKey: false, metaKey: false }, now)
    return scan ? [`${scan.code} ${scan.intervalMs}`] : []
  })
}

const typed = (text: string, gap: number): [string, number][] => [...text].map((key) => [key, gap])

// The gaps lie close to the limits: at 96 ms, over the 95 allowed, 'A' replaces the 'x', and an
// Enter after 251 ms finds the text forgotten. With fingers each key replaces the last, so Enter
// finds one character, fewer than the three a code needs.
test.each<[string, [string, number][], string[]]>([
  ['a scan', [...typed(BARCODE, 12), ['Enter', 15]], [`${BARCODE} 15`]],
  [
    'two scans, one after the other',
    [...typed('A12', 9), ['Enter', 9], ...typed('B34', 9), ['Enter', 9]],
    ['A12 9', 'B34 9'],
  ],
  [
    'the Shift of a capital letter',
    [
      ['Shift', 9],
      ['A', 5],
      ['Shift', 9],
      ['B', 5],
      ['1', 9],
      ['Enter', 9],
    ],
    ['AB1 9'],
  ],
  ['two characters', [...typed('12', 9), ['Enter', 9]], []],
  ['fingers', [...typed(BARCODE, 100), ['Enter', 100]], []],
  ['a scan just after another key', [['x', 500], ['A', 96], ...typed('123', 12), ['Enter', 12]], ['A123 12']],
  ['an Enter long after the scan', [...typed(BARCODE, 12), ['Enter', 251]], []],
])('%s', (_name, keys, scans) => {
  expect(scansOf(keys)).toEqual(scans)
})
