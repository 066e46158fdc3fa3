import { callGlobal, lookup } from '../../globals.js'
import { isModalDialogOpen } from '../dialogs/confirm_dialog.js'
import { dismissOverlay, isGateShown, topmostOverlay } from '../dialogs/overlays.js'
import { hasOpenCart } from '../open_cart.js'
import { focusField, optional } from '../page_elements.js'
import { isTillCovered, putReceiptAway } from '../scans/enter_code.js'
import { isAnyoneSignedIn } from '../signed_in.js'
import { waitsForBackOffice } from './back_office.js'
import { closeDrawer } from './landing_view.js'
import { switchTab } from './tabs.js'

type Action = () => unknown

const FUNCTION_KEYS: Readonly<Record<string, Action>> = {
  F1: findProduct,
  F2: onVisibleCart(() => (lookup('focusBarcodeScanner') ? callGlobal('focusBarcodeScanner') : focusSearch())),
  F3: openDialogOr('vel-modal-retur', () => callGlobal('openReturModal')),
  F4: onVisibleCart(() => callGlobal('togglePendingCart')),
  F5: onVisibleCart(() => callGlobal('voidSelectedItem')),
  F6: openDialogOr('vel-modal-so', () => callGlobal('openStockOpnameModal')),
  F7: openDialogOr('vel-modal-lpb', () => callGlobal('openMutationModal')),
  F8: openDialogOr('vel-modal-klerk', () => callGlobal('openKlerkModal')),
  F9: () => callGlobal('syncToSupabase', true),
  F10: openDialogOr('vel-modal-report', () => switchTab('tab-reports')),
  F11: () => callGlobal('openScannerTestModal'),
  F12: pay,
}

export function areKeysOff(): boolean {
  return !isAnyoneSignedIn() || isGateShown()
}

/** While nobody is signed in, the pay button is the way in, and still names its key. */
export function offerSignIn(event: KeyboardEvent): void {
  if (event.key !== 'F12' || isTillCovered()) return
  event.preventDefault()
  pay()
}

/** Runs what the key stands for, whatever has the focus. False when it is an ordinary key. */
export function runShortcut(event: KeyboardEvent, syncNow?: Action): boolean {
  // Some keyboards send another value from the key's usual place.
  const isKey = (name: string) => event.key === name || event.code === name
  if (isKey('Escape')) {
    // A question of the platform's own kind closes itself.
    if (!isModalDialogOpen()) stepBack(event)
    return true
  }
  const action = isKey('F9') && syncNow ? syncNow : findAction(event)
  if (!action) return false
  // Also below an open question, where nothing may happen: F5 would load the page anew.
  event.preventDefault()
  // A key held down a moment too long must not void one item after the other.
  if (!event.repeat && !isModalDialogOpen()) action()
  return true
}

/** Escape closes one layer. The menu's own listener has run by now, and has left the key to any dialog over it. */
function stepBack(event: KeyboardEvent): void {
  const top = topmostOverlay()
  if (top ? dismissOverlay(top, 'escape') : closeDrawer()) event.preventDefault()
}

function findAction({ key, code, altKey, ctrlKey }: KeyboardEvent): Action | undefined {
  const letter = key.toLowerCase()
  if ((altKey && letter === 'c') || (ctrlKey && letter === 'b'))
    return onVisibleCart(() => callGlobal('openPosCameraScanner'))
  if (key === 'End' || (ctrlKey && key === 'Enter')) {
    // In a dialog's field End moves the caret.
    return hasOpenCart() && !isTillCovered() ? pay : undefined
  }
  return FUNCTION_KEYS[key] ?? FUNCTION_KEYS[code]
}

function findProduct(): void {
  if (lookup('openFindProductModal')) callGlobal('openFindProductModal')
  else if (!waitsForBackOffice(findProduct)) focusSearch()
}

function pay(): void {
  callGlobal('handleMainPayClick')
}

/** Under the checkout, a changed cart would no longer come to the amount that the customer is shown. */
function onVisibleCart(action: Action): Action {
  return () => {
    putReceiptAway()
    return isTillCovered() || action()
  }
}

function openDialogOr(dialogId: string, otherwise: Action): Action {
  return () => (lookup('openVelModal') && optional(dialogId) ? callGlobal('openVelModal', dialogId) : otherwise())
}

function focusSearch(): void {
  focusField(optional('pos-barcode-search'))
}
