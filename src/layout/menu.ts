import type { IconName } from '../markup/icons.js'
import type { MenuAction } from '../shell/dialogs/dialog_openers.js'
import type { ActionCode } from '../shell/rights.js'

/** The right that an entry asks for, and what a supervisor reads who approves it for somebody without. */
export interface MenuGuard {
  requiredPermission: ActionCode
  authPromptDesc: string
}

/** Opens a dialog or runs an action. */
export type DrawerMenuItem = { label: string; icon: IconName; guard?: MenuGuard } & (
  | { modalId: string }
  | { actionId: MenuAction }
)

export interface DrawerMenuCategory {
  index: number
  title: string
  icon: IconName
  items: readonly DrawerMenuItem[]
}

export const DRAWER_MENU_CATEGORIES: readonly DrawerMenuCategory[] = [
  {
    index: 1,
    title: 'Operasional Kas & Kasir',
    icon: 'cash',
    items: [
      {
        label: 'Closing Kasir',
        icon: 'calculator',
        modalId: 'vel-modal-klerk',
        guard: { requiredPermission: 'BLIND_KLERK', authPromptDesc: 'Otorisasi Akses Menu Closing Kasir / Klerk [F8]' },
      },
      { label: 'Riwayat Struk', icon: 'receipt', modalId: 'vel-modal-receipts' },
      {
        label: 'Retur Belanja',
        icon: 'return',
        modalId: 'vel-modal-retur',
        guard: { requiredPermission: 'RETUR_SALE', authPromptDesc: 'Otorisasi Akses Menu Retur Belanja [F3]' },
      },
      {
        label: 'Tarik Kas / Drop',
        icon: 'safe',
        modalId: 'vel-modal-cashdrop',
        guard: {
          requiredPermission: 'CASH_DROP',
          authPromptDesc: 'Otorisasi Akses Tarik Kas / Cash Drop (Khusus Pejabat Toko)',
        },
      },
      {
        label: 'Pengeluaran Lain-lain',
        icon: 'wallet',
        modalId: 'vel-modal-expense',
        guard: {
          requiredPermission: 'OPEX_EXPENSE',
          authPromptDesc: 'Otorisasi Akses Pengeluaran Lain-lain (Khusus Pejabat Toko)',
        },
      },
      {
        label: 'Kasbon & Piutang',
        icon: 'kasbon',
        modalId: 'vel-modal-kasbon',
        guard: { requiredPermission: 'KASBON', authPromptDesc: 'Otorisasi Akses Kasbon & Pelunasan Piutang Pelanggan' },
      },
    ],
  },
  {
    index: 2,
    title: 'Logistik, Gudang & Inventori',
    icon: 'boxes',
    items: [
      {
        label: 'Penerimaan Barang (LPB)',
        icon: 'truck',
        modalId: 'vel-modal-lpb',
        guard: {
          requiredPermission: 'STOCK_MUTATION',
          authPromptDesc: 'Otorisasi Akses Penerimaan Barang Supplier (LPB) [F7]',
        },
      },
      {
        label: 'Katalog & Stok Fisik',
        icon: 'package',
        modalId: 'vel-modal-products',
        guard: { requiredPermission: 'MANAGE_PRODUCTS', authPromptDesc: 'Otorisasi Akses Katalog & Master Produk' },
      },
      {
        label: 'Cetak Label & Barcode',
        icon: 'tag',
        actionId: 'batch-print-shelf',
        guard: { requiredPermission: 'MANAGE_PRODUCTS', authPromptDesc: 'Otorisasi Akses Cetak Label Harga & Barcode' },
      },
      {
        label: 'Stock Opname',
        icon: 'checklist',
        modalId: 'vel-modal-so',
        guard: { requiredPermission: 'STOCK_OPNAME', authPromptDesc: 'Otorisasi Akses Stock Opname Fisik Rak [F6]' },
      },
      {
        label: 'Barang Rusak (BAP)',
        icon: 'delete',
        modalId: 'vel-modal-waste',
        guard: {
          requiredPermission: 'STOCK_WASTE',
          authPromptDesc: 'Otorisasi Akses Pemusnahan Barang Rusak (BAP Waste)',
        },
      },
      {
        label: 'Repack Bal ke Ecer',
        icon: 'package-open',
        modalId: 'vel-modal-repack',
        guard: { requiredPermission: 'MANAGE_PRODUCTS', authPromptDesc: 'Otorisasi Akses Repack Bal ke Eceran' },
      },
    ],
  },
  {
    index: 3,
    title: 'Loyalitas & Member Pelanggan',
    icon: 'users',
    items: [
      { label: 'Database Member (Cari & Daftar)', icon: 'user-add', modalId: 'vel-modal-member' },
      {
        label: 'Aturan & Poin Reward',
        icon: 'gift',
        modalId: 'vel-modal-member-rules',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Aturan & Poin Reward (Khusus OWNER)',
        },
      },
    ],
  },
  {
    index: 4,
    title: 'Personil Toko & Keamanan',
    icon: 'shield',
    items: [
      {
        label: 'Karyawan & Hak Akses',
        icon: 'badge',
        modalId: 'vel-modal-staff',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Manajemen Karyawan & Hak Akses (Khusus OWNER)',
        },
      },
      { label: 'Ganti PIN Saya', icon: 'key', modalId: 'vel-modal-pin' },
    ],
  },
  {
    index: 5,
    title: 'Laporan Operasional Toko',
    icon: 'chart',
    items: [
      {
        label: 'Laporan Penjualan Shift',
        icon: 'trend',
        modalId: 'vel-modal-report',
        guard: {
          requiredPermission: 'VIEW_FINANCIALS',
          authPromptDesc: 'Otorisasi Akses Laporan Penjualan & Laba Rugi [F10]',
        },
      },
      {
        label: 'Rekap Kas & Transaksi Harian',
        icon: 'document',
        modalId: 'vel-modal-recap',
        guard: {
          requiredPermission: 'VIEW_FINANCIALS',
          authPromptDesc: 'Otorisasi Akses Rekap Kas & Transaksi Harian',
        },
      },
      {
        label: 'Ekspor Transaksi (Excel)',
        icon: 'spreadsheet',
        actionId: 'export-excel',
        guard: {
          requiredPermission: 'VIEW_FINANCIALS',
          authPromptDesc: 'Otorisasi Ekspor Data Finansial & Transaksi (Excel)',
        },
      },
    ],
  },
  {
    index: 6,
    title: 'Pengaturan Sistem Toko',
    icon: 'settings',
    items: [
      { label: 'Setting Printer Kasir', icon: 'printer', modalId: 'vel-modal-printer' },
      {
        label: 'Profil Toko',
        icon: 'store',
        modalId: 'vel-modal-profile',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Profil Toko & Struk (Khusus OWNER)',
        },
      },
      {
        label: 'QRIS & Bayar',
        icon: 'qr',
        modalId: 'vel-modal-qris',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Pengaturan QRIS & Rekening Toko (Khusus OWNER)',
        },
      },
      {
        label: 'Diskon & Pajak',
        icon: 'percent',
        modalId: 'vel-modal-discount-tax',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Pengaturan Diskon Otomatis & Pajak Toko (Khusus OWNER)',
        },
      },
      {
        label: 'Backup & Restore Data',
        icon: 'cloud',
        modalId: 'vel-modal-backup',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Backup & Restore Database Toko (Khusus OWNER)',
        },
      },
      { label: 'Tentang Aplikasi & Panduan', icon: 'info', actionId: 'about-app' },
      {
        label: 'Akun Toko & Logout',
        icon: 'lock',
        actionId: 'store-account',
        guard: {
          requiredPermission: 'MANAGE_EMPLOYEES',
          authPromptDesc: 'Otorisasi Akses Akun Toko & Logout Perangkat (Khusus OWNER)',
        },
      },
    ],
  },
]

/** The older stock dialogs have no entry in the menu, but the same guard. */
const LEGACY_MODAL_PERMISSIONS: Readonly<Record<string, MenuGuard>> = {
  'modal-mutations': {
    requiredPermission: 'STOCK_MUTATION',
    authPromptDesc: 'Otorisasi Akses Penerimaan Barang Supplier (LPB)',
  },
  'modal-mutations-waste': {
    requiredPermission: 'STOCK_WASTE',
    authPromptDesc: 'Otorisasi Akses Pemusnahan Barang Rusak (BAP Waste)',
  },
  'modal-stock-opname': {
    requiredPermission: 'STOCK_OPNAME',
    authPromptDesc: 'Otorisasi Akses Stock Opname Fisik Rak',
  },
  'modal-repack': { requiredPermission: 'MANAGE_PRODUCTS', authPromptDesc: 'Otorisasi Akses Repack Bal ke Eceran' },
}

const items = DRAWER_MENU_CATEGORIES.flatMap((category) => category.items)

export function findModalPermission(modalId: string): MenuGuard | undefined {
  return items.find((item) => 'modalId' in item && item.modalId === modalId)?.guard ?? LEGACY_MODAL_PERMISSIONS[modalId]
}

export function findActionPermission(actionId: string): MenuGuard | undefined {
  return items.find((item) => 'actionId' in item && item.actionId === actionId)?.guard
}

export interface FilteredCategory {
  index: number
  /** Whether each entry is shown, in their order. */
  shown: readonly boolean[]
  count: number
  isExpanded: boolean
}

/** A category whose title matches shows all its entries. */
export function filterMenuCategories(query: string): FilteredCategory[] {
  const text = query.trim().toLowerCase()
  return DRAWER_MENU_CATEGORIES.map(({ index, title, items }) => {
    const shown = items.map(({ label }) => [title, label].some((name) => name.toLowerCase().includes(text)))
    const count = shown.filter(Boolean).length
    return { index, shown, count, isExpanded: text !== '' && count > 0 }
  })
}
