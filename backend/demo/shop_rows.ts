/*
 * Turns employees, products, sales and members into table rows. These are plain conversions, apart
 * from the points, which sale and member rows work out by the same function so that a member's
 * balance equals the sum of the sales.
 */
import { moment, TILL } from './calendar.js'
import type { Product } from './goods.js'
import type { Member, Sale, SaleLine } from './sales.js'
import { CASHIER, OWNER, SHOP } from './shop.js'

/* The shop's people, goods and sales as rows of the primary endpoint, as a till would send them. */

const SPEND_PER_POINT = 200
const STOCK_LOW = 5

export function employeeRow({ nik, name, role, shift, pin }: typeof OWNER) {
  // Everyone but the cashier gets the leading rights; finances and employees are left to the
  // owner, who is told by nik.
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
  // The tier prices have no columns and travel as JSON in the description. The backup finds them
  // by the prefix and reads to the end of the line, so the text must stay on one line. A tier that
  // isn't offered has price and quantity 0.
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

/**
 * There are no discounts, so subtotal, grand total and payable amount are equal. A credit sale
 * tenders 0, and without the lower limit its change would be negative.
 */
export function saleRow(sale: Sale) {
  const { id, clerk, member, paymentMethod, tendered, total, cost } = sale
  return {
    id,
    ...moment(sale.at),
    cashier: clerk.name,
    cashier_nik: clerk.nik,
    shift: clerk.shift,
    terminal_id: TILL,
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

export function saleItem({ product, qty, price, tier }: SaleLine) {
  const { id, barcode, name, unit, costPrice } = product
  return { id, productId: id, barcode, name, unit, price, costPrice, qty, subtotal: price * qty, appliedTier: tier }
}

export function memberRow({ id, name, phone, address }: Member, sales: Sale[]) {
  // The sales come oldest first, so own[0] below is the member's first purchase and dates the
  // membership. Credit purchases count towards spending and points too.
  const own = sales.filter(({ member }) => member?.id === id)
  return {
    id,
    store_id: SHOP.id,
    phone,
    name,
    address,
    points: own.reduce((sum, sale) => sum + pointsOf(sale), 0),
    total_spend: own.reduce((sum, sale) => sum + sale.total, 0),
    created_at: own[0]?.at ?? new Date(),
  }
}

/**
 * Part points are lost on each sale: 23,500 gives 117. A sale without a member gives 0.
 */
function pointsOf({ member, total }: Sale): number {
  return member ? Math.floor(total / SPEND_PER_POINT) : 0
}
