import { formatAngka } from '../data/formats.js'

export type CountBadge = 'expenses' | 'lowstock' | 'waste' | 'member'

/** Writes a count beside its entry, in both copies of the menu. */
export function writeCountBadge(name: CountBadge, count: number): void {
  for (const badge of document.querySelectorAll(`[data-owner-badge="${name}"]`)) {
    badge.textContent = formatAngka(count)
    badge.toggleAttribute('data-none', count === 0)
  }
}
