/*
 * Runs small price lists through the reading and the review of an import and compares what comes
 * out. In the first test each entry of LISTS becomes a file, readProductFile turns it into rows or
 * an error, and reviewRows adds the doubts; every row is then shortened to one string, so that it
 * can stand beside its list. The second test builds its lists from pairs of headers, one for a
 * piece and one for many, and looks at the price and the doubt alone. The two tests share no
 * state, and neither hands known products to the review.
 */
import { expect, test } from 'vitest'
import { readProductFile } from './import_file.js'
import { reviewRows } from './import_review.js'

/** Heads and lines as suppliers write them, and each line's reading: barcode, name, cost > price, what is doubted. */
// biome-ignore format: one list a row
const LISTS: [list: string, ...reading: unknown[]][] = [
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
  ['Nama;Harga (excl. PPN);Harga (incl. PPN)|Kopi;1.800;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Jual Non PPN;Harga Jual + PPN 11%|Kopi;1.800;2.000', '- Kopi 0>2000'],
  ['Nama;Harga PPN;Harga|Kopi;220;2.000', '- Kopi 0>2000'],
  ['Nama;Harga PPN|Kopi;2.220', '- Kopi 0>2220'],
  ['Nama;Harga;Harga Inc. PPN|Kopi;2.000;2.220', '- Kopi 0>2220'],
  ['Nama;Harga DPP;PPN 11%;Harga Termasuk PPN|Kopi;2.000;220;2.220', '- Kopi 0>2220'],
  ['Nama;Harga Bruto;Diskon;Harga Netto|Kopi;2.500;500;2.000', '- Kopi 0>2000'],
  ['Nama;Hrg Ctn;Hrg Satuan;Hrg Jual Saran|Kopi;36.000;1.500;2.000', '- Kopi 0>2000'],
  ['Nama;Beli;Jual 1;Jual 2|Kopi;1.600;2.000;1.900', '- Kopi 1600>2000'],
  ['Nama;Harga Dealer;Harga User|Kopi;1.600;2.000', '- Kopi 0>2000'],
  ['Nama;Min Grosir;Harga Grosir;Harga Ecer|Kopi;10;1900;2000', '- Kopi 0>2000 B1900/10'],
  ['Nama;Harga A;Harga B;Harga C|Kopi;2000;1900;1800', '- Kopi 0>2000 B1900/0'],
  ['Nama;Harga Beli|Kopi;1600', '- Kopi 1600>0 unpriced'],
  ['KODE OBAT;NAMA OBAT;KEMASAN;HNA;HNA+PPN;HET|OB1;Antasida;Strip;4.100;4.551;6.500', '- Antasida 4100>6500'],
  ['ID;Product Name;SKU;Buying Price;Selling Price;Stock|1;Teh;899;3500;4500;12', '899 Teh 3500>4500'],
  ['KODE BRG;NAMA BRG;HRG POKOK;HRG JUAL 1;HRG JUAL 2|00012;Biskuit;8500;10000;9800', '00012 Biskuit 8500>10000'],
  ['Jenis;Satuan;Harga|Apel;Kg;35.000', '- Apel 0>35000'],
  ['ITEM;HARGA RESELLER;HARGA KONSUMEN|Keripik;9.000;12.000', '- Keripik 0>12000'],
  ['Nama;Harga Agen;Harga Toko|Kopi;1.900;2.000', '- Kopi 0>2000'],
  ['Kd Brg;Nm Brg;Sat;Hrg Bl;Hrg Jl|A1;Kopi;Pcs;1.600;2.000', 'A1 Kopi 1600>2000'],
  ['NMBRG;KDBRG;HBELI;HJUAL|Kopi;A1;1600;2000', 'A1 Kopi 1600>2000'],
  ['SKU;Description;Unit Cost;Unit Price|A1;Kopi;1600;2000', 'A1 Kopi 1600>2000'],
  ['Nama;Harga Kemarin;Harga Hari Ini|Cabe;40.000;45.000', '- Cabe 0>45000'],
  ['Nama;Harga Jual Online;Harga Jual Toko|Kopi;2.400;2.000', '- Kopi 0>2000'],
  ['Nama;Harga/Pcs;Jual Eceran|Kopi;1.600;2.000', '- Kopi 0>2000'],
  ['Material;Material Description;UoM;Price|100234;Semen;Zak;65.000', '- Semen 0>65000'],
  ['Merk;Nama Item;Harga|Kapal Api;Kopi;2000', '- Kopi 0>2000'],
  ['Kategori;Menu;Harga|Makanan;Nasi Goreng;150000|Minuman;Teh;3000', '- Nasi Goreng 0>150000', '- Teh 0>3000'],
  ['No;Snack;Harga|A. KERIPIK;;|1;Keripik;2000|2;Es;500', '- A. KERIPIK 0>0 total', '- Keripik 0>2000', '- Es 0>500'],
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
  ['Item;Ctn Price;Pcs Price|Sampo;54.000;375', '- Sampo 0>375'],
  ['Nama;Harga/Tray;Harga/Butir|Telur;52.000;2.000', '- Telur 0>2000'],
  ['Nama Obat;HNA/Box;HNA/Strip;HET/Strip|Antasida;38.000;3.800;4.500', '- Antasida 3800>4500'],
  ['Nama;Harga Satuan Besar;Harga Satuan Kecil|Kopi;42.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga/Dus|Kopi;40.000', '- Kopi 0>40000'],
  ['Nama;Harga Grosir/Dus;Harga Ecer|Kopi;40.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Grosir;Harga/Dus|Kopi;1.900;40.000', '- Kopi 0>1900'],
  ['KODE;NAMA BARANG;H. PAK;H. SATUAN|A1;Buku;42.000;4.500', 'A1 Buku 0>4500'],
  ['No,Merk Rokok,Isi,Harga Slop,Harga Bungkus|1,Surya 12,12,"Rp 235.000","Rp 24.000"', '- Surya 12 0>24000'],
  ['Beras;Harga 1 Kg;Harga 1 Karung (25 Kg)|Ramos 5;14.500;350.000', '- Ramos 5 0>14500'],
  ['Kode;Deskripsi;Harga Setelah PPN (Krt);Harga Setelah PPN (Pcs);Rek. Harga Jual|X1;Sabun;319,680.00;13,320.00;15,500.00',
    'X1 Sabun 0>15500'],
  ['Barcode;Barcode Karton;Item Description;Price/Ctn;Price/Pcs;RSP|8991;18991;Kopi;540.000;1.800;2.000', '8991 Kopi 0>2000'],
  ['Nama obat;Isi;Harga beli per box;Harga jual per strip|Bodrex;10 strip;38.000;4.500', '- Bodrex 38000>4500 loss'],
  ['Nama Barang;Harga Beli/Dus;Isi/Dus;Harga Jual/Pcs|Aqua;42.000;24;3.000', '- Aqua 42000>3000 loss'],
  ['Nama Pakan;Harga|Pakan Ayam;9.000', '- Pakan Ayam 0>9000'],
  ['Nama;Harga Satuan;Harga 12 Pcs|Kopi;4.000;43.000', '- Kopi 0>4000'],
  ['Nama;Harga/10 Pcs;Harga/Pcs|Kopi;36.000;4.000', '- Kopi 0>4000'],
  ['Nama;Harga Satuan;Harga 1 Rim|Kertas;55.000;260.000', '- Kertas 0>55000'],
  ['Nama;Harga 1 Krat;Harga Botol|Teh;84.000;4.000', '- Teh 0>4000'],
  ['Nama;Harga Ikat;Harga Agen|Teh;84.000;3.800', '- Teh 0>84000 rival'],
  ['Nama;Harga Jual;Harga Grosir 10 Pcs;Harga Grosir 24 Pcs|Kopi;2.000;1.900;1.800', '- Kopi 0>2000 B1900/0'],
  // Prices that may be meant as well
  ['Nama;Harga Nov;Harga Des|Kopi;1.900;2.000|Teh;3.000;3.000', '- Kopi 0>1900 rival', '- Teh 0>3000'],
  ['Kode;Nama;Harga Nov;Harga Des|A1;Kopi;;2.000', 'A1 Kopi 0>0 unpriced'],
  ['Nama;Harga Distributor;Harga Retail|Kopi;1.600;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Distributor;Harga Toko|Kopi;1.600;2.000', '- Kopi 0>1600 rival'],
  ['Nama;Harga 12 Pcs;Harga 6-11 Pcs;Harga 1-5 Pcs|Kopi;1.800;1.900;2.000', '- Kopi 0>2000'],
  ['Nama;Harga 1-5;Harga 6-11|Kopi;2.000;1.900', '- Kopi 0>2000 rival'],
  ['Nama;Harga Toko;Selisih Harga|Kopi;2.000;100', '- Kopi 0>2000'],
  ['Nama;Qty;Harga Barang;Harga Total|Kopi;12;2.000;24.000', '- Kopi 0>2000'],
  ['Nama;Harga Jual Umum;Harga Jual Anggota|Kopi;2.000;1.900', '- Kopi 0>2000'],
  // Two rows of heads
  ['Nama;Harga;|;Dus;Pcs|Kopi;40.000;2.000', '- Kopi 0>2000'],
  ['Nama;Harga Jual;|;Grosir;Ecer|Kopi;1.900;2.000', '- Kopi 0>2000 B1900/0'],
  ['Produk;;|Nama Item;Sat;Harga Jual Toko|Kopi;Pcs;2.000', '- Kopi 0>2000'],
  [';;Harga;|Kode;Nama;Dus;Pcs|A1;Kopi;40.000;2.000', 'A1 Kopi 0>2000'],
  ['Nama;Modal;;Jual;|;Krt;Bks;Krt;Bks|Kopi;36.000;1.600;45.000;2.000', '- Kopi 1600>2000'],
  ['Nama;Harga (Rp);|;HPP;Jual|Kopi;1.600;2.000', '- Kopi 1600>2000'],
  ['No;Nama Barang;Pcs;;Karton;|;;Beli;Jual;Beli;Jual|1;Kopi;1.600;2.000;36.000;45.000', '- Kopi 1600>2000'],
  // Figures
  ['Nama;Harga|Kopi;Rp2.000,-', '- Kopi 0>2000'],
  ['Nama;Harga|Kopi;2 000', '- Kopi 0>2000'],
  ['Nama;Harga|Kopi;12.500.00', '- Kopi 0>12500'],
  ['Nama;Harga|Kopi;15rb', '- Kopi 0>15000'],
  ['Nama;Harga|Kopi;15.5rb', '- Kopi 0>15500'],
  ['Nama;Harga|Kopi;2,5 rb/pcs', '- Kopi 0>2500'],
  ['Nama;Harga|Kopi;12x2.000', '- Kopi 0>2000 unclear'],
  ['Nama;Harga|Kopi;84.000 (isi 24)', '- Kopi 0>84000 unclear'],
  ['Nama;Harga|Kopi;2', '- Kopi 0>2 tiny'],
  ['Nama;Harga|Kopi;habis', '- Kopi 0>0 total'],
  // Lines
  ['Kode;Nama;Kategori;Harga|899001;;Minuman;2000|;;TOTAL;9000', '899001 Minuman 0>2000 nameless', '- TOTAL 0>9000 total'],
  ['Kode;Nama;Sat;Harga|899001;;Pcs;2.000', '899001 899001 0>2000 nameless'],
  ['Kode;Nama;Harga|-;Kopi;2000|0;Teh;3000|N/A;Gula;4000|TIDAK ADA;Roti;5000|TELUR;Telur;2500',
    '- Kopi 0>2000', '- Teh 0>3000', '- Gula 0>4000', '- Roti 0>5000', 'TELUR Telur 0>2500'],
  ['Nama;Harga;;Nama;Harga|Kopi;2000;;Teh;3000|Gula;4000;;;', '- Kopi 0>2000', '- Gula 0>4000', '- Teh 0>3000'],
  ['Nama Barang;Hrg;Nama Barang;Hrg;Nama Barang;Hrg|Kopi;2000;Teh;3000;Gula;15000', '- Kopi 0>2000', '- Teh 0>3000', '- Gula 0>15000'],
  ['UD. REJEKI;;;|DAFTAR HARGA PER 1 DESEMBER 2026;;;|No;Nama Brg;Sat;Hrg|A. MINUMAN;;;|1;Aqua;btl;3.000|;;Jumlah;3.000',
    '- A. MINUMAN 0>0 total', '- Aqua 0>3000', '- Jumlah 0>3000 total'],
  ['DAFTAR PRODUK;;HARGA JUAL|Kode;Produk;Harga|A1;Kopi;2000', 'A1 Kopi 0>2000'],
  ['Kategori :;SEMUA;Merk :;SEMUA|Kode;Nama;Merk;Harga|A1;Kopi;Kapal;2000', 'A1 Kopi 0>2000'],
  ['Nama Barang;Harga;;NAMA BARANG;HARGA |Kopi;2000;;Teh;3000', '- Kopi 0>2000', '- Teh 0>3000'],
  ['Nama;Nama;Harga|Kopi;Kapal;2000', expect.stringContaining('judul yang sama')],
  ['Snack;Harga;Minuman;Harga|Keripik;2000;Teh;3000', expect.stringContaining('judul yang sama')],
  ['Nama;Harga Beli;Deskripsi;Harga Jual|Kopi;1600;Bubuk;2000', '- Kopi 1600>2000'],
  ['No;Nama;Harga;No;Nama;Harga|1;Kopi;2000;2;Teh;3000', '- Kopi 0>2000', '- Teh 0>3000'],
]

// Vitest spreads an entry over the arguments: the list first, then one expected string for each
// row that should come out. The list is the title of its test as well, so a failure shows the text
// that was read.
test.each(LISTS)('%s', async (list, ...expected) => {
  // A bar stands for a line break, which keeps a whole file within one entry; no cell can hold a
  // bar of its own, therefore. Semicolons between the cells let figures such as 2,5 rb or
  // 319,680.00 keep their comma without quotes.
  const reading = await readProductFile(new File([list.replaceAll('|', '\n')], 'daftar.csv'))
  // An error leaves the rows empty here and is compared at the end instead.
  const rows = 'rows' in reading ? reading.rows : []
  // The empty array means a shop without goods: no row can match a known product, so a doubt has
  // to come from the list itself.
  const read = reviewRows(rows, []).map(({ row, doubt = '' }) => {
    // Goods without a usable code are expected to come with one of 13 digits that begins with 899.
    // A dash stands for any such code, so its other ten digits are not compared. The codes within
    // the lists are shorter, as 899 or 8991 are, or the dash would hide them too.
    const code = /^899\d{10}$/.test(row.barcode) ? '-' : row.barcode
    // A wholesale price of 1900 from 10 pieces on reads B1900/10, and B1900/0 where the list names
    // no quantity. A priceB that is missing or 0 adds nothing. The string leaves out priceC: of
    // 2000, 1900 and 1800 under "Harga A", "Harga B" and "Harga C", the last does not appear.
    const tier = row.priceB ? `B${row.priceB}/${row.minQtyB ?? 0}` : ''
    // The two prices make a part even as 0>0, while an empty tier or doubt drops out without
    // leaving a second space. Code KP01, name Kopi, cost 0 and price 2000 become "KP01 Kopi
    // 0>2000".
    return [code, row.name, `${row.cost}>${row.price}`, tier, doubt].filter(Boolean).join(' ')
  })
  // The error is put into an array to meet the single matcher that a list such as
  // "Nama;Nama;Harga" expects. For rows, the number and the order count as well: of two tables
  // side by side, the left one must give all its goods first, hence Kopi, Gula and then Teh.
  expect('error' in reading ? [reading.error] : read).toEqual(expected)
})

/**
 * Headers that mean one piece or its retail price. Beside a header of OF_MANY, their column must
 * be chosen and left without a doubt: a needless doubt fails the test just as a wrong price does.
 */
const CLEAR = [
  'Harga',
  'Harga Satuan',
  'Hrg/Pcs',
  'Harga 1 Pcs',
  'Harga Botol',
  'Harga Jual',
  'HRGJUAL1',
  'Harga Ecer',
  'HET',
]
/**
 * Headers that may mean one piece or something else. Here a wrong price is let pass if it carries
 * a doubt, so moving a header from this list to CLEAR makes the test stricter for it.
 */
const UNCLEAR = ['Harga Des', 'Harga Toko', 'Harga Agen', 'Harga 2027', 'Harga Lama', 'Harga Min 10 Pcs']
/**
 * Headers for several pieces at once, told by a number, by a unit such as "Lusin" or "Krat", or by
 * a bare 100. Their column holds 45000 in the lists below, which is never the right price.
 */
const OF_MANY = [
  'Harga 10 Pcs',
  'Harga/12 Botol',
  'Harga Lusin',
  'Harga 1 Rim',
  'Harga Krat',
  'Harga Ikat',
  'Harga 100',
]

// Seven headers for many, each beside the fifteen for one piece and in both orders, make 210
// lists. A header added to any of the three arrays is tried with all its counterparts.
test('the price of many pieces is nowhere taken for that of one without a doubt', async () => {
  // The lists are collected rather than asserted one by one, so that a failure names all that were
  // misread and not just the first.
  const misread: string[] = []
  for (const many of OF_MANY) {
    for (const piece of [...CLEAR, ...UNCLEAR]) {
      // Both orders are needed: a reading that took the first price, or the last, whatever its
      // header says, would be right in one of them. The figures lie far enough apart for
      // rivalFinder, which doubts a price under an unsure header if another is at most half of it:
      // 4000 * 2 <= 45000.
      for (const list of [`Nama;${piece};${many}\nTeh;4000;45000`, `Nama;${many};${piece}\nTeh;45000;4000`]) {
        const reading = await readProductFile(new File([list], 'daftar.csv'))
        // A list has one line of goods, so its first row is all there is to look at. An error
        // gives no rows and leaves this undefined, which counts as misread below, whichever kind
        // of header was tried.
        const [read] = 'rows' in reading ? reviewRows(reading.rows, []) : []
        const isRight = read?.row.price === 4000 && !read.doubt
        // Beside "Harga Ikat", "Harga Ecer" passes only with 4000 and no doubt. "Harga Toko"
        // passes with 4000, doubted or not, and with 45000 if that is doubted; 45000 without a
        // doubt is collected.
        if (!isRight && (CLEAR.includes(piece) || !read?.doubt)) misread.push(list)
      }
    }
  }
  expect(misread).toEqual([])
})
