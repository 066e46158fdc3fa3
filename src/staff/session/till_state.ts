import { type SafeHtml, safeHtml } from '../../domain/index.js'
import { icon } from '../../markup/icons.js'
import { hasOpenCart } from '../../shell/open_cart.js'
import { byId, optional, renderInto, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { isShiftActive } from './active_shift.js'

type TillState = 'open' | 'shift-closed' | 'signed-out'

interface TillTexts {
  label: string
  scanner: string
}

export const EMPTY_CART_HINTS: Readonly<Record<TillState, SafeHtml | string>> = {
  // On a wide screen the quick products stand at the right.
  open: safeHtml`Scan barcode atau ketuk produk cepat<span class="below-cart"> di bawah</span>.`,
  'shift-closed': 'Buka shift terlebih dahulu untuk mulai transaksi.',
  'signed-out': 'Ketuk Masuk Kasir (Owner: NIK 1000) untuk mulai transaksi.',
}

const PAY_BUTTONS = {
  desktop: { signIn: 'Masuk Kasir (NIK)', key: safeHtml`<kbd>F12</kbd>` },
  mobile: { signIn: 'Masuk Kasir', key: '' },
} as const

/** Makes the pay buttons, status lines and hints say whether the till sells, needs a shift, or needs a sign-in. */
export function updateCashierShiftButtonState(): void {
  const state = tillState()
  const { label, scanner } = textsOf(state)
  showPayButton('desktop', state)
  showPayButton('mobile', state)
  for (const dot of marked('desktop-shift-dot')) dot.dataset.state = state
  for (const element of marked('desktop-shift-label')) writeText(element, label)
  for (const element of marked('empty-cart-hint')) renderInto(element, safeHtml`${EMPTY_CART_HINTS[state]}`)
  writeText('pos-scanner-status-text', scanner)
}

function tillState(): TillState {
  if (isShiftActive()) return 'open'
  return pos.currentUser ? 'shift-closed' : 'signed-out'
}

function textsOf(state: TillState): TillTexts {
  const shift = pos.activeShift?.shift || '1'
  return {
    open: {
      label: `Shift ${shift} aktif`,
      scanner: `KASIR AKTIF • SHIFT ${shift} (${pos.activeShift?.cashierName || 'Kasir'}) • READY TO SCAN`,
    },
    'shift-closed': {
      label: 'Shift belum dibuka',
      scanner: 'KASIR STANDBY • SILAKAN BUKA SHIFT UNTUK TRANSAKSI',
    },
    'signed-out': {
      label: 'Belum login kasir',
      scanner: 'BELUM LOGIN KASIR • MASUK NIK & PIN UNTUK MULAI JUALAN',
    },
  }[state]
}

/** Grey is only a look: the press itself says why an empty cart can't be paid. */
function showPayButton(screen: keyof typeof PAY_BUTTONS, state: TillState): void {
  const button = byId(`btn-main-pay-${screen}`)
  const look = state === 'open' ? (hasOpenCart() ? 'ready' : 'idle') : state
  // After a scan only the total changes, and the button stays as it is under the finger.
  if (button.dataset.state !== look) {
    button.dataset.state = look
    button.classList.toggle('btn-shift-closed', state !== 'open')
    renderInto(button, payButtonFace(screen, state))
  }
  writeText(optional(`pay-btn-total-${screen}`), byId('cart-grand-total-val').textContent || 'Rp 0')
}

function payButtonFace(screen: keyof typeof PAY_BUTTONS, state: TillState): SafeHtml {
  const { signIn, key } = PAY_BUTTONS[screen]
  if (state === 'open') return safeHtml`<span>Bayar</span>${key}<output id="pay-btn-total-${screen}"></output>`
  if (state === 'signed-out') return safeHtml`${icon('user')}<span>${signIn}</span>${key}`
  return safeHtml`${icon('lock')}<span>Buka shift &amp; mulai jualan</span>${key}`
}

function marked(mark: string): NodeListOf<HTMLElement> {
  return document.querySelectorAll(`[data-${mark}]`)
}
