/*
 * Runs small CSV texts through the real file reader and then the row review, so that the rules for
 * reading and for doubting are checked together. Each list is compared with a little shop built
 * for that test, and what counts is the name, barcode and doubt that a row ends with. A row
 * reports just one doubt, the first that applies, so the lists are priced and coded to keep
 * earlier doubts out of the way. One table instead asks whether a whole list quotes what the shop
 * pays.
 */
import { expect, test } from 'vitest'
import { product } from '../../../test/support/samples.js'
import type { ProductRecord } from '../../domain/index.js'
import { readProductFile } from './import_file.js'
import { reviewRows } from './import_review.js'
import { seemsPurchaseList } from './purchase_list.js'

async function review(text: string, others: readonly ProductRecord[] = []) {
  const reading = await readProductFile(new File([text], 'daftar.csv'))
  // A file that can't be read gives no rows, so the comparison with the expected rows fails
  // instead of the helper throwing.
  const rows = 'rows' in reading ? reading.rows : []
  // Gula is there on sale and deleted under one name, so a search by name has to prefer the one on
  // sale.
  const products = [product('GULA', { barcode: 'G1' }), product('Gula', { barcode: 'G0', isActive: false }), ...others]
  return reviewRows(rows, products).map(({ row, doubt }) => [row.name, row.barcode, doubt])
}

test('a list with barcodes leaves out what is no product for sure', async () => {
  // A doubted row claims no code: Teh has no price, so Teh Botol may still take 1, and only Teh
  // Kotak repeats it. "Total Bersih 1L" passes because its code has a digit, which the line of a
  // total lacks.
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
  // Rows without a usable code get a random one, so only its shape can be compared.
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

test('a list without barcodes finds its goods by their names, and each namesake by its price', async () => {
  const list = 'Nama,Harga\n gula ,15000\nTeh,4000\nteh,4500'
  const [sugar, tea, again] = await review(list)
  expect([sugar?.[1], tea?.[2], again?.[2]]).toEqual(['G1', undefined, 'namesake'])
  expect(again?.[1]).not.toBe(tea?.[1])
  // Each price picks its own namesake, whatever the order in the shop: 4000 finds T1 and 4500
  // finds T2.
  const both = [product('TEH', { barcode: 'T2', priceA: 4500 }), product('TEH', { barcode: 'T1', priceA: 4000 })]
  expect((await review(list, both)).slice(1)).toEqual([
    ['Teh', 'T1', undefined],
    ['teh', 'T2', undefined],
  ])
  // Neither price fits, so both matches are guesses. The second row gets T2 because a guessed
  // product is passed over while another is free.
  expect(await review('Nama,Harga\nTeh,4200\nTeh,4700', both)).toEqual([
    ['Teh', 'T1', 'namesakes'],
    ['Teh', 'T2', 'namesakes'],
  ])
})

test('a barcode is taken as a scanner reads it', async () => {
  const list =
    'PLU,Nama,Harga\n8 991 234 000017,Coklat,500\n\'0013,Permen,500\n12 34,Rokok,500\n="0899",Roti,500\n8991234000024.0,Teh,500'
  // Blanks are dropped only from a run of at least eight digits and blanks, so "12 34" stays as it
  // is.
  expect((await review(list)).map(([, code]) => code)).toEqual([
    '8991234000017',
    '0013',
    '12 34',
    '0899',
    '8991234000024',
  ])
})

test("a supplier's own code may mean an article that the shop has under its barcode", async () => {
  const shop = [
    product('KOPI', { name: 'Kopi Kapal', barcode: '8991234000017', priceA: 2000 }),
    product('KAOS', { name: 'Kaos', barcode: 'K1', priceA: 50_000 }),
  ]
  const list =
    'Kode,Nama,Harga\nB-07,KOPI KAPAL,2100\nB-08,KOPI KAPAL,2300\n8991234000024,Kopi Kapal,2000\nK1,Kaos,50000\nK2,Kaos,55000'
  // The first row claims Kopi Kapal in spite of its doubt, so B-08 finds no free product of that
  // name and stays new. K1 stands in the list itself, so K2 can't mean it by name.
  expect(await review(list, shop)).toEqual([
    ['KOPI KAPAL', '8991234000017', 'otherCode'],
    ['KOPI KAPAL', 'B-08', undefined],
    ['Kopi Kapal', '8991234000024', undefined],
    ['Kaos', 'K1', undefined],
    ['Kaos', 'K2', undefined],
  ])
})

test("a supplier's long codes bring no goods in twice, while a new barcode is that of new goods", async () => {
  const shop = [product('KOPI', { name: 'Kopi', barcode: '8991234000013' }), product('TEH', { name: 'Teh' })]
  // Teh is expected under its id, which serves as the code of a product without a barcode.
  expect(await review('Kode,Nama,Harga\n10010017,Kopi,2100\n10010024,Teh,3000\n10010031,Roti,5000', shop)).toEqual([
    ['Kopi', '8991234000013', 'otherCode'],
    ['Teh', shop[1]?.id, 'otherCode'],
    ['Roti', '10010031', undefined],
  ])
  // The only long code passes as a barcode, and 1 * 2 > 1 makes this a list of barcodes. So the
  // code settles it before the name is looked up.
  expect(await review('Barcode,Nama,Harga\n9556001234568,Kopi,2100', shop)).toEqual([
    ['Kopi', '9556001234568', undefined],
  ])
})

test.each([
  ['KECAP MANIS BOTOL', 'Kecap Manis 135ml', undefined],
  ['SAOS SAMBAL BOTOL', 'Kecap Manis Botol', 'otherGoods'],
  ['INDOMIE GRG SPC', 'Indomie Goreng', undefined],
  ['Permen Rasa Jeruk Sachet', 'Kopi Susu Sachet', 'otherGoods'],
])("%s under the short code of the shop's %s", async (name, known, doubt) => {
  // 2000 against 2100 is no leap, which leaves the names to decide.
  const shop = [product('K', { name: known, barcode: '101', priceA: 2000 })]
  expect((await review(`Kode,Nama,Harga\n101,${name},2100`, shop))[0]?.[2]).toBe(doubt)
})

test('a code without the zeros that a spreadsheet takes off means the same goods', async () => {
  const shop = [product('PERMEN', { barcode: '0012' }), product('SABUN', { barcode: '0899100000001' })]
  // Ember keeps 12, since its name doesn't fit the product behind 0012.
  expect(await review('Kode,Nama,Harga\n12,Permen,600\n12,Ember,9000\n899100000001,Sbn,3000', shop)).toEqual([
    ['Permen', '0012', undefined],
    ['Ember', '12', undefined],
    ['Sbn', '0899100000001', undefined],
  ])
})

test("a pack's barcode is not taken over by a piece", async () => {
  const carton = product('Susu', { barcode: 'S1', wholesaleBarcode: 'S6', barcodeDus: 'S24' })
  const [piece, pack, box] = await review('Kode,Nama,Harga\nS1,Susu,5000\nS6,Susu 6,29000\nS24,Susu,110000', [carton])
  expect([piece?.[2], pack?.[2], box?.[2]]).toEqual([undefined, 'packCode', 'packCode'])
  // A pack's code is emptied before the search, and Susu is already listed as S1, so both rows get
  // a random barcode.
  expect([pack?.[1], box?.[1]]).not.toContain('S6')
})

test('a text for no barcode means no other article that has it', async () => {
  const list = 'Kode,Nama,Harga\n-,Sapu Ijuk,12000\n0,Kresek Besar,700\n0,Kresek,500\nTIDAK ADA,Telur Ayam,28000'
  const telur = product('TELUR', { name: 'Telur Ayam', barcode: '-' })
  const shop = [telur, product('KRESEK', { name: 'Kresek', barcode: '0' })]
  const made = expect.stringMatching(/^899\d{10}$/)
  // The shop's Kresek really goes by 0, but only a row of that name may mean it. Telur Ayam has a
  // dash for a barcode, so it is found by name and goes by its id.
  expect(await review(list, shop)).toEqual([
    ['Sapu Ijuk', made, undefined],
    ['Kresek Besar', made, undefined],
    ['Kresek', '0', undefined],
    ['Telur Ayam', telur.id, undefined],
  ])
})

test.each([
  ['a purchase price alone', 'Kode,Nama,Harga Beli\nK1,Kopi Kapal,1700', undefined],
  ['a price of a carton', 'Kode,Nama,Harga\nK1,Kopi Kapal,48000', 'leap'],
  ['three times the price', 'Kode,Nama,Harga\nK1,Kopi Kapal,6000', undefined],
  ['a purchase price above the price that the shop has', 'Kode,Nama,Harga Beli\nK1,Kopi Kapal,2100', 'loss'],
  ['a price at which the shop itself buys', 'Kode,Nama,Harga\nK1,Kopi Kapal,1600', 'loss'],
  ['a wholesale price above the price', 'Kode,Nama,Harga,Harga Grosir\nK1,Kopi Kapal,2100,24000', 'wholesale'],
  ['a price of ten, and another one', 'Kode,Nama,Harga Grosir,Harga 10 Pcs\nK1,Kopi Kapal,1900,19000', 'leap'],
  ["another supplier's goods under the same short code", 'Kode,Nama,Harga\nK1,Ember,2100', 'otherGoods'],
  ['a name that begins like a total', 'Kode,Nama,Harga\nTOT,Total Pembersih,9500', undefined],
  ['codes and prices alone', 'Kode,Nama,Kategori,Harga\nK1,,Minuman,2100', undefined],
])('%s for an article on sale', async (_, list, doubt) => {
  // Against K, 48000 / 2000 = 24 is a leap, while 6000 / 2000 is exactly 3 and passes. A price of
  // 1600 is a loss because the known cost of 1600 stands in for the missing one. TOT has no digit
  // in its code and escapes "total" only by being on sale.
  const shop = [
    product('K', { name: 'KOPI KAPAL 20g', barcode: 'K1', priceA: 2000, costPrice: 1600 }),
    product('TOT', { name: 'Total Pembersih', barcode: 'TOT', priceA: 9000, costPrice: 7000 }),
  ]
  expect((await review(list, shop))[0]?.[2]).toBe(doubt)
})

test.each([
  ['Kode,Nama,Harga\nK1,Kopi,1650\nB1,Roti,5000', true],
  ['Kode,Nama,Harga\nK1,Kopi,1900\nT1,Teh,3100', false],
  ['Kode,Nama,Harga\nB1,Roti,5000', false],
  ['Kode,Nama,Harga Beli,Harga Jual\nK1,Kopi,,1650\nT1,Teh,3100,4200', false],
])('the prices of "%s" seem to be what the shop pays: %s', async (list, expected) => {
  // 1650 lies close to the cost of 1600, while 1900 lies close to the price of 2000.
  const shop = [
    product('K', { name: 'Kopi', barcode: 'K1', priceA: 2000, costPrice: 1600 }),
    product('T', { name: 'Teh', barcode: 'T1', priceA: 4000, costPrice: 3000 }),
  ]
  const reading = await readProductFile(new File([list], 'daftar.csv'))
  expect('rows' in reading && seemsPurchaseList(reading.rows, shop)).toBe(expected)
})

test('a list of codes and prices names no goods anew', async () => {
  const shop = [product('K', { name: 'Kopi', barcode: 'KOPI-1', priceA: 2000 })]
  // A known code borrows the shop's name. The others have only their code for a name, and the
  // remarks "naik" and "baru" must not become one.
  expect(await review('Kode,Harga,Ket\nKOPI-1,2100,naik\nTEH-1,3000,baru\n8991234000017,500,', shop)).toEqual([
    ['Kopi', 'KOPI-1', undefined],
    ['TEH-1', 'TEH-1', 'nameless'],
    ['8991234000017', '8991234000017', 'nameless'],
  ])
})

test('what the shop does already is not doubted', async () => {
  // A cost of 1600 over a price of 50 would be a loss, and 60 over 50 a wholesale doubt, but
  // neither is raised when the figures equal the shop's own.
  const shop = [product('K', { name: 'Kopi', barcode: 'K1', priceA: 50, costPrice: 1600, priceB: 60 })]
  expect(await review('Kode,Nama,Harga Beli,Harga,Harga Grosir\nK1,Kopi,1600,50,60', shop)).toEqual([
    ['Kopi', 'K1', undefined],
  ])
})
