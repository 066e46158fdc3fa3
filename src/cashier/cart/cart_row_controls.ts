import { readNumber } from '../../shell/page_elements.js'
import { areWholePieces } from '../../shell/whole_pieces.js'
import type { PosCashierModalWidget } from './cart_controller.js'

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

function takeQuantity(field: HTMLInputElement, till: PosCashierModalWidget): void {
  const index = Number(field.dataset.index)
  const row = till.posStore.items[index]
  if (!row) return
  const typed = readNumber(field) ?? row.qty
  if (typed !== row.qty && areWholePieces({ name: row.name, qty: typed })) {
    till.updateCartQtyByIndex(index, Math.max(1, typed))
  }
  // What was refused, or is no number, gives way to what the line really has.
  field.value = String(row.qty)
}

function isQuantityField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.dataset.action === 'qty-input'
}
