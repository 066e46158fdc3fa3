import { ONE_THIRD, SHELVES, type Shelf } from './fmcg_shelves.js'

export interface FmcgCatalogEntry {
  id: string
  barcode: string
  name: string
  category: string
  costPrice: number
  price: number
  stock: number
  minStock: number
  unit: string
}

type Goods = Pick<FmcgCatalogEntry, 'name' | 'category' | 'costPrice' | 'price' | 'unit'>
type Run = Partial<Record<keyof typeof SHELVES, number>>

/** How many goods each stretch of ids takes from the shelves, which alternate in it. The best sellers come first. */
const RUNS: readonly Run[] = [
  { noodles: 10 },
  { drinks: 18 },
  { staples: 10 },
  { snacks: 10 },
  { household: 6 },
  { bodyCare: 6 },
  { drinks: 7, household: 1, bodyCare: 6, medicine: 24, sundries: 2 },
  { noodles: 1, drinks: 19, staples: 32, snacks: 27, household: 33, bodyCare: 82, medicine: 36, sundries: 262 },
  { noodles: 25, drinks: 40, staples: 36, snacks: 50 },
  { drinks: 13, staples: 3, snacks: 9, household: 132, bodyCare: 93, sundries: 67 },
]

/** One of each family first, then their seconds: a package of the first hundred then fills a whole small shop. */
function goodsOf(shelf: Shelf): Goods[] {
  const families = shelf.families.trim().split('\n')
  return inOrderOf(families.flatMap((family) => membersOf(family, shelf).map((goods, rank) => ({ goods, rank }))))
}

function membersOf(family: string, { category, markup, unit: shelfUnit }: Shelf): Goods[] {
  const [brand, variants = '', sizes = '', unit = shelfUnit] = family.split('|').map((part) => part.trim())
  return sizes.split(', ').flatMap((sizeAndPrice) => {
    const size = sizeAndPrice.split(' ')
    const hundreds = Number(size.pop())
    const cost = markup === ONE_THIRD ? Math.round(hundreds * 0.75) : Math.floor(hundreds / (1 + markup))
    return variants.split(', ').map((variant) => {
      const name = [brand, variant, ...size].filter(Boolean).join(' ')
      return { name, category, costPrice: cost * 100, price: hundreds * 100, unit }
    })
  })
}

function inOrderOf(ranked: { goods: Goods; rank: number }[]): Goods[] {
  return ranked.sort((a, b) => a.rank - b.rank).map(({ goods }) => goods)
}

function dealRuns(): Goods[] {
  const left = new Map(Object.entries(SHELVES).map(([name, shelf]) => [name, goodsOf(shelf)]))
  const take = ([name, count]: [string, number]) =>
    (left.get(name)?.splice(0, count) ?? []).map((goods, index) => ({ goods, rank: (index + 0.5) / count }))
  return RUNS.flatMap((run) => inOrderOf(Object.entries(run).flatMap(take)))
}

/** The check digit is wrong on purpose: no real pack has such a code, so none is ever sold as one of these. */
function barcodeOf(number: number): string {
  const digits = `899${100_000_000 + ((number * 7_368_787) % 900_000_000)}`
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 === 0 ? 1 : 3), 0)
  return `${digits}${(15 - (sum % 10)) % 10}`
}

const fmcgCatalog: readonly Readonly<FmcgCatalogEntry>[] = dealRuns().map(({ unit, ...goods }, index) => ({
  id: `FMCG-${String(index + 1).padStart(4, '0')}`,
  barcode: barcodeOf(index + 1),
  ...goods,
  stock: 0,
  minStock: 5,
  unit,
}))

export default fmcgCatalog
