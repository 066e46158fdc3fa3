/*
 * Shows a cash closing as a receipt in a dialog and has it printed, calling the dialog, the sheet
 * and the printers by their global names. Opening stores the closing as `activeKlerkRecord`, and
 * both print functions read it back from there later, so preview and paper rest on the same
 * record. A reprint by id goes to the repository instead, and what that throws becomes a toast.
 */
import type { KlerkRecord } from '../../domain/index.js'
import { callGlobal, lookup } from '../../globals.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { renderInto } from '../../shell/page_elements.js'
import { klerkRepository } from '../../store/closing/klerk_repository.js'

const RECEIPT_DIALOG = 'modal-receipt-klerk'

export function openKlerkReceiptModal(closing: KlerkRecord): void {
  // Set before anything is drawn, because the print functions take no argument and look here
  // first.
  Object.assign(globalThis, { activeKlerkRecord: closing })
  renderKlerkReceipt(closing)
  callGlobal('openVelModal', RECEIPT_DIALOG)
}

export function onCloseKlerkReceiptModal(): void {
  closeVelModal(RECEIPT_DIALOG)
}

export function renderKlerkReceipt(closing: KlerkRecord): void {
  const sheet = callGlobal('closingSheet', closing)
  if (sheet) renderInto('thermal-receipt-klerk-content', sheet)
}

export function printKlerkReceipt(): void {
  const closing = shownClosing()
  if (closing) void callGlobal('printKlerkReceiptUniversal', closing)
}

export function printKlerkReceiptSystem(): void {
  const closing = shownClosing()
  if (closing) callGlobal('printClosingSheet', closing)
}

export function reprintVelKlerkById(id: string): void {
  try {
    klerkRepository.reprintKlerkById(id)
  } catch (error) {
    // What is caught need not be an `Error`, and then the fixed text stands in for its message.
    toast(error instanceof Error ? error.message : '⚠️ Data closing klerk tidak ditemukan!', 'warning')
  }
}

export function reprintKlerkWithAuth(closing?: Partial<KlerkRecord> | null): void {
  if (closing?.id) reprintVelKlerkById(closing.id)
}

/** The closing that is previewed, else the one just saved: a save sets both. */
function shownClosing(): KlerkRecord | undefined {
  const closing = lookup('activeKlerkRecord') ?? lookup('lastCompletedKlerk')
  if (!closing) toast('⚠️ Data closing klerk tidak ditemukan!', 'warning')
  return closing ?? undefined
}
