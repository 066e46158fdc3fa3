/*
 * Renders the card of permission switches shared by two staff forms. The caller passes a prefix,
 * rights builds the list for it, and rightsSwitches turns each entry into a switch whose id starts
 * with that prefix. Code that reads or sets a switch depends on those composed ids, so renaming an
 * entry's id changes the form's contract.
 */
import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { switchField } from '../../markup/controls.js'
import { badge, card } from '../../markup/records.js'

/**
 * Doubles as the key into MANAGE_STAFF and the start of every switch id, which keeps the ids of
 * the two forms apart.
 */
type Prefix = 'vel-perm' | 'emp-perm'

/** The one right that the two forms name and describe differently. */
const MANAGE_STAFF = {
  'vel-perm': {
    id: 'manage-staff',
    note: 'Dapat kelola staf/PIN, gambar QRIS/rekening, diskon & pajak, aturan poin member, profil toko, dan backup database.',
  },
  'emp-perm': {
    id: 'manage-emp',
    note: 'Dapat kelola staf/PIN, gambar QRIS/rekening, aturan poin member, profil toko, dan backup database.',
  },
} as const

/**
 * A function rather than a constant because the eighth entry depends on the prefix. The numbers
 * are typed into the texts, so reordering or inserting an entry means renumbering by hand. Only
 * klerk sets checked; the other entries leave it out and so ask for no initial on state.
 */
const rights = (prefix: Prefix) => [
  {
    id: 'void-retur',
    text: '1. Koreksi Transaksi Kasir (Void dan Retur) [F3 / F5]',
    note: 'Dapat menghapus baris belanjaan, batal keranjang penuh, dan retur refund struk.',
  },
  {
    id: 'so',
    text: '2. Koreksi Stock Opname Fisik Rak [F6]',
    note: 'Dapat menyesuaikan selisih kuantiti fisik rak vs komputer ke pembukuan stok buku.',
  },
  {
    id: 'klerk',
    text: '3. Closing Shift / Klerk Mandiri Tanpa COS [F8] (Blind View)',
    note: 'Dapat closing shift saat COS tidak ada; omzet sistem disensor dan murni hitung uang fisik laci.',
    checked: true,
  },
  {
    id: 'financials',
    text: '4. Lihat Laporan Laba Rugi, HPP, dan Ekspor Excel Toko (Owner / COS)',
    note: 'Melihat modal HPP, laba bersih dalam rupiah, rekap kas harian, dan ekspor laporan lengkap.',
  },
  {
    id: 'lpb',
    text: '5. Terima Barang Datang Supplier (LPB Faktur) [F7]',
    note: 'Dapat memproses barang masuk supplier (LPB) dan mencatat faktur distributor.',
  },
  {
    id: 'waste',
    text: '6. Pemusnahan Barang Rusak / Kadaluarsa (BAP Waste)',
    note: 'Dapat memotong stok barang rusak, cacat, expired, atau hilang via Berita Acara Pemusnahan.',
  },
  {
    id: 'manage-prod',
    text: '7. Kelola Master Produk, Ubah Harga, dan Repack Stok',
    note: 'Dapat menambah produk baru, ubah harga kasir, impor Excel, dan repacking bal ke eceran.',
  },
  { ...MANAGE_STAFF[prefix], text: '8. Kelola Karyawan, QRIS, dan Sistem Toko (Khusus OWNER)' },
  {
    id: 'kasbon',
    text: '9. Kasbon & Pelunasan Piutang Pelanggan',
    note: 'Dapat memproses transaksi kasbon di kasir serta mencatat cicilan atau pelunasan piutang.',
  },
]

/** What an employee may do without a store official's PIN; both staff forms show it. */
export function rightsSwitches(prefix: Prefix): SafeHtml {
  // The bare id is taken out before the rest is spread; left in, it would overwrite the prefixed
  // one, since the spread comes last. For example, void-retur becomes vel-perm-void-retur, while
  // the eighth right becomes vel-perm-manage-staff in one form and emp-perm-manage-emp in the
  // other.
  return card(safeHtml`
    <div class="heading"><h3>Hak Otorisasi Mandiri Kasir</h3>${badge('OPSI FLEKSIBEL TOKO', { tone: 'brand' })}</div>
    <p class="field-note">Tentukan aksi yang boleh dilakukan karyawan ini tanpa persetujuan pejabat toko lain.</p>
    ${rights(prefix).map(({ id, ...right }) => switchField({ id: `${prefix}-${id}`, ...right }))}`)
}
