/*
 * Builds the dialogs around the life of a till session: the gate shown when the till is active
 * elsewhere, the choice of how to leave, and the screen after leaving, plus the host for toasts.
 * The leaving choices come from a table that is turned into rows at load, and the rows then form
 * the body of the exit dialog. The dialogs share no state; their controls name actions, and the
 * texts that vary have ids.
 */
import { safeHtml } from '../../../domain/index.js'
import { controlAttributes } from '../../../markup/attributes.js'
import { button, iconButton, linkButton, pinField } from '../../../markup/controls.js'
import { closeButton, dialog } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { badge, item, message } from '../../../markup/records.js'
import type { ClickAction } from '../../../shell/events/click_rows.js'

/**
 * Has no leading slash, so the browser resolves it against the address of the current page. Both
 * links to the owner dashboard, in the exit list and on the exited screen, use it.
 */
const OWNER_PAGE = 'owner?from=vel'

/**
 * The submit button stands in the footer, outside the form, and is tied to it by the form option;
 * that value has to stay equal to the form's id or the button submits nothing. Submitting by
 * button or by Enter thus reaches the same sq-owner-pin hook. The close icon and the left footer
 * button share session-guard-close-tab, so both ways out behave alike. The device name and time
 * are default texts with ids.
 */
export const duplicateTabDialog = dialog({
  id: 'modal-duplicate-instance',
  layer: 99999,
  guard: 'gate',
  phone: 'card',
  class: 'fills-phone',
  noPrint: true,
  emblem: 'T',
  title: 'Kasir sedang aktif di tempat lain',
  subtitle: 'Pindahkan sesi ke perangkat ini dengan PIN Owner',
  headerActions: iconButton('close', 'Tutup', { title: 'Tutup & Masuk Toko Lain', click: 'session-guard-close-tab' }),
  body: safeHtml`
    ${badge('1 Toko = 1 Kasir', { id: 'sq-modal-sub-badge', tone: 'brand' })}
    <div>
      <h3 class="lead">Pindahkan Kasir ke Perangkat Ini</h3>
      <p id="sq-modal-desc" class="field-note">Toko ini sedang aktif melayani transaksi di perangkat lain. Untuk menjaga keamanan uang kas dan catatan stok, kasir hanya bisa aktif di satu perangkat.</p>
    </div>
    ${item({
      picture: icon('smartphone'),
      title: 'Perangkat yang sedang aktif',
      lines: [
        safeHtml`<span id="sq-active-dev-name">Tab Kasir Lain di Komputer Ini</span>`,
        safeHtml`<span id="sq-active-dev-time">Aktif di browser ini</span>`,
      ],
    })}
    <form id="form-sq-owner-pin" class="stack" data-pos-submit="sq-owner-pin">
      ${pinField({
        id: 'sq-owner-pin-input',
        label: 'Buka di Perangkat Ini (Masukkan PIN Owner):',
        placeholder: 'Ketik 6 digit PIN Owner',
        attributes: { maxlength: 8, pattern: '[0-9]*' },
      })}
      ${message('sq-pin-error-msg')}
    </form>`,
  footer: safeHtml`
    ${button('Batal / Masuk Toko Lain', { id: 'sq-btn-close-tab', click: 'session-guard-close-tab' })}
    ${button('Pindahkan Kasir ke Perangkat Ini', {
      id: 'sq-btn-submit-pin',
      tone: 'primary',
      type: 'submit',
      form: 'form-sq-owner-pin',
    })}`,
})

/**
 * Used for the dialog and for its footer button, which has to name the dialog it closes.
 */
const EXIT_ID = 'modal-confirm-exit'

/**
 * One row per way to leave, in the order shown. Typing click as ClickAction lets the compiler
 * reject an action name that is not part of that type. The href is optional and decides what kind
 * of element the row becomes.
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

/**
 * The position in the tuple carries the meaning, so a new field belongs at the end, where the
 * existing rows stay valid if it is optional.
 */
const exits = EXITS.map(([title, description, word, click, href]) => {
  // Set directly behind the tag name or the last attribute without a space, so the attribute text
  // has to bring its own leading space.
  const hooks = controlAttributes({ class: 'item', click })
  const content = safeHtml`<span class="item-text"><strong>${title}</strong><small>${description}</small></span>
    <span class="together exit-word">${word}${icon('open')}</span>`
  // The first row has four entries, so href is undefined and it becomes a button; the owner row
  // has a fifth and becomes a link. The link keeps its click action as well, and as a real link it
  // can also be opened in a new tab.
  return href
    ? safeHtml`<a href="${href}"${hooks}>${content}</a>`
    : safeHtml`<button type="button"${hooks}>${content}</button>`
})

/**
 * Its layer is 50, far below the 99999 of the duplicate-session gate and the exited screen.
 */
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
 * Gets neither header actions nor a footer, so the ways on are the two controls in the body:
 * reopening the till or going to the owner dashboard.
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

/** A popover, so that a toast can be lifted above native dialogs, which no level reaches. */
export const toastHost = safeHtml`<div id="toast-container" class="no-print" popover="manual" aria-live="polite"></div>`
