import { DEFAULT_CATEGORY, randomBarcode, toPlainRecord } from '../../domain/index.js'
import { parseSmartIndonesianNumber } from './indonesian_number.js'

export interface ProductImportRow {
  barcode: string
  name: string
  category: string
  unit: string
  cost: number
  costPrice: number
  price: number
  priceA: number
  priceB: number
  minQtyB: number
  priceC: number
  minQtyC: number
  autoSwitchTier: boolean
  /** Always 0: stock enters through goods receipts. */
  stock: number
  minStock: number
}

/** In the order of matching, which decides where aliases overlap: "Harga Beli" is taken before "harga" is tried. */
const ALIASES = [
  ['barcode', 'barcode kodebarcode kodeproduk kodebarang kodebrg kodeitem sku plu code ean kode'],
  ['name', 'namaproduk namabarang nama itemname productname deskripsi description item'],
  ['category', 'kategori category golongan kelompok jenis'],
  ['unit', 'satuan unit kemasan uom sat'],
  ['cost', 'hargamodal hargabeli hargapokok hpp modal cost costprice beliterakhir beli hbeli hb'],
  [
    'price',
    'hargajual hargaeceran hargaecer hargajualeceran hargajualecer hargasatuan hargapcs hargabaru harga1 hargaa price sellprice harga jual ecer hjual hj',
  ],
  ['priceB', 'hargagrosir1 hargagrosirb hargagrosir hargajualgrosir grosir1 hargab grosir wholesaleprice tierb'],
  ['minQtyB', 'minqtygrosir1 mingrosir1 minqtyb minb qtygrosir1 minimalgrosir1 minqtygrosir mingrosir'],
  ['priceC', 'hargagrosir2 hargagrosirc grosir2 hargac partaibesar dus tierc'],
  ['minQtyC', 'minqtygrosir2 mingrosir2 minqtyc minc qtygrosir2 minimalgrosir2'],
] as const

const HEADER_KEYWORDS =
  /barcode|kode|sku|plu|code|ean|nama|produk|barang|item|name|deskripsi|harga|jual|modal|hpp|beli|price|cost|grosir|kategori|category|satuan|unit/

type Field = (typeof ALIASES)[number][0]

/** The position of each field's column. */
export type Columns = ReadonlyMap<Field, number>

export function isLikelyProductHeaderRow(cells: unknown): boolean {
  return Array.isArray(cells) && cells.filter((cell) => HEADER_KEYWORDS.test(cleanKey(cell))).length >= 2
}

export function isKnownHeader(header: string): boolean {
  const key = cleanKey(header)
  return ALIASES.some(([, aliases]) => aliases.split(' ').includes(key))
}

/** Each field takes a header that equals one of its aliases, else one that contains it. A column serves once. */
export function matchColumns(headers: readonly string[]): Columns {
  // A "Harga" beside a "Harga Pcs" is that of a carton.
  const keysOfPieces = new Set(headers.filter(isOfPiece).map(cleanKey))
  const candidates = headers.filter((header) => isOfPiece(header) || !keysOfPieces.has(cleanKey(header)))
  // Of two columns under the same header, the later counts.
  const free = new Map(candidates.map((header) => [headers.lastIndexOf(header), cleanKey(header)]))
  const columns = new Map<Field, number>()
  for (const [field, aliases] of ALIASES) {
    const find = (fits: (key: string, alias: string) => boolean) =>
      aliases.split(' ').flatMap((alias) => [...free].filter(([, key]) => fits(key, alias)))[0]?.[0]
    const index =
      find((key, alias) => key === alias) ?? find((key, alias) => key.includes(alias) && mayMean(field, key, alias))
    if (index === undefined) continue
    columns.set(field, index)
    free.delete(index)
  }
  return columns
}

/** These mean something else within a longer header: "Kode Rak", "Satuan Jual", "Harga Baru", "Harga Dus". */
const WHOLE_HEADERS = ['kode', 'sat', 'beli', 'jual', 'ecer', 'hb', 'hj', 'hargaa', 'hargab', 'hargac', 'dus']

/** What a carton's column says holds for none of its pieces. */
const OF_PIECES = ['barcode', 'cost', 'price']

/** "Harga Satuan" is no unit, "Min Grosir" no price, and a former purchase price none to sell at. */
function mayMean(field: Field, key: string, alias: string): boolean {
  if (WHOLE_HEADERS.includes(alias)) return false
  if (OF_PIECES.includes(field) && /dus(?!en|tri)|karton|carton|ctn|box/.test(key)) return false
  if (field !== 'cost' && /^(harga)?(beli|modal|pokok|hpp)/.test(key)) return false
  const isText = field === 'barcode' || field === 'name' || field === 'category' || field === 'unit'
  if (isText) return !/harga|price/.test(key)
  return field === 'minQtyB' || field === 'minQtyC' || !/^(min|qty|stok|isi|barcode|kode)/.test(key)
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
    ...row,
    barcode: barcode || randomBarcode(),
    category: category || DEFAULT_CATEGORY,
    unit: unit || 'Bks',
  }
}

/** Nothing for a line without a name, and for a repeated header. A text that the line lacks is empty. */
export function readRow(columns: Columns, cells: readonly unknown[], rawCells = cells): ProductImportRow | null {
  const text = (field: Field) => String(cells[columns.get(field) ?? -1] || '')
  // A workbook's own numbers need no reading: a carton's 4.491 by 24 pieces are 187.125, not thousands.
  const figure = (cell: unknown) => (typeof cell === 'number' ? cell : figureIn(String(cell ?? '')))
  const amount = (field: Field) => Math.max(0, parseSmartIndonesianNumber(figure(cells[columns.get(field) ?? -1])))
  const guessed = text('name') ? undefined : guessIdentity(rawCells)
  const name = (guessed?.name ?? text('name')).trim()
  if (/^(nama produk|nama barang)?$/i.test(name)) return null

  const [cost, price] = [Math.round(amount('cost')), Math.round(amount('price'))]
  const [priceB, minQtyB] = [Math.round(amount('priceB')), Math.trunc(amount('minQtyB'))]
  return {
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
    priceC: Math.round(amount('priceC')),
    minQtyC: Math.trunc(amount('minQtyC')),
    autoSwitchTier: priceB > 0 && minQtyB > 0,
    stock: 0,
    minStock: 5,
  }
}

/** "@5.000/pcs" and "5.000*" are five thousand. */
function figureIn(text: string): string {
  return /-?\d[\d.,\s'’]*/.exec(text)?.[0] ?? ''
}

function guessIdentity(cells: readonly unknown[]): { name: string | undefined; barcode: string | undefined } {
  const texts = cells.map((cell) => String(cell ?? '').trim())
  return {
    name: texts.find((text) => text.length > 3 && !/^\d+$/.test(text)),
    barcode: texts.find((text) => /^\d{6,14}$/.test(text)),
  }
}

function isOfPiece(header: string): boolean {
  return /\bpcs\b/i.test(header)
}

/** Without currency, tax and piece, whose letters would look like another word: "Harga Setelah PPN" has an "hpp". */
function cleanKey(header: unknown): string {
  return String(header ?? '')
    .toLowerCase()
    .replace(/\bhrg\b/g, 'harga')
    .replace(/\bpembelian\b/g, 'beli')
    .replace(/\bpenjualan\b/g, 'jual')
    .replace(/\b(rp|idr|ppn|per|pcs)\b|[^a-z\d]/g, '')
}
