import { buildRecord, DEFAULT_CATEGORY, randomBarcode, toPlainRecord } from '../../domain/index.js'
import { type Columns, type Field, matchColumns } from './import_columns.js'
import { numbersIn } from './indonesian_number.js'

export interface ProductImportRow {
  barcode: string
  name: string
  category: string
  unit: string
  cost: number
  costPrice: number
  price: number
  priceA: number
  /** A list that says nothing of wholesale has none of these four. */
  priceB?: number
  minQtyB?: number
  priceC?: number
  minQtyC?: number
  autoSwitchTier: boolean
  /** Always 0: stock enters through goods receipts. */
  stock: number
  minStock: number
  /** What the line doesn't say for sure. */
  doubt?: 'nameless' | 'unclear' | 'rival'
}

/** A row keyed by its headers. Its raw cells help out where no column holds a name. */
export function normalizeProductRow(row: unknown, rawCells?: readonly unknown[] | null): ProductImportRow | null {
  const read = readRecord(row, rawCells ?? [])
  return read && completeRow(read)
}

export function readRecord(row: unknown, rawCells: readonly unknown[] = []): ProductImportRow | null {
  const record = toPlainRecord(row)
  return readRow(matchColumns(Object.keys(record)), Object.values(record), rawCells)
}

/** With what a new product has where its file says nothing. */
export function completeRow(row: ProductImportRow): ProductImportRow {
  const { barcode, category, unit } = row
  return {
    priceB: 0,
    minQtyB: 0,
    priceC: 0,
    minQtyC: 0,
    ...row,
    barcode: barcode || randomBarcode(),
    category: category || DEFAULT_CATEGORY,
    unit: unit || 'Bks',
  }
}

/** Nothing for a line without a name, and for a repeated header. A text that the line lacks is empty. */
export function readRow(columns: Columns, cells: readonly unknown[], rawCells = cells): ProductImportRow | null {
  const text = (field: Field) => String(cells[columns.get(field) ?? -1] || '')
  const numbers = (field: Field) => numbersIn(cells[columns.get(field) ?? -1])
  const guessed = text('name') ? undefined : guessIdentity(rawCells)
  // A line that lacks only its name may still mean an article by its code.
  const code = columns.has('name') && rawCells.length > 0 ? text('barcode') : ''
  const name = (text('name') || guessed?.name || code).trim()
  if (/^(nama produk|nama barang)?$/i.test(name)) return null

  const figures = (['cost', 'price', 'priceB', 'priceC'] as const).map(numbers)
  const isUnclear = figures.some(({ length }) => length > 1)
  const doubt = guessed && columns.has('name') ? 'nameless' : isUnclear ? 'unclear' : undefined
  // Beside a price may stand how many pieces it is for.
  const [cost = 0, price = 0, priceB, priceC] = figures.map((found) =>
    found.length > 0 ? Math.round(Math.max(0, ...found)) : undefined,
  )
  const count = (field: Field) => {
    const [found] = numbers(field)
    return found === undefined ? undefined : Math.max(0, Math.trunc(found))
  }
  const minQtyB = count('minQtyB')
  return buildRecord<ProductImportRow>({
    barcode: text('barcode') || guessed?.barcode || '',
    name,
    category: text('category').trim(),
    unit: text('unit').trim(),
    cost,
    costPrice: cost,
    price,
    priceA: price,
    priceB,
    minQtyB,
    priceC,
    minQtyC: count('minQtyC'),
    autoSwitchTier: Boolean(priceB && minQtyB),
    stock: 0,
    minStock: 5,
    doubt,
  })
}

function guessIdentity(cells: readonly unknown[]): { name: string | undefined; barcode: string | undefined } {
  const texts = cells.map((cell) => String(cell ?? '').trim())
  return {
    name: texts.find((text) => text.length > 3 && /\p{L}/u.test(text)),
    barcode: texts.find((text) => /^\d{6,14}$/.test(text)),
  }
}
