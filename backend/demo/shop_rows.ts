import type { Product } from './goods.js'
import { localDate, localTime, type Member, type Sale, type SaleLine, startOfDay } from './sales.js'
import { CASHIER, OWNER, SHOP, STORE_HEAD } from './shop.js'

/** The shop's records as rows of the primary endpoint, as a till would send them. */

const SPEND_PER_POINT = 200
const STOCK_LOW = 5

export interface Delivery {
  at: Date
  lines: { product: Product; qty: number }[]
}

export function employeeRow({ nik, name, role, shift, pin }: typeof OWNER) {
  const leads = role !== CASHIER.role
  return {
    store_id: SHOP.id,
    nik,
    name,
    role,
    shift,
    pin,
    can_void: leads,
    can_retur: leads,
    can_so: leads,
    can_financials: nik === OWNER.nik,
    can_blind_klerk: true,
    can_stock_mutation: leads,
    can_waste_stock: leads,
    can_manage_products: leads,
    can_manage_employees: nik === OWNER.nik,
    can_kasbon: leads,
    status: 'ACTIVE',
  }
}

export function productRow(product: Product, stock: number) {
  const { id, barcode, name, category, unit, costPrice, price, wholesale } = product
  const tiers = {
    priceB: wholesale?.price ?? 0,
    minQtyB: wholesale?.from ?? 0,
    priceC: 0,
    minQtyC: 0,
    priceA: price,
    unit,
    autoSwitchTier: Boolean(wholesale),
    hasWholesale: Boolean(wholesale),
    wholesaleBarcode: '',
  }
  return {
    id,
    store_id: SHOP.id,
    barcode,
    name,
    category,
    cost_price: costPrice,
    price,
    min_stock: STOCK_LOW,
    unit,
    description: `__TIER_META__:${JSON.stringify(tiers)}`,
    stock,
  }
}

export function saleRow(sale: Sale) {
  const { id, clerk, member, paymentMethod, tendered, total, cost } = sale
  return {
    id,
    ...moment(sale.at),
    cashier: clerk.name,
    cashier_nik: clerk.nik,
    shift: clerk.shift,
    terminal_id: 'K2',
    items: sale.lines.map(saleItem),
    subtotal: total,
    discount_amount: 0,
    grand_total: total,
    profit: total - cost,
    payment_method: paymentMethod,
    cash_tendered: tendered,
    change_amount: Math.max(0, tendered - total),
    member_id: member?.id ?? null,
    member_name: member?.name ?? null,
    member_phone: member?.phone ?? null,
    member_points: pointsOf(sale),
    points_redeemed: 0,
    point_discount: 0,
    payable_amount: total,
  }
}

function saleItem({ product, qty, price, tier }: SaleLine) {
  const { id, barcode, name, unit, costPrice } = product
  return { id, productId: id, barcode, name, unit, price, costPrice, qty, subtotal: price * qty, appliedTier: tier }
}

export function saleMovementRows(sale: Sale) {
  const note = `Penjualan POS ${sale.id}`
  return sale.lines.map(({ product, qty, price }, index) => ({
    id: `MUT-${sale.id}-OUT_SALE-${product.id}-${index}`,
    ...moment(sale.at),
    type: 'OUT_SALE',
    ...productColumns(product),
    qty: -qty,
    sell_price: price,
    note,
    reason: note,
    operator: sale.clerk.name,
  }))
}

export function memberRow({ id, name, phone }: Member, sales: Sale[]) {
  const own = sales.filter(({ member }) => member?.id === id)
  return {
    id,
    store_id: SHOP.id,
    phone,
    name,
    address: '',
    points: own.reduce((sum, sale) => sum + pointsOf(sale), 0),
    total_spend: own.reduce((sum, sale) => sum + sale.total, 0),
    created_at: own[0]?.at ?? new Date(),
  }
}

function pointsOf({ member, total }: Sale): number {
  return member ? Math.floor(total / SPEND_PER_POINT) : 0
}

/** The stock with which the shop opened. */
export function receiptRow({ at, lines }: Delivery) {
  const items = lines.map(({ product: { id, barcode, name, unit, costPrice }, qty }) => ({
    productId: id,
    barcode,
    name,
    unit,
    qty,
    costPrice,
    subtotal: qty * costPrice,
  }))
  return {
    id: receiptId(at),
    ...moment(at),
    supplier_name: 'PT Sumber Rejeki Grosir',
    invoice_no: receiptId(at),
    payment_type: 'TUNAI',
    note: 'Stok awal toko',
    operator: STORE_HEAD.name,
    items,
    total_items: items.length,
    total_qty: items.reduce((sum, { qty }) => sum + qty, 0),
    total_value: items.reduce((sum, { subtotal }) => sum + subtotal, 0),
  }
}

export function receiptMovementRows({ at, lines }: Delivery) {
  const note = `Penerimaan barang ${receiptId(at)}`
  return lines.map(({ product, qty }, index) => ({
    id: `MUT-${receiptId(at)}-${index}`,
    ...moment(at),
    type: 'IN_SUPPLIER',
    ...productColumns(product),
    qty,
    sell_price: product.price,
    note,
    reason: note,
    operator: STORE_HEAD.name,
  }))
}

function receiptId(at: Date): string {
  return `INV-${SHOP.id}-K2-${compactDate(at)}-00000001`
}

export function expenseRow(at: Date, category: string, amount: number, source: 'DRAWER' | 'OWNER', note: string) {
  return {
    id: `EXP-${SHOP.id}-K2-${compactDate(at)}-${String(amount).padStart(8, '0')}`,
    ...moment(at),
    category,
    amount,
    source,
    note,
    cashier: CASHIER.name,
    approver: source === 'OWNER' ? OWNER.name : STORE_HEAD.name,
    shift: CASHIER.shift,
    status: 'ACTIVE',
  }
}

export function kasbonRow({ id, at, member, clerk, total }: Sale) {
  return {
    id: id.replace('TRX', `KBN-${SHOP.id}`),
    ...moment(at),
    trx_id: id,
    member_id: member?.id,
    member_name: member?.name,
    member_phone: member?.phone,
    principal_amount: total,
    dp_amount: 0,
    due_date: localDate(startOfDay(at, 14)),
    note: '',
    status: 'OPEN',
    cashier: clerk.name,
    shift: clerk.shift,
    terminal_id: 'K2',
  }
}

function productColumns({ id, name, barcode, costPrice }: Product) {
  return { product_id: id, product_name: name, barcode, cost_price: costPrice }
}

function moment(at: Date) {
  return { store_id: SHOP.id, date: localDate(at), time: localTime(at), created_at: at.toISOString() }
}

function compactDate(at: Date): string {
  return localDate(at).replaceAll('-', '')
}
