import { formatDayAndTime, type LpbRecord } from '../../domain/index.js'
import { askWhich } from '../../shell/dialogs/confirm_dialog.js'
import { pos } from '../../store/state/pos.js'
import { pullReceipts } from '../../sync/pull/other_tills.js'
import { awaitingReplacement } from './receipt_rules.js'

let receiptsRead: Promise<void> | undefined

/**
 * As a form for deliveries opens: what is entered there may have been voided at the other till. By the save, the answer has
 * long come.
 */
export function hearOfVoids(): void {
  receiptsRead = pullReceipts()
}

/**
 * The voided receipts that this one takes the place of; none where its goods have just come. Nothing when the user goes back
 * to the form.
 */
export async function askForOrigin(entered: LpbRecord): Promise<LpbRecord[] | undefined> {
  await receiptsRead
  const invoices = awaitingReplacement(entered, pos.lpbRecords)
  if (invoices.length === 0) return []
  const first = invoices.flatMap((invoice) => invoice.slice(0, 1))
  const names = first.map(
    ({ invoiceNo, supplierName, date, time }) => `${invoiceNo} (${supplierName}, ${formatDayAndTime(date, time)})`,
  )
  // Two suppliers may have the same number.
  const isShared = new Set(first.map(({ invoiceNo }) => invoiceNo)).size < first.length
  const labelOf = ({ invoiceNo, supplierName }: LpbRecord) =>
    `Input ulang faktur ${invoiceNo}${isShared ? ` (${supplierName})` : ''}`
  return askWhich(
    {
      title: 'Input ulang atau kiriman baru?',
      message: `Faktur ${names.join(' dan ')} sudah dibatalkan. Apakah ini input ulang faktur itu, atau barang yang baru datang?`,
    },
    [
      ...first.map((receipt, index) => ({ label: labelOf(receipt), choice: invoices[index] ?? [] })),
      { label: 'Barang baru datang', choice: [] },
    ],
  )
}
