/*
 * Builds the markup of the cart's lines, and of the notice that stands in for them when there are
 * none. For each row a short state text is compared with the one from the last drawing, and an
 * equal text returns the very same markup object. `drawCart` hands the resulting list to
 * `redrawRows`. The buttons and fields carry data attributes through which `bindRowControls` finds
 * the action and the line.
 */
import { type CartItemModel, formatRupiah, type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes } from '../../markup/attributes.js'
import { iconButton } from '../../markup/controls.js'
import { badge, emptyState } from '../../markup/records.js'

const TIERS = [
  ['A', 'Tier A · Satuan'],
  ['B', 'Tier B · Grosir'],
  ['C', 'Tier C · Partai'],
] as const

/** A scan changes one line of many. `state` holds all that can change in a line; the rest of it is read-only. */
const lastDrawn = new WeakMap<CartItemModel, { state: string; markup: SafeHtml }>()

/** `updateCashierShiftButtonState` finds the hint by its attribute, and rewrites it when a shift opens or ends. */
export function emptyCart(hint: SafeHtml | string): SafeHtml {
  return safeHtml`<section aria-label="Keranjang Belanja Masih Kosong">
    ${emptyState('Keranjang masih kosong', safeHtml`<span data-empty-cart-hint="1">${hint}</span>`, { icon: 'cart' })}
  </section>`
}

/** One fragment a line, so that only the lines that have changed are drawn anew. */
export function renderCartRowsSafeHtml(rows: readonly CartItemModel[], selectedIndex: number): SafeHtml[] {
  return rows.map((row, index) => {
    const isSelected = index === selectedIndex
    const state = `${index} ${isSelected} ${row.qty} ${row.tier} ${row.appliedPrice}`
    const known = lastDrawn.get(row)
    if (known?.state === state) return known.markup
    const markup = cartRow(row, index, isSelected)
    lastDrawn.set(row, { state, markup })
    return markup
  })
}

function cartRow(row: CartItemModel, index: number, isSelected: boolean): SafeHtml {
  const { name, unit, qty } = row
  // Measured against the price of tier A: 5,000 against 4,500 for 3 pieces saves 1,500. At an
  // equal or higher price the result is not above 0 and the badge is left out.
  const saving = (row.priceA - row.appliedPrice) * qty
  const look = isSelected ? 'pos-cart-item-row kl-cart-grid pos-cart-item-selected' : 'pos-cart-item-row kl-cart-grid'
  // `bindRowControls` depends on `data-action` and `data-index` in here, so renaming either cuts
  // the controls off from the cart. The index is the line's place in the store's list at the time
  // of drawing.
  return safeHtml`<article class="${look}" data-row-index="${index}" data-barcode="${row.barcode}">
    <div class="cart-item">
      <strong>${name}</strong>
      <small class="item-unit-price">${formatRupiah(row.appliedPrice)} / ${unit}</small>
      ${saving > 0 ? badge(`Hemat ${formatRupiah(saving)}`, { tone: 'ok' }) : ''}
    </div>
    ${tierSelect(row, index)}
    <div class="stepper">
      ${iconButton('less', 'Kurangi jumlah', { data: { action: 'qty-minus', index, qty } })}
      <input type="number" class="item-qty" min="1" inputmode="numeric" value="${qty}" data-action="qty-input" data-index="${index}"
        aria-label="Jumlah ${name}" />
      ${iconButton('add', 'Tambah jumlah', { data: { action: 'qty-plus', index, qty } })}
    </div>
    <output class="item-total-price">${formatRupiah(row.subtotal)}</output>
    ${iconButton('delete', `Void ${name}`, { title: 'Hapus item', data: { action: 'void-item', index } })}
  </article>`
}

/**
 * The change listener knows this list by its element type and reads its `data-index`. It compares
 * the chosen value with the row's tier, so the option values must be the tier letters themselves.
 */
function tierSelect({ name, tier }: CartItemModel, index: number): SafeHtml {
  const hooks = attributes({ 'data-action': 'tier-select', 'data-index': index, 'aria-label': `Tier harga ${name}` })
  return safeHtml`<select class="tier-selector item-tier-select" data-tone="${tier === 'A' ? 'plain' : 'ok'}"${hooks}
    title="Tier Harga: A = Ecer, B = Grosir, C = Partai">
    ${TIERS.map(([value, text]) => safeHtml`<option${attributes({ value, selected: value === tier })}>${text}</option>`)}
  </select>`
}
