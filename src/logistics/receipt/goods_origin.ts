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
  const names = invoices
    .flatMap((invoice) => invoice.slice(0, 1))
    .map(({ invoiceNo, supplierName, date, time }) => `${invoiceNo} (${supplierName}, ${formatDayAndTime(date, time)})`)
  return askWhich(
    {
      title: 'Input ulang atau kiriman baru?',
      message: `Faktur ${names.join(' dan ')} sudah dibatalkan. Apakah ini input ulang faktur itu, atau barang yang baru datang?`,
    },
    [
      ...invoices.map((invoice) => ({ label: `Input ulang faktur ${invoice[0]?.invoiceNo}`, choice: invoice })),
      { label: 'Barang baru datang', choice: [] },
    ],
  )
}
