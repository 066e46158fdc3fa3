/*
 * Draws the list of stock movements, its count badge and the chip of manual corrections. Each draw
 * reads the search, the type and the order from the fields of the page, so the page holds these
 * choices and the module keeps no state of its own. The movements of the period are narrowed by
 * type, then by search, then sorted and handed to the long list as cards. A press of the chip
 * rewrites the type field and draws again.
 */
import { type SafeHtml, type StockMutationRecord, safeHtml, sumBy } from '../../../domain/index.js'
import { badge } from '../../../markup/records.js'
import { readText, setPressed, setShown, writeFields, writeText } from '../../../shell/page_elements.js'
import { filters, inPeriod, periodKey } from '../../data/filters.js'
import { dashboardData } from '../../data/state.js'
import {
  describeMovement,
  getFilteredMutations,
  isManualCorrection,
  latestMovements,
  sortMovements,
} from '../../figures/movements.js'
import { heldStore } from '../../loading/held_store.js'
import { cardRow, dotted, noticeRow, toned, when } from '../../ui/card_table.js'
import { renderLongList } from '../../ui/long_list.js'
import { matching, readSearch } from '../../ui/search.js'

const TYPE = 'mutations-type-filter'
const CHIP = 'mutations-adjust-audit-chip'
const NONE_TODAY = 'Belum ada mutasi stok hari ini. Menampilkan riwayat mutasi stok terakhir:'
const LATEST_SALES_ONLY = 'Mutasi penjualan hanya dimuat yang terbaru. Penjualan selengkapnya ada di Struk Penjualan.'

export function renderMutationsTable(): void {
  const search = readSearch('mutations-search-input')
  const type = readText(TYPE)
  const order = readText('mutations-sort-select')

  const ofPeriod = getFilteredMutations()
  // A chosen type or a typed search ends the fallback, so an empty result of a filter is never
  // covered up by older history.
  const isQuietDay = ofPeriod.length === 0 && filters.dateFilter === 'today' && type === 'all' && search === ''
  // The order of the load says nothing: a device's own records come in the order of their ids.
  const latest = isQuietDay ? latestMovements(dashboardData.mutations, 50) : []
  // With no history at all the fallback is empty too, and the list shows its usual empty text
  // without a notice.
  const isFallback = latest.length > 0
  const movements = isFallback ? latest : ofPeriod
  // Counted before type and search narrow the movements here, so the chip does not speak of the
  // matches alone.
  renderCorrectionChip(movements.filter(isManualCorrection).length, type === 'ADJUST')

  const ofType = movements.filter((movement) => type === 'all' || movement.type === type)
  const found = matching(ofType, search, (each) => [each.productName, each.barcode, each.id, each.operator, each.note])
  writeText('mutations-badge-count', `${found.length} Mutasi${isFallback ? ' (Terakhir)' : ''}`)
  // A notice about missing sales makes sense only where sales are listed, so it is left out under
  // every other type.
  const isCut = ['all', 'OUT_SALE'].includes(type) && lacksSaleLines(ofPeriod)
  renderLongList('mutations-history-tbody', {
    items: sortMovements(found, order),
    draw: movementRow,
    noun: 'mutasi',
    empty: 'Belum ada riwayat mutasi barang pada filter ini.',
    choices: [periodKey(), search, type, order],
    lead: isFallback ? noticeRow(NONE_TODAY) : isCut ? noticeRow(LATEST_SALES_ONLY) : '',
  })
}

export function toggleManualCorrections(): void {
  // The field must be written before the draw, which reads it. A second press leads to 'all', not
  // back to the type chosen earlier.
  writeFields({ [TYPE]: readText(TYPE) === 'ADJUST' ? 'all' : 'ADJUST' })
  renderMutationsTable()
}

/** The backend is asked only for the newest movements of sales; the shop's own device has them all. */
function lacksSaleLines(ofPeriod: readonly StockMutationRecord[]): boolean {
  const store = heldStore()
  if (!store || store.local) return false
  // Counts the item lines, not the sales: two sales with 3 and 1 items make 4 lines, so 3 loaded
  // sale movements count as cut and 4 do not.
  const lines = sumBy(inPeriod(dashboardData.transactions, ['date', 'createdAt'], 'stays'), ({ items }) => items.length)
  return ofPeriod.filter(({ type }) => type === 'OUT_SALE').length < lines
}

function renderCorrectionChip(count: number, isChosen: boolean): void {
  writeText(CHIP, `${count} Koreksi Manual · Non-Laba`)
  setShown(CHIP, count > 0)
  setPressed(CHIP, isChosen)
}

function movementRow(movement: StockMutationRecord): SafeHtml {
  const { id, productName, barcode, productId, note, operator } = movement
  const { label, labelTone, quantity, quantityTone } = describeMovement(movement)
  // Decides whose name stands in when no operator is recorded: 'Owner' for a manual correction,
  // 'Kasir' for the rest.
  const isManual = isManualCorrection(movement)
  return cardRow({
    title: productName || '-',
    lines: [dotted(id || '-', when(movement))],
    figure: toned(quantity, quantityTone),
    figureNote: badge(label, { tone: labelTone }),
    details: [`PLU: ${barcode || productId || '-'} · ${note || '-'}`],
    action: safeHtml`<small>${isManual ? toned(`Otorisasi: ${operator || 'Owner'}`, 'plain') : operator || 'Kasir'}</small>`,
    data: { manual: isManual },
  })
}
