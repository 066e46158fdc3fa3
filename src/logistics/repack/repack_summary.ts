/*
 * Writes the stock figures and the two summary lines of the repack form from the picked products
 * and the entered quantities. The picks come from the shared fields and are looked up again as
 * current products; each side then becomes a text with a tone. It only writes to the page and
 * books nothing.
 */
import { type ProductRecord, plainQuantity } from '../../domain/index.js'
import { setTone, type Tone, writeText } from '../../shell/page_elements.js'
import { currentProduct } from '../common/ledger_product.js'
import { readQty } from '../common/read_qty.js'
import { shared } from '../shared_fields.js'

type SummaryLine = [text: string, tone: Tone]

/** The form outlives a save, so the stocks beside the quantities are written with it. */
export function updateRepackSummary(): void {
  const picked = [shared.selectedRepackOrigin, shared.selectedRepackTarget]
  const [source, target] = picked.map((product) => product && currentProduct(product))
  writeText('repack-origin-stock-val', source ? `${source.stock} ${source.unit || 'Bal'}` : '-')
  writeText('repack-target-stock-val', target ? `${target.stock} ${target.unit || 'Bks'}` : '-')
  showLine('repack-summary-out', source && lineOut(source, readQty('repack-qty-origin')))
  showLine('repack-summary-in', target && lineIn(target, readQty('repack-qty-target')))
}

function lineOut({ name, stock, unit: own }: ProductRecord, qty: number): SummaryLine {
  if (qty < 1) return [`Pilih jumlah bal keluar (${name})`, 'warn']
  const unit = own || 'Bal'
  // The remainder is held at 0 for display: taking 5 from a stock of 3 reads 0, not -2.
  return [`-${qty} ${unit} (${name}, Sisa ${plainQuantity(Math.max(0, stock - qty))} ${unit})`, 'bad']
}

function lineIn({ name, stock, unit: own }: ProductRecord, qty: number): SummaryLine {
  if (qty < 1) return [`Pilih jumlah eceran masuk (${name})`, 'warn']
  const unit = own || 'Bks'
  return [`+${qty} ${unit} (${name}, Total Jadi ${plainQuantity(stock + qty)} ${unit})`, 'ok']
}

function showLine(id: string, line: SummaryLine | null | undefined): void {
  // A side without a product arrives as null or undefined, and gets a dash in the plain tone so
  // that no earlier colour stays behind.
  const [text, tone] = line ?? ['-', 'plain']
  writeText(id, text)
  setTone(id, tone)
}
