import { expect, test } from 'vitest'
import { readProductFile } from './import_file.js'
import { reviewRows } from './import_review.js'

/** Heads and lines as suppliers write them, and each line's reading: barcode, name, cost > price, what is doubted. */
// biome-ignore format: one list a row
const LISTS: [list: string, ...reading: string[]][] = [
  // Which column is which
  ['Kode;Produk;Satuan;Harga|KP01;Kopi;Pcs;2.000', 'KP01 Kopi 0>2000'],
  ['Kode;Barang;Harga|KP01;Kopi;2.000', 'KP01 Kopi 0>2000'],
  ['No;Uraian;Sat;Harga|1;Kopi;Pcs;2.000', '- Kopi 0>2000'],
  ['Kode Barang;Produk & Ukuran;Harga|899;Kopi 20g;2.000', '899 Kopi 20g 0>2000'],
  ['NO;NAMA BARANG;HARGA|1;Kopi;2.000', '- Kopi 0>2000'],
  ['No.;Kode Brg;Nama Brg;Hrg Beli;Hrg Jual|1;899;Kopi;1.600;2.000', '899 Kopi 1600>2000'],
  ['SKU;Item;Cost;Price|899;Kopi;1600;2000', '899 Kopi 1600>2000'],
  ['PLU;Deskripsi;HPP;Harga Jual (Rp)|899;Kopi;1.600;2.000', '899 Kopi 1600>2000'],
  ['Kategori;Nama;Harga Modal;Harga Ecer|Minuman;Kopi;1600;2000', '- Kopi 1600>2000'],
  ['Kode;Nama Supplier;Nama Barang;Harga|899;CV Maju;Kopi;2000', '899 Kopi 0>2000'],
  ['Kode;Jenis Barang;Nama Barang;Harga|899;Minuman;Kopi;2000', '899 Kopi 0>2000'],
  ['Kode Rak;Kode;Nama;Harga|R1;899;Kopi;2000', '899 Kopi 0>2000'],
  ['No;Jenis Barang;Harga|1;Kopi;2000', '- Kopi 0>2000'],
  ['No;Merk;Harga|1;Kopi Kapal;2000', '- Kopi Kapal 0>2000'],
  ['nama_barang;harga_beli;harga_jual|Kopi;1600;2000', '- Kopi 1600>2000'],
  ['namaBarang;hargaBeli;hargaJual|Kopi;1600;2000', '- Kopi 1600>2000'],
  ['Nama;Modal;Jual|Kopi;1600;2000', '- Kopi 1600>2000'],
  ['Nama;HB;HJ|Kopi;1600;2000', '- Kopi 1600>2000'],
  ['Nama;H.Beli;H.Jual|Kopi;1600;2000', '- Kopi 1600>2000'],
  ['Nama Barang;Harga Pokok;Harga Jual;Laba|Kopi;1600;2000;400', '- Kopi 1600>2000'],
  ['Nama Barang;Qty;Harga Satuan;Jumlah Harga|Kopi;12;2000;24000', '- Kopi 0>2000'],
  ['Nama;Harga Lama;Harga Baru|Kopi;1900;2000', '- Kopi 0>2000'],
  ['Nama;Harga Jual Lama;Harga Jual Baru|Kopi;1900;2000', '- Kopi 0>2000'],
  ['Nama;Harga Promo;Harga Normal|Kopi;1900;2000', '- Kopi 0>2000'],
  ['Nama;Harga Sebelum PPN;Harga Setelah PPN|Kopi;1800;2000', '- Kopi 0>2000'],
  ['Nama;Min Grosir;Harga Grosir;Harga Ecer|Kopi;10;1900;2000', '- Kopi 0>2000 B1900/10'],
  ['Nama;Harga A;Harga B;Harga C|Kopi;2000;1900;1800', '- Kopi 0>2000 B1900/0'],
  ['Nama;Harga Beli|Kopi;1600', '- Kopi 1600>0 unpriced'],
  // Packs beside pieces
  ['Nama;Harga/Slop;Harga/Bks|Rokok;250.000;26.500', '- Rokok 0>26500'],
  ['Nama;Hrg/Renteng;Hrg/Pcs|Kopi;18.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Pak;Harga Satuan|Kopi;18.000;2.000', '- Kopi 0>2000'],
  ['Nama;Hrg Dos;Hrg Ecer|Kopi;90.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Lusin;Harga Pcs|Kopi;22.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga per Bal;Harga per Bks|Kopi;90.000;2.000', '- Kopi 0>2000'],
  ['Nama;HargaDus;HargaPcs|Kopi;90.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Beli/Krt;Harga Beli/Pcs;Harga Jual|Kopi;84.000;3.500;4.000', '- Kopi 3500>4000'],
  ['Nama;Isi;Harga Karton;Harga|Kopi;24;90.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga/Dus|Kopi;40.000', '- Kopi 0>40000'],
  ['Nama;Harga Grosir/Dus;Harga Ecer|Kopi;40.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Grosir;Harga/Dus|Kopi;1.900;40.000', '- Kopi 0>1900'],
  ['Nama Pakan;Harga|Pakan Ayam;9.000', '- Pakan Ayam 0>9000'],
  // Two rows of heads
  ['Nama;Harga;|;Dus;Pcs|Kopi;40.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Jual;|;Grosir;Ecer|Kopi;1.900;2.000', '- Kopi 0>2000 B1900/0'],
]

test.each(LISTS)('%s', async (list, ...expected) => {
  const reading = await readProductFile(new File([list.replaceAll('|', '\n')], 'daftar.csv'))
  const rows = 'rows' in reading ? reading.rows : []
  const read = reviewRows(rows, []).map(({ row, doubt = '' }) => {
    const code = /^899\d{10}$/.test(row.barcode) ? '-' : row.barcode
    const tier = row.priceB > 0 ? `B${row.priceB}/${row.minQtyB}` : ''
    return [code, row.name, `${row.cost}>${row.price}`, tier, doubt].filter(Boolean).join(' ')
  })
  expect('error' in reading ? [reading.error] : read).toEqual(expected)
})
