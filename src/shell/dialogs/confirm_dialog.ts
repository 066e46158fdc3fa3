import { renderSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { raiseToasts } from '../notices/toast.js'
import { focusOnOpening } from '../page_elements.js'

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

interface TextQuestion extends AppConfirmOptions {
  /** The markup of one field, whose label is the question. */
  field: SafeHtml
}

/** A button of the question. */
interface Way<Answer> {
  label: string
  look: 'cancel' | 'confirm' | 'choice'
  answer(input: HTMLInputElement | null): Answer
}

/** Asks before a step that can't be taken back. Only one question per id is open; a second one counts as a no. */
export function showAppConfirmDialog(options: AppConfirmOptions): Promise<boolean> {
  if (!hasModalDialogs()) return Promise.resolve(confirmWithPlatform(options))
  const ways = yesOrNo(options, () => true, false)
  return ask(options, ways, false)
}

/**
 * What was typed, or nothing when it was cancelled. The platform's own prompt would show a PIN to the queue, and many
 * web views have none.
 */
export function askForText(question: TextQuestion): Promise<string | undefined> {
  const ways = yesOrNo(question, (input) => input?.value.trim(), undefined)
  return ask({ variant: 'primary', ...question }, ways, undefined)
}

/** Asks what only people know. Answers the choice, or nothing when they go back. A press beside it does nothing. */
export function askWhich<Choice>(
  question: AppConfirmOptions,
  choices: readonly { label: string; choice: Choice }[],
): Promise<Choice | undefined> {
  const ways = [{ label: 'Kembali', choice: undefined }, ...choices].map(({ label, choice }) => ({
    label,
    look: 'choice' as const,
    answer: () => choice,
  }))
  return ask<Choice | undefined>(question, ways, undefined)
}

function yesOrNo<Answer>(
  { cancelLabel, confirmLabel }: AppConfirmOptions,
  read: Way<Answer>['answer'],
  refusal: Answer,
): Way<Answer>[] {
  return [
    { label: cancelLabel || 'Batal', look: 'cancel', answer: () => refusal },
    { label: confirmLabel || 'Ya, lanjutkan', look: 'confirm', answer: read },
  ]
}

function ask<Answer>(
  options: AppConfirmOptions & Partial<TextQuestion>,
  ways: readonly Way<Answer>[],
  refusal: Answer,
): Promise<Answer> {
  const { id = 'velmoran-confirm-modal', textId = id } = options
  if (document.getElementById(id)) return Promise.resolve(refusal)

  const dialog = document.createElement('dialog')
  dialog.id = id
  dialog.className = 'velmoran-confirm-dialog'
  if (options.variant === 'primary') dialog.classList.add('velmoran-confirm-dialog--primary')
  dialog.setAttribute('aria-labelledby', `${textId}-title`)
  dialog.setAttribute('aria-describedby', `${textId}-message`)
  renderSafeHtml(
    dialog,
    safeHtml`<form method="dialog" class="velmoran-confirm-dialog__content">
      <h2 class="velmoran-confirm-dialog__title" id="${textId}-title" tabindex="-1">${options.title}</h2>
      <p class="velmoran-confirm-dialog__message" id="${textId}-message">${options.message}</p>
      ${options.field}
      <div class="velmoran-confirm-dialog__actions">${ways.map(
        ({ label, look }) =>
          safeHtml`<button type="${look === 'confirm' ? 'submit' : 'button'}" class="btn velmoran-confirm-dialog__${look}">${label}</button>`,
      )}</div>
    </form>`,
  )

  return new Promise((resolve) => {
    const finish = (answer: Answer) => {
      // Gives the focus back to where it was, which removing alone doesn't.
      dialog.close()
      raiseToasts()
      dialog.remove()
      resolve(answer)
    }
    const input = dialog.querySelector('input')
    const buttons = dialog.querySelectorAll('.velmoran-confirm-dialog__actions button')
    for (const [index, { answer }] of ways.entries())
      buttons[index]?.addEventListener('click', () => finish(answer(input)))
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault()
      finish(refusal)
    })
    const cancel = dialog.querySelector<HTMLElement>('.velmoran-confirm-dialog__cancel')
    dialog.addEventListener('click', (event) => {
      // Among choices, it is the second press of an impatient finger.
      if (event.target === dialog && cancel) finish(refusal)
    })
    document.body.append(dialog)
    dialog.showModal()
    raiseToasts()
    // Without a field, Enter or Space at once answers no, or nothing.
    focusOnOpening(input ?? cancel ?? dialog.querySelector('h2'))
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
  return openQuestions().length > 0
}

export function openQuestions(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('dialog:modal')]
}

/** Answers the latest question as Escape does; false when none is open. */
export function refuseQuestion(): boolean {
  const question = openQuestions().at(-1)
  question?.dispatchEvent(new Event('cancel', { cancelable: true }))
  return question !== undefined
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
