import { debounce } from '../../shell/debounce.js'
import { enterCode, type Scan, ScannerBuffer } from '../../shell/scanner_buffer.js'
import { pos } from '../../store/state/pos.js'
import type { PosCashierModalWidget } from './cart_controller.js'
import { findScannedProduct } from './product_lookup.js'

/** Nobody sells so many pieces, so this many quick digits are a barcode even where no product has it. */
const TOO_LONG_FOR_A_QUANTITY = 6
const QUIET_MS = 130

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
  body.addEventListener('focusin', ({ target }) => {
    if (isQuantityField(target)) target.select()
  })
  catchScansInQuantities(body, till)
}

function takeQuantity(field: HTMLInputElement, till: PosCashierModalWidget): void {
  const index = Number(field.dataset.index)
  const row = till.posStore.items[index]
  if (!row) return
  const qty = Math.max(1, Number.parseInt(field.value, 10))
  if (qty && qty !== row.qty) till.updateCartQtyByIndex(index, qty)
  // What was refused, or is no number, gives way to what the line really has.
  field.value = String(row.qty)
}

/** A scanner types into whatever has the focus. Its code is sold, and the quantity stays what it was before. */
function catchScansInQuantities(body: HTMLElement, till: PosCashierModalWidget): void {
  const buffer = new ScannerBuffer()
  let beforeScan = ''

  const finish = (field: HTMLInputElement, scan: Scan | undefined) => {
    if (!scan || (scan.code.length < TOO_LONG_FOR_A_QUANTITY && !findScannedProduct(scan.code, pos.products))) return
    field.value = beforeScan
    takeQuantity(field, till)
    field.blur()
    enterCode(scan.code)
  }
  const finishWhenQuiet = debounce((field: HTMLInputElement) => finish(field, buffer.finish(0)), QUIET_MS)

  body.addEventListener('keydown', (event) => {
    const field = event.target
    if (!isQuantityField(field)) return
    const scan = buffer.type(event, event.timeStamp)
    if (event.key === 'Enter') {
      finish(field, scan)
      // Leaving the field takes its number, and frees the keyboard for the next scan.
      field.blur()
      return
    }
    if (buffer.text === event.key) beforeScan = field.value
    if (pos.settings.scannerAutoEnter !== false) finishWhenQuiet(field)
  })
}

function isQuantityField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.dataset.action === 'qty-input'
}
