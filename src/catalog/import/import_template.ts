/*
 * Builds the CSV text of an import template, a header line and sample goods, and hands it to
 * downloadFile under a fixed name.
 */
import { csvEscape } from '../../domain/index.js'
import { downloadFile } from '../../shell/files/download_file.js'

/**
 * Each sample lists its ten cells in this order, with an empty one where it has no wholesale
 * price. The header is joined as it stands, not through csvEscape, so a comma within a title would
 * add a column.
 */
const HEADER =
  'Barcode,Nama Produk,Kategori,Satuan,Harga Modal (HPP),Harga Jual Eceran,Harga Grosir 1 (Min 5),Min Qty Grosir 1,Harga Grosir 2 (Min 20),Min Qty Grosir 2'

// biome-ignore format: one sample a line
const SAMPLES = [
  ['8990000000011', 'Keripik Singkong Balado 60g', 'Makanan Ringan & Biskuit', 'Bks', 4000, 5500, 5200, 5, 5000, 20],
  ['8990000000022', 'Minyak Goreng 1L', 'Sembako & Bumbu Dapur', 'Pouch', 17_000, 19_500, 19_000, 5, '', ''],
  ['8990000000033', 'Deterjen Bubuk 770g', 'Kebersihan Rumah (Home Care)', 'Pack', 15_000, 19_000, '', '', '', ''],
  ['8990000000045', 'Sabun Mandi Batang 75g', 'Perawatan Tubuh (Personal Care)', 'Pcs', 3000, 4000, '', '', '', ''],
  ['8990000000055', 'Jamu Masuk Angin 15ml', 'Kesehatan & Obat Bebas', 'Sachet', 3400, 4500, 4200, 5, 4000, 20],
]

export function productTemplate(): string {
  return `${[HEADER, ...SAMPLES.map((cells) => cells.map(csvEscape).join(','))].join('\n')}\n`
}

export function downloadProductTemplate(): void {
  downloadFile(productTemplate(), 'Template_Master_Produk_Velmoran.csv', 'text/csv;charset=utf-8')
}
