/*
 * Opens the about dialog and runs the user guide inside it: tabs, search, category chips and
 * folding sections. The state lives in the page itself, in what is hidden and which tab is
 * selected, so the functions can be called in any order once the page is there.
 */
import { refreshScreens } from '../../globals.js'
import { closeModal, openModal } from '../dialogs/overlays.js'
import { byId, selectTab, setShown, writeFields, writeText } from '../page_elements.js'
import { waitsForBackOffice } from './back_office.js'

const ABOUT_ID = 'mockup-about-modal'

/** The dialog opens on the tab that it showed last. */
export function openMockupAboutModal(): void {
  // When this answers true, nothing is opened in this call; the function hands itself over as the
  // thing that waits.
  if (waitsForBackOffice(openMockupAboutModal)) return
  openModal(ABOUT_ID)
  refreshScreens('applyAboutConfigToUI', 'fetchAndApplyAboutConfig')
}

export function closeMockupAboutModal(): void {
  closeModal(ABOUT_ID)
}

export function openWelcomeUserGuide(): void {
  openMockupAboutModal()
  // The tab is chosen even if the dialog didn't open just now, and a later opening shows it.
  switchMockupAboutTab('guide')
}

export function switchMockupAboutTab(tab = 'info'): void {
  selectTab('about', tab === 'info' ? 'info' : 'guide')
}

/** Shows the entries that contain the text, in open sections. */
export function filterUserGuide(query = ''): void {
  // An empty text is contained in every entry, so clearing the search needs no branch of its own.
  const text = query.trim().toLowerCase()
  let isAnythingShown = false
  for (const section of document.querySelectorAll<HTMLElement>('.guide-accordion-section')) {
    const items = [...section.querySelectorAll<HTMLElement>('.guide-item')]
    const found = items.filter((item) => item.textContent.toLowerCase().includes(text))
    for (const item of items) setShown(item, found.includes(item))
    setShown(section, found.length > 0)
    if (found.length === 0) continue
    isAnythingShown = true
    // Only a real search unfolds sections. Clearing it leaves them as they are.
    if (text) expand(section.querySelector<HTMLElement>('.guide-accordion-content'), true)
  }
  setShown('guide-clear-search-btn', text !== '')
  setShown('guide-empty-state', !isAnythingShown)
}

export function clearGuideSearch(): void {
  writeFields({ 'guide-search-input': '' })
  filterUserGuide()
}

export function filterGuideCategory(category = 'all'): void {
  selectTab('guide', category)
  for (const section of document.querySelectorAll<HTMLElement>('.guide-accordion-section')) {
    setShown(section, category === 'all' || section.dataset.category === category)
  }
}

export function toggleGuideAccordion(contentId: string): void {
  const content = byId(contentId)
  expand(content, content.classList.contains('hidden'))
}

/**
 * The arrow is found by the content's id plus "-arrow", so the two ids must keep matching in the
 * markup.
 */
function expand(content: HTMLElement | null, isExpanded: boolean): void {
  if (!content) return
  setShown(content, isExpanded)
  writeText(`${content.id}-arrow`, isExpanded ? '▲' : '▼')
}
