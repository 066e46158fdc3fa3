/*
 * Builds the documents that change the stock of a demo shop, with movements that are negative when
 * goods go out. Except for sales, each document is finished by stockDocument. openingDelivery has
 * to come last: it takes all the other documents, sums each product's movements with stockOf and
 * delivers what is lacking to reach shelfStock. movementRows turns a document into one row per
 * movement. Movements are matched to products by object identity, so all builders must draw on the
 * same product objects.
 */
import { dayAt, dayDigits, documentId, moment, upTo } from './calendar.js'
import { BULK, type Product, productNamed, REPACKED } from './goods.js'
import type { Sale } from './sales.js'
import { SHOP, STORE_HEAD } from './shop.js'
import { saleItem } from './shop_rows.js'

/* The documents that move stock, each with its movements, so that every stock card adds up. */

export interface Movement {
  product: Product
  qty: number
  type: string
  note: string
}

export interface StockDocument<Row = object> {
  at: Date
  id: string
  operator: string
  row: Row
  movements: Movement[]
}

const SUPPLIERS = { grocer: 'PT Sumber Rejeki Grosir', drinks: 'CV Tirta Segar', snacks: 'UD Maju Bersama' }
/**
 * Both the size of a regular delivery and the bar for getting one. A demand of 4 gives a shelf of
 * 26 and passes, 3 gives 21 and does not, so a carton never exceeds what the shelf should end
 * with.
 */
const CARTON = 24

export function saleDocument({ id, at, clerk, lines }: Sale): StockDocument {
  const note = `Penjualan POS ${id}`
  const movements = lines.map(({ product, qty }) => ({ product, qty: -qty, type: 'OUT_SALE', note }))
  return { id, at, operator: clerk.name, row: {}, movements }
}

/** The stock with which the shop opened: so much that, after all else, each shelf holds what it should. */
export function openingDelivery(products: Product[], later: StockDocument[], now: Date): StockDocument {
  // Solves for the missing quantity: if a shelf should hold 26 and the later documents add 24 and
  // take 10, the opening brings 12. The repacked product is left out because its stock comes out
  // of the bulk product.
  const lines = products
    .filter(({ name }) => name !== REPACKED)
    .map((product) => ({ product, qty: shelfStock(product) - stockOf(product, later) }))
  // Dated before the first repack of the same day, which already takes a piece of the bulk
  // product.
  return delivery(dayAt(now, 13, 6), SUPPLIERS.grocer, 'TRANSFER', 'Stok awal toko', lines)
}

export function deliveries(products: Product[], now: Date): StockDocument[] {
  const cartonsOf = (shelf: string) =>
    products
      .filter((product) => product.category.startsWith(shelf) && shelfStock(product) > CARTON)
      .map((product) => ({ product, qty: CARTON }))
  // The last delivery has a fixed hour today, which may still lie ahead of now; upTo gets now to
  // judge by.
  return upTo(now, [
    delivery(dayAt(now, 8, 9.5), SUPPLIERS.grocer, 'KREDIT', 'Tempo 14 hari', cartonsOf('Mie')),
    delivery(dayAt(now, 4, 10), SUPPLIERS.snacks, 'TUNAI', '', cartonsOf('Makanan')),
    delivery(dayAt(now, 0, 7.25), SUPPLIERS.drinks, 'TUNAI', 'Kiriman mingguan', cartonsOf('Minuman')),
  ])
}

/** A cash buyer brings one piece back, a few minutes after the first such sale of some days. */
export function returns(sales: Sale[], now: Date) {
  const returned = [7, 3, 0].flatMap((daysAgo) => {
    // Takes the first match in list order, so the sales must run from old to new for it to be the
    // earliest.
    const sale = sales.find(({ at, paymentMethod }) => at > dayAt(now, daysAgo) && paymentMethod === 'CASH')
    const line = sale?.lines[0]
    if (!sale || !line) return []
    const at = new Date(sale.at.getTime() + 5 * 60_000)
    // One piece goes back however many the line held: the item has quantity 1, the refund is one
    // price and the movement adds 1.
    const row = {
      ...moment(at),
      original_trx_id: sale.id,
      cashier: sale.clerk.name,
      shift: sale.clerk.shift,
      reason: daysAgo === 3 ? 'Salah Input Qty Kasir' : 'Salah Ambil Varian Rasa oleh Pembeli',
      restocked: true,
      items: [saleItem({ ...line, qty: 1 })],
      total_refund: line.price,
    }
    const note = `Retur Konsumen #${sale.id} (CASH -> TUNAI)`
    return stockDocument('RET', at, row, [{ product: line.product, qty: 1, type: 'RETURN_SALE', note }])
  })
  return upTo(now, returned)
}

export function repacks(products: Product[], now: Date): StockDocument[] {
  const [source, target] = [productNamed(products, BULK), productNamed(products, REPACKED)]
  const bags = 25
  const repack = (at: Date) => {
    // Packaging is what remains of the target's cost after its share of the bulk. With a source
    // cost of 300000 and a target cost of 13000, each of the 25 bags carries 12000 of goods and
    // 1000 of packaging, and the total is 325000.
    const row = {
      ...moment(at),
      source_id: source.id,
      source_name: source.name,
      source_barcode: source.barcode,
      source_qty: 1,
      source_unit: source.unit,
      source_cost_price: source.costPrice,
      target_id: target.id,
      target_name: target.name,
      target_barcode: target.barcode,
      target_qty: bags,
      target_unit: target.unit,
      target_price: target.price,
      unit_hpp: target.costPrice,
      packaging_cost: target.costPrice - source.costPrice / bags,
      total_cost: target.costPrice * bags,
      note: 'Kemas ulang per kilo',
      operator: STORE_HEAD.name,
    }
    return stockDocument('RPK', at, row, [
      { product: source, qty: -1, type: 'OUT_REPACK', note: `Repack ke: ${target.name} (+${bags} ${target.unit})` },
      { product: target, qty: bags, type: 'IN_REPACK', note: `Hasil repack dari: ${source.name} (-1 ${source.unit})` },
    ])
  }
  return upTo(now, [dayAt(now, 13, 6.5), dayAt(now, 7, 6.5), dayAt(now, 0, 6.5)].map(repack))
}

export function writeOffs(products: Product[], now: Date): StockDocument[] {
  const writeOff = (at: Date, name: string, qty: number, reason: string, notes: string) => {
    const product = productNamed(products, name)
    const loss = { total_loss: qty * product.costPrice, reason, notes, operator: STORE_HEAD.name }
    return stockDocument('WST', at, { ...moment(at), ...goodsColumns(product, qty), ...loss }, [
      { product, qty: -qty, type: 'OUT_DAMAGE', note: `BAP Pemusnahan [${reason}]: ${notes}` },
    ])
  }
  return upTo(now, [
    writeOff(dayAt(now, 9, 16), 'Sari Roti', 2, 'Kadaluarsa / Expired', 'Berjamur di rak'),
    writeOff(dayAt(now, 3, 15), 'Telur', 1, 'Rusak Kemasan / Pecah', 'Jatuh saat ditata'),
    writeOff(dayAt(now, 0, 7.5), 'Taro', 1, 'Melempem / Bocor Angin', 'Kemasan kempes'),
  ])
}

/** One claim has been settled against an invoice; the other still waits for its goods. */
export function claims(products: Product[], now: Date): StockDocument[] {
  // The optional date alone decides the outcome: with it the claim is COMPLETED by credit note,
  // without it PENDING with no operator_in or resolved_at. The goods leave the stock at the first
  // date in both cases.
  const claim = (at: Date, supplier: string, name: string, qty: number, notes: string, settled?: Date) => {
    const product = productNamed(products, name)
    const row = {
      store_id: SHOP.id,
      supplier_name: supplier,
      ...goodsColumns(product, qty),
      total_claim: qty * product.costPrice,
      compensation_type: settled ? 'CREDIT_NOTE' : 'REPLACE_GOODS',
      status: settled ? 'COMPLETED' : 'PENDING',
      notes,
      operator_out: STORE_HEAD.name,
      operator_in: settled ? STORE_HEAD.name : null,
      returned_at: at,
      resolved_at: settled ?? null,
      created_at: at,
    }
    const note = `Retur ke Supplier [${supplier}]: ${notes}`
    return stockDocument('SRT', at, row, [{ product, qty: -qty, type: 'OUT_SUPPLIER_RETURN', note }])
  }
  return [
    claim(dayAt(now, 10, 15), SUPPLIERS.grocer, 'MinyaKita', 3, 'Bocor dari kardus', dayAt(now, 8, 9.5)),
    claim(dayAt(now, 1, 16), SUPPLIERS.drinks, 'Ultra Milk', 4, 'Kotak penyok'),
  ]
}

/** A count has no document but its movements. */
export function counts(products: Product[], now: Date): StockDocument[] {
  const count = (at: Date, differences: Record<string, number>) => {
    const movements = Object.entries(differences).map(([name, qty]) => {
      const product = productNamed(products, name)
      // A negative number prints its own minus, so only the plus is added: 1 gives +1, -3 stays
      // -3.
      const note = `Stock Opname: ${qty > 0 ? '+' : ''}${qty} ${product.unit}`
      return { product, qty, type: qty > 0 ? 'SO_PLUS' : 'SO_MINUS', note }
    })
    return stockDocument('SO', at, {}, movements)
  }
  return upTo(now, [
    count(dayAt(now, 6, 20), { 'Beng-Beng': -3, 'Kapal Api': -2, 'Indomie Soto': 1 }),
    count(dayAt(now, 0, 6.75), { 'Korek Api': -1, Royco: 2 }),
  ])
}

/**
 * Net change over the given documents, not an absolute stock: 24 in and 10 out give 14, and a
 * product without movements gives 0. It compares by reference, so a copy of a product finds
 * nothing.
 */
export function stockOf(product: Product, documents: StockDocument[]): number {
  const own = documents.flatMap(({ movements }) => movements).filter((movement) => movement.product === product)
  return own.reduce((sum, { qty }) => sum + qty, 0)
}

/**
 * The index keeps ids apart when a document moves several products, or one product twice; all rows
 * share the document's time and operator.
 */
export function movementRows({ id, at, operator, movements }: StockDocument) {
  return movements.map(({ product, qty, type, note }, index) => ({
    // A till knows the movements of a sale by this form of their ids.
    id: type === 'OUT_SALE' ? `MUT-${id}-${type}-${product.id}-${index}` : `MUT-${id}-${index}`,
    ...moment(at),
    type,
    product_id: product.id,
    product_name: product.name,
    barcode: product.barcode,
    cost_price: product.costPrice,
    sell_price: product.price,
    qty,
    note,
    reason: note,
    operator,
  }))
}

/** Plenty of what sells well; a few goods are running out. */
function shelfStock({ barcode, demand }: Product): number {
  // A barcode ending in 0 leaves 2 pieces; otherwise a demand of 4 gives 6 + 20 = 26.
  return Number(barcode) % 10 === 0 ? 2 : 6 + demand * 5
}

/**
 * Row and movements are built from the same lines, so the totals agree with the stock that comes
 * in. Two lines of 24 pieces give total_items 2 and total_qty 48.
 */
function delivery(
  at: Date,
  supplier: string,
  payment: string,
  note: string,
  lines: { product: Product; qty: number }[],
): StockDocument {
  const items = lines.map(({ product: { id, barcode, name, unit, costPrice }, qty }) => ({
    productId: id,
    ...{ barcode, name, unit, qty, costPrice },
    subtotal: qty * costPrice,
  }))
  const invoice = `FK-${dayDigits(at)}`
  const row = {
    ...moment(at),
    supplier_name: supplier,
    invoice_no: invoice,
    payment_type: payment,
    note,
    operator: STORE_HEAD.name,
    items,
    total_items: items.length,
    total_qty: items.reduce((sum, { qty }) => sum + qty, 0),
    total_value: items.reduce((sum, { subtotal }) => sum + subtotal, 0),
  }
  const movements = lines.map((line) => ({ ...line, type: 'IN_SUPPLIER', note: `Penerimaan barang ${invoice}` }))
  return stockDocument('INV', at, row, movements)
}

function stockDocument<Row>(prefix: string, at: Date, row: Row, movements: Movement[]): StockDocument<Row> {
  return { id: documentId(prefix, at), at, operator: STORE_HEAD.name, row, movements }
}

function goodsColumns({ id, name, barcode, unit, costPrice }: Product, qty: number) {
  return { product_id: id, product_name: name, barcode, qty, unit, cost_price: costPrice }
}
