/*
 * Builds the dialog that offers ways to leave the cashier screen and the screen shown once the
 * session is closed. A table of exits is turned into a list of clickable rows, and the dialog
 * wraps that list. Both screens lead to the owner page through one shared address.
 */
import { safeHtml } from '../../../domain/index.js'
import { controlAttributes } from '../../../markup/attributes.js'
import { button, linkButton } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import type { ClickAction } from '../../../shell/events/click_rows.js'

/**
 * A relative address, so it resolves against the base URL of the page that shows it.
 */
const OWNER_PAGE = 'owner?from=vel'
const EXIT_ID = 'modal-confirm-exit'

/**
 * Typing the fourth entry as ClickAction makes a misspelt action name a compile error. The
 * optional fifth entry decides whether the row becomes a link.
 */
const EXITS: readonly [title: string, description: string, word: string, click: ClickAction, href?: string][] = [
  [
    'Tutup / Keluar Aplikasi Kasir',
    'Simpan sesi aktif dan tutup jendela aplikasi kasir ini.',
    'Keluar',
    'handle-exit-app',
  ],
  [
    'Tutup Shift Kasir (Klerk Z-Report) [F8]',
    'Setor uang kasir, cetak laporan shift harian, dan tutup shift.',
    'Buka',
    'confirm-exit-to-klerk',
  ],
  [
    'Kunci Layar Kasir (Ganti Kasir)',
    'Kunci layar untuk istirahat atau pergantian kasir bertugas.',
    'Kunci',
    'confirm-exit-to-lock',
  ],
  [
    'Beralih ke Dashboard Owner',
    'Pantau omzet realtime, stok kritis, dan data member online.',
    'Buka',
    'open-owner-dashboard',
    OWNER_PAGE,
  ],
]

const exits = EXITS.map(([title, description, word, click, href]) => {
  // The result is placed directly after a closing quote or tag name, so it has to bring its own
  // leading space.
  const hooks = controlAttributes({ class: 'item', click })
  const content = safeHtml`<span class="item-text"><strong>${title}</strong><small>${description}</small></span>
    <span class="together exit-word">${word}${icon('open')}</span>`
  // The dashboard row has an address and becomes an anchor, which keeps the browser's own link
  // handling such as opening in a new tab; the other three become buttons. An empty address would
  // also give a button.
  return href
    ? safeHtml`<a href="${href}"${hooks}>${content}</a>`
    : safeHtml`<button type="button"${hooks}>${content}</button>`
})

export const exitDialog = dialog({
  id: EXIT_ID,
  layer: 50,
  modalBackdrop: true,
  noPrint: true,
  emblem: 'T',
  title: 'Keluar dari Kasir POS',
  subtitle: 'Pilih tindakan sebelum meninggalkan layar kasir',
  body: safeHtml`<div class="list">${exits}</div>`,
  footer: closeButton('Kembali ke Kasir', EXIT_ID, 'close-modal'),
})

/**
 * Passed as locked and without header actions or footer, so the ways on are the two controls in
 * the body: reopening the cashier or going to the owner page.
 */
export const exitedScreen = dialog({
  id: 'screen-app-exited',
  layer: 99999,
  locked: true,
  noPrint: true,
  class: 'stand-alone',
  emblem: icon('power'),
  title: 'Sesi Kasir Telah Ditutup',
  body: safeHtml`
    <p>Anda telah berhasil keluar dari aplikasi kasir Velmoran Duzud. Anda dapat menutup tab browser ini atau klik tombol di bawah untuk membuka kasir kembali.</p>
    ${button('Buka Kasir Kembali', { tone: 'primary', size: 'l', click: 'reopen-cashier-session' })}
    ${linkButton('Dashboard Owner', OWNER_PAGE, { icon: 'external', click: 'open-owner-dashboard' })}
    <p class="field-note">Tekan <kbd>Ctrl + W</kbd> untuk menutup jendela/tab ini.</p>`,
})
