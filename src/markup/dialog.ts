import { joinSafeHtml, type SafeHtml, safeHtml } from '../domain/index.js'
import type { ClickAction } from '../shell/events/click_rows.js'
import { attributes, type ControlAttributes, classes, controlAttributes } from './attributes.js'
import { button, type Content, iconButton } from './controls.js'

export interface DialogOptions {
  id: string
  /** Its level at rest; what opens later is raised above what is open. */
  layer: number
  /** Forms are narrow, lists wider, tables the widest. */
  width?: 'form' | 'list' | 'table'
  /** On a phone the card fills the screen, or rises from its lower edge. */
  phone?: 'full' | 'bottom' | 'card'
  title: Content
  titleId?: string
  subtitle?: Content
  /** The control at the right of the header, as a rule `closeWith(id)`. */
  headerActions?: SafeHtml
  tabs?: SafeHtml
  body: SafeHtml
  footer?: SafeHtml
  footerId?: string
  /** One of the dialogs that `closeAllModals` hides. */
  modalBackdrop?: boolean
  /** Closed by a click beside the card, through `closeModal`. */
  backdropClose?: boolean
  /** Closed by its own controls only. */
  locked?: boolean
  noPrint?: boolean
  class?: string
  attributes?: Readonly<Record<string, string>>
}

export function dialog(options: DialogOptions): SafeHtml {
  const { id, layer, width = 'form', phone = 'full', titleId = `${id}-title`, tabs, footer, subtitle } = options
  const overlay = attributes({
    id,
    class: classes(
      'fixed inset-0 overlay hidden',
      options.modalBackdrop && 'modal-backdrop',
      options.noPrint && 'no-print',
      options.class,
    ),
    style: `--layer:${layer}`,
    'data-phone': phone,
    'data-pos-backdrop-close': options.backdropClose ? id : undefined,
    'data-locked': options.locked ? 'true' : undefined,
    ...options.attributes,
  })
  return safeHtml`<div${overlay}>
    <section class="sheet" data-width="${width}" role="dialog" aria-modal="true" aria-labelledby="${titleId}">
      <header class="sheet-header">
        <div><h2 id="${titleId}">${options.title}</h2>${subtitle ? safeHtml`<p>${subtitle}</p>` : ''}</div>
        ${options.headerActions ?? ''}
      </header>
      ${tabs ?? ''}
      <div class="sheet-body">${options.body}</div>
      ${footer ? safeHtml`<footer class="sheet-footer"${attributes({ id: options.footerId })}>${footer}</footer>` : ''}
    </section>
  </div>`
}

/** The two generic ways to close: back-office dialogs have their own, which resets their tabs. */
type CloseAction = Extract<ClickAction, 'close-modal' | 'close-vel-modal'>

export function closeIcon(modalId: string, click: CloseAction, label = 'Tutup modal'): SafeHtml {
  return iconButton('close', label, { click, data: { 'modal-id': modalId } })
}

export function closeButton(text: string, modalId: string, click: CloseAction): SafeHtml {
  return button(text, { click, data: { 'modal-id': modalId } })
}

export interface Tab extends ControlAttributes {
  text: Content
}

/** A row of tabs with the first one chosen; filters use the same row drawn as pills. */
export function tabBar(tabs: readonly Tab[], look: 'tabs' | 'pills' = 'tabs'): SafeHtml {
  const buttons = tabs.map(({ text, ...control }, index) => {
    const state = attributes({ type: 'button', role: 'tab', 'aria-selected': String(index === 0) })
    return safeHtml`<button${state}${controlAttributes(control)}>${text}</button>`
  })
  return safeHtml`<div class="${look}" role="tablist">${joinSafeHtml(buttons)}</div>`
}
