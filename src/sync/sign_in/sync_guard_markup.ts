/*
 * Renders the unsent changes for the sync dialog, with at most four lines and a note of how many
 * more there are.
 */
import { joinSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'

const LISTED_LINES = 4

/** `details` names only the first of the `count` changes. */
export function pendingList(summary: string, details: readonly string[], count: number): SafeHtml {
  const lines = details.length > 0 ? details : [summary || 'Masih ada perubahan lokal yang belum tersinkron.']
  const bullets = lines.slice(0, LISTED_LINES).map((line) => safeHtml`<li>${line}</li>`)
  // With a `count` of 6 the note speaks of 2 more; up to 4 there is none.
  const more = count - LISTED_LINES
  if (more > 0) bullets.push(safeHtml`<li><em>... dan ${more} item lainnya</em></li>`)
  return safeHtml`<div><strong>${summary || 'Data lokal belum tersinkron'}</strong><ul>${joinSafeHtml(bullets)}</ul></div>`
}
