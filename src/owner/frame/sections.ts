/**
 * Lists the tabs and sections of the owner page and how they belong together. Both the types and
 * the lookups derive from these lists, and navigation.ts works out from them what to show. A
 * section belongs to a group, and a group is either a whole tab or one half of the stock tab.
 */
export const TABS = ['beranda', 'transaksi', 'stok', 'member'] as const

export type OwnerTab = (typeof TABS)[number]

export type StokSubTab = 'inventori' | 'gudang'

/** Sections that take turns on the screen: those of a tab, or of one half of the Stok tab. */
export type SectionGroup = Exclude<OwnerTab, 'stok'> | StokSubTab

export interface Section {
  id: string
  title: string
  group: SectionGroup
  /**
   * Names the section within its group for the segment buttons. Groups with a single section leave
   * it out, so no segment name can match them.
   */
  segment?: string
}

/** The first of each group is the one that it starts with. */
export const SECTIONS: readonly Section[] = [
  { group: 'beranda', id: 'section-overview-summary', title: 'Ringkasan' },
  { group: 'transaksi', segment: 'struk', id: 'section-live-feed', title: 'Struk Penjualan' },
  { group: 'transaksi', segment: 'retur', id: 'section-returns-history', title: 'Retur Penjualan' },
  { group: 'transaksi', segment: 'klerk', id: 'section-klerk-history', title: 'Klerk Kasir' },
  { group: 'transaksi', segment: 'top10', id: 'section-top10-products', title: 'Top 10 Terlaris' },
  { group: 'inventori', segment: 'menipis', id: 'section-low-stock', title: 'Stok Menipis' },
  { group: 'inventori', segment: 'valuasi', id: 'section-inventory-valuation', title: 'Valuasi Aset (HPP)' },
  { group: 'inventori', segment: 'dsi', id: 'section-dsi-analysis', title: 'Ketahanan Stok (DSI)' },
  { group: 'inventori', segment: 'opname', id: 'section-so-history', title: 'Stock Opname' },
  { group: 'inventori', segment: 'mutasi', id: 'section-mutations-history', title: 'Mutasi Barang' },
  { group: 'gudang', segment: 'lpb', id: 'section-lpb-history', title: 'Penerimaan (LPB)' },
  { group: 'gudang', segment: 'repack', id: 'section-repack-history', title: 'Repacking' },
  { group: 'gudang', segment: 'waste', id: 'section-waste-returns-monitoring', title: 'Waste & Retur Supplier' },
  { group: 'member', id: 'section-members-management', title: 'Member' },
]

/**
 * Keeps the order of SECTIONS, on which the choice of a group's first section depends.
 */
export function sectionsOf(group: SectionGroup): Section[] {
  return SECTIONS.filter((section) => section.group === group)
}

/**
 * Also accepts undefined, so an absent attribute can be passed in directly.
 */
export function isStokSubTab(name: string | undefined): name is StokSubTab {
  return name === 'inventori' || name === 'gudang'
}

/**
 * Both halves lead to the same tab, so 'gudang' gives 'stok', while 'member' gives 'member'.
 */
export function tabOf({ group }: Section): OwnerTab {
  return isStokSubTab(group) ? 'stok' : group
}
