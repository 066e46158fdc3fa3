/*
 * Draws the corrections that came out of stock counts, newest first, with a badge that counts
 * them. The movements arrive already filtered, and each becomes a card that states a surplus or a
 * shortage.
 */
import type { SafeHtml, StockMutationRecord } from '../../../domain/index.js'
import { badge } from '../../../markup/records.js'
import { writeText } from '../../../shell/page_elements.js'
import { formatQuantity } from '../../data/formats.js'
import { unitOfProduct } from '../../data/units.js'
import { getFilteredStockOpname, isSurplus } from '../../figures/movements.js'
import { descendingBy } from '../../figures/sorted_by.js'
import { cardRow, dotted, toned, when } from '../../ui/card_table.js'
import { renderLongList } from '../../ui/long_list.js'

export function renderStockOpnameTable(): void {
  const counts = getFilteredStockOpname()
  writeText('so-badge-count', `${counts.length} Penyesuaian`)
  // The sort takes the first time a record has: createdAt, then timestamp, then the text that the
  // card shows as its date.
  renderLongList('so-history-tbody', {
    items: descendingBy(counts, (count) => count.createdAt || count.timestamp || when(count)),
    draw: countRow,
    noun: 'penyesuaian',
    empty: 'Belum ada riwayat Stock Opname pada periode ini.',
  })
}

function countRow(count: StockMutationRecord): SafeHtml {
  const { id, productName, barcode, productId, qty, note, operator } = count
  // One decision gives the sign, the word and the colour together, so they cannot contradict each
  // other on a card.
  const [sign, word, tone] = isSurplus(count) ? (['+', 'Lebih', 'ok'] as const) : (['-', 'Kurang', 'bad'] as const)
  // The amount loses its own sign because the chosen one is put in front: a surplus stored as -2
  // reads "+2", not "+-2".
  return cardRow({
    title: productName || '-',
    lines: [dotted(id || '-', `PLU: ${barcode || productId || '-'}`)],
    figure: toned(`${sign}${formatQuantity(Math.abs(qty), unitOfProduct(productId))}`, tone),
    figureNote: badge(`Fisik ${word} (${sign})`, { tone }),
    details: [`${when(count)} · ${note || 'Penyesuaian SO'} · Disahkan: ${operator || 'Pejabat Toko'}`],
  })
}
