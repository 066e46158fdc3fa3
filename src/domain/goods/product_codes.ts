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
 * A barcode counts as it is written, an id in any letters. A deleted product may share its codes with one on the shelf,
 * so it is only found where no other has the code.
 */
export function findScannedProduct(code: string, products: readonly ProductRecord[]): ScanHit | undefined {
  const lowerCode = code.toLowerCase()
  const isPiece = ({ barcode, id }: ProductRecord) => barcode === code || id.toLowerCase() === lowerCode
  const holders = products.filter((product) => isPiece(product) || codesOf(product).includes(code))
  const onShelf = holders.filter(({ isActive }) => isActive)
  const candidates = onShelf.length > 0 ? onShelf : holders
  const piece = candidates.find(isPiece)
  if (piece) return { product: piece, qty: 1 }
  const [pack] = candidates
  if (!pack) return undefined
  const product = successorOf(pack, products)
  return pack.wholesaleBarcode === code
    ? { product, qty: pack.wholesaleMinQty || DEFAULT_WHOLESALE_QTY }
    : { product, qty: pack.dusQty || DEFAULT_CARTON_QTY }
}

/** Digits that are too many for any amount or quantity that a till meets. */
export function looksLikeBarcode(text: string): boolean {
  return /^\d{10,}$/.test(text)
}
