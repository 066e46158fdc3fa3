/*
 * Reads a plain CSV into rows and writes rows into the products of the shop. parseCsv only turns
 * text into rows; executeImport takes these, or rows that the caller made, and applies them one
 * after another to a copy of pos.products. A later row can thus find a product that an earlier one
 * created. The changed products are then saved in a single call.
 */
import { findProduct, ProductModel, type ProductRecord, toFiniteNumber } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'
import { changedCopies } from '../product_changes.js'
import { ownCode, packCodesOf } from './goods_codes.js'
import { filledLines } from './text_table.js'

export interface PlainImportRow {
  barcode: string
  name: string
  category: string
  cost: number
  price: number
  stock: number
  unit: string
}

export interface PlainImportResult {
  totalRows: number
  importedCount: number
  updatedCount: number
  skippedCount: number
  errors: string[]
}

/** The importer for embedders, of files like `data/template_import_produk.csv`. Unlike the dialog, it adds stock. */
export class ProductImportService {
  static getInstance(): ProductImportService {
    return productImportService
  }

  /** Splits at every comma; quotes mean nothing. */
  parseCsv(text: string): PlainImportRow[] {
    const [header = [], ...lines] = filledLines(text).map((line) => line.split(',').map((cell) => cell.trim()))
    const read = (cells: string[]): PlainImportRow => {
      // The first header that matches wins. Without one, barcode, name and category fall back to
      // the first three columns; the -1 of the others finds no cell and gives an empty text.
      const cell = (words: RegExp, otherwise = -1) => {
        const index = header.findIndex((name) => words.test(name))
        return cells[index < 0 ? otherwise : index] ?? ''
      }
      return {
        barcode: cell(/barcode/i, 0),
        name: cell(/nama/i, 1),
        category: cell(/kategori/i, 2) || 'Umum',
        cost: toFiniteNumber(cell(/modal|cost|beli/i)),
        price: toFiniteNumber(cell(/jual|price/i)),
        stock: toFiniteNumber(cell(/stok|stock/i)),
        unit: cell(/satuan|unit/i) || 'pcs',
      }
    }
    return lines
      .filter((cells) => cells.length >= 2)
      .map(read)
      .filter(({ name }) => name)
  }

  /** A row means the product with its barcode, else that of its name. All rows are written, or none. */
  async executeImport(rows: readonly PlainImportRow[]): Promise<PlainImportResult> {
    // Matching, new ids and the counts all rest on the full list.
    await pos.loaded.products
    const packCodes = packCodesOf(pos.products)
    const usable = rows
      .filter(({ name, barcode }) => name?.length >= 2 && !packCodes.has(barcode))
      .map((row) => ({ ...row, barcode: ownCode(row.barcode) }))
    const products = [...pos.products]
    // Keyed by id, so that a product changed by two rows is saved once, in its last state.
    const changed = new Map<string, ProductRecord>()
    for (const row of usable) {
      const match = findProduct(products, '', row.barcode, row.name)
      const product = match ? updated(match, row) : created(row, products)
      products[match ? products.indexOf(match) : products.length] = product
      changed.set(product.id, product)
    }
    // Taken before the save, while pos.products still lacks the new goods. Of four usable rows,
    // two for one new product and two for known ones, one counts as imported and three as updated.
    const importedCount = products.length - pos.products.length
    const saved = await pos.saveRecords({ products: changedCopies([...changed.values()], {}) })
    const counts = { totalRows: rows.length, skippedCount: rows.length - usable.length }
    return saved.success
      ? { ...counts, importedCount, updatedCount: usable.length - importedCount, errors: [] }
      : { ...counts, importedCount: 0, updatedCount: 0, errors: [saved.error] }
  }
}

export const productImportService = new ProductImportService()

/**
 * Stock only grows: 12 and a row of 5 make 17, while -5 leaves 12. A price or cost of 0 keeps the
 * old one.
 */
function updated(product: ProductRecord, { price, cost, stock }: PlainImportRow): ProductRecord {
  return {
    ...product,
    isActive: true,
    stock: product.stock + Math.max(0, stock),
    ...(price > 0 && { price, priceA: price }),
    ...(cost > 0 && { costPrice: cost }),
  }
}

/**
 * Counts on to a free id: beside PRD-0001, PRD-0002 and PRD-0004, number 4 is taken, so the
 * product becomes PRD-0005.
 */
function created(row: PlainImportRow, products: readonly ProductRecord[], number = products.length + 1): ProductRecord {
  const id = `PRD-${String(number).padStart(4, '0')}`
  if (products.some((product) => product.id === id)) return created(row, products, number + 1)
  const { name, stock, cost: costPrice, price: priceA } = row
  // Rows handled within the same millisecond share the time; the number keeps their codes apart.
  const barcode = row.barcode || `GEN-${Date.now()}-${number + 1}`
  const [category, unit] = [row.category || 'Umum', row.unit || 'pcs']
  return new ProductModel({ id, barcode, name, category, unit, costPrice, priceA, stock }).toJSON()
}
