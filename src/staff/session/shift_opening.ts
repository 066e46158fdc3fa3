import { attempt } from '../../attempt.js'
import { type EmployeeRecord, formatRupiah, resolveActiveTerminalSlot } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { closeModal, isShown, openModal, shownOverlays, topmostOverlay } from '../../shell/dialogs/overlays.js'
import { ensurePosLandingView, passesSignIn } from '../../shell/frame/landing_view.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { toast } from '../../shell/notices/toast.js'
import { EMPTY_CART, hasOpenCart } from '../../shell/open_cart.js'
import {
  focusOnOpening,
  readChoice,
  readMoney,
  readText,
  whileBusy,
  writeChoice,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { USUAL_OPENING_CASH, withTypedFloat } from '../../store/closing/drawer_float.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'
import type { ActiveShiftRecord } from '../../store/disk/session_records.js'
import { storeActiveShift } from '../../store/state/active_shift.js'
import { pos } from '../../store/state/pos.js'
import { isShiftActive, keepShift } from './active_shift.js'
import { renderEmployeeHeader } from './cashier_header.js'
import { clockIn } from './clock_in.js'
import { claimDrawer } from './drawer_claim.js'
import { releaseDrawer } from './drawer_lock.js'
import { populateLoginEmployeeDropdown, showLoginStep } from './login_form.js'
import { newShift, shiftAtHour } from './shift_rules.js'
import { updateCashierShiftButtonState } from './till_state.js'

const DIALOG = 'modal-employee-login'
const CASH_FIELD = 'step2-initial-cash'

/** The pay key: it leads to whatever is still missing for a sale. */
export function handleMainPayClick(): void {
  if (!passesSignIn()) return
  if (!isShiftActive()) {
    refuseAloud('⛔ Kasir belum dibuka! Silakan buka shift kasir terlebih dahulu.')
    openShiftModalFromCart()
  } else if (hasOpenCart()) callGlobal('openCheckoutModal')
  else refuseAloud(`⚠️ ${EMPTY_CART}`)
}

/** Opens the sign-in at the step that is missing. */
export function openShiftModalFromCart(): void {
  // A second press on the pay key must not take away the float that is typed.
  if (topmostOverlay()?.id === DIALOG && isShown('modal-login-view-step2')) return
  offerNextShift()
}

/** With the float that lies in the drawer now, which a closing has changed. */
export function offerNextShift(): void {
  openModal(DIALOG)
  if (pos.currentUser) switchToLoginStep2(pos.currentUser)
}

/** Whoever was led here from a form. */
let formUser: string | undefined

export function openShiftOverForm(): void {
  openShiftModalFromCart()
  formUser = pos.currentUser?.nik
}

export function forgetForm(): void {
  formUser = undefined
}

export function switchToLoginStep2({ nik, name, role }: EmployeeRecord): void {
  showLoginStep(2)
  writeText('step2-cashier-label', `${name} [NIK: ${nik}]`)
  writeText('step2-role-badge', role)
  writeChoice('shift-choice', String(shiftAtHour(new Date().getHours())))
  setQuickInitialCash(klerkRepository.getReconciliationState().drawerCash)
  focusOnOpening(CASH_FIELD)
}

export function setQuickInitialCash(amount: number): void {
  writeFields({ [CASH_FIELD]: amount })
}

export async function confirmOpenShiftAction(): Promise<void> {
  await whileBusy('btn-confirm-open-shift', 'Membuka...', openShiftFromForm)
}

async function openShiftFromForm(): Promise<void> {
  await pos.loaded.sales
  const user = pos.currentUser
  if (!user) {
    toast('⚠️ Silakan login terlebih dahulu!', 'warning')
    showLoginStep(1)
    populateLoginEmployeeDropdown()
    return
  }
  const claim = await claimDrawer(user, 'membuka shift baru dan mengambil alih kasir ini')
  if (claim === 'refused') return
  const opened = claim.shift ?? shiftOfForm(user)
  await clockIn(user, opened)
  keepShift(opened)
  const { shift, terminalSlot, initialCash } = opened
  // The float of a shift that goes on lies beneath what that has taken in, whatever was typed.
  if (!claim.shift) {
    const { cashInFloat } = klerkRepository.getReconciliationState()
    pos.settings = withTypedFloat(pos, terminalSlot, initialCash - cashInFloat)
  }
  nameCashierInSettings(user, `Shift ${shift}`)
  enterTill('OPEN_SHIFT')
  toast(`✅ Shift ${shift} ${claim.shift ? 'dilanjutkan' : 'dibuka'} (Modal: ${formatRupiah(initialCash)})`)
}

function shiftOfForm(user: EmployeeRecord): ActiveShiftRecord {
  return newShift(user, {
    shift: readChoice('shift-choice') || '1',
    initialCash: readText(CASH_FIELD) === '' ? USUAL_OPENING_CASH : readMoney(CASH_FIELD),
    terminalSlot: resolveActiveTerminalSlot(pos),
    inFloat: klerkRepository.inFloat(),
  })
}

export function closeShiftModalToStandby(): void {
  storeActiveShift(pos, null)
  showTill()
}

/** The last step of every sign-in, once it is settled whose drawer this is. */
export function enterTill(syncReason: 'OPEN_SHIFT' | 'RESUME_SHIFT' | 'OWNER_LOGIN'): void {
  releaseDrawer()
  showTill()
  if (isShiftActive() && shownOverlays().length === 0) focusOnOpening('pos-barcode-search')
  void attempt('[SignIn]', () => callGlobal('triggerSmartMorningSync', syncReason))
}

/** Slips take the cashier from the settings. That is this device's matter, so it isn't sent. */
export function nameCashierInSettings({ nik, name }: EmployeeRecord, shiftName?: string): void {
  pos.settings = { ...pos.settings, cashierName: name, cashierNik: nik, ...(shiftName && { shiftName }) }
  void pos.saveSettings(false)
}

function showTill(): void {
  const goesBack = formUser !== undefined && formUser === pos.currentUser?.nik
  closeModal(DIALOG)
  if (!goesBack) ensurePosLandingView()
  updateCashierShiftButtonState()
  renderEmployeeHeader()
}
