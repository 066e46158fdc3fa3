/*
 * Checks the writer from both ends: the exact bytes of its commands, and the lines that come out
 * when those bytes are read back as paper.
 */
import { expect, test } from 'vitest'
import { slipsOf } from '../../../test/support/paper.js'
import { EscPosWriter } from './escpos_writer.js'

// Double text is 48, which is 32 for width plus 16 for height, while `size(false, true)` gives 16
// alone. The character "≥" goes out as its three UTF-8 bytes.
test('the commands are those that printers know', () => {
  const writer = new EscPosWriter()
    .alignCenter()
    .bold()
    .textDouble()
    .text('≥')
    .sizeNormal()
    .size(false, true)
    .feedAndCut()
  expect(writer.getBytes().join(' ')).toBe(
    '27 64 27 97 1 27 69 1 27 33 48 226 137 165 29 33 0 27 33 0 27 33 16 10 10 10 10 29 86 65 3',
  )
})

test('a name cannot open the drawer or cut the paper', () => {
  const { buffer } = new EscPosWriter().text('A\x1bp\x00\x1dV\nB')
  // The slice skips the reset command at the start. Control characters are dropped but their
  // letters stay, and a line feed survives.
  expect(String.fromCharCode(...buffer.slice(2))).toBe('ApV\nB')
})

// Lines here hold 32 characters. The label (22), a space and "Rp 200.000" (10) make 33, so
// `twoColumnRow` loses the last zero while `fittingRow` moves the amount to a line of its own.
test.for([
  ['twoColumnRow', 'Modal Awal (Kas Laci):', 'Rp 200.000', ['Modal Awal (Kas Laci): Rp 200.00']],
  ['fittingRow', 'Modal Awal (Kas Laci):', 'Rp 20.000', ['Modal Awal (Kas Laci): Rp 20.000']],
  [
    'fittingRow',
    'Modal Awal (Kas Laci):',
    'Rp 200.000',
    ['Modal Awal (Kas Laci):', '                      Rp 200.000'],
  ],
  [
    'fittingRow',
    '  1200 karung goni besar x Rp 1.250.000',
    'Rp 5',
    ['  1200 karung goni besar x', 'Rp 1.250.000', '                            Rp 5'],
  ],
  [
    'fittingRow',
    'ID: KLR-STR-UJI1-K1-20261226-790D89E6',
    '19.16',
    ['ID: KLR-STR-UJI1-K1-20261226-', '790D89E6', '                           19.16'],
  ],
] as const)('%s of "%s" and "%s"', ([row, left, right, lines]) => {
  expect(slipsOf(new EscPosWriter('72mm')[row](left, right).getBytes())).toEqual([lines.join('\n')])
})
