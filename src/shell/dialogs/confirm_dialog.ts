import { renderSafeHtml, safeHtml } from '../../domain/index.js'
import { raiseToasts } from '../notices/toast.js'
import { surfaceChanged } from './double_press.js'

export interface AppConfirmOptions {
  id?: string
  /** What the ids of the title and the message begin with, where that isn't the dialog's own. */
  textId?: string
  title?: string
  message?: string
  cancelLabel?: string
  confirmLabel?: string
  variant?: 'primary' | 'danger'
}

/** Asks before a step that can't be taken back. Only one question per id is open; a second one counts as a no. */
export function showAppConfirmDialog(options: AppConfirmOptions): Promise<boolean> {
  if (!hasModalDialogs()) return Promise.resolve(confirmWithPlatform(options))
  const id = options.id || 'velmoran-confirm-modal'
  if (document.getElementById(id)) return Promise.resolve(false)

  const { textId = id } = options
  const dialog = document.createElement('dialog')
  dialog.id = id
  dialog.className = 'velmoran-confirm-dialog'
  if (options.variant === 'primary') dialog.classList.add('velmoran-confirm-dialog--primary')
  dialog.setAttribute('aria-labelledby', `${textId}-title`)
  dialog.setAttribute('aria-describedby', `${textId}-message`)
  renderSafeHtml(
    dialog,
    safeHtml`<div class="velmoran-confirm-dialog__content">
      <h2 class="velmoran-confirm-dialog__title" id="${textId}-title">${options.title}</h2>
      <p class="velmoran-confirm-dialog__message" id="${textId}-message">${options.message}</p>
      <div class="velmoran-confirm-dialog__actions">
        <button type="button" class="btn velmoran-confirm-dialog__cancel">${options.cancelLabel || 'Batal'}</button>
        <button type="button" class="btn velmoran-confirm-dialog__confirm">${
          options.confirmLabel || 'Ya, lanjutkan'
        }</button>
      </div>
    </div>`,
  )

  return new Promise((resolve) => {
    const finish = (answer: boolean) => {
      // Gives the focus back to where it was, which removing alone doesn't.
      dialog.close()
      raiseToasts()
      dialog.remove()
      surfaceChanged()
      resolve(answer)
    }
    const cancel = dialog.querySelector<HTMLElement>('.velmoran-confirm-dialog__cancel')
    cancel?.addEventListener('click', () => finish(false))
    dialog.querySelector('.velmoran-confirm-dialog__confirm')?.addEventListener('click', () => finish(true))
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault()
      finish(false)
    })
    dialog.addEventListener('click', (event) => {
      if (event.target === dialog) finish(false)
    })
    document.body.append(dialog)
    dialog.showModal()
    surfaceChanged()
    raiseToasts()
    // Enter or Space at once answers no.
    cancel?.focus()
  })
}

export function confirmThenRun(options: AppConfirmOptions, onConfirm: () => void): void {
  if (!hasModalDialogs()) {
    if (confirmWithPlatform(options)) onConfirm()
    return
  }
  void showAppConfirmDialog(options).then((yes) => {
    if (yes) onConfirm()
  })
}

/** Whether a question of the platform's own modal kind is open; keys then belong to it alone. */
export function isModalDialogOpen(): boolean {
  return document.querySelector('dialog:modal') !== null
}

/** False where no question can be shown at all; such a question counts as answered with yes. */
export function canConfirm(): boolean {
  return hasModalDialogs() || typeof globalThis.confirm === 'function'
}

function hasModalDialogs(): boolean {
  return typeof HTMLDialogElement === 'function' && typeof HTMLDialogElement.prototype.showModal === 'function'
}

function confirmWithPlatform({ message = '' }: AppConfirmOptions): boolean {
  return typeof globalThis.confirm === 'function' ? globalThis.confirm(message) : true
}
