import { joinSafeHtml, type SafeHtml, safeHtml } from '../domain/index.js'
import type { ClosedBy } from '../shell/dialogs/overlays.js'
import type { ClickAction } from '../shell/events/click_rows.js'
import { attributes, type ControlAttributes, classes, controlAttributes } from './attributes.js'
import { button, type Content, iconButton } from './controls.js'

export interface OverlayOptions {
  id: string
  /** The overlay's level at rest; what opens later is raised above what is open. */
  layer: number
  /** On a phone the card fills the screen, or rises from its lower edge. */
  phone?: 'full' | 'bottom' | 'card'
  /** One of the till's dialogs, which Escape and `closeAllModals` close. */
  modalBackdrop?: boolean
  /** Closed by a click beside the card, through `closeModal`. */
  backdropClose?: boolean
  /** Closed by its own controls only. */
  locked?: boolean
  /** A way that must not close it: a stray click beside a form for money, for instance. */
  keptOpenOn?: ClosedBy
  /**
   * A guard is covered only by overlays of a higher layer, whatever opens later. 'top': nothing more. 'gate': also
   * locked, and no key works while it shows. 'sign-in': on top and locked for as long as nobody is signed in.
   */
  guard?: 'top' | 'gate' | 'sign-in'
  /**
   * What a scan does here; without it, the code is refused aloud. 'pick': the dialog's product search takes it, or what
   * `onScan` has registered. 'sell': the overlay shows what is added to the cart. 'close': it makes way for the next sale.
   * 'test': the code is reported and not sold.
   */
  onScan?: 'pick' | 'sell' | 'close' | 'test'
  /** Closed on the way back to the till, as the back-office dialogs are. */
  closedOnLanding?: boolean
  noPrint?: boolean
  class?: string
  attributes?: Readonly<Record<string, string>>
}

export interface SheetOptions {
  /** Forms are narrow, lists wider, tables the widest. */
  width?: 'form' | 'list' | 'table'
  /** A letter or an icon before the title. */
  emblem?: Content
  title: Content
  subtitle?: Content
  /** The controls at the right of the header, in place of the ✕ that `dialog` puts there. */
  headerActions?: SafeHtml
  tabs?: SafeHtml
  body: SafeHtml
  footer?: SafeHtml
  footerId?: string
}

export interface DialogOptions extends OverlayOptions, SheetOptions {
  titleId?: string
  /** What the ✕ does, where the dialog has an action of its own for leaving it. */
  close?: ClickAction
}

export function dialog({ id, titleId = `${id}-title`, ...options }: DialogOptions): SafeHtml {
  const headerActions = options.headerActions ?? cornerClose({ id, ...options })
  return overlay({ id, ...options }, sheet({ titleId, ...options, ...(headerActions && { headerActions }) }))
}

/** Every dialog has a ✕, but for those that have to be answered. */
function cornerClose({ id, close, locked, guard }: DialogOptions): SafeHtml | undefined {
  if (locked || guard) return undefined
  return closeIcon(id, close ?? (id.startsWith('vel-') ? 'close-vel-modal' : 'close-modal'))
}

/** The dimmed ground that holds a card, or two that take turns. */
export function overlay(options: OverlayOptions, cards: SafeHtml): SafeHtml {
  const ground = attributes({
    id: options.id,
    class: classes(
      'fixed inset-0 overlay hidden',
      options.modalBackdrop && 'modal-backdrop',
      options.noPrint && 'no-print',
      options.class,
    ),
    style: `--layer:${options.layer}`,
    'data-phone': options.phone ?? 'full',
    'data-pos-backdrop-close': options.backdropClose ? options.id : undefined,
    'data-locked': options.locked ? 'true' : undefined,
    'data-kept-open-on': options.keptOpenOn,
    'data-guard': options.guard,
    'data-on-scan': options.onScan,
    'data-closed-on-landing': options.closedOnLanding ? 'true' : undefined,
    ...options.attributes,
  })
  return safeHtml`<div${ground}>${cards}</div>`
}

export function sheet(options: SheetOptions & { titleId: string; id?: string; hidden?: boolean }): SafeHtml {
  const { id, hidden, width = 'form', titleId, emblem, subtitle, footer } = options
  const card = attributes({ id, class: classes('sheet', hidden && 'hidden'), 'data-width': width })
  return safeHtml`<section${card} role="dialog" aria-modal="true" aria-labelledby="${titleId}">
    <header class="sheet-header">
      ${emblem ? safeHtml`<span class="emblem" aria-hidden="true">${emblem}</span>` : ''}
      <div><h2 id="${titleId}">${options.title}</h2>${subtitle ? safeHtml`<p>${subtitle}</p>` : ''}</div>
      ${options.headerActions ? safeHtml`<div class="header-actions">${options.headerActions}</div>` : ''}
    </header>
    ${options.tabs ?? ''}
    <div class="sheet-body">${options.body}</div>
    ${footer ? safeHtml`<footer class="sheet-footer"${attributes({ id: options.footerId })}>${footer}</footer>` : ''}
  </section>`
}

/** One of several footers that take turns, each with the tab it belongs to. */
export function footerPart(id: string, controls: SafeHtml, { hidden = false } = {}): SafeHtml {
  return safeHtml`<div${attributes({ id, class: classes('footer-part', hidden && 'hidden') })}>${controls}</div>`
}

/** The footer of one part of the body that saves for itself; while it shows, the dialog's own is gone. */
export function partFooter(controls: SafeHtml): SafeHtml {
  return safeHtml`<footer class="sheet-footer">${controls}</footer>`
}

/** The two generic ways to close: back-office dialogs have their own, which resets their tabs. */
type CloseAction = Extract<ClickAction, 'close-modal' | 'close-vel-modal'>

export function closeIcon(modalId: string, click: ClickAction, label = 'Tutup modal'): SafeHtml {
  return iconButton('close', label, { click, data: { 'modal-id': modalId } })
}

export function closeButton(text: string, modalId: string, click: CloseAction): SafeHtml {
  return button(text, { click, data: { 'modal-id': modalId } })
}

export interface Tab extends ControlAttributes {
  /** The tab's name for `selectTab`, written as `data-tab`. */
  tab: string
  text: Content
  /** The ids of the panel and the footer that are shown with this tab alone. */
  shows?: readonly string[]
}

/** A row of tabs that `selectTab` knows by `name`, as a rule with the first one chosen. Filters are drawn as pills. */
export function tabBar(name: string, tabs: readonly Tab[], look: 'tabs' | 'pills' = 'tabs', chosen = 0): SafeHtml {
  const buttons = tabs.map(({ tab, text, shows, ...control }, index) => {
    const state = attributes({ 'aria-selected': String(index === chosen), 'aria-controls': shows?.join(' ') })
    return safeHtml`<button type="button" role="tab" data-tab="${tab}"${state}${controlAttributes(control)}>${text}</button>`
  })
  return safeHtml`<div class="${look}" role="tablist" data-tabs="${name}">${joinSafeHtml(buttons)}</div>`
}
