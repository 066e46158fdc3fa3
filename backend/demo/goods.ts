/** Name, unit, cost, price, how often it is bought, and for some the price from a larger quantity on. */
type Good = [string, string, number, number, number, { price: number; from: number }?]

/**
 * These two names are used on the shelf below as well, so a renamed product is still found by
 * whoever imports the constant. The sack has a demand of 0 and is therefore never picked for a
 * sale.
 */
export const BULK = 'Beras Medium Karung 25 kg'
export const REPACKED = 'Beras Medium Kiloan 1 kg'

/**
 * The order matters. Ids and barcodes are numbered by position across all the shelves, so a good
 * put in the middle renumbers those after it, and any change to the goods or their demand changes
 * which products the seeded sales pick.
 */
const SHELVES: Record<string, Good[]> = {
  'Mie Instan & Cepat Saji': [
    ['Indomie Goreng 85 g', 'Bks', 2800, 3500, 10, { price: 3100, from: 10 }],
    ['Indomie Soto Mie 70 g', 'Bks', 2700, 3300, 6, { price: 3000, from: 10 }],
    ['Indomie Kari Ayam 72 g', 'Bks', 2800, 3500, 5, { price: 3100, from: 10 }],
    ['Mie Sedaap Goreng 90 g', 'Bks', 2700, 3400, 7, { price: 3000, from: 10 }],
    ['Supermi Ayam Bawang 75 g', 'Bks', 2600, 3200, 3],
    ['Sarimi Isi 2 Ayam Kecap 125 g', 'Bks', 3900, 5000, 3],
    ['Pop Mie Ayam 75 g', 'Cup', 5000, 6500, 4],
  ],
  'Minuman Segar & Kopi': [
    ['Aqua 600 ml', 'Btl', 2700, 4000, 9, { price: 3500, from: 12 }],
    ['Le Minerale 600 ml', 'Btl', 2500, 3500, 6, { price: 3100, from: 12 }],
    ['Aqua Galon 19 L (isi ulang)', 'Galon', 18500, 22000, 4],
    ['Teh Pucuk Harum 350 ml', 'Btl', 3100, 4500, 7],
    ['Teh Botol Sosro 350 ml', 'Btl', 4000, 5500, 4],
    ['Pocari Sweat 500 ml', 'Btl', 6600, 8500, 2],
    ['Coca-Cola 390 ml', 'Btl', 5000, 6500, 3],
    ['Ultra Milk Cokelat 250 ml', 'Ktk', 6000, 7500, 4],
    ['Bear Brand 189 ml', 'Klg', 9300, 11500, 3],
    ['Kapal Api Special Mix 24 g', 'Sct', 1400, 2000, 8, { price: 1700, from: 10 }],
    ['Good Day Cappuccino 25 g', 'Sct', 2000, 2500, 5, { price: 2250, from: 10 }],
    ['Luwak White Koffie 20 g', 'Sct', 1500, 2000, 4],
  ],
  'Makanan Ringan & Biskuit': [
    ['Chitato Sapi Panggang 68 g', 'Bks', 9500, 12000, 3],
    ['Taro Net Seaweed 36 g', 'Bks', 4200, 5500, 3],
    ['Beng-Beng 20 g', 'Pcs', 1900, 2500, 6],
    ['Roma Kelapa 300 g', 'Bks', 8700, 11000, 3],
    ['Oreo Original 119 g', 'Bks', 8200, 10500, 3],
    ['Tango Wafer Cokelat 130 g', 'Bks', 8000, 10000, 2],
    ['Kacang Garuda Kulit 100 g', 'Bks', 8400, 10500, 2],
    ['SilverQueen Cashew 55 g', 'Pcs', 13500, 16500, 1],
    ['Sari Roti Tawar 370 g', 'Bks', 13200, 16000, 4],
  ],
  'Sembako & Bumbu Dapur': [
    ['Beras Ramos 5 kg', 'Sak', 68000, 75000, 3],
    [BULK, 'Sak', 310000, 335000, 0],
    [REPACKED, 'Bks', 12600, 14500, 2],
    ['MinyaKita 1 L', 'Bks', 14800, 16500, 6],
    ['Bimoli 2 L', 'Bks', 39000, 43500, 2],
    ['Gulaku Putih 1 kg', 'Bks', 16800, 19000, 5],
    ['Telur Ayam 1 kg', 'Kg', 26500, 30000, 6],
    ['Segitiga Biru 1 kg', 'Bks', 11500, 13500, 3],
    ['Garam Cap Kapal 250 g', 'Bks', 2600, 3500, 2],
    ['Kecap Bango 210 ml', 'Bks', 10800, 13000, 3],
    ['Royco Ayam 8 g', 'Sct', 420, 500, 7],
    ['Santan Kara 65 ml', 'Pcs', 3400, 4500, 3],
    ['Frisian Flag Kental Manis 370 g', 'Klg', 11200, 13500, 2],
    ['Gas LPG 3 kg (isi ulang)', 'Tabung', 19000, 22000, 5],
  ],
  'Perawatan Tubuh (Personal Care)': [
    ['Lifebuoy Merah 75 g', 'Pcs', 3600, 4500, 4],
    ['Pepsodent Putih 190 g', 'Pcs', 12800, 15500, 2],
    ['Sunsilk Hitam 10 ml', 'Sct', 800, 1000, 5],
    ['Rexona Men 45 ml', 'Btl', 16500, 20000, 1],
    ['Laurier Active Day 8 pcs', 'Bks', 6700, 8500, 2],
    ['Tisu Paseo 250 lembar', 'Bks', 12500, 15500, 2],
  ],
  'Kebersihan Rumah (Home Care)': [
    ['Rinso Anti Noda 770 g', 'Bks', 22500, 26000, 2],
    ['Daia Bunga 850 g', 'Bks', 16800, 19500, 3],
    ['Sunlight Jeruk Nipis 650 ml', 'Bks', 13400, 16000, 3],
    ['Molto Pewangi 20 ml', 'Sct', 800, 1000, 5],
    ['Wipol Cemara 750 ml', 'Bks', 14800, 17500, 1],
  ],
  'Kesehatan & Obat Bebas': [
    ['Tolak Angin Cair 15 ml', 'Sct', 3600, 4500, 4],
    ['Bodrex 4 tablet', 'Strip', 2400, 3500, 3],
    ['Promag 10 tablet', 'Strip', 7600, 9500, 1],
    ['Minyak Kayu Putih Cap Lang 60 ml', 'Btl', 23500, 27500, 1],
    ['Hansaplast 10 lembar', 'Bks', 5200, 7000, 1],
  ],
  'Lain-lain / ATK': [
    ['Buku Tulis Sidu 38 lembar', 'Pcs', 3300, 4500, 2],
    ['Pulpen Standard AE7', 'Pcs', 1700, 2500, 2],
    ['Baterai ABC AA 2 pcs', 'Bks', 5200, 7000, 1],
    ['Korek Api Gas Tokai', 'Pcs', 2400, 3500, 3],
  ],
}

/**
 * A good with its id, barcode and category filled in. Prices are for one unit. Demand is a weight
 * and not a quantity: a product with 10 is picked about twice as often as one with 5. Wholesale is
 * undefined for goods with a single price, and the code that sells or stores a product tests for
 * that.
 */
export interface Product {
  id: string
  barcode: string
  name: string
  category: string
  unit: string
  costPrice: number
  price: number
  demand: number
  wholesale: { price: number; from: number } | undefined
}

/**
 * Flattens the shelves before numbering, so the count runs on from one category to the next: the
 * first shelf holds seven goods, and the first drink gets 0008.
 */
export function demoProducts(storeId: string): Product[] {
  const goods = Object.entries(SHELVES).flatMap(([category, shelf]) => shelf.map((good) => ({ category, good })))
  return goods.map(({ category, good: [name, unit, costPrice, price, demand, wholesale] }, index) => {
    // The barcode needs exactly four digits here to reach its thirteen, which holds up to 9999
    // goods.
    const number = String(index + 1).padStart(4, '0')
    const id = `PRD-${storeId}-${number}`
    return { id, barcode: barcode(number), name, category, unit, costPrice, price, demand, wholesale }
  })
}

/**
 * The start of a name is enough, and the first match in shelf order wins: "Aqua" finds the 600 ml
 * bottle and not the gallon. An unknown name throws, so a misspelt one stops the fill instead of
 * leaving a document without its product.
 */
export function productNamed(products: Product[], name: string): Product {
  const product = products.find((each) => each.name.startsWith(name))
  if (!product) throw new Error(`The demo shop has no ${name}.`)
  return product
}

/** An EAN-13 code with its check digit. */
function barcode(number: string): string {
  const digits = `89970010${number}`
  // Digits at odd indexes weigh 3, the others 1. For 0001 the sum is 69 and the check digit 1,
  // which gives 8997001000011. For 0008 the sum is 90, where 10 - 0 would give two digits; the
  // last remainder turns that into 0.
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  return `${digits}${(10 - (sum % 10)) % 10}`
}
