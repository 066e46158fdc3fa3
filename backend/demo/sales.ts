/*
 * Invents the shop's sales from a seeded generator. Each day gets a number of sales at sorted
 * hours, and each sale its products, payment, clerk and perhaps a member. All draws come from one
 * generator in a fixed order, so a draw added or moved changes everything after it. Sales later
 * than now are dropped, and a few of the rest are then turned into credit.
 */
import { DAYS_AGO, dayAt, dayDigits, TILL, TILL_HOURS } from './calendar.js'
import type { Product } from './goods.js'

export interface Clerk {
  nik: string
  name: string
  role: string
  shift: string
}

export interface Member {
  id: string
  name: string
  phone: string
  address: string
  /** How often they come, compared with the others. */
  visits: number
}

export interface SaleLine {
  product: Product
  qty: number
  price: number
  tier: 'A' | 'B'
}

export interface Sale {
  id: string
  at: Date
  clerk: Clerk
  member: Member | undefined
  paymentMethod: string
  tendered: number
  lines: SaleLine[]
  total: number
  cost: number
}

interface Shop {
  products: Product[]
  members: Member[]
  morning: Clerk
  evening: Clerk
}

const { opens: OPENS, changes: CHANGES, closes: CLOSES } = TILL_HOURS
/** How many days ago a member bought on credit. */
const DAYS_OF_DEBTS = [12, 9, 6, 2]
const NOTES = [1000, 5000, 10_000, 50_000]
/**
 * Repeats are weights: five sales in eight are paid in cash.
 */
const PAYMENT_METHODS = ['CASH', 'CASH', 'CASH', 'CASH', 'CASH', 'QRIS', 'QRIS', 'TRANSFER']

/** Two weeks of sales up to now, a few of them on credit. The dice are loaded, so that fillings look alike. */
export function demoSales(shop: Shop, now: Date): Sale[] {
  const random = seededRandom(20_260_105)
  // Days are made whole and cut afterwards, so the hour of filling doesn't change how many numbers
  // are drawn.
  const sales = DAYS_AGO.flatMap((daysAgo) => salesOfDay(shop, now, daysAgo, random)).filter((sale) => sale.at <= now)
  // Takes the first sale to a member above 50,000 since the midnight of that day. It may fall on a
  // later day, and where there is none the shop simply has one debt fewer.
  const owed = DAYS_OF_DEBTS.map((daysAgo) =>
    sales.find(({ member, total, at }) => member && total > 50_000 && at > dayAt(now, daysAgo)),
  )
  return sales.map((sale) => (owed.includes(sale) ? { ...sale, paymentMethod: 'KASBON', tendered: 0 } : sale))
}

function salesOfDay(shop: Shop, now: Date, daysAgo: number, random: () => number): Sale[] {
  // Sunday is 0 and Saturday 6, and both leave no remainder.
  const isWeekend = dayAt(now, daysAgo).getDay() % 6 === 0
  const count = (isWeekend ? 32 : 24) + Math.floor(random() * 10)
  const hours = Array.from({ length: count }, () => OPENS + random() * (CLOSES - OPENS))
  // Sorting first makes the receipt numbers, which start at 1001, rise with the time.
  return hours.sort((a, b) => a - b).map((hour, index) => makeSale(shop, dayAt(now, daysAgo, hour), index, random))
}

function makeSale({ products, members, morning, evening }: Shop, at: Date, index: number, random: () => number): Sale {
  // A product stands in the list as many times as its demand, so an even pick favours the popular
  // ones.
  const wanted = products.flatMap((product) => Array<Product>(product.demand).fill(product))
  const regulars = members.flatMap((member) => Array<Member>(member.visits).fill(member))
  // One to five picks; the set drops repeats, so no product has two lines.
  const chosen = new Set(Array.from({ length: 1 + Math.floor(random() * 5) }).flatMap(() => pick(wanted, random)))
  const lines = [...chosen].map((product) => sellProduct(product, random))
  const total = lines.reduce((sum, line) => sum + line.price * line.qty, 0)
  const [paymentMethod = ''] = pick(PAYMENT_METHODS, random)
  // Cash is rounded up to whole notes: 23,500 in notes of 10,000 is tendered as 30,000. Otherwise
  // the note is the total itself, and the exact amount is tendered.
  const [note = total] = paymentMethod === 'CASH' ? pick(NOTES, random) : []
  return {
    id: `TRX-${TILL}-${dayDigits(at)}-${1001 + index}`,
    at,
    clerk: at.getHours() < CHANGES ? morning : evening,
    member: random() < 0.3 ? pick(regulars, random)[0] : undefined,
    paymentMethod,
    tendered: Math.ceil(total / note) * note,
    lines,
    total,
    cost: lines.reduce((sum, { product, qty }) => sum + product.costPrice * qty, 0),
  }
}

function sellProduct(product: Product, random: () => number): SaleLine {
  const { wholesale, price } = product
  if (wholesale && random() < 0.1) return { product, qty: wholesale.from, price: wholesale.price, tier: 'B' }
  const most = price < 6000 ? 4 : 2
  return { product, qty: 1 + Math.floor(random() * most), price, tier: 'A' }
}

/** One of a list, or none of an empty one. */
function pick<T>(list: T[], random: () => number): T[] {
  return list.slice(Math.floor(random() * list.length)).slice(0, 1)
}

/** Math.random cannot be seeded. */
function seededRandom(seed: number): () => number {
  let state = seed
  return () => {
    // The product stays far below 2^53, so the arithmetic is exact, and the result lies between 0
    // and 1 without reaching either.
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}
