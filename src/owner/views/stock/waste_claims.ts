/*
 * Draws the two panes of lost goods: waste that was destroyed, and claims on suppliers for
 * returned goods. Both panes are filled from the loaded records together, whichever tab is open.
 * Claims are split into settled and pending for the totals, while their list shows both kinds. The
 * number of pending claims also goes to the menu badge, which can be written without drawing the
 * panes.
 */
import {
  describeCompensation,
  isClaimSettled,
  plainQuantity,
  type SafeHtml,
  type SupplierReturnRecord,
  safeHtml,
  sumBy,
  type WasteRecord,
} from '../../../domain/index.js'
import { badge } from '../../../markup/records.js'
import { selectTab, writeText } from '../../../shell/page_elements.js'
import { formatQuantity, formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { describeSettlements, settledBy, valueOfClaims } from '../../figures/claims.js'
import { valueOfWaste } from '../../figures/document_values.js'
import { cardRow, dotted, toned } from '../../ui/card_table.js'
import { writeCountBadge } from '../../ui/count_badges.js'
import { renderLongList } from '../../ui/long_list.js'

/**
 * The keys are the answers of settledBy. A new answer there needs a text here, or the card of a
 * settled claim has none to show.
 */
const WHERE_IT_WENT = { drawer: '+Kas Laci', invoice: 'Non-Laci', goods: '+Stok' }

/** Both lists are the whole loaded history, whatever the period. */
export function renderOwnerWasteAndClaims(): void {
  renderWaste(dashboardData.wasteRecords)
  renderClaims(dashboardData.supplierReturns)
}

export function switchOwnerWasteSubTab(tab: string): void {
  // The claims tab answers to two names, 'retur' and 'claims'. Any other value opens the waste
  // tab.
  selectTab('owner-waste', tab === 'retur' || tab === 'claims' ? 'retur' : 'waste')
  renderOwnerWasteAndClaims()
}

export function renderPendingClaimsBadge(): void {
  // Counts from the loaded records rather than from an argument, so it works before the section
  // has been opened.
  writeCountBadge('waste', dashboardData.supplierReturns.filter((claim) => !isClaimSettled(claim)).length)
}

function renderWaste(waste: readonly WasteRecord[]): void {
  // The sum runs over valueOfWaste, as the cards do, so the total agrees with the rows. A record
  // of 4 pieces at 1.500 without a recorded loss adds 6.000.
  writeText('owner-waste-total-loss', formatRupiah(sumBy(waste, valueOfWaste)))
  writeText('owner-waste-total-qty', `${plainQuantity(sumBy(waste, ({ qty }) => qty))} Pcs dimusnahkan fisik`)
  renderLongList('owner-waste-tbody', {
    items: waste,
    draw: wasteRow,
    noun: 'catatan',
    empty: 'Belum ada barang rusak/kadaluarsa (waste) tercatat.',
  })
}

function renderClaims(claims: readonly SupplierReturnRecord[]): void {
  // The same test is used both ways, so a claim lands in exactly one of the two groups.
  const [settled, pending] = [claims.filter(isClaimSettled), claims.filter((claim) => !isClaimSettled(claim))]
  writeText('owner-sup-claims-pending-total', `${pending.length} Klaim (${formatRupiah(valueOfClaims(pending))})`)
  writeText('owner-sup-claims-badge', `${pending.length} Klaim Aktif`)
  writeText('owner-sup-claims-completed-total', `${settled.length} Klaim Selesai`)
  writeText('owner-sup-claims-completed-meta', describeSettlements(settled))
  renderPendingClaimsBadge()
  // Gets the whole list, not the pending part, so a settled claim stays visible with its badge.
  renderLongList('owner-sup-claims-tbody', {
    items: claims,
    draw: claimRow,
    noun: 'klaim',
    empty: 'Belum ada klaim retur barang rusak ke supplier.',
  })
}

function wasteRow(waste: WasteRecord): SafeHtml {
  const { id, date, createdAt, productName, qty, unit, costPrice, reason, operator } = waste
  return cardRow({
    title: `${productName || '-'} (${formatQuantity(qty, unit)})`,
    lines: [dotted(id || '-', date || createdAt || '-')],
    figure: toned(`-${formatRupiah(valueOfWaste(waste))}`, 'bad'),
    figureNote: `HPP ${formatRupiah(costPrice)}`,
    details: [`${reason || 'Rusak/Kadaluarsa'} · ${operator || 'Kasir'}`],
  })
}

function claimRow(claim: SupplierReturnRecord): SafeHtml {
  const { id, date, createdAt, supplierName, items = [], totalClaim, compensationType } = claim
  // Falls back from the first item to the name on the claim itself, then to a fixed word, so a
  // claim without items still has a title.
  const name = items[0]?.productName || claim.productName || 'Produk Retur'
  // The first item is already named, so three items read "(+2 item)" and a single one gets no
  // addition.
  const title = items.length > 1 ? `${name} (+${items.length - 1} item)` : name
  const quantity = plainQuantity(sumBy(items, ({ qty }) => qty)) || (claim.qty ?? 0)
  // Decides the badge and also whether the destination is told: a pending claim has brought
  // nothing in yet, so that part stays empty.
  const isDone = isClaimSettled(claim)
  return cardRow({
    title: safeHtml`<span title="${title}">${title} (${quantity} Pcs)</span>`,
    lines: [dotted(supplierName || 'Distributor / Supplier', id, date || createdAt || '-')],
    figure: toned(formatRupiah(totalClaim), 'ok'),
    figureNote: isDone ? badge('SELESAI', { tone: 'ok' }) : badge('MENUNGGU', { tone: 'warn' }),
    details: [
      dotted(`Kompensasi: ${describeCompensation(compensationType)}`, isDone ? WHERE_IT_WENT[settledBy(claim)] : ''),
    ],
    action: safeHtml`<small>${claim.operatorIn || claim.operatorOut || claim.operator || 'Kasir'}</small>`,
  })
}
