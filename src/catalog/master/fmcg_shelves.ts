/*
 * The goods of the built-in catalog, all under invented brands. One line is a family of products:
 *
 *   brand and kind | variants | sizes, each with its shelf price in hundreds of rupiah | unit, if not the shelf's
 *
 * Every variant comes in every size; what stands twice has two barcodes, as an old and a new pack do.
 * Ids and barcodes follow from the order, and shops hold both: don't reorder.
 */

export interface Shelf {
  /**
   * Copied unchanged into every entry of the shelf. Ids and barcodes don't depend on it, but the
   * catalog test picks out the sundries by the exact text of theirs to check their prices.
   */
  category: string
  /**
   * Used for a line that has no fourth column. A line that ends in a bar with nothing after it
   * doesn't fall back to this: its unit is then an empty text.
   */
  unit: string
  /** What the price lies above the cost, as a share of the cost. */
  markup: number
  /**
   * One text with a family on each line. Columns are split at the bar and trimmed; variants and
   * sizes are split at a comma followed by a space, so that separator has to be exact. The last
   * word of each size is its price and the words before it belong to the name: "isi 25 72" is the
   * size "isi 25" at 7,200. Blank lines at either end are trimmed away, but one in the middle
   * would become a product with no name and a price of 0, and would shift the goods after it.
   */
  families: string
}

/**
 * Shelves must use this constant itself, because membersOf compares against it to choose how the
 * cost is worked out. With it, the cost is the price times 0.75, which a floating-point number
 * holds exactly, unlike 4/3. A shelf with 0.33 written out would take the other way, dividing and
 * rounding down.
 */
export const ONE_THIRD = 1 / 3

/**
 * The 10 families give 36 goods. The first run takes 10 of them, which is the first variant of
 * each family, so the order of the lines decides ids 1 to 10. The cost is rounded down to whole
 * hundreds, which lifts the real markup a little: a price of 35 gives 35 / 1.18 = 29.66, so 3,500
 * is sold against a cost of 2,900, a markup of about 21%.
 */
const noodles: Shelf = {
  category: 'Mie Instan & Cepat Saji',
  unit: 'Bungkus',
  markup: 0.18,
  families: `
Mie Lezato Goreng | Original, Rendang, Sambal Matah, Cabe Ijo, Ayam Geprek | 85g 35
Mie Lezato Kuah | Ayam Bawang, Soto, Kari Ayam, Baso Sapi, Coto Makassar | 75g 33
Mie Sruputa Goreng Jumbo | Spesial, Ayam Panggang, Pedas Gila | 125g 46
Mie Sruputa Kuah | Soto Koya, Tom Yam, Kaldu Ayam, Seblak | 70g 31
Mangkoki Mie Cup | Ayam, Baso, Kari Pedas, Goreng Manis | 75g 55 | Cup
Bihun Selasa Instan | Goreng, Soto, Ayam Bawang | 60g 36
Bubur Pagiku | Ayam, Abon Sapi, Jamur | 45g 48 | Cup
Ramyo Ramen | Kimchi, Keju Pedas, Lada Hitam | 120g 98
Sarden Layar Biru | Saus Tomat, Saus Cabai | 155g 112, 425g 255 | Pcs
Kornet Padang Rumputa | Sapi, Ayam | 198g 218 | Pcs`,
}

/**
 * An empty variant column still gives one product for each size, and the gap is dropped from the
 * name: "Tirtaluna Air Mineral 330ml". Latte stands twice in the line of Kopi Senjana Botol, which
 * makes two entries with the same name, price and cost but with ids and barcodes of their own.
 * Removing the second one would move later goods to other ids. At 68 the cost is 68 / 1.28 = 53.1,
 * so 5,300 against a price of 6,800.
 */
const drinks: Shelf = {
  category: 'Minuman Segar & Kopi',
  unit: 'Botol / Pcs',
  markup: 0.28,
  families: `
Tirtaluna Air Mineral | | 330ml 28, 600ml 38, 1500ml 68 | Botol
Embunara Air Mineral | | 600ml 30, 1500ml 55 | Botol
Teh Kebun Asri | Melati, Less Sugar, Madu, Lemon | 350ml 42, 500ml 65
Teh Sorean Kotak | Original, Apel, Blackcurrant | 250ml 38 | Kotak
Kopi Jangkar Tua | Hitam Gula, Susu, Gula Aren, Mocca | 25g 20 | Sachet
Kopi Jangkar Tua Bubuk | Robusta, Arabika | 65g 78, 165g 172
Kopi Senjana Botol | Latte, Cappuccino, Gula Aren, Latte | 220ml 68
Susu UHT Lembuna | Cokelat, Stroberi, Full Cream | 125ml 36, 250ml 68, 1L 198 | Kotak
Yogurita Minuman Yogurt | Leci, Mangga, Bluberi, Plain | 240ml 92
Jus Petikan | Jambu, Jeruk, Apel, Mangga, Sirsak | 250ml 76 | Kotak
Sodara Soda | Cola, Lemon, Stroberi | 390ml 55, 1500ml 158
Ionika Isotonik | Original, Jeruk Nipis | 350ml 62, 500ml 82
Bantengga Minuman Energi | Original, Anggur | 150ml 65
Larutan Sejukara | Jambu, Leci, Jeruk | 320ml 72
Serbuk Segarin | Jeruk Peras, Mangga, Melon, Cincau, Anggur | 11g 15 | Sachet
Cokelat Maltara | 3in1, Hazelnut | 30g 28 | Sachet
Teh Celup Kebun Asri | Hitam, Melati, Hijau | isi 25 72, isi 50 135 | Kotak
Sirup Kencanara | Cocopandan, Melon, Jeruk, Leci | 460ml 215
Wedang Mbah Suro | Jahe Merah, Bandrek, Jahe Susu | 26g 20 | Sachet
Kelapita Air Kelapa | | 250ml 66, 500ml 118
Sari Kacang Ijoan | Original, Gula Aren | 250ml 52 | Kotak
Susu Steril Lembuna | Original, Madu, Kurma | 189ml 98
Kedelia Susu Kedelai | Original, Cokelat | 200ml 45 | Kotak
Teh Tarik Sorean | Original, Hijau, Thai | 25g 25 | Sachet
Natanata Minuman Jeli | Leci, Mangga, Kelapa, Stroberi | 350ml 58`,
}

/**
 * Decimal commas are fine in a size because only a comma with a space after it separates: "2,5kg
 * 425, 5kg 785" is two sizes, 2,5kg at 42,500 and 5kg at 78,500. The cost of the first is 425 /
 * 1.17 = 363.2, so 36,300. A space typed after a decimal comma would split the size in two, and
 * the first half would lose its price.
 */
const staples: Shelf = {
  category: 'Sembako & Bumbu Dapur',
  unit: 'Pcs / Pouch',
  markup: 0.17,
  families: `
Minyak Goreng Kilau Sawit | | 2L 385 | Pouch 2L
Gula Pasir Tebuna | Putih, Kuning | 1kg 182 | Pack 1kg
Beras Lumbung Sekar | Pulen, Pandan Wangi, Merah | 2,5kg 425, 5kg 785 | Pack
Tepung Terigu Kincir Mas | Serbaguna, Protein Tinggi, Protein Rendah | 1kg 138 | Pack 1kg
Kecap Manis Dua Kendi | | 60ml 32, 220ml 112, 520ml 238 | Pouch
Saus Cabena | Sambal Asli, Ekstra Pedas, Tomat | 135ml 72, 335ml 158
Garam Beryodium Pesisira | Halus, Kasar | 250g 30, 500g 55
Kaldu Gurihna | Ayam, Sapi, Jamur | 100g 55, 230g 115
Santan Kelapita | | 65ml 42, 200ml 118 | Kotak
Kental Manis Lembuna | Putih, Cokelat | 280g 108, 545g 188
Minyak Goreng Wajanku | | 500ml 108, 1L 198, 2L 372
Margarin Olesia | Serbaguna, Rasa Mentega | 200g 88
Bumbu Racikan Ibu Nur | Nasi Goreng, Rendang, Opor, Soto, Sayur Asem, Rawon, Gulai | 25g 30
Tepung Bumbu Kriuka | Serbaguna, Ayam Krispi, Bakwan, Pisang Goreng | 80g 32, 210g 70
Rempah Bubuk Dapurasa | Lada, Ketumbar, Kunyit, Bawang Putih, Pala | 12g 25
Tepung Kincir Mas | Beras, Ketan, Tapioka, Maizena | 500g 98
Saus Wokita | Tiram, Teriyaki, Lada Hitam | 133ml 108
Terasi Udang Pesisira | | isi 6 32, isi 20 92
Agar-Agar Kenyala | Plain, Merah, Hijau, Cokelat | 7g 45
Meses Taburia | Cokelat, Warna-Warni | 90g 98
Mie Telur Kuali Mas | Pipih, Keriting | 200g 58
Cuka Makan Dua Kendi | | 150ml 48
Gula Merah Tebuna | | 250g 85`,
}

/**
 * Within a family, all variants of the first size come before those of the second. Keripik Kentang
 * Krezzo has four variants, so its 35g packs take ranks 0 to 3 and its 68g packs ranks 4 to 7.
 * Goods are then dealt by rank across the families: the first variant of every line comes before
 * the second of any. Adding a variant to a line therefore also moves its larger sizes to later
 * ranks. A price of 62 gives 62 / 1.25 = 49.6, so a cost of 4,900.
 */
const snacks: Shelf = {
  category: 'Makanan Ringan & Biskuit',
  unit: 'Bungkus',
  markup: 0.25,
  families: `
Keripik Kentang Krezzo | Sapi Panggang, Keju, Rumput Laut, Original | 35g 62, 68g 115
Biskuit Marisela | Kelapa, Susu, Gandum | 120g 62, 300g 118
Wafer Lapisa | Cokelat, Vanila, Keju, Stroberi | 45g 25, 130g 88
Kacang Rajawana | Kulit, Atom, Telur, Koro Pedas | 90g 78
Keripik Singkong Kriwila | Balado, Keju Bakar, Asin | 60g 55, 180g 148
Cokelat Batang Kakaona | Susu, Mede, Dark, Almond | 25g 72, 58g 158
Kukis Duolo Krim | Vanila, Cokelat, Bluberi | 36g 25, 120g 92
Malkis Renyaha | Abon, Gula, Cokelat, Keju | 105g 72
Permen Semriwa | Mint, Kopi, Asam Jawa, Jahe, Buah | 125g 75
Stik Jagung Jagoo | Bakar, Keju, Pedas Manis | 20g 20, 70g 62
Roti Empuka | Tawar, Gandum, Sobek Cokelat, Sobek Keju | 200g 145
Bolu Lapis Mamira | Pandan, Cokelat, Moka | 16g 20
Jeli Goyanga | Aneka Buah, Leci, Mangga | isi 5 52
Rumput Laut Norina Panggang | Original, Pedas, BBQ | 4g 65
Pilus Gelindinga | Sapi Panggang, Pedas, Mi Goreng | 85g 58
Sosis Siap Santap Hapsa | Ayam, Sapi | isi 3 45
Makaroni Bledaga | Level 1, Level 3, Level 5 | 80g 68
Kuaci Mentaria | Original, Susu, Teh Hijau | 70g 75
Wafer Stik Gulunga | Cokelat, Pandan | 150g 112
Sereal Pagiku | Cokelat, Vanila, Kacang Hijau | 35g 25
Kerupuk Pesisira | Udang, Ikan, Bawang | 60g 58, 150g 132`,
}

/**
 * Prices here are multiples of 4, so three quarters of them is a whole number of hundreds and the
 * cost needs no rounding: 156 gives 117, or 15,600 against 11,700. Some brands stand on two lines,
 * such as Sabun Cuci Piring Kesata. Each line is a family of its own with ranks from 0, so both
 * send their first variant ahead in the dealing; joining the lines would change the order. The
 * last product of the catalog, FMCG-1060, comes from this shelf: Sakura in 680ml is the twelfth of
 * its family.
 */
const household: Shelf = {
  category: 'Kebersihan Rumah (Home Care)',
  unit: 'Pcs / Pouch',
  markup: ONE_THIRD,
  families: `
Sabun Cuci Piring Kesata | Jeruk Nipis, Lemon, Teh Hijau | 780ml 156 | Pouch 780ml
Deterjen Bubuk Binara | Anti Noda, Bunga, Lavender, Matic | 280g 64, 770g 196, 1,8kg 428
Pewangi Pakaian Semerbaka | Biru, Pink, Ungu, Bayi | 800ml 148 | Pouch 800ml
Pembersih Lantai Kinclonga | Apel, Cemara, Lavender, Lemon, Sereh | 750ml 124 | Pouch 750ml
Semprotan Nyamuk Halaua | Jeruk, Lavender, Eukaliptus | 600ml 388 | Kaleng 600ml
Sabun Cuci Batang Binara | Putih, Lemon | 180g 44 | Batang
Deterjen Cair Binara | Segar, Mawar, Hijab, Anti Bau | 38ml 12, 360ml 108, 700ml 204
Sabun Cuci Piring Kesata | Jeruk Nipis, Lemon, Arang | 90ml 20, 210ml 52, 400ml 96
Pelembut Konsentrat Halusa | Pagi Cerah, Anggrek, Vanila, Sakura | 20ml 12, 280ml 128, 680ml 284
Pelicin Setrika Rapiya | Mawar, Lavender, Biru Laut | 24ml 8, 300ml 60
Pemutih Pakaian Saljua | Reguler, Lemon | 100ml 36, 500ml 112, 1L 196
Karbol Cemarana | Pinus, Sereh, Jeruk | 450ml 104, 780ml 164
Pembersih Kloset Porsela | Biru, Hijau, Ekstra Kuat | 450ml 168, 780ml 244
Pembersih Kaca Beninga | Biru, Apel | Refill 400ml 60, Semprot 425ml 124
Pengharum Ruangan Hawana | Jeruk, Kopi, Apel, Melati, Laut | Gantung 42g 112, Semprot 225ml 216
Kamper Lemaria | Warna, Putih, Lavender | 90g 100, 150g 168
Obat Nyamuk Bakar Halaua | Hijau, Lavender, Jumbo | isi 10 56
Obat Nyamuk Elektrik Halaua | Jeruk, Bunga | Refill 33ml 168, Set Alat 248
Tisu Lembuta | Wajah 50s, Travel 60s | 2 Lapis 36, 3 Lapis 52
Tisu Lembuta | Wajah 250s, Dapur Gulung, Toilet isi 4 | 2 Lapis 144
Spons Gosoka | Sabut Hijau, Kawat, Jaring | isi 1 44, isi 3 112
Kantong Sampah Rapiya | Hitam, Wangi Lemon | 45x50 108, 60x100 172
Sabun Colek Binara | Kuning, Putih, Hijau | 145g 28, 400g 68
Sikat Gosoka | Baju, Lantai, Kloset, Botol | Biasa 88, Gagang Panjang 164
Lap Serat Mikro Gosoka | Dapur, Kaca, Motor | 30x30 96
Lem Perangkap Jerata | Tikus, Lalat | Papan 124
Kapur Serangga Jerata | Semut, Kecoa | 15g 56
Deterjen Bubuk Hemata | Jeruk, Bunga, Putih | 45g 12, 800g 164
Pembersih Dapur Kesata | Anti Lemak, Kerak Kompor | 400ml 184
Penyerap Lembap Lemaria | Arang, Mawar | 300ml 176
Sapu Gosoka | Ijuk, Lidi, Nilon | Gagang Kayu 228
Penghilang Noda Saljua | Pakaian Putih, Pakaian Warna | 60ml 48, 425ml 236
Sarung Tangan Karet Gosoka | Kuning, Pink | M 148, L 156`,
}

/**
 * Prices are multiples of 4 here too, so the cost is exact: a pack of 28 costs 21, or 2,800
 * against 2,100. The first run takes 6 goods, which are the first variants of the first six lines;
 * a line put among them would change ids that belong to the first 60. A number can also stand at
 * the start of a size, as in "1 Lembar 96", because only the last word is read as the price.
 */
const bodyCare: Shelf = {
  category: 'Perawatan Tubuh (Personal Care)',
  unit: 'Botol / Pcs',
  markup: ONE_THIRD,
  families: `
Sampo Kemilaua | Anti Ketombe, Hitam Berkilau, Rambut Rontok, Lembut | 160ml 244 | Botol 160ml
Sabun Cair Basuha | Antibakteri, Lemon, Susu, Sakura | 450ml 256 | Pouch 450ml
Sabun Batang Melura | Mawar, Bengkoang, Zaitun, Pepaya, Sereh | 75g 40 | Batang
Pasta Gigi Senyuma | Mint, Herbal, Pemutih, Sensitif | 75g 68, 120g 112, 190g 164
Minyak Telon Timanga | Original, Lavender | 60ml 224 | Botol 60ml
Sikat Gigi Senyuma | Lembut, Sedang, Arang, Anak | isi 1 56, isi 3 140
Sampo Kemilaua | Anti Ketombe, Hitam Berkilau, Hijab, Lidah Buaya | 9ml 12, 70ml 124, 340ml 456
Kondisioner Kemilaua | Lembut, Rambut Rontok, Keratin | 70ml 140, 160ml 276
Sabun Cair Melura | Mawar, Bengkoang, Zaitun | 100ml 108, 250ml 224
Sabun Wajah Ayunira | Cerah, Jerawat, Kulit Kering, Teh Hijau | 50ml 184, 100ml 316
Sabun Wajah Pria Gagaha | Arang, Dingin, Anti Minyak | 50ml 196, 100ml 332
Losion Ayunira | Cerah, Alpukat, Tabir Surya, Malam | 100ml 132, 200ml 248
Deodoran Keringa | Pria Sport, Pria Dingin, Wanita Bedak, Wanita Bunga | 45ml 192
Minyak Rambut Gagaha | Pomade, Gel Basah, Wax Matte | 40g 136, 80g 252
Kolonye Semilira | Pagi, Senja, Embun, Melati, Vanila | 50ml 128, 100ml 216
Pembalut Nyamana | Siang, Sayap, Malam 29cm, Malam 35cm | isi 8 72, isi 20 176
Pantyliner Nyamana | Tanpa Parfum, Daun Sirih | isi 20 88, isi 40 160
Popok Celana Timanga | S, M, L, XL | isi 1 28, isi 8 196, isi 28 572
Bedak Bayi Timanga | Klasik, Susu, Biang Keringat | 100g 92, 300g 204
Sabun Sampo Bayi Timanga | Lembut, Madu | 100ml 128, 400ml 324
Tisu Basah Timanga | Tanpa Parfum, Kamomil | isi 10 48, isi 50 148
Obat Kumur Senyuma | Mint, Siwak, Jeruk | 100ml 116, 250ml 244
Pisau Cukur Gagaha | 2 Mata, 3 Mata | isi 1 76, isi 4 252
Kapas Ayunira | Wajah, Bulat | 35g 64, 75g 116
Lulur Melura | Bengkoang, Kopi, Susu | 200g 172
Semir Rambut Kemilaua | Hitam, Cokelat Tua, Burgundi | 30g 136
Sabun Tangan Basuha | Stroberi, Apel, Antibakteri | 200ml 132
Losion Anti Nyamuk Halaua | Kulit Jeruk, Bunga | 10ml 12, 80ml 136
Pelembap Bibir Ayunira | Ceri, Madu, Natural | 4g 188
Masker Wajah Ayunira | Lidah Buaya, Beras, Arang, Tomat, Madu | 1 Lembar 96
Bedak Tabur Ayunira | Natural, Kuning Langsat, Sawo Matang | 20g 148, 40g 236
Vitamin Rambut Kemilaua | Argan, Kemiri, Keratin | isi 6 124
Korek Kuping Nyamana | Dewasa, Bayi | isi 50 48, isi 100 84`,
}

/**
 * The 26 families give 60 goods, none of them among the first 60 ids. The seventh run takes 24,
 * the first product of each of the first 24 lines, and the eighth takes the other 36. A strength
 * such as 500mg stands in the variant column, so it comes before the pack in the name: "Redanol
 * Parasetamol 500mg 4 Tablet". Its price of 30 gives 30 / 1.3 = 23.08, so 3,000 against a cost of
 * 2,300, and the rounding leaves a markup of just over 30%.
 */
const medicine: Shelf = {
  category: 'Kesehatan & Obat Bebas',
  unit: 'Strip / Botol',
  markup: 0.3,
  families: `
Redanol Parasetamol | 500mg | 4 Tablet 30, 10 Kaplet 68 | Strip
Redanol Sirup Anak | Jeruk, Stroberi | 60ml 185
Flunara Flu & Batuk | Siang, Malam | 4 Tablet 38
Legaya Sirup Batuk | Berdahak, Kering | 60ml 155, 100ml 225
Lambunga Antasida | | 10 Tablet 92, Cair 60ml 148
Usir Angin Mbah Suro | Madu, Jahe, Anak | 15ml 45
Minyak Kayu Putih Burua | | 15ml 72, 30ml 132, 60ml 248
Balsem Hangata | Merah, Hijau | 10g 62, 20g 105
Koyo Hangata | Hangat, Panas | isi 10 85
Plester Luka Rekata | Kain, Anti Air, Anak | isi 10 68
Antiseptik Luka Iodara | | 5ml 65, 15ml 152
Vitamin C Bugara | Jeruk, Lemon | 2 Tablet 22, 10 Tablet 98
Multivitamin Bugara | Dewasa, Anak | 10 Tablet 145
Oralit Pulihna | Jeruk, Tawar | 4g 15
Tetes Mata Jerniha | | 7ml 158
Minyak Angin Roll On Semriwa | Original, Lavender, Ekstra Panas | 10ml 138
Tablet Isap Legaya | Mint, Madu Lemon | 6 Butir 95
Masker Medis Rekata | Biru, Hijab | isi 5 75
Salep Kulit Mulusa | Gatal, Jamur | 10g 125
Krim Otot Hangata | | 30g 185
Tablet Mabuk Jalan Tenanga | | 10 Tablet 58
Kasa Steril Rekata | | 16x16 88
Alkohol 70% Iodara | | 100ml 92
Madu Rimbana | Murni, Kurma | 20g 28
Jamu Seduh Mbah Suro | Pegal Linu, Kunyit Asam, Beras Kencur, Temulawak | 7g 32
Kompres Demam Redanol | Bayi, Anak, Dewasa | 1 Lembar 88`,
}

/**
 * Every price has to be a multiple of 4, since the catalog test demands exactly a third on this
 * shelf: 492 gives 369, or 49,200 against 36,900. A price of 50 would give 37.5, rounded to 38,
 * and fail. Sizes may hold several words and numbers, as in "70g 1 Rim 492", where 492 alone is
 * the price. The last line names the same pack twice on purpose of the rule above: it makes two
 * entries with a barcode each. This is the largest shelf, with 331 goods.
 */
const sundries: Shelf = {
  category: 'Lain-lain / ATK',
  unit: 'Pcs',
  markup: ONE_THIRD,
  families: `
Rokok Kretek Cengkih Raja | Merah, Hijau, Cokelat | 12 Batang 168, 16 Batang 220
Korek Gas Pijara | Bening, Motif, Elektrik, Bara | Kecil 32, Besar 56
Rokok Filter Samudra Tujuh | Original, Mild, Menthol, Bold | 12 Batang 252, 16 Batang 332, 20 Batang 396
Rokok Filter Argapura | Mild, Ice, Klik Beri, Klik Mangga | 16 Batang 296, 20 Batang 360
Rokok Putih Northvale | Merah, Biru, Emas, Menthol | 20 Batang 412
Pulpen Gel Goresa | Hitam, Biru, Merah, Hijau | 0,38mm 44, 0,5mm 36, 0,7mm 40
Pulpen Tulisa | Hitam, Biru, Merah | Tutup 24, Klik 32, isi 12 240
Pensil Goresa | HB, 2B, 4B, Mekanik | Satuan 36, isi 6 180
Pensil Warna Pelangia | Pendek, Panjang, Cat Air | 12 Warna 168, 24 Warna 320
Krayon Pelangia | Minyak, Putar | 12 Warna 196, 18 Warna 288, 24 Warna 384
Spidol Goresa | Hitam, Biru, Merah, Hijau | Kecil 20, Permanen 84, Papan Tulis 96
Penanda Teks Goresa | Kuning, Hijau, Pink, Oranye, Biru | Mini 44, Besar 76
Buku Tulis Cendekia | Garis, Kotak, Halus, Polos | 38 Lembar 40, 58 Lembar 56, 100 Lembar 92
Buku Gambar Cendekia | Polos, Milimeter | A4 52, A3 104
Buku Cendekia | Kas, Nota, Kwitansi, Ekspedisi | Kecil 48, Sedang 92, Folio 196
Kertas HVS Putiha | A4, F4 | 70g isi 100 136, 70g 1 Rim 492, 80g 1 Rim 564
Kertas Pelangia | Origami, Kado, Krep, Karton, Asturo | Kecil 24, Besar 48
Amplop Surata | Putih, Cokelat, Lebaran | Kecil isi 10 32, Sedang isi 10 52, Besar isi 10 112
Map Arsipa | Merah, Biru, Kuning, Hijau | Kertas 20, Plastik 44, Kancing 64
Penghapus Goresa | Putih, Hitam | Kecil 16, Besar 36
Koreksi Tulisa | Cair, Pita | Kecil 52, Besar 88
Penggaris Lurusa | Plastik, Besi | 15cm 28, 20cm 40, 30cm 64
Rautan Goresa | Bulat, Tabung, Cermin | Satuan 24
Lem Rekata | Stik, Cair, Putih, Super | Kecil 40, Besar 88
Lakban Rekata | Bening, Cokelat, Hitam, Kertas | 24mm 64, 48mm 124
Selotip Rekata | Bening, Dua Sisi | 12mm 28, 24mm 52
Gunting Tajama | Kertas, Dapur, Kuku | Kecil 72, Besar 140
Cutter Tajama | Pisau, Isi Ulang | Kecil 48, Besar 104
Stapler Arsipa | No. 10, No. 3 | Alat 148, Isi 28
Klip Arsipa | Kertas, Binder, Paku Payung | Kecil 36, Sedang 60, Besar 96
Catatan Tempel Arsipa | Kuning, Warna-Warni | Kecil 48, Besar 92
Baterai Dayana | AA, AAA | Karbon isi 2 60, Karbon isi 4 112, Alkalin isi 2 156, Alkalin isi 4 292
Baterai Dayana | D, C, Kotak 9V, Kancing 2032 | Satuan 104
Lampu LED Pijara | Putih, Kuning | 5W 156, 9W 236, 12W 316, 18W 468
Lilin Pijara | Putih, Ulang Tahun | isi 8 64, isi 24 140
Kabel Data Sambunga | Tipe C, Mikro USB | 30cm 120, 1m 200, 2m 300
Stop Kontak Sambunga | 2 Lubang, 3 Lubang, 4 Lubang | 1,5m 284, 3m 396
Sandal Jepit Langkaha | Biru, Hijau, Hitam | No. 9 128, No. 10 136, No. 11 144
Jas Hujan Teduha | Biru, Hijau, Kuning | Ponco 112, Setelan 248
Payung Teduha | Polos, Motif | Lipat 396, Panjang 476
Kaus Kaki Langkaha | Hitam, Putih | SD 88, SMP 104, Dewasa 128
Kantong Plastik Wadaha | Bening, Kresek, Klip | Kecil 44, Sedang 76, Besar 124
Wadaha Sekali Pakai | Gelas, Sendok, Piring, Sedotan | isi 25 72, isi 50 132
Benang Jahit Sulama | Hitam, Putih, Merah, Biru | 450m 28
Sulama | Jarum Jahit, Peniti, Jarum Pentul, Karet Gelang | 1 Pak 40
Semir Sepatu Langkaha | Hitam, Cokelat, Netral | 17ml 112, 45ml 196
Sisir Rapiya | Saku, Sasak, Serit | Plastik 44
Gantungan Baju Rapiya | Plastik, Kawat | isi 6 132, isi 12 240
Tusuk Gigi Wadaha | | 1 Pak 40, 1 Pak 40`,
}

/**
 * RUNS in the catalog refers to the shelves by these keys and takes a fixed number from each. The
 * numbers add up to the size of the shelf: noodles 10 + 1 + 25 = 36, and 1,060 over all shelves. A
 * product added to a shelf without raising a run doesn't lengthen the catalog; it pushes the last
 * one of its shelf out. A shelf that is too short gives fewer goods without an error, and later
 * ids move up. The order of the keys here doesn't matter, as each run lists its own.
 */
export const SHELVES = { noodles, drinks, staples, snacks, household, bodyCare, medicine, sundries }
