/*
 * Builds the member screen: four totals, a search with sort chips, and the table of members.
 * Figures start at zero and the table body has an id, so page code fills both later. The search
 * asks for render-members on input, and a hidden select asks for the same on change. The chips
 * instead send set-member-sort-chip, with the sort key as data.
 */
import { safeHtml } from '../../domain/index.js'
import { badge, statTile } from '../../markup/records.js'
import { cardTable } from '../ui/card_table.js'
import { does, segmentBar } from '../ui/controls.js'
import { listCaption, listChoice, listFilters, listSearch, section } from './section.js'

/**
 * These keys must match those of the hidden select below, because a chip passes its key as
 * sort-val and a select can only take a value among its options. A new order therefore needs an
 * entry in both, though the texts may differ.
 */
const SORT_CHIPS = {
  newest: 'Terbaru',
  highest_spend: 'Belanja tertinggi',
  highest_points: 'Poin tertinggi',
  name_asc: 'Nama A-Z',
}

/** Holds the order that the chips choose. */
const sort = listChoice('member-table-sort', 'Urutan', 'render-members', {
  newest: 'Terbaru Terdaftar',
  highest_spend: 'Belanja Tertinggi',
  highest_points: 'Poin Tertinggi',
  name_asc: 'Nama (A - Z)',
})

/**
 * The select is wrapped in a hidden div and so is never seen, but it must stay in the page as the
 * holder of the order. Its first entry, newest, is the order at the start.
 */
export const OWNER_MEMBERS_CRM_SAFE_HTML = section(
  'section-members-management',
  safeHtml`<header class="tab-header"><h2>Member ${badge('0 Terdaftar', { id: 'members-badge-count' })}</h2></header>
  <div class="tiles">
    ${statTile('Total member', '0 Member', { id: 'member-summary-total' })}
    ${statTile('Saldo poin beredar', '0 Poin', { id: 'member-summary-points' })}
    ${statTile('Akumulasi belanja', 'Rp 0', { id: 'member-summary-spend' })}
    ${statTile('Rata-rata belanja', 'Rp 0', { id: 'member-summary-avg' })}
  </div>
  ${listFilters(
    listSearch('member-table-search', 'Cari nama, nomor HP, atau ID member', 'render-members'),
    segmentBar(
      { id: 'owner-member-sort-chips', look: 'pills', label: 'Urutan member' },
      Object.entries(SORT_CHIPS).map(([key, text]) => ({ text, ...does('set-member-sort-chip', { 'sort-val': key }) })),
    ),
    safeHtml`<div hidden>${sort}</div>`,
  )}
  ${cardTable(
    'owner-members-tbody',
    [
      'No & ID Member',
      'Nama Lengkap',
      'No. WhatsApp / HP',
      'Alamat',
      'Saldo Poin',
      'Total Belanja',
      'Tgl Terdaftar',
      'Aksi',
    ],
    'Tidak ada member yang cocok.',
  )}
  ${listCaption('Member didaftarkan dari kasir saat transaksi. Data ini hanya dibaca di Portal Owner.')}`,
)
