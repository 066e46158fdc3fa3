/**
 * Gives a product without a usable picture a drawn one, as an SVG data address. The words of its
 * category and name choose an entry of the table, the first that fits, or else a plain box. The
 * entry's colours and icon are then set into one common frame. The finished address is kept per
 * entry, so a long product list draws each kind once.
 */
interface Drawing {
  /** Words in the category, then in the name, that choose this drawing. */
  category: readonly string[]
  name: readonly string[]
  /**
   * The background runs from this colour at the top left to the next one at the bottom right.
   */
  from: string
  to: string
  stroke: string
  circle: string
  /**
   * SVG elements on a grid of 24 by 24. Drawn at double size from 36, they reach 36 + 2 × 24 = 84,
   * which leaves 36 on either side of the 120 wide picture.
   */
  icon: string
}

/** In the order in which they are tried. */
const DRAWINGS: Readonly<Record<string, Drawing>> = {
  mie: {
    category: ['mie'],
    name: ['indomie', 'sedaap', 'pop mie', 'sarden', 'bihun'],
    from: '#FFFDF9',
    to: '#F5EFE6',
    stroke: '#92400E',
    circle: 'rgba(217,119,6,0.08)',
    icon: '<path d="M3 12h18a9 9 0 0 1-6 8.5H9A9 9 0 0 1 3 12z"/><path d="M8 9c-1-1.5 1-2.5 0-4M12 9c-1-1.5 1-2.5 0-4M16 9c-1-1.5 1-2.5 0-4"/>',
  },
  minuman: {
    category: ['minum', 'kopi'],
    name: ['aqua', 'teh', 'susu', 'kopi', 'soda', 'cola'],
    from: '#FAFBFD',
    to: '#EDF2F7',
    stroke: '#1E3A5F',
    circle: 'rgba(37,99,235,0.07)',
    icon: '<path d="M10 2h4v4l2 3v11a2 2 0 0 1-2 2h-4a2 2 0 0 1-2-2V9l2-3z"/><path d="M8 12h8M8 17h8"/>',
  },
  snack: {
    category: ['snack', 'makan', 'biskuit', 'keripik', 'kue'],
    name: ['chitato', 'oreo', 'wafer'],
    from: '#FFFDFB',
    to: '#F5EFEA',
    stroke: '#9A3412',
    circle: 'rgba(234,88,12,0.08)',
    icon: '<path d="M5 3h14l-1 4.5v9L19 21H5l1-4.5v-9z"/><path d="M6 7h12M6 17h12"/><circle cx="12" cy="12" r="2.5"/>',
  },
  sembako: {
    category: ['sembako', 'bumbu', 'dapur'],
    name: ['beras', 'minyak', 'gula', 'terigu', 'garam'],
    from: '#FAFDFB',
    to: '#EDF4F0',
    stroke: '#065F46',
    circle: 'rgba(4,120,87,0.08)',
    icon: '<path d="M4 8h16l-1.2 12a1.5 1.5 0 0 1-1.5 1.3H6.7A1.5 1.5 0 0 1 5.2 20z"/><path d="M8.5 11V6.5a3.5 3.5 0 0 1 7 0V11"/>',
  },
  perawatan: {
    category: ['tubuh', 'personal', 'mandi'],
    name: ['sabun', 'shampo', 'pepsodent', 'rexona'],
    from: '#FCFBFD',
    to: '#F2EFF6',
    stroke: '#581C87',
    circle: 'rgba(147,51,234,0.07)',
    icon: '<rect x="6" y="10" width="12" height="12" rx="2.5"/><path d="M9.5 10V7h5v3M12 7V3H7.5"/>',
  },
  kebersihan: {
    category: ['bersih', 'rumah', 'home'],
    name: ['rinso', 'sunlight', 'soklin', 'wipol', 'baygon'],
    from: '#FAFDFD',
    to: '#ECF4F4',
    stroke: '#115E59',
    circle: 'rgba(13,148,136,0.08)',
    icon: '<path d="M10 5l1.8 5.2L17 12l-5.2 1.8L10 19l-1.8-5.2L3 12l5.2-1.8z"/><path d="M18 3l.8 2.2L21 6l-2.2.8L18 9l-.8-2.2L15 6l2.2-.8z"/>',
  },
  kesehatan: {
    category: ['sehat', 'obat', 'farmasi'],
    name: ['bodrex', 'tolak angin', 'kayu putih', 'vitamin', 'tablet'],
    from: '#FFFCFC',
    to: '#F6EEEE',
    stroke: '#9F1239',
    circle: 'rgba(179,32,42,0.08)',
    icon: '<rect x="4" y="4" width="16" height="16" rx="4"/><path d="M12 8v8M8 12h8"/>',
  },
}

/**
 * Its word lists are empty, so it can't fit by a word and is reached only as the fallback.
 */
const BOX: Drawing = {
  category: [],
  name: [],
  from: '#FFFFFF',
  to: '#F1F1F1',
  stroke: '#242424',
  circle: 'rgba(36,36,36,0.06)',
  icon: '<path d="M12 2.5l8.5 4.75v9.5L12 21.5l-8.5-4.75v-9.5z"/><path d="M3.5 7.25L12 12l8.5-4.75M12 12v9.5"/>',
}

/**
 * Keyed by the drawing object itself, not by product, so it holds eight entries at most: seven
 * kinds and the box.
 */
const drawn = new Map<Drawing, string>()

/** The picture to show for a product: its own, or a drawing of its kind. */
export function getProductImageSrc(product?: { image?: unknown; category?: unknown; name?: unknown } | null): string {
  const image = product?.image
  // Blank text and the words "null" and "undefined", as left by an empty value turned into text,
  // count as no picture. So does a blob address with the origin "null".
  const isUsable =
    typeof image === 'string' && !['', 'null', 'undefined'].includes(image.trim()) && !image.startsWith('blob:null')
  return isUsable ? image : getProductThumbnailSvg(product?.category, product?.name)
}

export function getProductThumbnailSvg(category?: unknown, name?: unknown): string {
  // Missing values become empty text, in which no word is found. Lower case matches the table's
  // words, so "Indomie Goreng" finds "indomie".
  const drawing = chooseDrawing(String(category || '').toLowerCase(), String(name || '').toLowerCase())
  const known = drawn.get(drawing)
  if (known) return known
  // The colours contain "#", which would begin a fragment and cut the address short if it weren't
  // encoded.
  const address = `data:image/svg+xml;utf8,${encodeURIComponent(draw(drawing))}`
  drawn.set(drawing, address)
  return address
}

function chooseDrawing(category: string, name: string): Drawing {
  const fits = (drawing: Drawing) =>
    drawing.category.some((word) => category.includes(word)) || drawing.name.some((word) => name.includes(word))
  // Object.values keeps the order of the table, so an earlier kind wins even by name against a
  // later one by category. Words match inside longer ones: "makanan ringan" contains "makan" and
  // gets the snack drawing. A new entry or a short word can thus take products away from the kinds
  // below it.
  return Object.values(DRAWINGS).find(fits) ?? BOX
}

function draw({ from, to, stroke, circle, icon }: Drawing): string {
  // Only constants of the table are set in here; a product's text chooses the drawing but doesn't
  // become part of the markup. The gradient's id can be the same in each drawing, because each is
  // a document of its own.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="120" viewBox="0 0 120 120"><defs><linearGradient id="g" x1="0%" y1="0%" x2="100%" y2="100%"><stop offset="0%" stop-color="${from}"/><stop offset="100%" stop-color="${to}"/></linearGradient></defs><rect width="120" height="120" rx="20" fill="url(#g)"/><circle cx="60" cy="60" r="30" fill="${circle}"/><g transform="translate(36 36) scale(2)" fill="none" stroke="${stroke}" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">${icon}</g></svg>`
}
