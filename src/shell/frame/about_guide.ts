import { attempt } from '../../attempt.js'
import { callGlobal } from '../../globals.js'
import { closeModal, openModal } from '../overlays.js'

const ABOUT_ID = 'mockup-about-modal'

/** Opens on the tab it showed last. */
export function openMockupAboutModal(): void {
  openModal(ABOUT_ID)
  void attempt('[About]', () => callGlobal('applyAboutConfigToUI'))
  void attempt('[About]', () => callGlobal('fetchAndApplyAboutConfig'))
}

export function closeMockupAboutModal(): void {
  closeModal(ABOUT_ID)
}

export function openWelcomeUserGuide(): void {
  openMockupAboutModal()
  switchMockupAboutTab('guide')
}

export function switchMockupAboutTab(tab = 'info'): void {
  const chosen = tab === 'info' ? 'info' : 'guide'
  for (const name of ['info', 'guide']) {
    select(document.getElementById(`tab-btn-about-${name}`), name === chosen)
    show(document.getElementById(`panel-about-${name}`), name === chosen)
  }
}

/** Shows the entries that contain the text, in open sections. */
export function filterUserGuide(query = ''): void {
  const text = query.trim().toLowerCase()
  let isAnythingShown = false
  for (const section of document.querySelectorAll('.guide-accordion-section')) {
    const items = [...section.querySelectorAll('.guide-item')]
    const found = items.filter((item) => item.textContent.toLowerCase().includes(text))
    for (const item of items) show(item, found.includes(item))
    show(section, found.length > 0)
    if (found.length === 0) continue
    isAnythingShown = true
    if (text) expand(section.querySelector('.guide-accordion-content'), true)
  }
  show(document.getElementById('guide-clear-search-btn'), text !== '')
  show(document.getElementById('guide-empty-state'), !isAnythingShown)
}

export function clearGuideSearch(): void {
  const search = document.getElementById('guide-search-input')
  if (search instanceof HTMLInputElement) search.value = ''
  filterUserGuide()
}

export function filterGuideCategory(category = 'all'): void {
  for (const chip of document.querySelectorAll<HTMLElement>('.guide-chip-btn')) {
    select(chip, chip.dataset.cat === category)
  }
  for (const section of document.querySelectorAll<HTMLElement>('.guide-accordion-section')) {
    show(section, category === 'all' || section.dataset.category === category)
  }
}

export function toggleGuideAccordion(contentId: string): void {
  const content = document.getElementById(contentId)
  if (content) expand(content, content.classList.contains('hidden'))
}

function expand(content: Element | null, isExpanded: boolean): void {
  if (!content) return
  show(content, isExpanded)
  const arrow = document.getElementById(`${content.id}-arrow`)
  if (arrow) arrow.textContent = isExpanded ? '▲' : '▼'
}

function show(element: Element | null, isShown: boolean): void {
  element?.classList.toggle('hidden', !isShown)
}

function select(control: Element | null, isSelected: boolean): void {
  control?.setAttribute('aria-selected', String(isSelected))
}
