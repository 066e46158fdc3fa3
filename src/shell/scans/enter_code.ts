import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'
import { isModalDialogOpen } from '../dialogs/confirm_dialog.js'
import { closeModal, isShown, shownOverlays, topmostOverlay } from '../dialogs/overlays.js'
import { refuseAloud } from '../notices/refuse_aloud.js'
import { writeSearch } from './write_search.js'

type Take = (code: string) => void

const takers = new Map<string, Take>()

/** What is scanned while a sale is being written: the next customer's goods. */
let held: string[] | undefined

/** For a dialog whose markup says `onScan: 'pick'`. Without this, its search gets the code. */
export function onScan(dialogId: string, take: Take): void {
  takers.set(dialogId, take)
}

/** The one place that decides what a code does, whoever typed or scanned it: the topmost surface says so. */
export function enterCode(typed: string, intervalMs = 0): void {
  const code = typed.trim()
  if (!code) return
  if (held) return void held.push(code)
  const surface = topmostOverlay()
  const road = isModalDialogOpen() ? undefined : surface?.dataset.onScan
  if (road === 'test') callGlobal('handleScannerTestResult', code, intervalMs)
  else whenProductsAreIn(() => (surface && road === 'pick' ? pick(surface, code) : sellCode(code)))
}

/** From now on codes wait for `enterHeldCodes`, since they can neither join the cart that is being sold nor be lost. */
export function holdCodes(): void {
  held ??= []
}

export function enterHeldCodes(): void {
  const codes = held ?? []
  held = undefined
  for (const code of codes) enterCode(code)
}

/** Just after the start the till knows only a part of its catalogue, and would call a good code unknown. */
export function whenProductsAreIn(use: () => void): void {
  if (pos.loaded.has('products')) use()
  else void pos.loaded.products.then(use)
}

function pick(surface: HTMLElement, code: string): void {
  const take = takers.get(surface.id)
  if (take) take(code)
  else if (!writeSearch(surface, code)) refuseCode(code)
}

function sellCode(code: string): void {
  putReceiptAway()
  if (isShown('tab-pos') && !isTillCovered()) callGlobal('processScannedBarcode', code)
  else refuseCode(code)
}

/** For what begins the next customer's sale. A receipt that another dialog has opened stays. */
export function putReceiptAway(): void {
  if (isShown('tab-pos') && !isCoveredBesides('close')) for (const { id } of shownOverlays()) closeModal(id)
}

/** A cashier scans without looking, and must not believe that the article is in. */
export function refuseCode(code: string): void {
  refuseAloud(`Barcode ${code} tidak diproses`)
}

/** Nothing is added to a cart that the cashier can't see; the camera sheet shows what it adds. */
export function isTillCovered(): boolean {
  return isCoveredBesides('sell')
}

function isCoveredBesides(road: 'sell' | 'close'): boolean {
  return isModalDialogOpen() || shownOverlays().some(({ dataset }) => dataset.onScan !== road)
}
