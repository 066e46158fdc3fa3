import { attempt } from '../../attempt.js'
import { isKasbonPaymentMethod } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { printerService } from '../../printing/printer_service.js'
import { resolveEffectiveCashierName, resolveEffectiveReceiptProfile } from '../../printing/receipt_profile.js'
import { toast } from '../../shell/notices/toast.js'
import { SingleSave } from '../../shell/single_save.js'
import { posStore } from '../../store/live/cart_store.js'
import { transactionRepository } from '../../store/repositories/transaction_repository.js'
import { type ActingCashier, actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { attachedMember, detachMemberFromCart } from '../members/cart_member.js'
import { knownSlot, type ReceiptData, readReceipt } from '../receipt/receipt_data.js'
import { printReceipt } from '../receipt/receipt_dialog.js'
import { type Refusal, refusal } from '../refusal.js'
import { checkoutModalWidget as checkout, TOTAL_CHANGED } from './checkout_widget.js'
import { PAYMENT_UNDER_WAY, type PaymentRequest, settlePayment } from './payment_rules.js'
import { draftSale } from './sale_draft.js'

export type CommitResult = { success: true; message: string; transaction: ReceiptData } | Refusal

type OnSold = (receipt: ReceiptData) => void

const FAILED = 'Transaksi gagal diproses'

export const payment = new SingleSave()

/**
 * Sells the cart: the sale, its stock, its debt and its member are written together, or nothing changes.
 * `onSold` runs while the checkout is still open, so that opening the receipt restyles the till once, not twice.
 */
export async function commitSale(request: PaymentRequest = {}, onSold?: OnSold): Promise<CommitResult> {
  if (payment.isRunning) return refusal(PAYMENT_UNDER_WAY)
  try {
    return await payment.run(() => sellCart(request, onSold))
  } catch (error) {
    console.error('[PosCashierModal] Error transaction repository:', error)
    return failure(error instanceof Error ? error.message : '')
  }
}

async function sellCart(request: PaymentRequest, onSold?: OnSold): Promise<CommitResult> {
  // Just after the start, the cost prices and the points in memory may be those of an old mirror.
  const stage = attachedMember() || isKasbonPaymentMethod(request.paymentMethod) ? 'documents' : 'products'
  if (!pos.loaded.has(stage)) await pos.loaded[stage]
  // After a power cut the cart may be one that was sold already, which only the stored sales can tell.
  if (posStore.restored && !pos.loaded.has('sales')) {
    const { totalQty } = posStore.getTotals()
    await pos.loaded.sales
    if (posStore.getTotals().totalQty !== totalQty) return refusal(TOTAL_CHANGED)
  }

  const totals = posStore.getTotals()
  const pointsRules = checkout.getPointsRules()
  const bill = { grandTotal: totals.grandTotal, pointsRules, mayGiveCredit: checkout.mayGiveCredit }
  const settled = settlePayment(completedByCheckout(request), bill)
  if (!settled.success) return settled

  const { sale, records } = draftSale(settled.payment, {
    rows: posStore.items,
    totals,
    products: pos.products,
    attached: attachedMember(),
    members: pos.members,
    pointsRules,
    profile: resolveEffectiveReceiptProfile(),
    cashier: sellingCashier(request.cashierName),
    now: new Date(),
  })
  const saved = await transactionRepository.processTransaction(sale, { skipPrint: true, records })
  if (!saved.success) return failure(saved.error)

  const receipt = readReceipt(sale)
  finishSale(saved.alreadySaved ? undefined : receipt, () => onSold?.(receipt))
  return { success: true, message: `Transaksi ${sale.id} berhasil diproses!`, transaction: receipt }
}

function completedByCheckout(request: PaymentRequest): PaymentRequest {
  const { pointsRedeemed = checkout.pointsRedeemed, kasbonDp = checkout.kasbonDp } = request
  const shownDiscount = pointsRedeemed === checkout.pointsRedeemed ? checkout.pointDiscount : undefined
  return { ...request, pointsRedeemed, kasbonDp, pointDiscount: request.pointDiscount ?? shownDiscount }
}

function sellingCashier(name: string | undefined): ActingCashier {
  const cashier = actingCashier()
  return { ...cashier, slot: knownSlot(cashier.slot), name: resolveEffectiveCashierName(name) }
}

/** The sale is stored: a step that fails now must not make the cashier sell it again. */
function finishSale(newReceipt: ReceiptData | undefined, announce: () => void): void {
  if (newReceipt) pos.lastCompletedTransaction = newReceipt
  const steps = [
    // First: a browser that dies while the receipt is drawn must not bring the sold cart back.
    () => posStore.clearCart(),
    detachMemberFromCart,
    () => callGlobal('triggerBackgroundSync', 1500),
    () => newReceipt && printerService.isAutoPrintEnabled() && printReceipt(newReceipt, true),
    announce,
    () => checkout.close(),
  ]
  for (const step of steps) void attempt('[PosCashierModal]', step)
}

function failure(reason: string): Refusal {
  const message = reason || FAILED
  toast(message, 'error')
  return refusal(message)
}
