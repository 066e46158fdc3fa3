import { readNumber } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import type { PosCashierModalWidget } from './cart_controller.js'

/** Whoever presses sooner has not read yet that a quantity was refused. */
const READ_AFTER_MS = 1000

let refusedAt = Number.NEGATIVE_INFINITY

/** The controls of the cart's lines, bound once on the element that holds them. */
export function bindRowControls(body: HTMLElement, till: PosCashierModalWidget): void {
  body.addEventListener('click', ({ target }) => {
    const control = target instanceof Element ? target.closest<HTMLElement>('button[data-action]') : null
    const index = Number(control?.dataset.index)
    const row = till.posStore.items[index]
    if (!control || !row) return
    const { action } = control.dataset
    if (action === 'void-item') till.removeCartItem(index)
    else till.updateCartQtyByIndex(index, action === 'qty-plus' ? row.qty + 1 : Math.max(1, row.qty - 1))
  })

  body.addEventListener('change', ({ target }) => {
    if (isQuantityField(target)) takeQuantity(target, till)
    else if (target instanceof HTMLSelectElement) {
      const index = Number(target.dataset.index)
      if (target.value !== till.posStore.items[index]?.tier) till.onCartTierChange(index, target.value)
    }
  })

  // The letters of a scanned code must not leaf through a tier list that still has the focus.
  body.addEventListener('keypress', (event) => {
    if (event.target instanceof HTMLSelectElement && /^\S$/.test(event.key)) event.preventDefault()
  })
  // Leaving the field takes its number, and frees the keyboard for the next scan.
  body.addEventListener('keydown', ({ key, target }) => {
    if (key === 'Enter' && isQuantityField(target)) target.blur()
  })
}

/**
 * Takes a quantity that is still being typed: neither a key nor every phone's tap ends the typing. False where it has
 * just been refused, so that nobody goes on with another one unawares.
 */
export function endTyping(): boolean {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
  return !isRefusalUnread()
}

export function isRefusalUnread(): boolean {
  return performance.now() - refusedAt <= READ_AFTER_MS
}

function takeQuantity(field: HTMLInputElement, till: PosCashierModalWidget): void {
  const index = Number(field.dataset.index)
  const row = till.posStore.items[index]
  if (!row) return
  const typed = readNumber(field) ?? row.qty
  const wanted = Number.isInteger(typed) ? Math.max(1, typed) : typed
  if (wanted !== row.qty && areWholePieces({ name: row.name, qty: wanted })) till.updateCartQtyByIndex(index, wanted)
  refusedAt = wanted === row.qty ? Number.NEGATIVE_INFINITY : performance.now()
  // What was refused, or is no number, gives way to what the line really has.
  field.value = String(row.qty)
}

function isQuantityField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.dataset.action === 'qty-input'
}
