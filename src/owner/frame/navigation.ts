/*
 * Decides which section is visible and makes the tabs, menu entries, title and panels agree with
 * it. The state is the active tab, the active half of the stock tab and the section chosen in each
 * group. Every change updates that state first and then redraws the whole navigation from it. The
 * records inside a tab aren't drawn here, so callers that switch tabs see to that themselves.
 */
import { byId, optional, setShown, writeText } from '../../shell/page_elements.js'
import { markChosen } from '../ui/controls.js'
import { closeOwnerMenus } from './menus.js'
import {
  isStokSubTab,
  type OwnerTab,
  SECTIONS,
  type Section,
  type SectionGroup,
  type StokSubTab,
  sectionsOf,
  TABS,
  tabOf,
} from './sections.js'

/* One section shows at a time. Each group remembers its own, so that a tab comes back as it was left. */

let activeTab: OwnerTab = 'beranda'
let stokSubTab: StokSubTab = 'inventori'
/**
 * Holds only groups in which a section was chosen; chosenOf answers the first section for the
 * others.
 */
const chosen = new Map<SectionGroup, Section>()

export function getActiveOwnerTab(): OwnerTab {
  return activeTab
}

export function setActiveNavTab(tab: OwnerTab): void {
  activeTab = tab
  closeOwnerMenus()
  drawNavigation()
}

export function navToTab(tab: OwnerTab): void {
  setActiveNavTab(tab)
  window.scrollTo({ top: 0, behavior: 'smooth' })
}

export function setActiveStokSubTab(subTab: StokSubTab): void {
  stokSubTab = subTab
  drawNavigation()
}

/** A segment that the group doesn't have changes nothing. */
export function setActiveSegment(group: SectionGroup, segment: string): void {
  const section = sectionsOf(group).find((each) => each.segment === segment)
  if (section) show(section)
}

/** Answers the tab that the section belongs to. */
export function scrollToSection(sectionId: string): OwnerTab | null {
  const section = SECTIONS.find(({ id }) => id === sectionId)
  if (!section) {
    // An id that isn't a section never reaches setActiveNavTab, which would otherwise close the
    // menus.
    closeOwnerMenus()
    optional(sectionId)?.scrollIntoView({ behavior: 'smooth' })
    return null
  }
  show(section)
  // The section is the only one shown, and what chooses it stands above it.
  window.scrollTo({ top: 0, behavior: 'smooth' })
  return tabOf(section)
}

function show(section: Section): void {
  chosen.set(section.group, section)
  // Must be set before setActiveNavTab, which draws at once and would otherwise show the section
  // of the other half.
  if (isStokSubTab(section.group)) stokSubTab = section.group
  setActiveNavTab(tabOf(section))
}

function chosenOf(group: SectionGroup): Section | undefined {
  return chosen.get(group) ?? sectionsOf(group)[0]
}

function drawNavigation(): void {
  const activeId = getActiveOwnerSectionId()
  for (const { id } of SECTIONS) setShown(id, id === activeId)
  for (const tab of TABS) byId(`tab-btn-${tab}`).ariaCurrent = tab === activeTab ? 'page' : null
  highlightOwnerNavSection(activeId)
  setOwnerPageTitle(activeId)
  syncOwnerTxPanels()
  syncOwnerStokPanels()
}

function getActiveOwnerSectionId(): string | undefined {
  // The stock tab is no group of its own, so its active half stands in for it: 'stok' with
  // 'gudang' looks up the section chosen in 'gudang'.
  return chosenOf(activeTab === 'stok' ? stokSubTab : activeTab)?.id
}

function highlightOwnerNavSection(sectionId: string | undefined): void {
  for (const entry of document.querySelectorAll<HTMLElement>('.owner-menu [data-section-id]')) {
    entry.ariaCurrent = entry.dataset.sectionId === sectionId ? 'page' : null
  }
}

function setOwnerPageTitle(sectionId: string | undefined): void {
  writeText('owner-desktop-page-title', SECTIONS.find(({ id }) => id === sectionId)?.title ?? 'Ringkasan')
}

function syncOwnerTxPanels(): void {
  const segment = chosenOf('transaksi')?.segment ?? ''
  setShown('owner-tx-header-wrap', activeTab === 'transaksi')
  // Needs both conditions, because the segment is remembered while another tab is shown.
  setShown('owner-tx-search-wrap', activeTab === 'transaksi' && segment !== 'top10')
  markChosen('tx-seg', segment)
}

function syncOwnerStokPanels(): void {
  const isShown = activeTab === 'stok'
  setShown('owner-stok-header-wrap', isShown)
  setShown('owner-stok-subtab-bar', isShown)
  setShown('owner-inventori-pills', isShown && stokSubTab === 'inventori')
  setShown('owner-gudang-pills', isShown && stokSubTab === 'gudang')
  markChosen('stok-subtab', stokSubTab)
  markChosen('inv-seg', chosenOf('inventori')?.segment ?? '')
  markChosen('gudang-seg', chosenOf('gudang')?.segment ?? '')
}
