/*
 * Builds the user guide as one piece of markup: a search field, a row of category chips, an empty
 * state that starts hidden, and the accordion of sections. It is put together once, when the
 * module loads. Typing, the chips and the clear button just name actions, and the ids let their
 * handlers find the parts.
 */
import { safeHtml } from '../../../domain/index.js'
import { iconButton, searchField } from '../../../markup/controls.js'
import { tabBar } from '../../../markup/dialog.js'
import { emptyState } from '../../../markup/records.js'
import { guideSections } from './guide_sections.js'

/**
 * The first value of a pair has to equal the category of a section in guide_content.ts; all is the
 * one value that no section carries.
 */
const CHIPS = [
  ['all', 'Semua'],
  ['kasir', 'Meja Kasir'],
  ['gudang', 'Logistik & Stok'],
  ['kas', 'Kas & Struk'],
  ['member', 'Member & Staf'],
  ['laporan', 'Laporan'],
  ['pengaturan', 'Pengaturan'],
  ['faq', 'FAQ'],
] as const

/**
 * The category is passed twice, as the tab value and as the cat data that goes with the click.
 */
const chips = tabBar(
  'guide',
  CHIPS.map(([category, text]) => ({
    text,
    class: 'guide-chip-btn',
    click: 'filter-guide-category',
    tab: category,
    data: { cat: category },
  })),
  'pills',
)

/** The longest text of the till, which no sale needs: it comes with the back office. */
export const guide = safeHtml`
  ${searchField({
    id: 'guide-search-input',
    label: 'Cari panduan',
    placeholder: 'Cari panduan menu... (cth: pending, tier, repack, lpb, so, closing)',
    input: 'filter-user-guide',
    actions: iconButton('close', 'Bersihkan Pencarian', {
      id: 'guide-clear-search-btn',
      hidden: true,
      click: 'clear-guide-search',
    }),
  })}
  ${chips}
  <div id="guide-empty-state" class="hidden">${emptyState(
    'Tidak ada panduan yang cocok',
    'Coba kata kunci lain, misalnya pending, tier, repack, lpb, so, atau closing.',
    { icon: 'search' },
  )}</div>
  <div id="guide-accordion-container" class="list">${guideSections}</div>`
