/*
 * Holds the menu as data and answers two questions about it: which right a dialog or action asks
 * for, and what a search leaves visible. The markup draws the table, the drawer looks up guards by
 * id before it opens or runs anything, and filterMenuCategories returns a plain result that the
 * drawer applies to the elements. Nothing here touches the page or keeps state, so the search can
 * be tested without a browser. The order of categories and entries counts, because search results
 * are matched to the drawn entries by position.
 */
import type { MenuAction } from '../shell/dialogs/dialog_openers.js'
import type { ActionCode } from '../shell/rights.js'
import type { MenuIconClass } from './menu_icons.js'

/** The right that an entry asks for, and what a supervisor reads who approves it for somebody without. */
export interface MenuGuard {
  /**
   * Checked twice over: to draw the lock on the entry, and again when the entry is chosen.
   */
  requiredPermission: ActionCode
  authPromptDesc: string
}

/** Opens a dialog or runs an action. */
export type DrawerMenuItem = { label: string; iconClass: MenuIconClass } & Partial<MenuGuard> &
  ({ modalId: string } | { actionId: MenuAction })

export interface DrawerMenuCategory {
  /**
   * Becomes part of the element ids, such as vel-cat-sub-3, and of the toggle attribute. It must
   * be unique, and it is not the position in the array, which starts at 0.
   */
  index: number
  title: string
  iconClass: MenuIconClass
  /**
   * Drawn in this order, and `shown` in a search result follows it.
   */
  items: readonly DrawerMenuItem[]
}

/**
 * An entry without requiredPermission is open to everyone who is signed in. The lookups below take
 * the first entry with a given id, so an id used twice would get the guard of the earlier one. A
 * new entry needs an icon class known to MENU_ICONS, and it changes the counts expected by the
 * test.
 */
export const DRAWER_MENU_CATEGORIES: readonly DrawerMenuCategory[] = [
  {
    index: 1,
    title: 'Operasional Kas & Kasir',
    iconClass: 'fi-sr-money-bill-wave',
    items: [
      {
        label: 'Closing Kasir',
        iconClass: 'fi-sr-calculator-money',
        modalId: 'vel-modal-klerk',
        requiredPermission: 'BLIND_KLERK',
        authPromptDesc: 'Otorisasi Akses Menu Closing Kasir / Klerk [F8]',
      },
      { label: 'Riwayat Struk', iconClass: 'fi-sr-receipt', modalId: 'vel-modal-receipts' },
      {
        label: 'Retur Belanja',
        iconClass: 'fi-sr-refund-alt',
        modalId: 'vel-modal-retur',
        requiredPermission: 'RETUR_SALE',
        authPromptDesc: 'Otorisasi Akses Menu Retur Belanja [F3]',
      },
      {
        label: 'Tarik Kas / Drop',
        iconClass: 'fi-sr-wallet-arrow',
        modalId: 'vel-modal-cashdrop',
        requiredPermission: 'CASH_DROP',
        authPromptDesc: 'Otorisasi Akses Tarik Kas / Cash Drop (Khusus Pejabat Toko)',
      },
      {
        label: 'Pengeluaran Lain-lain',
        iconClass: 'fi-sr-money-check-edit',
        modalId: 'vel-modal-expense',
        requiredPermission: 'OPEX_EXPENSE',
        authPromptDesc: 'Otorisasi Akses Pengeluaran Lain-lain (Khusus Pejabat Toko)',
      },
      {
        label: 'Kasbon & Piutang',
        iconClass: 'fi-sr-hand-holding-usd',
        modalId: 'vel-modal-kasbon',
        requiredPermission: 'KASBON',
        authPromptDesc: 'Otorisasi Akses Kasbon & Pelunasan Piutang Pelanggan',
      },
    ],
  },
  {
    index: 2,
    title: 'Logistik, Gudang & Inventori',
    iconClass: 'fi-sr-boxes',
    items: [
      {
        label: 'Penerimaan Barang (LPB)',
        iconClass: 'fi-sr-truck-side',
        modalId: 'vel-modal-lpb',
        requiredPermission: 'STOCK_MUTATION',
        authPromptDesc: 'Otorisasi Akses Penerimaan Barang Supplier (LPB) [F7]',
      },
      {
        label: 'Katalog & Stok Fisik',
        iconClass: 'fi-sr-box-alt',
        modalId: 'vel-modal-products',
        requiredPermission: 'MANAGE_PRODUCTS',
        authPromptDesc: 'Otorisasi Akses Katalog & Master Produk',
      },
      {
        label: 'Cetak Label & Barcode',
        iconClass: 'fi-sr-barcode',
        actionId: 'batch-print-shelf',
        requiredPermission: 'MANAGE_PRODUCTS',
        authPromptDesc: 'Otorisasi Akses Cetak Label Harga & Barcode',
      },
      {
        label: 'Stock Opname',
        iconClass: 'fi-sr-clipboard-list-check',
        modalId: 'vel-modal-so',
        requiredPermission: 'STOCK_OPNAME',
        authPromptDesc: 'Otorisasi Akses Stock Opname Fisik Rak [F6]',
      },
      {
        label: 'Barang Rusak (BAP)',
        iconClass: 'fi-sr-trash',
        modalId: 'vel-modal-waste',
        requiredPermission: 'STOCK_WASTE',
        authPromptDesc: 'Otorisasi Akses Pemusnahan Barang Rusak (BAP Waste)',
      },
      {
        label: 'Repack Bal ke Ecer',
        iconClass: 'fi-sr-refresh',
        modalId: 'vel-modal-repack',
        requiredPermission: 'MANAGE_PRODUCTS',
        authPromptDesc: 'Otorisasi Akses Repack Bal ke Eceran',
      },
    ],
  },
  {
    index: 3,
    title: 'Loyalitas & Member Pelanggan',
    iconClass: 'fi-sr-users-alt',
    items: [
      { label: 'Database Member (Cari & Daftar)', iconClass: 'fi-sr-user-add', modalId: 'vel-modal-member' },
      {
        label: 'Aturan & Poin Reward',
        iconClass: 'fi-sr-gift',
        modalId: 'vel-modal-member-rules',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Aturan & Poin Reward (Khusus OWNER)',
      },
    ],
  },
  {
    index: 4,
    title: 'Personil Toko & Keamanan',
    iconClass: 'fi-sr-shield-check',
    items: [
      {
        label: 'Karyawan & Hak Akses',
        iconClass: 'fi-sr-id-badge',
        modalId: 'vel-modal-staff',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Manajemen Karyawan & Hak Akses (Khusus OWNER)',
      },
      { label: 'Ganti PIN Saya', iconClass: 'fi-sr-key', modalId: 'vel-modal-pin' },
    ],
  },
  {
    index: 5,
    title: 'Laporan Operasional Toko',
    iconClass: 'fi-sr-chart-histogram',
    items: [
      {
        label: 'Laporan Penjualan Shift',
        iconClass: 'fi-sr-chart-line-up',
        modalId: 'vel-modal-report',
        requiredPermission: 'VIEW_FINANCIALS',
        authPromptDesc: 'Otorisasi Akses Laporan Penjualan & Laba Rugi [F10]',
      },
      {
        label: 'Rekap Kas & Transaksi Harian',
        iconClass: 'fi-sr-document',
        modalId: 'vel-modal-recap',
        requiredPermission: 'VIEW_FINANCIALS',
        authPromptDesc: 'Otorisasi Akses Rekap Kas & Transaksi Harian',
      },
      {
        label: 'Ekspor Transaksi (Excel)',
        iconClass: 'fi-sr-file-spreadsheet',
        actionId: 'export-excel',
        requiredPermission: 'VIEW_FINANCIALS',
        authPromptDesc: 'Otorisasi Ekspor Data Finansial & Transaksi (Excel)',
      },
    ],
  },
  {
    index: 6,
    title: 'Pengaturan Sistem Toko',
    iconClass: 'fi-sr-settings',
    items: [
      { label: 'Setting Printer Kasir', iconClass: 'fi-sr-print', modalId: 'vel-modal-printer' },
      {
        label: 'Profil Toko',
        iconClass: 'fi-sr-shop',
        modalId: 'vel-modal-profile',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Profil Toko & Struk (Khusus OWNER)',
      },
      {
        label: 'QRIS & Bayar',
        iconClass: 'fi-sr-qrcode',
        modalId: 'vel-modal-qris',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Pengaturan QRIS & Rekening Toko (Khusus OWNER)',
      },
      {
        label: 'Diskon & Pajak',
        iconClass: 'fi-sr-badge-percent',
        modalId: 'vel-modal-discount-tax',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Pengaturan Diskon Otomatis & Pajak Toko (Khusus OWNER)',
      },
      {
        label: 'Backup & Restore Data',
        iconClass: 'fi-sr-cloud-back-up',
        modalId: 'vel-modal-backup',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Backup & Restore Database Toko (Khusus OWNER)',
      },
      { label: 'Tentang Aplikasi & Panduan', iconClass: 'fi-sr-info-guide', actionId: 'about-app' },
      {
        label: 'Akun Toko & Logout',
        iconClass: 'fi-sr-lock',
        actionId: 'store-account',
        requiredPermission: 'MANAGE_EMPLOYEES',
        authPromptDesc: 'Otorisasi Akses Akun Toko & Logout Perangkat (Khusus OWNER)',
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

/**
 * One flat list over all categories, made once at load, because the lookups by id do not care
 * where an entry stands.
 */
const items = DRAWER_MENU_CATEGORIES.flatMap((category) => category.items)

/**
 * The menu is asked first, then the table of older dialogs. "vel-modal-so" gives STOCK_OPNAME from
 * its entry; "modal-repack" has no entry and gives MANAGE_PRODUCTS from the table.
 * "vel-modal-receipts" has an entry without a right and is not in the table, so the result is
 * undefined and the drawer asks for no approval. A dialog that needs a right must therefore be
 * listed in one of the two places.
 */
export function findModalPermission(modalId: string): MenuGuard | undefined {
  return (
    guardOf(items.find((item) => 'modalId' in item && item.modalId === modalId)) ?? LEGACY_MODAL_PERMISSIONS[modalId]
  )
}

/**
 * Actions have no second table: "export-excel" gives VIEW_FINANCIALS, while "about-app" and an
 * unknown id both give undefined.
 */
export function findActionPermission(actionId: string): MenuGuard | undefined {
  return guardOf(items.find((item) => 'actionId' in item && item.actionId === actionId))
}

/**
 * Takes undefined so that a failed find can be passed straight in. It treats "no such entry" and
 * "entry without a right" alike, which lets findModalPermission go on to its second table with ??.
 */
function guardOf(item: DrawerMenuItem | undefined): MenuGuard | undefined {
  if (!item?.requiredPermission) return undefined
  // The default serves an entry that names a right but no prompt. With the label "Profil Toko" it
  // would read "Otorisasi Akses Menu Profil Toko".
  const { label, requiredPermission, authPromptDesc = `Otorisasi Akses Menu ${label}` } = item
  return { requiredPermission, authPromptDesc }
}

/**
 * What one search means for one category. Every category gets a result, even one with no match, so
 * that the drawer can hide its card and later show it again.
 */
export interface FilteredCategory {
  index: number
  /** Whether each entry is shown, in their order. */
  shown: readonly boolean[]
  /**
   * The number of true values in `shown`. It is written on the card, and 0 hides the card.
   */
  count: number
  /**
   * True only for a search that found something here, so clearing the field collapses the
   * categories again.
   */
  isExpanded: boolean
}

/** A category whose title matches shows all its entries. */
export function filterMenuCategories(query: string): FilteredCategory[] {
  // Surrounding spaces and letter case do not matter, so " Retur " searches for "retur". A query
  // of spaces alone becomes empty.
  const text = query.trim().toLowerCase()
  return DRAWER_MENU_CATEGORIES.map(({ index, title, items }) => {
    // Title and label are compared separately, each as one piece of text. "laporan" is in the
    // title of category 5, so all three entries stay, even "Rekap Kas & Transaksi Harian". Words
    // are not split: "kas kasir" does not find "Operasional Kas & Kasir", because of the sign
    // between them. Every text includes the empty one, so an empty query shows everything.
    const shown = items.map(({ label }) => [title, label].some((name) => name.toLowerCase().includes(text)))
    const count = shown.filter(Boolean).length
    // For "kasir", category 6 keeps only its printer entry, so count is 1 and it expands. For an
    // empty query its count is 7, yet it stays collapsed.
    return { index, shown, count, isExpanded: text !== '' && count > 0 }
  })
}
