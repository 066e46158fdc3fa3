import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import { readProductFile } from './import_file.js'
import { reviewRows } from './import_review.js'

async function review(text: string) {
  const reading = await readProductFile(new File([text], 'daftar.csv'))
  const rows = 'rows' in reading ? reading.rows : []
  const products = [product('GULA', { barcode: 'G1' }), product('Gula', { barcode: 'G0', isActive: false })]
  return reviewRows(rows, products).map(({ row, doubt }) => [row.name, row.barcode, doubt])
}

test('a list with barcodes leaves out what is no product for sure', async () => {
  const lines = [
    'Kode,Nama,Harga',
    ',MINUMAN,',
    '1,Teh,',
    '1,Teh Botol,4000',
    '1,Teh Kotak,3500',
    '"8,99E+12",Kopi,5000',
    '2,Total Bersih 1L,9000',
    'TOTAL,,21500',
  ]
  const made = expect.stringMatching(/^899\d{10}$/)
  expect(await review(lines.join('\n'))).toEqual([
    ['MINUMAN', made, 'total'],
    ['Teh', '1', 'unpriced'],
    ['Teh Botol', '1', undefined],
    ['Teh Kotak', '1', 'repeated'],
    ['Kopi', made, 'brokenCode'],
    ['Total Bersih 1L', '2', undefined],
    ['TOTAL', 'TOTAL', 'total'],
  ])
})

test('a list without barcodes finds its goods by their names', async () => {
  const [sugar, tea, again] = await review('Nama,Harga\n gula ,15000\nTeh,4000\nteh,4500')
  expect(sugar).toEqual(['gula', 'G1', undefined])
  expect(again).toEqual(['teh', tea?.[1], 'repeated'])
})
