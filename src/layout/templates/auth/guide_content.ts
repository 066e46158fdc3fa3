/**
 * Holds the text of the user guide as plain data, apart from the markup that shows it. A section
 * carries a category, two lines for its header and a list of items; an item is a heading, a
 * paragraph and sometimes a key. The table is read when guide_sections.ts maps over it at load,
 * and it has no logic of its own. The order of the entries is the order on screen, and both the
 * numbers and the element ids of the sections are derived from it.
 */
export interface GuideItem {
  /**
   * Becomes the heading of the item, with the key set behind it when there is one: the item Cari
   * produk with key F1 reads Cari produk F1.
   */
  title: string
  /** The key or the camera that the item is about. */
  key?: string
  /**
   * Goes into a single paragraph as an ordinary string, not as SafeHtml. A list, a link or a
   * second paragraph therefore needs another item or a change to guideItem.
   */
  text: string
}

/**
 * One fold of the accordion. All four fields are required, because guideSection puts each of them
 * into the markup without a fallback. An empty items array would still draw a header, which then
 * opens onto nothing.
 */
export interface GuideSection {
  /**
   * Written to data-category on the section, and has to equal the first value of a chip in
   * guide.ts. The type is a plain string, so the compiler accepts a misspelt or new category: a
   * section with the category promo would still be drawn, but no chip would carry that value. A
   * new category needs its own chip as well.
   */
  category: string
  /**
   * Shown in bold on the button of the fold. It need not repeat the wording of the chip: for
   * gudang the chip says Logistik & Stok and this title says Logistik dan stok.
   */
  title: string
  /**
   * Sits in small type under the title, inside the same button, so it can still be read while the
   * fold is closed.
   */
  summary: string
  /**
   * Drawn in array order at load, also for the folds that start closed, so opening a fold has no
   * markup left to build. The readonly type stops code from adding or reordering entries through
   * it, but this is a compile-time check and does not freeze the array.
   */
  items: readonly GuideItem[]
}

/**
 * The sections follow the order of the chips after Semua, and the first one is drawn open. Moving
 * one renumbers its neighbours: gudang is now 02 with the id guide-content-2, and a section put
 * before it would make it 03 and guide-content-3. Some facts in the texts are repeated elsewhere
 * and must be kept in step by hand: the 50 opening points also stand in the registration form of
 * member_picker.ts, and F8 for closing the shift in the exit list of session.ts.
 */
export const GUIDE_SECTIONS: readonly GuideSection[] = [
  {
    category: 'kasir',
    title: 'Meja kasir',
    summary: 'Buka shift, cari barang, dan terima pembayaran',
    items: [
      {
        title: 'Masuk dan buka shift',
        text: 'Pilih nama Anda, ketik PIN, lalu tentukan shift dan hitung modal awal laci. Modal ini disisihkan untuk uang kembalian dan tidak ikut disetor saat closing.',
      },
      {
        title: 'Cari produk',
        key: 'F1',
        text: 'Tekan F1, ketik nama atau barcode, lalu pilih barangnya. Tombol daftar di samping kolom pencarian menampilkan seluruh katalog toko.',
      },
      {
        title: 'Scan barcode',
        key: 'F2 / Kamera',
        text: 'Tekan F2, lalu tembakkan scanner ke kemasan. Tanpa scanner, ketuk ikon kamera: dalam Mode Multi-Scan kamera tetap terbuka, sehingga barang bisa dipindai berurutan.',
      },
      {
        title: 'Retur belanja',
        key: 'F3',
        text: 'Tekan F3, masukkan nomor struk, lalu centang barang yang dikembalikan beserta alasannya. Stok bertambah kembali dan nota retur dicetak.',
      },
      {
        title: 'Pending transaksi',
        key: 'F4',
        text: 'Pembeli masih mengambil barang lain? Tekan F4 untuk menyimpan keranjangnya dan layani pembeli berikutnya. Tekan F4 lagi saat keranjang kosong untuk melanjutkan. Hanya satu transaksi yang bisa dipending.',
      },
      {
        title: 'Void barang atau keranjang',
        key: 'F5',
        text: 'F5 menghapus baris yang sedang ditandai, sedangkan tombol Void membatalkan seluruh keranjang. Kasir tanpa hak void memerlukan PIN pejabat toko.',
      },
      {
        title: 'Harga bertingkat (tier A, B, C)',
        text: 'Ubah tier pada baris keranjang untuk memakai harga satuan, grosir, atau pabrik. Jika tier otomatis aktif pada produk, harga turun sendiri begitu jumlah minimalnya tercapai.',
      },
      {
        title: 'Terima pembayaran',
        key: 'F12',
        text: 'Tekan F12, pilih Tunai, QRIS, EDC / Transfer, atau Kasbon, lalu selesaikan. Kembalian dihitung otomatis, dan struknya bisa dicetak atau dikirim lewat WhatsApp.',
      },
    ],
  },
  {
    category: 'gudang',
    title: 'Logistik dan stok',
    summary: 'Barang masuk, master produk, label, dan stok fisik',
    items: [
      {
        title: 'Penerimaan barang (LPB)',
        text: 'Tekan F7 atau buka Menu VEL → Penerimaan Barang (LPB). Isi nomor faktur dan supplier, masukkan barang beserta jumlah dan HPP-nya, lalu simpan. Stok langsung bertambah.',
      },
      {
        title: 'Master produk',
        text: 'Menu VEL → Katalog & Stok Fisik memuat semua produk dengan harga A, B, dan C. Tambahkan produk baru di tab Tambah produk, atau banyak sekaligus lewat Impor & Cloud. Stok produk baru masih 0: isi lewat Penerimaan Barang (LPB) agar bisa dijual.',
      },
      {
        title: 'Label harga dan stiker barcode',
        text: 'Buka Menu VEL → Cetak Label & Barcode. Pilih produk, jenis label, dan jumlah salinan, lalu cetak ke printer thermal atau lewat PDF / sistem.',
      },
      {
        title: 'Stock opname (SO)',
        text: 'Tekan F6, scan barang di rak, lalu isi jumlah fisiknya. Saat disimpan, hanya barang yang berbeda dari stok sistem yang disesuaikan.',
      },
      {
        title: 'Barang rusak dan retur supplier',
        text: 'Buka Menu VEL → Barang Rusak (BAP). Pemusnahan mengurangi stok dan laba toko. Retur supplier tercatat sebagai klaim sampai barang pengganti atau uangnya diterima.',
      },
      {
        title: 'Repack bal ke ecer',
        text: 'Buka Menu VEL → Repack Bal ke Ecer. Pilih produk asal dan produk tujuan, lalu isi jumlah bal yang dipecah dan hasil kemasannya. HPP eceran dihitung otomatis.',
      },
    ],
  },
  {
    category: 'kas',
    title: 'Kas dan struk',
    summary: 'Tutup shift, struk lama, dan setoran kas',
    items: [
      {
        title: 'Closing kasir di akhir shift',
        text: 'Tekan F8, hitung uang tunai hasil penjualan tanpa modal awal, lalu ketik jumlahnya. Sistem menghitung selisihnya. Transaksi pending harus diselesaikan lebih dulu.',
      },
      {
        title: 'Riwayat dan cetak ulang struk',
        text: 'Buka Menu VEL → Riwayat Struk. Cari dengan nomor nota, nama kasir, atau nominal, lalu ketuk struknya untuk melihat, mencetak ulang, atau mengirimnya lewat WhatsApp.',
      },
      {
        title: 'Tarik kas ke brankas',
        text: 'Jika uang di laci sudah banyak, buka Menu VEL → Tarik Kas / Drop. Pejabat penerima menyetujui dengan PIN, dan target setoran shift berkurang otomatis.',
      },
    ],
  },
  {
    category: 'member',
    title: 'Member dan staf',
    summary: 'Poin pelanggan, akun karyawan, dan PIN',
    items: [
      {
        title: 'Daftar dan pasang member',
        text: 'Ketik nomor HP pelanggan di kolom member pada layar kasir. Pelanggan baru didaftarkan lewat + Daftar cepat dan langsung mendapat 50 poin pembuka.',
      },
      {
        title: 'Poin belanja',
        text: 'Poin bertambah dari setiap belanja member dan bisa ditukar sebagai potongan saat pembayaran. Owner mengatur nilainya di Menu VEL → Aturan & Poin Reward.',
      },
      {
        title: 'Akun karyawan dan hak akses',
        text: 'Buka Menu VEL → Karyawan & Hak Akses. Beri setiap karyawan NIK dan PIN sendiri, lalu aktifkan hak yang boleh dijalankannya tanpa persetujuan.',
      },
      {
        title: 'PIN otorisasi pejabat toko',
        text: 'Aksi yang terkunci meminta PIN Owner atau Kepala Toko dan langsung berjalan setelah disetujui. Ganti PIN Anda secara berkala di Menu VEL → Ganti PIN Saya.',
      },
    ],
  },
  {
    category: 'laporan',
    title: 'Laporan',
    summary: 'Omzet, kas harian, dan ekspor ke Excel',
    items: [
      {
        title: 'Laporan penjualan shift',
        text: 'Tekan F10 untuk melihat omzet bersih, laba, penerimaan per metode bayar, dan lima produk terlaris hari ini.',
      },
      {
        title: 'Rekap kas harian',
        text: 'Menu VEL → Rekap Kas & Transaksi Harian merinci uang masuk dan keluar hari ini, serta uang yang seharusnya ada di laci kasir.',
      },
      {
        title: 'Ekspor ke Excel',
        text: 'Menu VEL → Ekspor Transaksi (Excel) menyimpan transaksi ke file .xlsx untuk pembukuan. Tombol Ekspor XLS juga ada di laporan dan rekap.',
      },
    ],
  },
  {
    category: 'pengaturan',
    title: 'Pengaturan toko',
    summary: 'Printer, identitas toko, pembayaran, dan backup',
    items: [
      {
        title: 'Sambungkan printer',
        text: 'Buka Menu VEL → Setting Printer Kasir. Pilih jalur printer dan lebar kertas, sambungkan, lalu cetak sampel struk. Cetak otomatis bisa dimatikan untuk menghemat kertas.',
      },
      {
        title: 'Profil toko di struk',
        text: 'Buka Menu VEL → Profil Toko. Isi nama, alamat, nomor WhatsApp, dan pesan penutup. Pratinjau menunjukkan hasilnya di struk.',
      },
      {
        title: 'QRIS dan rekening toko',
        text: 'Buka Menu VEL → QRIS & Bayar. Unggah gambar QRIS toko dan isi rekening transfer agar keduanya tampil di layar pembayaran.',
      },
      {
        title: 'Backup dan restore',
        text: 'Buka Menu VEL → Backup & Restore Data. Simpan file cadangan secara berkala. Data bisa dipulihkan dari file itu atau dari cloud.',
      },
    ],
  },
  {
    category: 'faq',
    title: 'Pertanyaan umum',
    summary: 'Jawaban untuk kendala sehari-hari',
    items: [
      {
        title: 'Apakah kasir bisa dipakai tanpa internet?',
        text: 'Bisa. Transaksi disimpan di perangkat dan dikirim otomatis begitu internet kembali. Tekan F9 untuk menyinkronkannya saat itu juga.',
      },
      {
        title: 'Mengapa struk tidak keluar?',
        text: 'Pastikan printer menyala dan kertasnya terpasang, lalu ketuk status printer di bagian atas layar untuk menyambungkannya. Struk terakhir bisa dicetak ulang dari Riwayat Struk.',
      },
      {
        title: 'Bagaimana jika kasir lupa PIN?',
        text: 'Owner membuka Menu VEL → Karyawan & Hak Akses, memilih karyawan itu, lalu mengisi PIN baru.',
      },
      {
        title: 'Bagaimana memakai dua perangkat kasir?',
        text: 'Perangkat pertama adalah Kasir K1, yang kedua Kasir K2. Ketuk Kasir K1 di bagian atas layar untuk mengubahnya: dua perangkat dengan slot yang sama tidak saling tahu penjualannya. Diskon, pajak, dan teks struk diatur di tiap perangkat.',
      },
      {
        title: 'Di mana pelunasan kasbon dicatat?',
        text: 'Buka Menu VEL → Kasbon & Piutang, cari pelanggannya, lalu ketuk Terima Bayar dan isi nominalnya. Pengingat tagihan bisa dikirim lewat WhatsApp.',
      },
    ],
  },
]
