import { attempt } from '../../attempt.js'
import { renderSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { lookup } from '../../globals.js'

export type ToastType = 'success' | 'error' | 'warning' | 'info'

const SIGNS: Readonly<Record<ToastType, string>> = { success: '✓', error: '✕', warning: '⚠️', info: 'ℹ️' }

/** Many texts begin with a sign of their own, which would stand beside the toast's. */
const OWN_SIGN = /^[✅❌⚠ℹ]\uFE0F?\s*/u

const HOST_ID = 'toast-container'
const LEAVING_MS = 200
/** Long enough to look up from the goods and press a button. */
export const OFFER_MS = 8000

export interface ToastAction {
  label: string
  run: () => unknown
}

/** Tells the user something in passing, through the published `showToast`, which a page may replace. */
export function toast(text: string, type: ToastType = 'success', durationMs?: number): void {
  const show = lookup('showToast') ?? showToast
  if (durationMs === undefined) show(text, type)
  else show(text, type, durationMs)
}

/** A toast with a button. News stands below it until it has gone: that of a sale comes right after its receipt failed. */
export function offer(text: string, type: ToastType, action: ToastAction): void {
  const show = lookup('showToast') ?? showToast
  show(text, type, undefined, action)
}

/** The published function behind `toast`. Only the newest message is on screen, and what is still offered. */
export function showToast(
  message: unknown,
  type: ToastType | string = 'success',
  durationMs?: unknown,
  action?: ToastAction,
): void {
  const host = typeof document === 'undefined' ? null : document.getElementById(HOST_ID)
  if (!host) {
    console.log(`[Toast ${type}] ${message}`)
    return
  }
  const offered = host.querySelector('.toast:not([data-leaving]):has(> .btn)')
  const { notice, leave } = drawToast(host, message, type, action ? OFFER_MS : toastDuration(type, durationMs))
  if (action) notice.querySelector('p')?.after(actionButton(action, leave))
  else if (offered) notice.before(offered)
  raiseToasts()
}

/** Puts a toast into a host, in the place of the one before, and sends it away when its time is up. */
export function drawToast(host: HTMLElement, message: unknown, type: string, stayMs: number) {
  const known = isToastType(type) ? type : 'info'
  const notice = document.createElement('div')
  notice.className = 'toast'
  notice.dataset.type = known
  notice.role = known === 'error' ? 'alert' : 'status'
  renderSafeHtml(
    notice,
    safeHtml`<span class="toast-sign" aria-hidden="true">${SIGNS[known]}</span><p>${withoutSecondSign(message)}</p>
      <button type="button" aria-label="Tutup Notifikasi" title="Tutup">✕</button>`,
  )
  host.replaceChildren(notice)

  const leave = () => {
    clearTimeout(timer)
    notice.dataset.leaving = ''
    setTimeout(() => {
      notice.remove()
      if (host.childElementCount === 0 && host.popover && host.matches(':popover-open')) host.hidePopover()
    }, LEAVING_MS)
  }
  const timer = setTimeout(leave, stayMs)
  // The cashier types on where they were.
  notice.addEventListener('mousedown', (event) => event.preventDefault())
  notice.querySelector('button')?.addEventListener('click', (event) => {
    event.stopPropagation()
    leave()
  })
  return { notice, leave }
}

/** Keeps the toast above all else, and its button alive: an open dialog makes whatever holds other dialogs inert. */
export function raiseToasts(): void {
  const host = document.getElementById(HOST_ID)
  if (!host?.popover) return
  const place = [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.body
  if (host.parentElement !== place) place.append(host)
  // The top layer is stacked in the order of entering it.
  if (host.matches(':popover-open')) host.hidePopover()
  if (host.childElementCount > 0) host.showPopover()
}

export function toastDuration(type: string, asked?: unknown): number {
  const [normal, most] = type === 'error' || type === 'warning' ? [3000, 3500] : [1800, 2200]
  return typeof asked === 'number' && asked > 0 ? Math.min(asked, most) : normal
}

/** The page's alert becomes a toast that never blocks; `originalAlert` keeps the blocking one for long texts. */
export function installAlertToastOverride(): void {
  Object.assign(globalThis, {
    originalAlert: window.alert.bind(window),
    alert: (message?: unknown) => {
      const text = String(message ?? '')
      if (text !== '') showToast(text, alertType(text))
    },
  })
}

export function alertType(text: string): ToastType {
  if (/❌|gagal|salah|error/i.test(text)) return 'error'
  return /✅|🎉|berhasil/iu.test(text) ? 'success' : 'warning'
}

function actionButton({ label, run }: ToastAction, leave: () => void): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.className = 'btn'
  button.textContent = label
  button.addEventListener('click', () => {
    leave()
    void attempt(`[Toast] ${label}:`, run)
  })
  return button
}

function withoutSecondSign(message: unknown): SafeHtml {
  const sign = typeof message === 'string' && OWN_SIGN.exec(message)?.[0]
  return sign ? safeHtml`<span class="hidden">${sign}</span>${message.slice(sign.length)}` : safeHtml`${message}`
}

function isToastType(type: string): type is ToastType {
  return Object.hasOwn(SIGNS, type)
}
