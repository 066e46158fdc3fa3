/*
 * Leads from the pay button to a committed sale or a refusal. The form's fields and the widget's
 * state are gathered into one request, a few checks stop what the cashier should look at again,
 * and the commit decides the rest. While it runs, the dialog carries a lock, scanned codes are
 * held back and clicks in the form are dropped, apart from those on the pay button.
 */
import { formatRupiah } from '../../domain/index.js'
import { copyText } from '../../shell/device/copy_text.js'
import { soundEffectsService } from '../../shell/device/sound.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { toast } from '../../shell/notices/toast.js'
import { EMPTY_CART } from '../../shell/open_cart.js'
import { byId, readMoney, readText, warn } from '../../shell/page_elements.js'
import { enterHeldCodes, holdCodes } from '../../shell/scans/enter_code.js'
import { isShiftActive } from '../../staff/session/active_shift.js'
import { openShiftModalFromCart } from '../../staff/session/shift_opening.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { endTyping } from '../cart/cart_row_controls.js'
import { type ReceiptData, receiptDataToTransaction } from '../receipt/receipt_data.js'
import { openReceiptModal } from '../receipt/receipt_dialog.js'
import { CHECKOUT } from './checkout_view.js'
import { checkoutModalWidget as checkout, TOTAL_CHANGED } from './checkout_widget.js'
import { faultyCreditFields, isPayableInCash, type PaymentRequest } from './payment_rules.js'
import { commitSale, payment } from './sale_commit.js'

/* The road from the pay button to the receipt. */

const CASH_RECEIVED = 'cash-received-input'

/**
 * Without an active shift the cashier is led to open one, and the checkout stays shut.
 */
export function openCheckoutOrShift(): void {
  if (isShiftActive()) openCheckoutModal()
  else openShiftModalFromCart()
}

export function openCheckoutModal(): void {
  // A second F12 must not take away what is typed.
  if (isShown(CHECKOUT) || !endTyping()) return
  if (posStore.items.length > 0) checkout.open()
  else refuseAloud(`⚠️ ${EMPTY_CART}`)
}

export function closeCheckoutModal(): void {
  checkout.close()
}

export async function processPayment(): Promise<void> {
  if (checkout.showsOldTotal) {
    // Brings the new total into the form, then stops. The cashier sees the changed sum first, and
    // the next press pays it.
    checkout.followCart()
    return refuseAloud(`⚠️ ${TOTAL_CHANGED}`)
  }
  const showReceipt = (receipt: ReceiptData) => openReceiptModal(receiptDataToTransaction(receipt))
  const request = readPaymentRequest()
  // Both are taken before the commit, since the cart and the form may be cleared by the time it
  // ends.
  const [{ cashTendered = 0 }, payable] = [request, checkout.getPayableAmount()]
  const isCash = checkout.paymentMethod === 'cash'
  // Too little cash passes this check and is left to the commit. Caught here is a sum such as
  // 45,017 for a bill of 45,000, which no notes and coins make.
  if (isCash && !isPayableInCash(cashTendered, payable)) {
    soundEffectsService.error()
    return warn(`⚠️ ${formatRupiah(cashTendered)} bukan jumlah uang tunai. Ketik ulang uang diterima.`, CASH_RECEIVED)
  }
  const result = await keptOpenDuring(commitSale(request, showReceipt))
  if (!result.success) {
    // Empty unless the sale is on credit, so other refusals mark no field of the debtor.
    const faulty = faultyCreditFields(request, payable).map((field) => `checkout-kasbon-${field}`)
    // What is typed next replaces the amount. Behind it, 1.000 and then 20.000 would be a hundred million.
    warn(`⚠️ ${result.message}`, ...(isCash && cashTendered < payable ? [CASH_RECEIVED] : faulty))
    soundEffectsService.error()
    return
  }
  toast(`✅ ${result.message}`)
  soundEffectsService.cashRegister()
}

/**
 * If the clipboard refuses, the toast shows the number itself, so it can still be read out or
 * copied by hand.
 */
export async function copyTransferAccount(): Promise<void> {
  const number = pos.settings.bankAccountNumber
  if (!number) toast('Nomor rekening toko belum diatur.', 'warning')
  else if (await copyText(number)) toast('Nomor rekening disalin ke clipboard!', 'info')
  else toast(`Tidak dapat menyalin. Nomor rekening: ${number}`, 'warning')
}

export function payOnEnter(): void {
  byId(CASH_RECEIVED).addEventListener('keydown', ({ key, repeat }) => {
    // A key held down repeats its event; only the first one may start a payment.
    if (key === 'Enter' && !repeat) void processPayment()
  })
}

/** "Batal" comes too late for a sale that is being written, and so does another way to pay. */
export function ignoreClicksWhileSaving(): void {
  const drop = (event: Event) => {
    // A click often lands on something inside the button, such as its label, so containment is
    // tested and not equality.
    const isPay = event.target instanceof Node && byId('btn-process-payment').contains(event.target)
    if (payment.isRunning && !isPay) event.stopPropagation()
  }
  // Listening in the capture phase stops the click before it reaches the buttons inside the form.
  // In the bubbling phase their own handlers would have run already.
  byId(CHECKOUT).addEventListener('click', drop, true)
}

/** The form covers the cart until it is sold: goods that came into it meanwhile would be cleared away unpaid. */
async function keptOpenDuring<Result>(commit: Promise<Result>): Promise<Result> {
  const { dataset } = byId(CHECKOUT)
  dataset.locked = 'true'
  holdCodes()
  const result = await commit
  // A second press can end early while the first sale is still being written. The lock and the
  // held codes then belong to that sale and stay until it ends.
  if (!payment.isRunning) {
    delete dataset.locked
    enterHeldCodes()
  }
  return result
}

/**
 * The fields come first, as they hold what the cashier sees. An empty or zero sum falls back to
 * the widget's state, while the due date comes from its field alone.
 */
function readPaymentRequest(): PaymentRequest {
  return {
    cashTendered: readMoney(CASH_RECEIVED) || checkout.tenderAmount,
    paymentMethod: checkout.paymentMethod,
    pointsRedeemed: checkout.pointsRedeemed,
    pointDiscount: checkout.pointDiscount,
    kasbonName: readText('checkout-kasbon-name'),
    kasbonPhone: readText('checkout-kasbon-phone'),
    kasbonDp: readMoney('checkout-kasbon-dp') || checkout.kasbonDp,
    kasbonDueDate: readText('checkout-kasbon-due') || null,
    kasbonNote: readText('checkout-kasbon-note'),
  }
}
