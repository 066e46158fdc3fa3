/*
 * Draws the history of repacks with a badge that counts the documents found. The loaded logs go
 * through the shared document search under the key 'repack', and the same key gives the list its
 * choices, so both follow the same fields. Each repack becomes one card that sets the goods taken
 * against the goods made.
 */
import { type RepackRecord, type SafeHtml, safeHtml } from '../../../domain/index.js'
import { writeText } from '../../../shell/page_elements.js'
import { formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { unitCostOfRepack, valueOfRepack } from '../../figures/document_values.js'
import { cardRow, dotted, toned, when } from '../../ui/card_table.js'
import { renderLongList } from '../../ui/long_list.js'
import { findDocuments, readDocumentSearch } from './document_search.js'

export function renderOwnerRepackTable(): void {
  const repacks = getFilteredRepackLogs()
  writeText('repack-history-badge', `${repacks.length} Dokumen Repack`)
  renderLongList('repack-history-tbody', {
    items: repacks,
    draw: repackRow,
    noun: 'dokumen',
    empty: 'Belum ada riwayat repack kemasan pada periode ini.',
    choices: readDocumentSearch('repack'),
  })
}

function getFilteredRepackLogs(): RepackRecord[] {
  // The callback names the texts a search may hit. Both barcodes are among them, so a scanned code
  // of either product finds the repack.
  return findDocuments(dashboardData.repackLogs, readDocumentSearch('repack'), (repack) => {
    const { id, sourceProductName, targetProductName, notes, operator, sourceBarcode, targetBarcode } = repack
    return [id, sourceProductName, targetProductName, notes, operator, sourceBarcode, targetBarcode]
  })
}

/**
 * For 40 packs made at a unit cost of 2.500 the card reads "Total Rp 100.000" and "HPP Rp 2.500 /
 * pcs".
 */
function repackRow(repack: RepackRecord): SafeHtml {
  const { id, sourceProductName, sourceQty, targetProductName, targetQty, operator } = repack
  return cardRow({
    title: safeHtml`ASAL: ${sourceProductName || '-'} ${toned(`(-${sourceQty})`, 'bad')} →
      HASIL: ${targetProductName || '-'} ${toned(`(+${targetQty})`, 'ok')}`,
    lines: [when(repack)],
    figure: `Total ${formatRupiah(valueOfRepack(repack))}`,
    details: [dotted(`HPP ${formatRupiah(unitCostOfRepack(repack))} / pcs`, operator || 'Kasir', id || '-')],
  })
}
