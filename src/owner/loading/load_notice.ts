import { byId, setShown, writeText } from '../../shell/page_elements.js'

export const INCOMPLETE = 'Sebagian data belum termuat, angka di bawah mungkin belum lengkap.'

/** What isn't known is a blank: "Rp 0" would be a statement. With 'today' that is whatever needs the whole history. */
export function showFigures(state: 'loading' | 'unknown' | 'today' | 'known'): void {
  byId('owner-dashboard-body').dataset.figures = state
}

/** Stays above the figures for as long as they may be old or incomplete; an empty text takes it away. */
export function showLoadNotice(text: string): void {
  writeText('owner-load-notice-text', text)
  setShown('owner-load-notice', text !== '')
}
