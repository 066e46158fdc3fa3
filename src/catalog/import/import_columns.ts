interface FieldHeaders {
  field: string
  /** The surest first. A longer header may contain a name too, but for those with a "=". */
  names: string
  /** Such a column counts only where there is no other. */
  last?: RegExp
  /** Such a column is never meant, whatever names it has. */
  never?: RegExp
}

const PACK = beside(
  'dus|dos|doos|karton|carton|ctn|krt|ktn|koli|box|slop|slp|renteng|renceng|rtg|pak|pack|pck|bal|ball|lusin|lsn|kodi|gross|sak|zak|karung|rim|krat|peti|tray',
)
const PIECES = 'pcs|pc|bks|bungkus|btl|botol|sachet|strip|buah|biji|butir|lembar|batang|potong|meter|liter|kg|satuan'
const PIECE = beside(PIECES)
/** "Harga 10 Pcs" is no piece's price, as "Harga 1-9 Pcs" is, and "Harga Jual 2", "II" or "B" stand behind the first. */
const SEVERAL = new RegExp(`(?<!\\b1 )(\\b([2-9]|[1-9]\\d+) ?(${PIECES})\\b|(?<!\\d)([2-9]|\\bii+|\\b[b-d])$)`)
/** "Harga 1 Pcs" is that of a piece. */
const ONE = new RegExp(`\\b1 ?(?=(${PIECES})\\b)`, 'g')
/** A price says that it has its tax, or there is the word alone, which may also mean the tax. */
const TAX = /\b((?:inc\w*|termasuk|setelah|sesudah|sudah) )?ppn\b/
const PURCHASE = /^(harga )?(beli|modal|pokok|hpp|hna|buy|purchase|cost)/
/** A former price, one to which the tax is still added, and one from which a discount comes off. */
const NOT_PAID = /lama|kemarin|belum|tanpa|non|exc|dpp|bruto/
const COUNT = /^(min|qty|stok|isi|jumlah|total|barcode|kode)/

const PRICE = {
  field: 'price',
  names:
    'hargajual hargaeceran hargaecer hargajualeceran hargajualecer jualecer hargakonsumen hargaumum hargaretail =retail =rsp =srp =rrp =het hargabaru =harga1 =hargaa price sellprice sellingprice harga =jual =jual1 =ecer hjual =hj',
  last: either(NOT_PAID, SEVERAL, /promo|online|besar|grosir|partai|reseller|dealer|agen|member|anggota/),
  never: either(PURCHASE, COUNT),
} as const satisfies FieldHeaders

/** In the order of matching: a column serves the first field that knows it. */
const FIELDS = [
  {
    field: 'barcode',
    names: 'barcode kodebarcode kodeproduk kodebarang kodeitem sku plu code ean =kode',
    never: either(/harga|price/, PACK),
  },
  {
    field: 'name',
    names:
      'namaproduk namabarang nama itemname productname deskripsi description item produk barang uraian =menu =merk =merek =jenis =jenismaterial',
    last: /^(jenis|mere?k)|toko/,
    never: either(/harga|price|supplier|pemasok|^(kategori|golongan|kelompok|satuan)/, COUNT),
  },
  { field: 'category', names: 'kategori category golongan kelompok jenis', never: /harga|price/ },
  { field: 'unit', names: 'satuan unit kemasan uom =sat', last: /besar/, never: /harga|price|cost/ },
  {
    field: 'cost',
    names:
      'hargamodal hargabeli hargapokok hpp modal cost costprice beliterakhir buyingprice buyprice purchaseprice =beli hbeli =hb =hna',
    last: either(NOT_PAID, SEVERAL),
    never: either(/^(harga )?(jual|ecer|grosir)/, COUNT),
  },
  PRICE,
  {
    field: 'priceB',
    names: 'hargagrosir1 hargagrosirb hargagrosir hargajualgrosir grosir1 =hargab grosir wholesaleprice tierb',
    never: either(PURCHASE, COUNT, PACK),
  },
  { field: 'minQtyB', names: 'minqtygrosir1 mingrosir1 minqtyb minb qtygrosir1 minimalgrosir1 minqtygrosir mingrosir' },
  {
    field: 'priceC',
    names: 'hargagrosir2 hargagrosirc grosir2 =hargac partaibesar =dus tierc',
    never: either(PURCHASE, COUNT, PACK),
  },
  { field: 'minQtyC', names: 'minqtygrosir2 mingrosir2 minqtyc minc qtygrosir2 minimalgrosir2' },
] as const satisfies readonly FieldHeaders[]

export type Field = (typeof FIELDS)[number]['field']

/** The position of each field's column. */
export type Columns = ReadonlyMap<Field, number>

const HEADER_WORDS =
  /barcode|kode|sku|plu|code|ean|nama|produk|barang|item|name|deskripsi|harga|jual|modal|hpp|beli|price|cost|grosir|kategori|category|satuan|unit/

export function isLikelyProductHeaderRow(cells: unknown): boolean {
  return (
    Array.isArray(cells) && cells.filter((cell) => HEADER_WORDS.test(wordsOf(cell)) || isKnownHeader(cell)).length >= 2
  )
}

export function isKnownHeader(header: unknown): boolean {
  return fieldOf(header) !== undefined
}

/** Of what a piece is bought or sold for. */
export function isPriceHeader(header: unknown): boolean {
  return ['cost', 'price'].includes(fieldOf(header) ?? '')
}

/** The first field that has the whole header among its names. */
export function fieldOf(header: unknown): Field | undefined {
  const key = keyOf(wordsOf(header))
  return FIELDS.find(({ names }) => placeIn(names, key) < WITHIN)?.field
}

export function matchColumns(headers: readonly string[]): Columns {
  // Of two columns under the same header, the later counts.
  const free = new Map(headers.map((header) => [headers.lastIndexOf(header), wordsOf(header)]))
  const columns = new Map<Field, number>()
  for (const knowledge of FIELDS) {
    const places = [...free].map(([index, words]) => ({ index, place: placeOf(words, knowledge) }))
    const [best] = places.filter(({ place }) => place < UNKNOWN).sort((a, b) => a.place - b.place)
    if (!best) continue
    columns.set(knowledge.field, best.index)
    free.delete(best.index)
  }
  return columns
}

/** How far behind the surest header of a price this one stands; nothing where it is none. */
export function priceRank(header: string): number | undefined {
  const place = placeOf(wordsOf(header), PRICE)
  return place < UNKNOWN ? place : undefined
}

/** Whether a header alone tells that its price is a piece's: "Harga Ikat" doesn't. */
export function isPiecePrice(header: string): boolean {
  return fieldOf(header) === 'price' && placeOf(wordsOf(header), PRICE) < LAST
}

/** By how much a column stands behind all others that are better in this respect. */
const WITHIN = 100
const LAST = 1000
const OF_PACK = 2000
const UNKNOWN = 10_000

/**
 * How far behind the surest header this one stands for a field. A "Harga" beside a "Harga Pcs" is that of a carton, and
 * beside a "Saran Harga Jual" that which the shop pays.
 */
function placeOf(words: string, { names, last, never }: FieldHeaders): number {
  if (never?.test(words)) return UNKNOWN
  const key = keyOf(words)
  const unit = (PACK.test(words) ? OF_PACK : 0) + (PIECE.test(words) ? 0 : 0.5)
  const [tax, isWithTax] = TAX.exec(words) ?? []
  const rank = (tax ? (isWithTax ? -0.1 : 0.1) : 0) + (/^(harga|price)$/.test(key) ? WITHIN - 1 : 0)
  return placeIn(names, key) + unit + rank + (last?.test(words) ? LAST : 0)
}

function placeIn(names: string, key: string): number {
  const all = names.split(' ')
  const whole = all.findIndex((name) => name.replace('=', '') === key)
  const part = all.findIndex((name) => key.includes(name))
  if (whole >= 0) return whole
  return part >= 0 ? part + WITHIN : UNKNOWN
}

/** The header in small words, without currency. */
export function wordsOf(header: unknown): string {
  return String(header ?? '')
    .replace(/([a-z])(?=[A-Z])/g, '$1 ')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, ' ')
    .replace(/\b(hrg|h\b)/g, 'harga')
    .replace(/brg/g, 'barang')
    .replace(/\bkd/g, 'kode')
    .replace(/\bnm/g, 'nama')
    .replace(/\bbl\b/g, 'beli')
    .replace(/\bjl\b/g, 'jual')
    .replace(/\bpembelian\b/g, 'beli')
    .replace(/\bpenjualan\b/g, 'jual')
    .replace(/\bharga(?=[a-z\d])/g, 'harga ')
    .replace(/\b(rp|idr|per)\b/g, '')
    .replace(/ +/g, ' ')
    .replace(ONE, '')
    .trim()
}

/** Without the tax: the letters of "Harga Setelah PPN" have an "hpp". */
function keyOf(words: string): string {
  return words.replace(TAX, '').replace(PACK, '').replace(PIECE, '').replaceAll(' ', '')
}

/** Behind another word, or before "price": a unit may also be the whole header. */
function beside(units: string): RegExp {
  return new RegExp(` (${units})\\b|^(${units})(?= price)`)
}

function either(...patterns: RegExp[]): RegExp {
  return new RegExp(patterns.map(({ source }) => source).join('|'))
}
