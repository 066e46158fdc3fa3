/*
 * Holds the state of the payment form and keeps its sums in step with the cart, the attached
 * member and the points rules. Opening starts from a clean state and fills the form; after that,
 * each choice or typed value changes the fields here, has the sums worked out by the checkout
 * rules and is painted by the view. Points lower the payable, the payable decides the change, and
 * a change to the cart or member runs through the same steps again. Nothing is sold here: the pay
 * button reads this state and commits the sale.
 */
import { edcBanksOf, type MemberRecord, type PointsRules, resolvePointsRules } from '../../domain/index.js'
import { closeModal, isShown, openModal } from '../../shell/dialogs/overlays.js'
import { refuseAloud } from '../../shell/notices/refuse_aloud.js'
import { toast } from '../../shell/notices/toast.js'
import { EMPTY_CART } from '../../shell/open_cart.js'
import { focusOnOpening, writeFields } from '../../shell/page_elements.js'
import { type Guard, hasRight, withRight } from '../../shell/rights.js'
import { type PosStore, posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { NO_KASBON_RIGHT } from '../kasbon/kasbon_rules.js'
import { attachedMember } from '../members/cart_member.js'
import * as receipts from '../receipt/receipt_dialog.js'
import {
  amountTyped,
  buildTransactionPayload,
  type ChangeDetails,
  type CheckoutMethod,
  changeDetails,
  dueDateIn,
  redeemPoints,
  tenderAfterKey,
  toCheckoutMethod,
} from './checkout_rules.js'
import * as view from './checkout_view.js'
import { tooFewPoints } from './payment_rules.js'
import { generateInvoiceNumber, generateTransactionId } from './sale_id.js'

export const TOTAL_CHANGED = 'Total belanja berubah. Periksa kembali sebelum menyelesaikan pembayaran.'

const GIVE_CREDIT: Guard = {
  action: 'KASBON',
  prompt: 'Otorisasi Transaksi Kasbon (Izin Kasbon Belum Diaktifkan untuk Kasir Ini)',
  refusal: NO_KASBON_RIGHT,
  refusalType: 'warning',
}

/** The payment form: what the cashier has chosen and typed, until the sale is committed. */
export class CheckoutModalWidget {
  static readonly generateTransactionId = generateTransactionId
  static readonly generateInvoiceNumber = generateInvoiceNumber

  readonly posStore: PosStore
  paymentMethod: CheckoutMethod = 'cash'
  tenderAmount = 0
  /**
   * What is left to pay after points. Zero also means "not set", see getPayableAmount.
   */
  payableAmount = 0
  pointsRedeemed = 0
  pointDiscount = 0
  selectedEdcBank = 'BCA'
  customEdcBank = ''
  edcRefNumber = ''
  edcTransferMode: 'edc' | 'transfer' = 'edc'
  /**
   * Holds for one checkout only. Opening, closing and resetting all take it back, so the next
   * customer's credit needs a new approval.
   */
  kasbonSupervisorUnlocked = false
  kasbonDp = 0
  kasbonDueDate: string | null = null
  kasbonNote = ''

  readonly buildTransactionPayload = buildTransactionPayload
  readonly renderReceiptSafeHtml = receipts.renderReceiptSafeHtml
  readonly renderReceiptHtml = receipts.renderReceiptHtml
  readonly openReceiptModal = receipts.openReceiptModal
  readonly openReceiptModalById = receipts.openReceiptModalById
  readonly reprintTransactionById = receipts.reprintTransactionById
  readonly preparePrintableReceipt = receipts.preparePrintableReceipt
  readonly findTransactionFlexible = receipts.findTransactionFlexible

  /** Tells one checkout from the next, since a supervisor may answer late. */
  #turn = 0
  /** Another way to pay has set the tender: no note of it lies on the counter. */
  #isTenderAssumed = false

  constructor(cart = posStore) {
    this.posStore = cart
  }

  get mayGiveCredit(): boolean {
    return this.kasbonSupervisorUnlocked || hasRight('KASBON')
  }

  /** A new tax or discount can arrive from the other till while the form is open. */
  get showsOldTotal(): boolean {
    // Payable and discount together give back the total from before the points. 40,000 and 5,000
    // match a cart of 45,000; once the cart says 46,000, the form is out of date.
    return isShown(view.CHECKOUT) && this.payableAmount + this.pointDiscount !== this.posStore.getTotals().grandTotal
  }

  /**
   * Without an amount the cart's total is asked for, and an empty cart is refused with false. A
   * positive amount opens the form even over an empty cart, and then no points are carried over.
   */
  open(amount?: number): boolean {
    const { totalQty, grandTotal } = this.posStore.getTotals()
    if (totalQty === 0 && !(amount && amount > 0)) {
      refuseAloud(EMPTY_CART)
      return false
    }
    // Has to be read before the fresh start below sets the points to zero.
    const points = amount === undefined ? this.pointsRedeemed : 0
    this.#startOver(amount ?? grandTotal)
    this.syncTransferAccountDetails()
    this.syncQrisDisplay()
    this.#offerEdcBanks()
    view.showPointsBox(this.getActiveMember(), this.getPointsRules(), false)
    writeFields({ 'checkout-redeem-points-input': '' })
    this.setPaymentMethod('cash')
    // The points are worked out anew and not just put back, so a smaller balance or bill since
    // then lowers them.
    if (points > 0) this.setQuickRedeemPoints(points)
    openModal(view.CHECKOUT)
    // The steps above set no focus while the form is still hidden, so it is asked for here.
    focusOnOpening('cash-received-input')
    return true
  }

  /**
   * The approval ends even if the form isn't on show, so that a late answer from a supervisor
   * can't act on a closed checkout. What was typed stays; reset clears that.
   */
  close(): void {
    this.endKasbonApproval()
    if (isShown(view.CHECKOUT)) closeModal(view.CHECKOUT)
  }

  /** What is left of one customer's payment would be booked on the next one. */
  reset(): void {
    // With a payable of 0 the sum is taken from the cart until the form opens again. The chosen
    // bank and the card or transfer switch are kept for the next customer.
    this.#startOver(0)
    this.edcRefNumber = ''
    this.kasbonDp = 0
    this.kasbonDueDate = null
    this.kasbonNote = ''
    view.emptyFields()
  }

  /**
   * Moving the turn on makes an approval that is still being asked for worthless, besides taking
   * back one already given.
   */
  endKasbonApproval(): void {
    this.kasbonSupervisorUnlocked = false
    this.#turn++
  }

  /** An empty cart ends the sale, and the open form must never ask for an old amount. */
  followCart(): void {
    if (this.posStore.items.length === 0) {
      // The receipt of a sale opens first, so that the till is restyled once and not twice.
      if (!view.isLocked()) this.close()
      // Needed under the lock too: the form then stays open, but the sums and fields of the
      // finished sale must go.
      this.reset()
    } else if (isShown(view.CHECKOUT)) this.setQuickRedeemPoints(this.pointsRedeemed)
  }

  /**
   * Points belong to the former member, so the reset comes first and open finds none to carry
   * over. An open form starts again in cash, with the typed tender gone.
   */
  followMember(): void {
    this.reset()
    if (isShown(view.CHECKOUT) && this.posStore.items.length > 0) this.open()
  }

  /**
   * A name that isn't known counts as cash. Credit without the right changes nothing yet: the
   * present method is returned, and this method runs again once a supervisor agrees.
   */
  setPaymentMethod(asked: string): CheckoutMethod {
    const method = toCheckoutMethod(asked)
    if (method === 'kasbon' && !this.mayGiveCredit) {
      this.#askForKasbon()
      return this.paymentMethod
    }
    this.paymentMethod = method
    const member = this.getActiveMember()
    if (method === 'kasbon' && member) view.suggestDebtor(member)
    if (method === 'qris') this.syncQrisDisplay()
    if (method === 'transfer') this.syncTransferAccountDetails()
    // These methods take exactly the payable, so no tender is typed. Cash and credit keep the
    // tender as it stands.
    if (method !== 'cash' && method !== 'kasbon') this.#assumeTender(this.getPayableAmount())
    view.showMethod(method)
    view.showTender(this.tenderAmount)
    this.#showAmounts()
    this.#awaitTyping()
    return method
  }

  setTender(value: string | number): { tenderAmount: number; change: number } {
    this.tenderAmount = amountTyped(value)
    this.#isTenderAssumed = false
    // Rewriting the field while the cashier types in it would disturb the text and the caret.
    if (!view.isTypingIn('cash-received-input')) view.showTender(this.tenderAmount)
    this.updateChangeDisplay()
    return { tenderAmount: this.tenderAmount, change: this.calculateChange() }
  }

  setQuickCash(key: string | number): number {
    // A sum filled in by another method isn't money on the counter. After QRIS has set 45,000,
    // going back to cash and pressing +2k gives 2,000 and not 47,000.
    const counted = this.#isTenderAssumed ? 0 : this.tenderAmount
    this.setTender(tenderAfterKey(key, counted, this.getPayableAmount()))
    // setTender leaves a focused field alone, but a key has to show its result there as well.
    view.showTender(this.tenderAmount)
    // The next Enter pays, and doesn't count the same note once more.
    this.#awaitTyping()
    return this.tenderAmount
  }

  updateChangeDisplay(): void {
    view.showChange(this.calculateChangeDetails(), this.paymentMethod)
  }

  calculateChange(tender?: number, payable?: number): number {
    return this.calculateChangeDetails(tender, payable).change
  }

  calculateChangeDetails(tender = this.tenderAmount, payable = this.getPayableAmount()): ChangeDetails {
    return changeDetails(tender, payable)
  }

  getPayableAmount(): number {
    // Zero falls through to the cart's total less the discount. When points cover all of 45,000
    // the fallback gives 0 again, so a fully redeemed bill stays at nothing.
    return this.payableAmount || Math.max(0, this.posStore.getTotals().grandTotal - this.pointDiscount)
  }

  /**
   * Takes a number, typed text, "max" or "reset"; the last has no digits and so comes to 0. The
   * steps build on each other: at 10 rupiah a point, 500 points off 45,000 make a discount of
   * 5,000 and a payable of 40,000. As the total is read from the cart each time, calling this with
   * the same points is also how an open form catches up with a changed cart.
   */
  setQuickRedeemPoints(asked: string | number): number {
    const [member, rules] = [this.getActiveMember(), this.getPointsRules()]
    const { grandTotal } = this.posStore.getTotals()
    const { points, isBelowMinimum } = redeemPoints(asked, member?.points ?? 0, grandTotal, rules)
    // Only the button needs a toast. Points typed below the minimum are explained by the note in
    // the points box.
    if (isBelowMinimum && asked === 'max') toast(tooFewPoints(rules), 'warning')
    this.pointsRedeemed = points
    this.pointDiscount = points * rules.pointValueRupiah
    this.payableAmount = grandTotal - this.pointDiscount
    // Outside cash the tender follows the new payable. In cash the counted notes stay as they are
    // and only the change moves.
    if (this.paymentMethod !== 'cash') this.#assumeTender(this.payableAmount)
    // A tap on a button leaves the focus in the field on some phones.
    const isButton = asked === 'max' || asked === 'reset'
    if (isButton || !view.isTypingIn('checkout-redeem-points-input')) {
      writeFields({ 'checkout-redeem-points-input': points || '' })
    }
    view.showPointsBox(member, rules, isBelowMinimum)
    this.#showAmounts()
    if (isButton) this.#awaitTyping()
    return points
  }

  getPointsRedeemed(): number {
    return this.pointsRedeemed
  }

  getPointDiscount(): number {
    return this.pointDiscount
  }

  getActiveMember(): MemberRecord | null {
    return attachedMember()
  }

  /**
   * Resolved from the settings on each call, so a changed rate or minimum counts from the next
   * use.
   */
  getPointsRules(): PointsRules {
    return resolvePointsRules(pos.settings)
  }

  setKasbonDp(value: string | number): number {
    this.kasbonDp = amountTyped(value)
    this.updateKasbonSummary()
    return this.kasbonDp
  }

  /**
   * Days are rounded and held between 1 and 365, with 0 read as 7: -3 gives tomorrow, 400 gives
   * 365 days. The date must reach the field, because the payment request reads it from there.
   */
  setKasbonDueDays(days: unknown): string {
    this.kasbonDueDate = dueDateIn(days)
    writeFields({ 'checkout-kasbon-due': this.kasbonDueDate })
    return this.kasbonDueDate
  }

  updateKasbonSummary(): void {
    view.showKasbonSummary(this.getPayableAmount(), this.kasbonDp)
  }

  /**
   * Switches the boxes only; the payment method stays what it was. Any mode but "transfer" counts
   * as "edc".
   */
  switchEdcTransferMode(mode: string): 'edc' | 'transfer' {
    this.edcTransferMode = mode === 'transfer' ? 'transfer' : 'edc'
    view.showEdcOrTransfer(this.edcTransferMode)
    return this.edcTransferMode
  }

  selectEdcBank(bank: string): string {
    this.selectedEdcBank = bank || 'BCA'
    view.showEdcBank(this.selectedEdcBank)
    return this.selectedEdcBank
  }

  syncTransferAccountDetails(): void {
    view.showBankAccount(pos.settings)
  }

  syncQrisDisplay(): void {
    view.showQris(pos.settings)
  }

  #offerEdcBanks(): void {
    const banks = [...edcBanksOf(pos.settings), view.OTHER_BANK]
    view.showEdcBanks(banks)
    // A bank chosen earlier may have left the settings. Keeping it would leave a choice with no
    // visible chip, so the first one offered takes over.
    if (!banks.includes(this.selectedEdcBank)) this.selectEdcBank(banks[0] ?? '')
  }

  /**
   * The mark of an assumed tender may stay set: with a tender of 0, the next note counts from 0
   * either way.
   */
  #startOver(payable: number): void {
    this.endKasbonApproval()
    this.paymentMethod = 'cash'
    this.payableAmount = payable
    this.tenderAmount = 0
    this.pointsRedeemed = 0
    this.pointDiscount = 0
  }

  /**
   * Sum and mark change together here, and setTender takes the mark off once cash is typed or
   * keyed.
   */
  #assumeTender(amount: number): void {
    this.tenderAmount = amount
    this.#isTenderAssumed = true
  }

  #askForKasbon(): void {
    const turn = this.#turn
    void withRight(GIVE_CREDIT, () => {
      // The form may have been closed, reset or opened for someone else while the PIN was asked
      // for. The turn has then moved on and the answer is dropped.
      if (turn !== this.#turn) return
      // Has to come before the method is set, which would otherwise ask for the right all over
      // again.
      this.kasbonSupervisorUnlocked = true
      this.setPaymentMethod('kasbon')
    })
  }

  #awaitTyping(): void {
    if (isShown(view.CHECKOUT)) view.focusWhatIsAsked(this.paymentMethod)
  }

  /**
   * Everything that hangs on the payable is painted in one go, so the total, the credit summary
   * and the change can't disagree.
   */
  #showAmounts(): void {
    view.showPayable(this.getPayableAmount(), this.pointDiscount)
    this.updateKasbonSummary()
    this.updateChangeDisplay()
  }
}

export const checkoutModalWidget = new CheckoutModalWidget()
