/*
 * Opens, closes and searches the collapsible sections of the settings tab. Whether a section is
 * open is kept only in the page, as the `hidden` class of its content. Restricted sections need
 * the owner's right: a single toggle asks for it, while search and expand-all just skip what the
 * user may not open.
 */
import { switchTab } from '../../shell/frame/tabs.js'
import { byId, focusField, optional, setShown, writeFields, writeText } from '../../shell/page_elements.js'
import { hasOwnerRight, withOwnerRight } from './owner_right.js'

/**
 * Each id names three elements by prefix: `setting-item-`, `content-` and `chevron-`. A new
 * section that needs the owner's right must be entered in PROMPTS as well, or it opens for
 * everybody.
 */
export const SETTINGS_SECTION_IDS = [
  'sec-store',
  'sec-scanner',
  'sec-printer',
  'sec-employees',
  'sec-attendance',
  'sec-member-points',
  'sec-payment-gateway',
  'sec-about',
  'sec-backup',
] as const

/** The restricted sections, with what the supervisor is asked. */
const PROMPTS = new Map([
  ['sec-store', 'Otorisasi Akses Profil Toko & Cloud Sync (Khusus Pejabat)'],
  ['sec-employees', 'Otorisasi Akses Manajemen Karyawan Toko (Khusus OWNER)'],
  ['sec-member-points', 'Otorisasi Akses Aturan Poin Reward Member (Khusus Pejabat)'],
  ['sec-payment-gateway', 'Otorisasi Akses Pengaturan QRIS & Rekening Toko (Khusus Pejabat)'],
  ['sec-backup', 'Otorisasi Akses Backup & Restore Database Toko (Khusus Pejabat)'],
])

const REFUSAL = 'Akses ditolak: bagian pengaturan ini memerlukan otorisasi Pejabat Toko.'
const OUTLINE_MS = 2000

export function isRestrictedSettingSection(id: string): boolean {
  return PROMPTS.has(id)
}

export function toggleSettingSection(id: string): void {
  if (!optional(`content-${id}`)) return
  const [wasOpen, prompt] = [isOpen(id), PROMPTS.get(id)]
  const toggle = () => executeToggleSettingSection(id, wasOpen)
  // Closing never asks for a right; only opening a restricted section does.
  if (wasOpen || !prompt) toggle()
  else void withOwnerRight({ prompt, refusal: REFUSAL }, toggle)
}

export function executeToggleSettingSection(id: string, wasOpen: boolean): void {
  // At most one section is open after this: opening one closes the others, and toggling an open
  // one closes them all.
  for (const each of SETTINGS_SECTION_IDS) setOpen(each, each === id && !wasOpen)
}

export function expandAllSettingSections(expand: boolean): void {
  // Collapsing applies to every section, expanding only to those the user may open.
  for (const id of SETTINGS_SECTION_IDS) if (!expand || mayOpen(id)) setOpen(id, expand)
}

/** Lists the sections that contain the text, and opens those that the user may. */
export function filterSettingsSections(query = ''): void {
  const text = query.trim().toLowerCase()
  setShown('btn-clear-settings-search', text !== '')
  for (const id of SETTINGS_SECTION_IDS) {
    const item = byId(`setting-item-${id}`)
    // An empty text is contained in everything, so clearing the search lists all sections again,
    // and the loop closes them.
    const isFound = item.textContent.toLowerCase().includes(text)
    setShown(item, isFound)
    if (text === '') setOpen(id, false)
    else if (isFound && mayOpen(id)) setOpen(id, true)
  }
  // Must follow the loop, because a group is shown only if one of its items was left visible
  // there.
  for (const group of document.querySelectorAll<HTMLElement>('.settings-group')) {
    setShown(group, group.querySelector('.setting-item:not(.hidden)') !== null)
  }
}

export function clearSettingsSearch(): void {
  writeFields({ 'settings-search-input': '' })
  filterSettingsSections()
  focusField('settings-search-input')
}

export function jumpToPaymentSettings(): void {
  const header = byId('setting-container-payment-gateway')
  switchTab('tab-settings')
  // A search may be hiding the section.
  if (header.closest('.hidden')) clearSettingsSearch()
  // Toggled only when closed, since toggling an open section would close it. This may bring up the
  // owner's prompt.
  if (!isOpen('sec-payment-gateway')) toggleSettingSection('sec-payment-gateway')
  header.scrollIntoView({ behavior: 'smooth', block: 'center' })
  header.toggleAttribute('data-outlined', true)
  setTimeout(() => header.removeAttribute('data-outlined'), OUTLINE_MS)
}

function mayOpen(id: string): boolean {
  return !isRestrictedSettingSection(id) || hasOwnerRight()
}

function isOpen(id: string): boolean {
  return !byId(`content-${id}`).classList.contains('hidden')
}

function setOpen(id: string, open: boolean): void {
  setShown(`content-${id}`, open)
  writeText(`chevron-${id}`, open ? '▲' : '▼')
  // Keeps the state readable for screen readers, which the arrow alone doesn't tell.
  byId(`chevron-${id}`).closest('button')?.setAttribute('aria-expanded', String(open))
}
