/*
 * Switches the owner page between light and dark with one class on the root element, and keeps the
 * choice in storage. The two init functions start from the stored value, while a toggle goes by
 * the class that is on the page now. Both the full init and the toggle end in applyOwnerTheme,
 * which sets class, button texts and storage together.
 */
import { STORAGE_KEYS } from '../../domain/index.js'
import { refreshScreens } from '../../globals.js'
import { writeText } from '../../shell/page_elements.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'

const LIGHT = 'theme-light'

/** Before the page is mounted, so that it is never painted in the wrong theme. */
export function initEarlyOwnerThemeClass(): void {
  document.documentElement.classList.toggle(LIGHT, storedTheme() === 'light')
}

export function initOwnerTheme(): void {
  applyOwnerTheme(storedTheme(), false)
}

export function toggleOwnerTheme(): void {
  applyOwnerTheme(document.documentElement.classList.contains(LIGHT) ? 'dark' : 'light')
}

export function applyOwnerTheme(theme: string, redrawsCharts = true): void {
  const isLight = document.documentElement.classList.toggle(LIGHT, theme === 'light')
  // The control offers the other theme.
  writeText('theme-toggle-icon', isLight ? '🌙' : '☀️')
  writeText('theme-toggle-text', isLight ? 'Gelap' : 'Terang')
  writeStorageItem(STORAGE_KEYS.OWNER_THEME, theme)
  if (redrawsCharts) refreshScreens('renderRevenueChart', 'renderPaymentMethodChart')
}

/**
 * Only the exact text 'light' gives light; nothing stored, or anything else, gives dark.
 */
function storedTheme(): 'light' | 'dark' {
  return readStorageItem(STORAGE_KEYS.OWNER_THEME) === 'light' ? 'light' : 'dark'
}
