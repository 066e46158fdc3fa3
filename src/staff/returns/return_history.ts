import type { ReturnRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { byId, renderInto } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { pos } from '../../store/state/pos.js'
import { returnHistoryRows, returnReportRows } from './return_markup.js'
import { matchesReturn } from './return_rules.js'

const MOST_ROWS = 30

/** Draws the dialog's table and that of the reports tab, which no filter narrows. */
export function renderReturnsHistoryTable(filter = ''): void {
  searchVelReturHistory(filter)
  drawInPortions(byId('returns-table-body'), pos.returns, returnReportRows)
}

export function searchVelReturHistory(filter = ''): void {
  const found = pos.returns.filter((record) => matchesReturn(record, filter))
  renderInto('vel-retur-history-tbody', returnHistoryRows(found.slice(0, MOST_ROWS), filter))
}

/** Doesn't wait for the printer. The print job tells of its own failure, which never undoes a return. */
export function printReturReceipt(record: ReturnRecord, isAuto = false): boolean {
  void callGlobal('printReturReceiptUniversal', record, isAuto)
  return true
}

export function printVelReturReceipt(record: ReturnRecord | undefined = pos.returns[0]): void {
  if (record) printReturReceipt(record)
  else window.print()
}

export function reprintVelReturById(id: string): void {
  const record = pos.returns.find((each) => each.id === id)
  if (record) printReturReceipt(record)
}
