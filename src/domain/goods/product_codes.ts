import { successorOf } from './product_match.js'
import type { ProductRecord } from './product_record.js'

export interface ScanHit {
  product: ProductRecord
  /** How many pieces the code stands for: a pack or a carton has one of its own. */
  qty: number
}

const DEFAULT_WHOLESALE_QTY = 12
const DEFAULT_CARTON_QTY = 24

/** What a scanner may read of a product: its own id and barcode, that of a pack and that of a carton. */
export function codesOf({ barcode, id, wholesaleBarcode, barcodeDus }: ProductRecord): string[] {
  return [barcode, id, wholesaleBarcode, barcodeDus].filter((code): code is string => !!code)
}

/** Whether its name or one of its barcodes has a text, which is in lower case. */
export function isNamedBy(product: ProductRecord, text: string): boolean {
  return product.name.toLowerCase().includes(text) || isInBarcodes(product, text)
}

/** A search shows what a scan of a pack finds. */
export function isInBarcodes({ barcode, wholesaleBarcode, barcodeDus = '' }: ProductRecord, text: string): boolean {
  return [barcode, wholesaleBarcode, barcodeDus].some((code) => code.toLowerCase().includes(text))
}

/**
 * Codes count in any letters, but one that is written just so goes first. A deleted product may share its codes with one
 * on the shelf, so it is only found where no other has the code.
 */
export function findScannedProduct(code: string, products: readonly ProductRecord[]): ScanHit | undefined {
  const lowerCode = code.toLowerCase()
  // Comparing the lengths first spares most of a large catalogue the rest.
  const isMeant = (other = '') => other.length === code.length && other.toLowerCase() === lowerCode
  const isPiece = ({ barcode, id }: ProductRecord) => isMeant(barcode) || isMeant(id)
  const isPack = ({ wholesaleBarcode, barcodeDus }: ProductRecord) => isMeant(wholesaleBarcode) || isMeant(barcodeDus)

  const holders = products.filter((product) => isPiece(product) || isPack(product))
  const onShelf = holders.filter(({ isActive }) => isActive)
  const candidates = onShelf.length > 0 ? onShelf : holders
  const pieces = candidates.filter(isPiece)
  const piece = pieces.find(({ barcode }) => barcode === code) ?? pieces[0]
  if (piece) return { product: piece, qty: 1 }
  const [pack] = candidates
  if (!pack) return undefined
  const product = successorOf(pack, products)
  return isMeant(pack.wholesaleBarcode)
    ? { product, qty: pack.wholesaleMinQty || DEFAULT_WHOLESALE_QTY }
    : { product, qty: pack.dusQty || DEFAULT_CARTON_QTY }
}
