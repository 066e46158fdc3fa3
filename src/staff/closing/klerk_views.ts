/*
 * Fills the closing page, first for the shift that is to be counted and then with the result of
 * the count. `showShiftToClose` derives one readiness from the state and sets banners, field and
 * button by it. `showResult` writes the cash part and the bank part of a finished closing before
 * it swaps the sections. Nothing is kept here between calls, so each call has to overwrite or hide
 * what an earlier one left on the page. Signs, formula and verdict come from the closing rules.
 */
import { formatRupiah, safeHtml } from '../../domain/index.js'
import { type IconName, icon } from '../../markup/icons.js'
import { byId, renderInto, setDisabled, setShown, setTone, writeText } from '../../shell/page_elements.js'
import type { Closing, KlerkReconciliationState } from '../../store/closing/klerk_repository.js'
import { CASH_MOVEMENTS, cashMovementsOf, formulaHint, verdictOn } from './klerk_rules.js'

type Readiness = 'pending' | 'closed' | 'ready'

/**
 * Typed by `Readiness`, so a further state without its icon and texts does not compile.
 */
const CONTROLS: Readonly<Record<Readiness, { icon: IconName; submit: string; placeholder: string }>> = {
  pending: {
    icon: 'ban',
    submit: 'Selesaikan Transaksi Pending Terlebih Dahulu',
    placeholder: 'Selesaikan transaksi pending dahulu',
  },
  closed: { icon: 'lock', submit: 'Shift Sudah Ditutup', placeholder: 'Shift sudah ditutup' },
  ready: { icon: 'lock', submit: 'Simpan dan kunci closing', placeholder: '0' },
}

/** Says whose drawer is counted and whether it can be. The count is blind: no target goes on the page before it. */
export function showShiftToClose(state: KlerkReconciliationState): void {
  const { activeUser, pendingTransactionsInfo: pending } = state
  writeText('vel-klerk-nik-name', `${activeUser.nik || '1001'} • ${activeUser.name || 'Kasir'}`)
  writeText('vel-klerk-shift-name', state.shiftName)
  writeText('vel-klerk-initial-val', openingCashText(state))
  writeText('vel-klerk-terminal-val', state.terminalId)

  const readiness = readinessOf(state)
  // Both banners are set on each call, whatever the state, so that one from an earlier call goes
  // away.
  setShown('klerk-pending-trans-banner', readiness === 'pending')
  writeText('klerk-pending-trans-desc', pending.message)
  writeText('klerk-pending-trans-badge', `${pending.count} Tertunda`)
  setShown('klerk-already-closed-banner', readiness === 'closed')
  // Written even while the banner is hidden, hence the empty id when there is no closing from
  // today.
  writeText(
    'klerk-already-closed-title',
    `Shift Kasir Sebelumnya Sudah Selesai Ditutup (${state.latestKlerkToday?.id ?? ''})`,
  )
  writeText(
    'klerk-already-closed-desc',
    'Belum ada transaksi penjualan baru di kasir. Silakan buka shift baru atau buat transaksi penjualan terlebih dahulu.',
  )

  const controls = CONTROLS[readiness]
  renderInto('btn-submit-klerk', safeHtml`${icon(controls.icon)}<span>${controls.submit}</span>`)
  // Button and field are locked by the same condition, so a count cannot be typed that the button
  // would not take.
  setDisabled('btn-submit-klerk', readiness !== 'ready')
  setDisabled('klerk-input-nominal', readiness !== 'ready')
  byId('klerk-input-nominal', HTMLInputElement).placeholder = controls.placeholder
}

/**
 * Each section goes with its own footer, and all four are set at once, so count and result are not
 * on the page together.
 */
export function showStep(step: 'count' | 'result'): void {
  setShown('klerk-input-section', step === 'count')
  setShown('klerk-footer-input', step === 'count')
  setShown('klerk-result-section', step === 'result')
  setShown('klerk-footer-result', step === 'result')
}

export function showResult(closing: Closing): void {
  showCashResult(closing)
  showBankResult(closing.state)
  // Has to come before the scrolling and the focus below, since a hidden element has no place on
  // the page and takes no focus.
  showStep('result')
  // On a low screen the verdict would lie below the fold.
  byId('klerk-result-section').scrollIntoView({ block: 'start' })
  // The button that was pressed is gone, and the keyboard would have to start from the top.
  byId('btn-print-klerk').focus({ preventScroll: true })
}

function showCashResult({ state, targetCash, inputCash, diff }: Closing): void {
  writeText('klerk-result-modal-awal', floatAfter(state))
  // Tested against `undefined`, because a recorded sum of 0 is still a record and keeps its row.
  setShown('klerk-result-recorded-row', state.recordedCash !== undefined)
  writeText('klerk-result-recorded-val', formatRupiah(state.recordedCash ?? 0))
  writeText('klerk-result-sales-val', formatRupiah(state.cashSales))
  // `cashMovementsOf` leaves out what is 0, so a row from an earlier result would stay if all were
  // not hidden first.
  for (const { row } of CASH_MOVEMENTS) setShown(`${row}-row`, false)
  for (const { row, sign, amount } of cashMovementsOf(state)) {
    // The amount comes without its own sign. A `cashRefunds` of -5,000 arrives as '+' and 5,000,
    // and the row says that it adds to the target.
    writeText(`${row}-val`, sign + formatRupiah(amount))
    setShown(`${row}-row`, true)
  }
  writeText('klerk-result-formula-hint', formulaHint(state))
  writeText('klerk-result-target-val', formatRupiah(targetCash))
  writeText('klerk-result-input-cash', formatRupiah(inputCash))

  const { status, amount, tone } = verdictOn(diff)
  // The amount already carries its sign: 5,000 too few shows a minus, the formatted 5,000 and
  // KURANG in brackets. Only an exact match is worded apart from its status.
  writeText('klerk-result-diff', `${amount} (${diff === 0 ? 'KLOP / PAS' : status})`)
  writeText('klerk-result-badge', diff === 0 ? '✅ KLOP (PAS)' : status)
  setTone('klerk-result-diff', tone)
  setTone('klerk-result-badge', tone)
}

function showBankResult(state: KlerkReconciliationState): void {
  const { cashSales, qrisSales, edcSales, kasbonBankIn, kasbonSales } = state
  writeText('klerk-result-qris-val', formatRupiah(qrisSales))
  writeText('klerk-result-edc-val', formatRupiah(edcSales))
  writeText('klerk-result-kasbon-bankin-val', formatRupiah(kasbonBankIn))
  setShown('klerk-result-kasbon-bankin-row', kasbonBankIn > 0)
  writeText('klerk-result-kasbon-sales-val', formatRupiah(kasbonSales))
  setShown('klerk-result-kasbon-sales-row', kasbonSales > 0)
  // What reached the bank and what was sold are different sums. `kasbonBankIn` counts only here,
  // `kasbonSales` only in the turnover below. With cash 1,000,000, QRIS 300,000, EDC 200,000,
  // `kasbonBankIn` 50,000 and `kasbonSales` 80,000, this line gives 550,000 and the next
  // 1,580,000.
  writeText('klerk-result-noncash-total', formatRupiah(qrisSales + edcSales + kasbonBankIn))
  writeText('klerk-result-omzet-total', formatRupiah(cashSales + qrisSales + edcSales + kasbonSales))
}

function readinessOf({ hasPendingTransactions, isAlreadyClosed }: KlerkReconciliationState): Readiness {
  // Pending transactions win over a closed shift, so when both hold, only the pending banner is
  // shown.
  if (hasPendingTransactions) return 'pending'
  return isAlreadyClosed ? 'closed' : 'ready'
}

/**
 * Refunds that the takings did not cover come out of the float. Of 200,000 with a shortfall of
 * 30,000, 170,000 is left; with a shortfall of 250,000 it says 0 and not a negative sum.
 */
function floatAfter(state: KlerkReconciliationState): string {
  const { initialCash, cashRefundShortfall } = state
  if (cashRefundShortfall === 0) return openingCashText(state)
  return `${formatRupiah(initialCash)} (Sisa ${formatRupiah(Math.max(0, initialCash - cashRefundShortfall))} di Laci)`
}

function openingCashText({ initialCash }: KlerkReconciliationState): string {
  return `${formatRupiah(initialCash)} (Tetap di Laci)`
}
