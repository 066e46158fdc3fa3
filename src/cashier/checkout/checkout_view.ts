/*
 * Puts the state of the payment form on the page. Amounts, settings and choices come in as
 * arguments, mostly from the checkout widget, and leave as texts, tones, pressed buttons and shown
 * or hidden boxes. Nothing is kept between calls except what the page itself holds, such as the
 * lock on the dialog element that is read back here. The functions don't call for one another's
 * repaint, so a caller that changes an amount has to call each function that shows it.
 */
import {
  formatRupiah,
  groupThousands,
  INITIAL_SETTINGS,
  type MemberRecord,
  type PointsRules,
  type StoreSettings,
  sanitizeImageUrl,
  toTrimmedText,
} from '../../domain/index.js'
import {
  byId,
  emptyOnes,
  focusOnOpening,
  readText,
  selectTab,
  setDisabled,
  setPressed,
  setShown,
  setTone,
  type Tone,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import type { ChangeDetails, CheckoutMethod } from './checkout_rules.js'
import { phoneOfMember } from './sale_members.js'

/* What the checkout shows of its state. */

export const CHECKOUT = 'modal-checkout'
/**
 * Has to match the data-bank text of its chip exactly: choosing that chip is what opens the box
 * for another bank's name.
 */
export const OTHER_BANK = 'Lainnya'

/**
 * Each of these shows the same sum, what is left after points, so that no tab can differ from
 * another.
 */
const PAYABLE_PLACES = [
  'checkout-grand-total',
  'checkout-qris-amount',
  'checkout-edc-amount',
  'checkout-transfer-amount',
  'checkout-payable-after-points',
]

/**
 * Card and split payments have no tab of their own and share the one for transfers; the others
 * open the tab of their own name.
 */
export function showMethod(method: CheckoutMethod): void {
  selectTab('payment', method === 'edc' || method === 'split' ? 'transfer' : method)
}

/** What is typed after a button was pressed is the cash, or the debtor who isn't known yet. */
export function focusWhatIsAsked(method: CheckoutMethod): void {
  if (method === 'cash') focusOnOpening('cash-received-input')
  // The first empty field wins, so the name is asked for before the phone. With both filled in,
  // null is passed on.
  if (method === 'kasbon') focusOnOpening(emptyOnes('checkout-kasbon-name', 'checkout-kasbon-phone')[0] ?? null)
}

/**
 * The discount comes in as a positive sum and gets its minus sign here. With 5,000 off a bill of
 * 45,000, every place reads 40,000 and the split line names both sums.
 */
export function showPayable(payable: number, pointDiscount: number): void {
  const [rest, discount] = [formatRupiah(payable), `-${formatRupiah(pointDiscount)}`]
  for (const id of PAYABLE_PLACES) writeText(id, rest)
  writeText('checkout-point-discount-display', discount)
  writeText('checkout-split-subtext', pointDiscount > 0 ? `Potongan Poin: ${discount} (Sisa: ${rest})` : '')
  setShown('checkout-split-subtext', pointDiscount > 0)
}

/**
 * Only cash can be short. With 40,000 against 45,000 in cash, the card turns bad, names the
 * missing 5,000 and blocks the pay button. The same numbers under another method give a change of
 * 0, so they read as exact and leave the button usable.
 */
export function showChange({ isValid, change, shortage }: ChangeDetails, method: CheckoutMethod): void {
  const isShort = !isValid && method === 'cash'
  const covered = change === 0 ? 'Uang Pas' : `Kembali: ${formatRupiah(change)}`
  writeText('checkout-change-status', isShort ? `Uang Kurang: ${formatRupiah(shortage)}` : covered)
  writeText('checkout-change-amount', formatRupiah(change))
  setTone('checkout-change-card', isShort ? 'bad' : 'ok')
  setDisabled('btn-process-payment', isShort)
}

/**
 * A tender of 0 leaves the field empty, so that no zero stands before what is typed.
 */
export function showTender(tender: number): void {
  writeFields({ 'cash-received-input': tender || '' })
}

/** While the sale is being written, only its end closes the form. */
export function isLocked(): boolean {
  return byId(CHECKOUT).dataset.locked === 'true'
}

/**
 * Lets the widget leave a field alone while the cashier's caret is in it.
 */
export function isTypingIn(id: string): boolean {
  return document.activeElement === byId(id)
}

/**
 * Without a member the box is hidden and the old texts stay in it unseen, to be overwritten when
 * the next member is shown.
 */
export function showPointsBox(member: MemberRecord | null, rules: PointsRules, isBelowMinimum: boolean): void {
  setShown('checkout-member-points-box', member !== null && rules.isEnabled)
  if (!member) return
  writeText('checkout-member-name-balance', `Member: ${member.name} (Saldo: ${groupThousands(member.points)} Poin)`)
  writeText('checkout-member-rate-badge', `1 Poin = ${formatRupiah(rules.pointValueRupiah)}`)
  const [note, tone] = minimumNote(rules.minRedeemPoints, member.points, isBelowMinimum)
  writeText('checkout-member-min-redeem-note', note)
  setTone('checkout-member-min-redeem-note', tone)
  setShown('checkout-member-min-redeem-note', note !== '')
}

/**
 * The down payment is capped at the bill, so the rest can't go below zero: 50,000 typed against
 * 40,000 shows 40,000 paid and 0 left.
 */
export function showKasbonSummary(payable: number, dp: number): void {
  const paid = Math.min(payable, dp)
  writeText('checkout-kasbon-dp-summary', formatRupiah(paid))
  writeText('checkout-kasbon-remaining-summary', formatRupiah(payable - paid))
}

/** Proposes the member as the debtor, in the fields that the cashier has left empty. */
export function suggestDebtor(member: MemberRecord): void {
  writeFields({
    'checkout-kasbon-name': readText('checkout-kasbon-name') || member.name,
    'checkout-kasbon-phone': readText('checkout-kasbon-phone') || phoneOfMember(member),
  })
}

/**
 * Clears only what is typed. Totals, change and the credit summary keep their texts until they are
 * painted again.
 */
export function emptyFields(): void {
  writeFields({
    'cash-received-input': '',
    'checkout-redeem-points-input': '',
    'checkout-edc-ref': '',
    'checkout-kasbon-name': '',
    'checkout-kasbon-phone': '',
    'checkout-kasbon-dp': '',
    'checkout-kasbon-due': '',
    'checkout-kasbon-note': '',
  })
}

export function showEdcOrTransfer(mode: 'edc' | 'transfer'): void {
  setShown('checkout-sub-edc-box', mode === 'edc')
  setPressed('btn-sub-edc', mode === 'edc')
  setShown('checkout-sub-transfer-box', mode === 'transfer')
  setPressed('btn-sub-transfer', mode === 'transfer')
}

export function showEdcBanks(offered: readonly string[]): void {
  // A chip without a bank in its data counts as an empty name, and is hidden unless that is
  // offered too.
  for (const chip of edcBankChips()) setShown(chip, offered.includes(chip.dataset.bank ?? ''))
}

export function showEdcBank(bank: string): void {
  for (const chip of edcBankChips()) setPressed(chip, chip.dataset.bank === bank)
  setShown('checkout-custom-edc-bank-box', bank === OTHER_BANK)
}

export function showBankAccount({ bankName, bankAccountNumber, bankAccountHolder, storeName }: StoreSettings): void {
  writeText('checkout-bank-name', bankName || INITIAL_SETTINGS.bankName)
  writeText('checkout-bank-acc', bankAccountNumber || 'Belum diatur')
  setShown('btn-copy-transfer-account', Boolean(bankAccountNumber))
  writeText('checkout-bank-holder', bankAccountHolder || storeName || '-')
}

export function showQris({ qrisMerchantName, qrisStaticImageUrl }: StoreSettings): void {
  const merchant = toTrimmedText(qrisMerchantName)
  writeText('checkout-qris-title', merchant ? `QRIS • ${merchant}` : 'QRIS Toko')
  showQrisImage(sanitizeImageUrl(qrisStaticImageUrl))
}

function showQrisImage(source: string): void {
  const image = byId('checkout-qris-img', HTMLImageElement)
  // An image that fails to load gives way to the placeholder. The second run removes the source
  // and so starts no new load that could fail again.
  image.onerror = () => showQrisImage('')
  // The attribute is compared and not image.src, which reads back as a full address and would
  // differ from a relative one. An unchanged picture isn't loaded again, while one that failed has
  // lost its attribute and gets another try.
  if (source === '') image.removeAttribute('src')
  else if (image.getAttribute('src') !== source) image.src = source
  setShown(image, source !== '')
  setShown('checkout-qris-placeholder', source === '')
}

function edcBankChips(): NodeListOf<HTMLElement> {
  return document.querySelectorAll('.edc-bank-chip')
}

/**
 * The order of the cases matters. No minimum needs no note, and a refused request comes before a
 * low balance. With a minimum of 100, asking for 40 is "bad" whatever the balance; with nothing
 * asked, a balance of 60 is "warn" and one of 250 is "plain".
 */
function minimumNote(minimum: number, balance: number, isBelowMinimum: boolean): [note: string, tone: Tone] {
  const least = `${groupThousands(minimum)} poin`
  if (minimum === 0) return ['', 'plain']
  if (isBelowMinimum) return [`Minimal tukar ${least} (masukkan minimal ${least})`, 'bad']
  return balance < minimum
    ? [`Minimal tukar ${least} (saldo belum cukup)`, 'warn']
    : [`Minimal tukar: ${least}`, 'plain']
}
