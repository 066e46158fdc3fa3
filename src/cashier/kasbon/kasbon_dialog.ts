/*
 * Runs the dialog in which debts are listed, searched and paid off by instalments. Each drawing
 * works out the accounts anew from the debts and payments in `pos`, so no balance is kept here. A
 * payment reads the form, waits for the full records and the other tills, checks the amount
 * against what then remains, and saves payment and debt together. The selected debt decides which
 * card holds the form, and it may change while a payment is under way. What is typed there is kept
 * as a draft, since each drawing replaces the form.
 */
import { attempt } from '../../attempt.js'
import {
  buildKasbonReminderText,
  formatLocalIsoDate,
  formatRupiah,
  type KasbonPaymentRecord,
  type KasbonRecord,
  kindOfPayment,
  toInternationalPhone,
} from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { openWhatsApp } from '../../shell/device/open_whatsapp.js'
import { beginDraftOf, endDraft, endDraftOf, putDraftAside, tellOfDrafts } from '../../shell/dialogs/drafts.js'
import { type ToastType, toast } from '../../shell/notices/toast.js'
import {
  byId,
  drawn,
  focusOnOpening,
  optional,
  readMoney,
  readText,
  selectTab,
  warn,
  whileBusy,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { hasRight } from '../../shell/rights.js'
import { SingleSave } from '../../shell/single_save.js'
import { passesDrawerGate } from '../../staff/session/shift_gate.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { hearOtherTills } from '../../sync/pull/other_tills.js'
import { PAYMENT_UNDER_WAY } from '../checkout/payment_rules.js'
import { findSale, openReceiptModal } from '../receipt/receipt_dialog.js'
import { type Refusal, refusal } from '../refusal.js'
import { kasbonList } from './kasbon_markup.js'
import {
  type Account,
  accountsOf,
  filterAccounts,
  type Instalment,
  isKasbonFilter,
  type KasbonFilter,
  ledgerFigures,
  NO_KASBON_RIGHT,
  payInstalment,
  problemOfAmount,
} from './kasbon_rules.js'

export interface PaymentOptions extends Partial<Instalment> {
  kasbonId?: string
}

export type PaymentResult = { success: true; message: string; payment: KasbonPaymentRecord } | Refusal

const PAY_PANEL = 'vel-kasbon-pay-panel'
const PAID_OFF = 'Kasbon ini sudah lunas.'
/**
 * Measured on the international form, so the country code counts.
 */
const SHORTEST_NUMBER = 10

/** The ledger of store credit: who owes what, and their instalments. */
export class VelKasbonModalWidget {
  /**
   * Outlives the closing of the dialog, while the search is emptied at each opening.
   */
  activeFilter: KasbonFilter = 'active'
  searchQuery = ''
  /**
   * The debt whose form is open, or null.
   */
  selectedKasbonId: string | null = null
  supervisorAuthorized = false
  /**
   * One for the whole ledger: while a payment for one debt runs, those for others are refused too.
   */
  readonly #paying = new SingleSave()
  /**
   * The latest question to the other tills. It starts out answered, so a payment made before
   * anybody asked does not wait.
   */
  #othersHeard = Promise.resolve(false)

  /**
   * An approval does not replace signing in, and it lasts until the dialog is next opened without
   * one.
   */
  isAuthorized(): boolean {
    return pos.currentUser !== null && (this.supervisorAuthorized || hasRight('KASBON'))
  }

  getRecords(): readonly KasbonRecord[] {
    return pos.kasbonRecords
  }

  getPayments(): readonly KasbonPaymentRecord[] {
    return pos.kasbonPayments
  }

  openModal({ supervisorAuthorized = false } = {}): boolean {
    this.supervisorAuthorized = supervisorAuthorized
    if (!this.isAuthorized()) {
      toast(NO_KASBON_RIGHT, 'warning')
      return false
    }
    // Comes before the drawing, or the form of the last visit would be drawn again.
    this.leavePayPanel()
    this.searchQuery = ''
    writeFields({ 'vel-kasbon-search': '' })
    this.render()
    this.#askOtherTills()
    // Just after the start only the newest debts and payments are there.
    if (!pos.loaded.has('documents')) void pos.loaded.documents.then(() => this.render())
    return true
  }

  setFilter(filter: string): void {
    this.activeFilter = isKasbonFilter(filter) ? filter : 'active'
    this.render()
  }

  setSearch(text: string): void {
    this.searchQuery = text.trim().toLowerCase()
    this.render()
  }

  render(): void {
    this.#draw(this.selectedKasbonId)
  }

  /** The debt that somebody is looking at is drawn at once, however far down it stands. */
  #draw(inView: string | null): void {
    const today = formatLocalIsoDate()
    // The figures cover all accounts; the filter and the search narrow just the list.
    const accounts = accountsOf(this.getRecords(), this.getPayments(), today)
    const { owed, overdueCount, paidToday } = ledgerFigures(accounts, this.getPayments(), today)
    writeText('vel-kasbon-kpi-debt', formatRupiah(owed))
    writeText('vel-kasbon-kpi-overdue', `${overdueCount} akun`)
    writeText('vel-kasbon-kpi-paid-today', formatRupiah(paidToday))
    selectTab('kasbon', this.activeFilter)
    const listed = filterAccounts(accounts, this.activeFilter, this.searchQuery)
    // Has to come before the list is redrawn, because the form stands inside it. The draft is
    // taken up again below if the form was drawn.
    putDraftAside(PAY_PANEL)
    // This is -1 when nothing is in view or the filter hides the debt, and the drawing then starts
    // with the top of the list.
    const place = listed.findIndex(({ debt }) => debt.id === inView)
    const cards = (portion: readonly Account[]) => kasbonList(portion, this.selectedKasbonId)
    drawInPortions(byId('vel-kasbon-list'), listed, cards, Math.max(0, place))
    if (this.selectedKasbonId && optional(PAY_PANEL)) beginDraftOf(PAY_PANEL, this.selectedKasbonId)
  }

  /**
   * A second press on the same card closes its form. An id without a debt does nothing.
   */
  openPayPanel(id: string): void {
    const account = this.#accountOf(id)
    if (!this.isAuthorized()) toast('Akses pelunasan kasbon ditolak.', 'warning')
    else if (id === this.selectedKasbonId) this.closePayPanel()
    else if (account?.balance.remaining === 0) toast(PAID_OFF, 'info')
    else if (account) this.#showPayPanel(id)
  }

  /** The dialog was closed, and may be opened for another debtor. */
  leavePayPanel(): void {
    putDraftAside(PAY_PANEL)
    this.selectedKasbonId = null
  }

  closePayPanel(): void {
    // Kept for the drawing, so that the card just closed is there at once even far down the list.
    const closed = this.selectedKasbonId
    this.selectedKasbonId = null
    endDraft(PAY_PANEL)
    this.#draw(closed)
  }

  setPayFullAmount(): void {
    const account = this.#accountOf(this.selectedKasbonId)
    const field = optional('vel-kasbon-pay-amount')
    if (account && field) writeFields({ [field.id]: account.balance.remaining })
  }

  async submitPayment(options: PaymentOptions = {}): Promise<PaymentResult> {
    if (!this.isAuthorized()) {
      return refused('Akses pelunasan Kasbon ditolak. Aktifkan izin Kasbon di Menu Karyawan.', 'error')
    }
    // No await may come between this check and run(), or two quick presses could both pass.
    if (this.#paying.isRunning) return refused(PAYMENT_UNDER_WAY, 'warning')
    // Read before any waiting, so a form opened for another customer meanwhile cannot change who
    // pays or how much.
    const [id, instalment] = [options.kasbonId ?? this.selectedKasbonId, readInstalment(options)]
    const isCash = kindOfPayment(instalment.paymentMethod) === 'cash'
    if (isCash && !passesDrawerGate()) return refusal('Shift kasir belum dibuka.')
    return this.#paying.run(async () => {
      const take = () => this.#takePayment(id, instalment)
      const button = optional('btn-kasbon-pay')
      // The other till is asked first, and may take its time.
      const result = await (button ? whileBusy(button, 'Mencatat...', take) : take())
      // When no result comes back, the caller is told that a payment is under way.
      return result ?? refusal(PAYMENT_UNDER_WAY)
    })
  }

  sendWhatsApp(id: string): void {
    const debt = this.#accountOf(id)?.debt
    if (!debt) return
    const number = toInternationalPhone(debt.memberPhone)
    const store = { ...pos.settings, storeName: pos.settings.storeName || 'Toko' }
    if (number.length < SHORTEST_NUMBER) toast('Nomor WhatsApp pelanggan belum valid.', 'warning')
    else openWhatsApp(number, buildKasbonReminderText(debt, this.getPayments(), findSale(debt.trxId), store))
  }

  printReceipt(saleId: string): void {
    const sale = findSale(saleId)
    if (sale) openReceiptModal(sale)
    else toast('Struk transaksi tidak ditemukan di perangkat ini.', 'info')
  }

  async #takePayment(id: string | null, instalment: Instalment): Promise<PaymentResult> {
    // Both may change what remains, so the account is looked up only afterwards. A balance read
    // earlier could let a debt be paid twice.
    await Promise.all([pos.loaded.documents, this.#othersHeard])
    const account = this.#accountOf(id)
    if (!account) return refused('Data kasbon tidak ditemukan.', 'error')
    if (account.balance.remaining === 0) {
      this.#closePanelOf(account.debt.id)
      return refused(PAID_OFF, 'info')
    }
    const problem = problemOfAmount(instalment.amount, account.balance.remaining)
    if (problem) {
      // The form may be absent when the caller named the debt and the amount.
      const field = optional('vel-kasbon-pay-amount')
      warn(problem, ...(field ? [field] : []))
      return refusal(problem)
    }

    const { payment, debt, remaining } = payInstalment(account, instalment, actingCashier(), new Date())
    // One save for both, so a payment cannot be kept without the new state of its debt.
    const saved = await pos.saveRecords({ kasbonPayments: [payment], kasbonRecords: [debt] })
    if (!saved.success) return refused(saved.error, 'error')
    // The payment is stored by now, so its result does not depend on the sync.
    void attempt('[Kasbon]', () => callGlobal('triggerBackgroundSync', 1500))
    this.#closePanelOf(debt.id)
    // Of 70,000 owed, paying 20,000 gives "sisa Rp 50.000", and paying all of it gives "LUNAS".
    const rest = remaining === 0 ? 'LUNAS' : `sisa ${formatRupiah(remaining)}`
    const message = `Pembayaran ${formatRupiah(payment.amount)} tercatat (${rest}).`
    toast(`${debt.memberName}: ${message}`)
    return { success: true, message, payment }
  }

  /** Another customer's form may have been opened meanwhile. */
  #closePanelOf(id: string): void {
    // The draft ends even if its form was left, or the amount just paid would be offered again.
    endDraftOf(PAY_PANEL, id)
    if (id === this.selectedKasbonId) this.closePayPanel()
    else this.render()
  }

  #showPayPanel(id: string): void {
    // Set before the drawing, which puts the form into the card of this debt. The focus comes
    // after it, as the field does not exist earlier.
    this.selectedKasbonId = id
    this.render()
    tellOfDrafts(PAY_PANEL)
    this.#askOtherTills()
    // The button that was pressed has been drawn anew, and the keyboard would have to start from the top.
    focusOnOpening(optional('vel-kasbon-pay-amount'))
    optional(PAY_PANEL)?.scrollIntoView({ behavior: 'smooth', block: 'nearest' })
  }

  /** Or one debt could be paid at each till. An open form stays as it is: its payment waits for the news. */
  #askOtherTills(): void {
    // A payment waits for the latest question alone, as each new one takes the place of the last.
    this.#othersHeard = hearOtherTills()
    void this.#othersHeard.then((hasNews) => {
      // The selection is read when the answer arrives, not when the question was asked.
      if (hasNews && !this.selectedKasbonId) this.render()
    })
  }

  /**
   * Gives undefined for null or an unknown id. The balance is worked out at each call, so an
   * account held across an await may be out of date.
   */
  #accountOf(id: string | null): Account | undefined {
    const debts = this.getRecords().filter((debt) => debt.id === id)
    return accountsOf(debts, this.getPayments(), formatLocalIsoDate())[0]
  }
}

export const velKasbonModalWidget = new VelKasbonModalWidget()

/** What a caller names holds over what the open panel says. */
function readInstalment({ amount, paymentMethod, note }: PaymentOptions): Instalment {
  // Without an open panel no field is read, and the defaults below apply.
  const typed = optional(PAY_PANEL) && {
    amount: readMoney(drawn('vel-kasbon-pay-amount')),
    paymentMethod: readText(drawn('vel-kasbon-pay-method')),
    note: readText(drawn('vel-kasbon-pay-note')),
  }
  // A named 0 or empty note counts as given and is not replaced by the form. Amounts become whole
  // rupiah: 1000.6 is taken as 1001.
  return {
    amount: Math.round(amount ?? typed?.amount ?? 0),
    paymentMethod: paymentMethod ?? typed?.paymentMethod ?? 'cash',
    note: (note ?? typed?.note ?? '').trim(),
  }
}

/**
 * Shows the cashier the same message that the caller gets back.
 */
function refused(message: string, type: ToastType): Refusal {
  toast(message, type)
  return refusal(message)
}
