/*
 * Closes an open supplier claim, either with replacement goods that go back into stock or with
 * money that moves no goods. The confirm functions check for a running save and for the right,
 * then hand over to the receive functions. Those look the claim up, ask the user, look it up once
 * more after the answer, and save through the claim save that new returns also use. A notice about
 * the outcome ends both ways.
 */
import { isClaimSettled, isMonetaryCompensation, type SupplierReturnRecord } from '../../domain/index.js'
import { type AppConfirmOptions, showAppConfirmDialog } from '../../shell/dialogs/confirm_dialog.js'
import { toast } from '../../shell/notices/toast.js'
import { refuse, warn } from '../../shell/page_elements.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { passesDrawerGate } from '../../staff/session/shift_gate.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import type { StockDocumentResult } from '../../store/stock/stock_document.js'
import { newerStamp } from '../common/document_stamp.js'
import { productOnShelf } from '../common/ledger_product.js'
import {
  claimedGoods,
  completed,
  paid,
  replacementMovement,
  replacementQuestion,
  type Settlement,
  settlementTexts,
} from './claim_rules.js'
import { applyAndPersistSupplierReturnStock, mustWait } from './claim_save.js'
import { quantityOf } from './waste_rules.js'
import { renderVelSupplierClaimsHistory } from './waste_tabs.js'

const SETTLED_ALREADY = 'Klaim ini sudah berstatus selesai!'

const TAKE_GOODS: Guard = {
  action: 'STOCK_WASTE',
  prompt: 'Otorisasi Konfirmasi Pengganti Supplier (Khusus Pejabat Toko)',
  refusal: 'Akses ditolak: konfirmasi pengganti supplier memerlukan izin BAP Waste.',
}

const TAKE_MONEY: Guard = {
  action: 'STOCK_WASTE',
  prompt: 'Otorisasi Penyelesaian Klaim Potong Faktur / Uang Supplier',
  refusal: 'Akses ditolak: penyelesaian klaim supplier memerlukan izin BAP Waste.',
}

/**
 * The check for a running save comes before the right, so nobody is asked to approve something
 * that would be turned away. `openClaim` repeats it, since a save may have begun during the
 * approval.
 */
export async function confirmSupplierReplacementReceived(claimId: string): Promise<void> {
  if (!mustWait()) await withRight(TAKE_GOODS, () => receiveReplacement(claimId))
}

export async function confirmSupplierCreditSettled(claimId: string, settlement?: string): Promise<void> {
  // Only the exact text 'CASH_DRAWER' counts as cash. Anything else, such as undefined or
  // 'cash_drawer', becomes 'CREDIT_NOTE' and skips the drawer gate.
  const kind = settlement === 'CASH_DRAWER' ? settlement : 'CREDIT_NOTE'
  if (kind === 'CASH_DRAWER' && !passesDrawerGate()) return
  if (!mustWait()) await withRight(TAKE_MONEY, () => receiveMoney(claimId, kind))
}

export async function receiveReplacement(claimId: string): Promise<void> {
  const asked = openClaim(claimId)
  if (!asked) return
  // A claim for money has no goods to receive, so it ends as a credit note even when it was
  // confirmed as goods. This comes before the question, so the user is asked once, with the text
  // for money.
  if (isMonetaryCompensation(asked.compensationType)) return receiveMoney(claimId, 'CREDIT_NOTE')
  const claim = await confirmedClaim(claimId, replacementQuestion(asked))
  if (!claim) return
  // Looked up after the answer, by id and barcode, so that goods for a deleted product can go to
  // the one that now carries its barcode. Without a product nothing is saved and the claim stays
  // open.
  const product = productOnShelf(claim.productId, claim.barcode)
  if (!product) return refuse('Produk klaim tidak ditemukan. Penerimaan pengganti belum dicatat.')

  // Made once outside the plan, so the completed record and the document around it carry the same
  // stamp.
  const stamp = newerStamp(claim.storeId)
  const saved = await applyAndPersistSupplierReturnStock(stamp, () => ({
    record: completed(claim, stamp),
    movement: replacementMovement(claim, product),
  }))
  tell(saved, {
    done: `Barang pengganti "${claimedGoods(claim)}" (+${quantityOf(claim)}) berhasil diterima!`,
    failed: 'Konfirmasi barang pengganti gagal disimpan. Stok dan status klaim tidak diubah.',
  })
}

export async function receiveMoney(claimId: string, settlement: Settlement): Promise<void> {
  const asked = openClaim(claimId)
  if (!asked) return
  const { question, done } = settlementTexts(asked, settlement)
  const claim = await confirmedClaim(claimId, question)
  if (!claim) return

  const stamp = newerStamp(claim.storeId)
  // Without a movement the request list stays empty and the stock is untouched. It also lets the
  // save fall back to the mirror in a browser that has no object store.
  const saved = await applyAndPersistSupplierReturnStock(stamp, () => ({
    record: paid(completed(claim, stamp), settlement, actingCashier().slot),
  }))
  tell(saved, { done, failed: 'Gagal menyimpan penyelesaian klaim supplier.' })
}

/** The claim if it can be settled now; if not, the user has been told why. */
function openClaim(claimId: string): SupplierReturnRecord | undefined {
  // Also stops a settlement whose question was still open when another save began.
  if (mustWait()) return undefined
  const claim = pos.supplierReturns.find(({ id }) => id === claimId)
  if (!claim) warn('Data klaim retur tidak ditemukan!')
  else if (isClaimSettled(claim)) toast(SETTLED_ALREADY, 'info', 3000)
  else return claim
  return undefined
}

/** The question may stand for minutes, so the claim is looked at again after it. */
async function confirmedClaim(claimId: string, question: AppConfirmOptions): Promise<SupplierReturnRecord | undefined> {
  return (await showAppConfirmDialog({ ...question, variant: 'primary' })) ? openClaim(claimId) : undefined
}

/**
 * `alreadySaved` means the store held the claim as settled although memory showed it open, so it
 * is told as information and not as a failure.
 */
function tell(saved: StockDocumentResult, texts: { done: string; failed: string }): void {
  if (saved.success) {
    renderVelSupplierClaimsHistory()
    toast(texts.done, 'success', 3000)
  } else if (saved.alreadySaved) toast(SETTLED_ALREADY, 'info', 3000)
  else refuse(texts.failed)
}
