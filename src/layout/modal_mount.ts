/*
 * Fills a container with the markup of the auth, vel and pos dialogs, and closes a dialog when its
 * backdrop or a close control is clicked. The listeners hang on the container, so the dialogs need
 * none of their own for this. A press is remembered in pressedOn until the next click reads and
 * clears it, which tells a plain backdrop click from a drag that ended there.
 */
import { joinSafeHtml, renderSafeHtml, type SafeHtml } from '../domain/index.js'
import { watchOverlays } from '../shell/dialogs/overlay_stack.js'
import { closeModal, dismissOverlay, isOverlay } from '../shell/dialogs/overlays.js'
import { bindPosEventDelegation } from '../shell/events/dispatch.js'
import { authModalsSafeHtml } from './templates/modals_auth.js'
import { posModalsSafeHtml } from './templates/modals_pos.js'
import { velModalsSafeHtml } from './templates/modals_vel.js'

const CLOSE_CONTROL = '[data-close-modal], [data-dismiss], button.btn-close-modal'

/**
 * Target of the latest pointerdown in a mounted container, null once a click has used it.
 */
let pressedOn: EventTarget | null = null

export function getAllModalsSafeHtml(): SafeHtml {
  return joinSafeHtml([authModalsSafeHtml, velModalsSafeHtml, posModalsSafeHtml], '\n')
}

export function getAllModalsHtml(): string {
  return getAllModalsSafeHtml().html
}

/** Puts every dialog into the page, once. From then on they are only shown and hidden. */
export function mountModalsToDom(containerId = 'modal-container'): HTMLElement {
  const container = document.getElementById(containerId) ?? createContainer(containerId)
  // A container with children counts as mounted, so neither the markup nor the listeners are added
  // a second time.
  if (container.childElementCount === 0) {
    renderSafeHtml(container, getAllModalsSafeHtml())
    console.log(`📦 [ModalRegistry] 63 Modal modular berhasil dimount ke DOM (#${containerId}).`)
    container.addEventListener('pointerdown', ({ target }) => {
      pressedOn = target
    })
    container.addEventListener('click', closeOnClick)
    watchOverlays()
  }
  bindPosEventDelegation(container)
  bindPosEventDelegation(document)
  return container
}

export const ModalRegistry = Object.freeze({ getAllModalsHtml, getAllModalsSafeHtml, mountModalsToDom })

function createContainer(id: string): HTMLElement {
  const container = document.createElement('div')
  container.id = id
  container.className = 'velmoran-modals-root'
  document.body.append(container)
  return container
}

function closeOnClick(event: Event): void {
  const { target } = event
  // A keyboard or scripted click can come without a press; pressedOn is then null and the click
  // counts as begun on its own target.
  const beganElsewhere = pressedOn !== null && pressedOn !== target
  // Cleared ahead of the returns below, so that an old press cannot spoil a later click.
  pressedOn = null
  if (!(target instanceof Element)) return
  if (target instanceof HTMLElement && isOverlay(target)) {
    // Text selected to beyond the card ends as a click beside it, and must not cost the cashier a filled form.
    if (beganElsewhere) event._velHandled = true
    else dismissOverlay(target, 'backdrop')
    return
  }
  // The target may be a child of the control, hence the walk up to the control first and from
  // there to the full-screen layer around it. If either is missing, nothing closes.
  const overlay = target.closest(CLOSE_CONTROL)?.closest('.fixed.inset-0')
  if (overlay) closeModal(overlay.id)
}
