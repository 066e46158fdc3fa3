import { formatDayAndTime, type LpbLine, type LpbRecord } from '../../domain/index.js'
import { askWhich } from '../../shell/dialogs/confirm_dialog.js'
import { pos } from '../../store/state/pos.js'
import { pullReceipts } from '../../sync/pull/other_tills.js'
import { awaitingReplacement } from './receipt_rules.js'

interface Origin {
  /** The voided receipt that these goods take the place of. */
  replaced?: LpbRecord
}

let receiptsRead: Promise<void> | undefined

/**
 * As a form for deliveries opens: what is entered there may have been voided at the other till. By the save, the answer has
 * long come.
 */
export function hearOfVoids(): void {
  receiptsRead = pullReceipts()
}

/** Whether goods have just come or are those of a voided receipt. Nothing when the user goes back to the form. */
export async function askForOrigin(items: readonly LpbLine[]): Promise<Origin | undefined> {
  await receiptsRead
  const voided = awaitingReplacement(items, pos.lpbRecords)
  if (voided.length === 0) return {}
  const names = voided
    .map(({ invoiceNo, supplierName, date, time }) => `${invoiceNo} (${supplierName}, ${formatDayAndTime(date, time)})`)
    .join(' dan ')
  return askWhich<Origin>(
    {
      title: 'Barang pengganti atau baru?',
      message: `Barang ini juga ada di faktur ${names}, yang sudah dibatalkan. Apakah ini barang yang sama, atau kiriman baru?`,
    },
    [
      ...voided.map((replaced) => ({ label: `Pengganti faktur ${replaced.invoiceNo}`, choice: { replaced } })),
      { label: 'Barang baru datang', choice: {} },
    ],
  )
}
