/*
 * Pins down which product rows or which error readProductFile gives for files built in memory, and
 * how prices written as text become numbers. Text cases pair a layout with the rows expected from
 * it. Workbook cases write a sheet to bytes and read it back, so that cell formats take part as
 * they do in a real file. Apart from the number cases, the expectations use toMatchObject, so
 * fields that a case doesn't name are not checked.
 */
import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readProductFile } from './import_file.js'
import { productTemplate } from './import_template.js'
import { parseSmartIndonesianNumber } from './indonesian_number.js'

/**
 * The default name sends the content down the path for plain text. A test that is about another
 * kind of file has to pass a name, since the extension picks the branch.
 */
const read = (content: BlobPart, name = 'barang.csv') => readProductFile(new File([content], name))

test.each([
  ['Rp 12.500', 12_500],
  ['Rp. 15.000,-', 15_000],
  ['IDR 3500', 3500],
  ['12.500,00', 12_500],
  ['12,500.50', 12_500.5],
  ['1.250.000', 1_250_000],
  ['12,500', 12_500],
  ['12,5', 12.5],
  ['0.500', 0.5],
  ['5.000 pcs', 5],
  ['1234.125', 1234.125],
  ['-', 7],
  ['gratis', 7],
  [undefined, 7],
])('"%s" reads as %d', (text, number) => {
  expect(parseSmartIndonesianNumber(text, 7)).toBe(number)
})

// Each case has a name, the text of a file and the rows it must give. In the first, the title
// holds a comma although the table uses semicolons, and the empty line and the repeated header
// give no rows. In the second, the price -5 becomes 0, and so does the minimum "0,5", which leaves
// autoSwitchTier off. Where prices of a carton and of a piece stand side by side, that of the
// piece counts: 1600 rather than 38000.
test.each([
  [
    'a title above the header, semicolons, a repeated header',
    '\ufeffDAFTAR, CV MAJU\r\n\r\nKode Barang;Nama Barang;Harga Beli;Harga\r\n123;Kopi;Rp 1.500;2.000\r\n;;;\r\nx;Nama Barang;;',
    [{ barcode: '123', name: 'Kopi', cost: 1500, price: 2000, unit: '', stock: 0 }],
  ],
  [
    'quotes, and a column that serves once',
    'Nama,Harga Jual,Harga Grosir,Harga Grosir 1,Min B\n"Teh ""Wangi"", 25g",-5,1,900,"0,5"',
    [{ name: 'Teh "Wangi", 25g', price: 0, priceB: 900, minQtyB: 0, autoSwitchTier: false }],
  ],
  [
    'tabs, with an empty first cell',
    'Barcode\tNama\tHarga\n\tGula\t15000',
    [{ barcode: '', name: 'Gula', price: 15_000 }],
  ],
  ['no known header', 'a,__proto__,c\n1,8991234567,Sabun Colek', [{ barcode: '8991234567', name: 'Sabun Colek' }]],
  [
    'the till’s own export',
    'Barcode,Nama Produk,Kategori,Satuan,Harga Beli HPP,Harga Jual,Harga Grosir B,Min Qty B,Harga Grosir C,Min Qty C\n1,Mie,Mi,Bks,2400,3500,3200,5,3000,40',
    [{ costPrice: 2400, priceA: 3500, priceB: 3200, minQtyB: 5, priceC: 3000, minQtyC: 40, autoSwitchTier: true }],
  ],
  [
    'line breaks in quotes, and an inch mark',
    'Kode,Nama,Harga Satuan,Satuan\n"A\n1","Kopi\r\n""Susu"" ",5000,Pcs\n7,Pipa 1/2" PVC,9000,Btg\n8,Lem 3",4000,Pcs',
    [
      { barcode: 'A\n1', name: 'Kopi\r\n"Susu"', price: 5000, unit: 'Pcs' },
      { barcode: '7', name: 'Pipa 1/2" PVC', price: 9000, unit: 'Btg' },
      { name: 'Lem 3"', price: 4000 },
    ],
  ],
  [
    'a price header above two others',
    'No,Kode,Nama Barang,Harga (Rp),,Grosir\n,,,Beli,Jual,Min\n1,77,Kopi,4.000,5.000,12',
    [{ barcode: '77', name: 'Kopi', cost: 4000, price: 5000, priceB: 0, minQtyB: 12 }],
  ],
  [
    'such a header that ends in the lower row',
    ',,Hrg.,\nKode,Nama,Beli,Jual\n77,Kopi,4000,5000',
    [{ barcode: '77', name: 'Kopi', cost: 4000, price: 5000 }],
  ],
  [
    'a title that looks like a header',
    'DAFTAR HARGA BARANG;KODE TOKO: 12;;\nKode Brg;Nama Brg;Harga;\n;;Beli;Jual\n77;Kopi;4.000,00;5.000',
    [{ barcode: '77', name: 'Kopi', cost: 4000, price: 5000 }],
  ],
  [
    'former prices and those of a carton beside the price',
    'Kode,Nama,Sat,Isi/Dus,Harga Dus,Harga Lama,Harga Baru\n77,Kopi,Bks,12,40000,3200,3500',
    [{ unit: 'Bks', price: 3500, priceB: 0, priceC: 0 }],
  ],
  [
    "a carton's barcode before the piece's, and notes beside the prices",
    'Barcode Dus;Barcode Pcs;Nama;Harga Jual\n1899;899;Kopi;Rp 15.000,00/pcs\n;7;Teh;@5.000 pcs\n;8;Gula;4.500* (naik)',
    [
      { barcode: '899', price: 15_000, priceC: 0 },
      { barcode: '7', price: 5000 },
      { barcode: '8', price: 4500 },
    ],
  ],
  [
    'the prices of cartons before those of pieces',
    'Kode,Nama,Harga Beli/Dus,Harga Beli/Pcs,Harga Jual Karton,Harga Jual per Pcs\n77,Kopi,38000,1600,45000,2000',
    [{ cost: 1600, price: 2000 }],
  ],
  [
    'prices that say they are those of a piece, behind others that say nothing',
    'Kode,Nama,Modal,Modal/Pcs,Harga,Harga Pcs\n77,Kopi,40000,1700,48000,2000',
    [{ cost: 1700, price: 2000 }],
  ],
  ['purchase prices alone', 'Kode,Nama,Harga Pembelian,Harga Beli Lama\n77,Kopi,1600,1500', [{ cost: 1600, price: 0 }]],
  [
    'the long names of prices',
    'Kode,Nama,Harga Pembelian,Harga Penjualan\n7,Teh,1600,2000',
    [{ cost: 1600, price: 2000 }],
  ],
  ["the producer's barcode", 'Barcode Produsen,Nama,Harga\n899,Kopi,15000', [{ barcode: '899' }]],
  [
    'a comma in a header, short names and a tax',
    'Kode;Nama Barang;H. Beli (Rp);H. Jual (Rp, incl.);Setelah PPN\n1;Kopi;1.500,00;2.000,00;2.220',
    [{ cost: 1500, price: 2000 }],
  ],
  ['the template', productTemplate(), [{ cost: 4000, price: 5500, priceB: 5200, minQtyC: 20 }, {}, {}, {}, {}]],
])('a text file with %s', async (_, text, rows) => {
  const reading = await read(text)
  // An error counts as no rows, so the comparison below fails on the number of rows.
  const found = 'rows' in reading ? reading.rows : []
  // A row may lack the wholesale prices, so they start at 0 and the row's own values replace them.
  // Arrays must agree in length, which is why the template case ends in empty objects: they check
  // nothing but that there are five rows.
  expect(found.map((row) => ({ priceB: 0, priceC: 0, ...row }))).toMatchObject(rows)
})

// The barcode has 13 digits and must not come back rounded or in scientific notation. The prices
// 1234.125 and 187.125 must come in as 1234 and 187, not as thousands. The last line has no name
// and gives no row, and the extension is in capitals to show that case doesn't matter.
test.each(['xlsx', 'xls'] as const)('a workbook (%s) keeps a long barcode and computed prices', async (bookType) => {
  const cells = [
    ['Toko Grosir'],
    [],
    ['Barcode', 'Nama', 'HPP', 'Harga'],
    [8991001301117, 'Kopi', 1234.125, 187.125],
    [0, '', 0],
  ]
  const bytes = write(utils.book_new(utils.aoa_to_sheet(cells)), { bookType, type: 'array' })
  expect(await read(bytes, `LIST.${bookType.toUpperCase()}`)).toMatchObject({
    rows: [{ barcode: '8991001301117', name: 'Kopi', cost: 1234, price: 187 }],
  })
})

// The content is a text or an HTML page although the name says workbook. Taken as numbers, "0899"
// would lose its zero and "12.500" would become 12.5, so the cells have to be read as text. In the
// page, the products are in the second table, behind one that holds only a title.
test.each([
  ['a text', 'Kode\tNama\tHarga\n', '0899\tKopi\t12.500'],
  [
    'a page',
    '<table><tr><td>CV MAJU</td></tr></table><table><tr><td>Kode</td><td>Nama</td><td>Harga</td></tr>',
    '<tr><td>0899</td><td>Kopi</td><td>12.500</td></tr></table>',
  ],
])('%s under the name of a workbook keeps its prices and barcodes', async (_, header, row) => {
  expect(await read(header + row, 'daftar.xls')).toMatchObject({
    rows: [{ barcode: '0899', name: 'Kopi', price: 12_500 }],
  })
})

test('a price counts as its cell shows it', async () => {
  const sheet = utils.aoa_to_sheet([
    ['Nama', 'HPP', 'Harga'],
    ['Kopi', 10.25, 12.5],
  ])
  // With this format the cell shows 12.5 as "12.500", which a reader of Indonesian prices takes
  // for 12500. The cost has no such format, and its 10.25 comes in as 10.
  sheet.C2 = { ...sheet.C2, z: '0.000' }
  const bytes = write(utils.book_new(sheet), { bookType: 'xlsx', type: 'array' })
  expect(await read(bytes, 'daftar.xlsx')).toMatchObject({ rows: [{ cost: 10, price: 12_500 }] })
})

// A code follows the format of its cell where that pads or prefixes it: 123 under "00000" is
// 00123, and 7 becomes BRG-007. The scientific format would show a long barcode cut short, so
// there the full digits are expected.
test.each([
  ['00000', 123, '00123'],
  ['0000000000000', 899_100_000_001, '0899100000001'],
  ['"BRG-"000', 7, 'BRG-007'],
  ['0.00E+00', 8_991_001_301_117, '8991001301117'],
  ['0', 8_991_001_301_117, '8991001301117'],
])('a code in the format %s comes in as its label has it', async (z, code, barcode) => {
  const sheet = utils.aoa_to_sheet([
    ['Kode', 'Nama', 'Harga'],
    [code, 'Kopi', 2500],
  ])
  Object.assign(sheet.A2, { z })
  // The price has a format made of zeros as well, and must still come in as the number 2500.
  Object.assign(sheet.C2, { z: '0000' })
  const bytes = write(utils.book_new(sheet), { bookType: 'xlsx', type: 'array' })
  expect(await read(bytes, 'daftar.xlsx')).toMatchObject({ rows: [{ barcode, price: 2500 }] })
})

// Only the first sheet gives rows. Sheet2 has no cells, so just "Roti" is reported as unread.
test('the further sheets of a workbook are named, unless they are empty', async () => {
  const listing = (Nama: string) => utils.json_to_sheet([{ Nama, Harga: 4000 }])
  const book = utils.book_new(listing('Teh'), 'Minuman')
  utils.book_append_sheet(book, utils.aoa_to_sheet([]), 'Sheet2')
  utils.book_append_sheet(book, listing('Roti'), 'Roti')
  const reading = await read(write(book, { bookType: 'xlsx', type: 'array' }), 'daftar.xlsx')
  expect(reading).toMatchObject({ rows: [{ name: 'Teh' }], unread: ['Roti'] })
})

test('a text file in the code page of Windows', async () => {
  // Each character becomes a single byte. The bytes e8 and e9 are è and é in that code page but
  // invalid as UTF-8 at these places, so reading the file as UTF-8 would garble the name.
  const bytes = Uint8Array.from('Nama,Harga\nCr\xe8me Caf\xe9,5000', (character) => character.charCodeAt(0))
  expect(await read(bytes)).toMatchObject({ rows: [{ name: 'Crème Café' }] })
})

// The first file is refused for its name, though its content is plain text, and the second for the
// zero characters in it. In JSON the null entry is skipped, while a record with "name" instead of
// "nama" gives no product. In the last case the blank line doesn't count, which leaves a header
// alone.
test.each([
  ['daftar.ods', 'x', { error: expect.stringContaining('"daftar.ods" bukan tabel') }],
  ['foto.csv', 'Nama,Harga\nPNG\0\0,1', { error: expect.stringContaining('"foto.csv" bukan tabel') }],
  ['a.csv', 'Kode,Nama,Harga,\n,,Toko,Agen\n1,Kopi,5000,4000', { error: expect.stringContaining('dua baris') }],
  ['a.csv', '899001,Kopi,5000\n899002,Teh,4000', { error: expect.stringContaining('tidak memiliki judul kolom') }],
  ['a.csv', 'DAFTAR HARGA CV MAJU\n899001;Kopi;5000', { error: expect.stringContaining('judul kolom') }],
  ['a.csv', 'Kopi Item;Plus Unit;Rp 5.000\nTeh;Pcs;4000', { error: expect.stringContaining('judul kolom') }],
  ['a.json', '[{"nama":"Kopi","price":5000},null]', { rows: [{ name: 'Kopi', price: 5000 }] }],
  ['a.json', '[{"name":"Kopi","price":5000}]', { error: expect.stringContaining('Tidak ditemukan') }],
  ['a.json', '{"nama":"Kopi"}', { error: expect.stringContaining('Tidak ditemukan') }],
  ['a.csv', 'Nama,Harga\n \n', { error: expect.stringContaining('tidak mencukupi') }],
])('%s holding %j', async (name, text, reading) => {
  // Only a telling part of each message is compared, so the wording around it is free to change.
  expect(await read(text, name)).toMatchObject(reading)
})
