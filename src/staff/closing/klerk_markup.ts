/*
 * Turns closings into markup: cards for the dialog's own list and table rows for the reports tab.
 * Both take status, worded difference and tone from the same verdict on the variance, so a closing
 * reads alike in either place, and both end in the same reprint button. Nothing is sorted or
 * filtered here; the records appear in the order given.
 */
import {
  formatDayAndTime,
  formatRupiah,
  joinSafeHtml,
  type KlerkRecord,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { iconButton } from '../../markup/controls.js'
import { mask, maskedMoney } from '../../markup/masked_money.js'
import { badge, emptyState, item } from '../../markup/records.js'
import { hasRight } from '../../shell/rights.js'
import { turnoverOf, verdictOn } from './klerk_rules.js'

/**
 * Without closings the list shows a notice in place of the cards.
 */
export function closingCards(closings: readonly KlerkRecord[]): SafeHtml {
  if (closings.length > 0) return joinSafeHtml(closings.map(closingCard))
  return emptyState('Belum ada riwayat closing klerk', 'Semua data closing kasir per shift akan tercatat di sini.', {
    icon: 'history',
  })
}

/** The rows of the reports tab. */
export function closingReportRows(closings: readonly KlerkRecord[]): SafeHtml {
  // No closings give no rows at all, with no notice as in the list of cards.
  return joinSafeHtml(closings.map(closingReportRow))
}

function closingCard(closing: KlerkRecord): SafeHtml {
  const { status, amount, tone } = verdictOn(closing.variance)
  const turnover = turnoverOf(closing)
  // A closing without turnover to show, such as one that only took in a debt payment of 7.000, is
  // measured by its target instead: "Target Rp 7.000" and not "Omzet Rp 0".
  const measure = turnover > 0 ? `Omzet ${formatRupiah(turnover)}` : `Target ${formatRupiah(closing.expectedCash)}`
  return item({
    title: safeHtml`<span class="document-id">${closing.id}</span> ${badge(status, { tone })}`,
    lines: [
      joinFilled(formatDayAndTime(closing.date, closing.time), whoseShift(closing)),
      safeHtml`${measure} · <span class="unbroken">Setoran ${formatRupiah(closing.physicalCash)}</span>
        <span class="unbroken" data-tone="${tone}">(${amount})</span>`,
    ],
    actions: reprintButton(closing),
  })
}

function closingReportRow(closing: KlerkRecord): SafeHtml {
  // The difference comes ready worded from the verdict and not as a number for maskedMoney, so the
  // row checks the right to see it itself.
  const { status, amount, tone } = verdictOn(closing.variance)
  return safeHtml`<tr>
    <td class="document-id">${closing.id}</td>
    <td class="unbroken">${formatDayAndTime(closing.date, closing.time)}</td>
    <td>${closing.cashierName}<br /><small class="unbroken">${closing.cashierNik} · ${closing.shift}</small></td>
    <td data-figure>${maskedMoney(closing.initialCash)}</td>
    <td data-figure>${maskedMoney(closing.expectedCash)}</td>
    <td data-figure>${maskedMoney(closing.physicalCash)}</td>
    <td data-figure>${hasRight('VIEW_FINANCIALS') ? amount : mask()}</td>
    <td>${badge(status, { tone })}</td>
    <td>${reprintButton(closing)}</td>
  </tr>`
}

/**
 * The button carries only the id; the record is looked up when it is pressed, so the slip doesn't
 * depend on what was drawn.
 */
function reprintButton({ id }: KlerkRecord): SafeHtml {
  return iconButton('printer', 'Cetak ulang struk klerk', {
    title: 'Cetak Ulang Struk Klerk',
    click: 'reprint-vel-klerk',
    data: { 'klerk-id': id },
  })
}

/**
 * Fills the gaps of incomplete records: without a name and a shift, NIK 1001 reads "1001 · Kasir ·
 * Shift 1".
 */
function whoseShift({ cashierNik, cashierName, shift }: KlerkRecord): string {
  return joinFilled(cashierNik, cashierName || 'Kasir', shift || 'Shift 1')
}

/**
 * Empty parts are dropped before joining, so a missing NIK leaves no stray separator.
 */
function joinFilled(...parts: string[]): string {
  return parts.filter(Boolean).join(' · ')
}
