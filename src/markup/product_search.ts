/*
 * Draws the fields that find a product by typing, from a list or by camera. Texts and ids stand in
 * two constant tables, and a caller names an entry by its key. The key is written into the data of
 * the buttons, so that one action can serve several fields. Both kinds of search end in the same
 * wrapper, which adds a visible label and a hidden box for results where the entry asks for them.
 */
import { type SafeHtml, safeHtml } from '../domain/index.js'
import { tellsMarkOf } from '../shell/marked_row.js'
import { type FieldOptions, iconButton, searchField } from './controls.js'

interface CatalogSearch {
  /**
   * Becomes the id of the input and the target of a visible label, so it has to be unique on the
   * page.
   */
  field: string
  label: string
  /** The label stands above the field; otherwise the heading around it says the same. */
  captioned?: boolean
  placeholder: string
  /**
   * The tooltip of the list button, while `listLabel` is the label handed to it.
   */
  list: string
  listLabel: string
  camera: string
}

/**
 * `satisfies` checks every entry against the interface and still keeps the literal keys, from
 * which `SearchContext` is derived. Annotated as a plain record, any string would pass as a
 * context.
 */
const CATALOG_SEARCHES = {
  lpb: {
    field: 'lpb-product-search',
    label: 'Scan atau cari barang yang datang',
    captioned: true,
    placeholder: 'Scan barcode / ketik nama produk masuk...',
    list: 'Tampilkan List Produk Toko',
    listLabel: 'Buka daftar produk',
    camera: 'Scan Barcode Kamera HP / Webcam',
  },
  products: {
    field: 'products-search-input',
    label: 'Cari produk',
    placeholder: 'Scan barcode / ketik nama produk...',
    list: 'Tampilkan Semua Produk',
    listLabel: 'Tampilkan semua produk',
    camera: 'Scan Barcode Kamera',
  },
  so: {
    field: 'so-product-search',
    label: 'Cari produk SO',
    placeholder: 'Tambah item SO: scan barcode atau ketik nama',
    list: 'Buka Daftar Produk untuk Ditambah ke SO',
    listLabel: 'Buka daftar produk',
    camera: 'Scan Barcode Rak Kamera',
  },
  waste: {
    field: 'waste-product-search',
    label: 'Produk rusak',
    captioned: true,
    placeholder: 'Scan barcode / ketik nama produk rusak...',
    list: 'Tampilkan List Produk Toko',
    listLabel: 'Tampilkan daftar produk',
    camera: 'Scan Barcode Kamera Barang Rusak',
  },
  'sup-return': {
    field: 'sup-return-product-search',
    label: 'Pilih produk diretur',
    captioned: true,
    placeholder: 'Scan barcode / ketik nama produk retur...',
    list: 'Tampilkan List Produk Toko',
    listLabel: 'Tampilkan daftar produk',
    camera: 'Scan Barcode Kamera Retur Supplier',
  },
  'repack-origin': {
    field: 'repack-origin-search',
    label: 'Produk asal',
    placeholder: 'Scan barcode bal / ketik live produk asal...',
    list: 'Pilih dari Katalog Bal Mentah',
    listLabel: 'Buka daftar produk',
    camera: 'Scan Barcode Kamera Bal',
  },
  'repack-target': {
    field: 'repack-target-search',
    label: 'Produk tujuan',
    placeholder: 'Scan barcode eceran / ketik live produk tujuan...',
    list: 'Pilih dari Katalog Eceran',
    listLabel: 'Buka daftar produk',
    camera: 'Scan Barcode Kamera Eceran',
  },
  'item-promo': {
    field: 'vel-dt-promo-search',
    label: 'Cari & Pilih Produk',
    captioned: true,
    placeholder: 'Ketik nama, scan barcode, atau buka daftar...',
    list: 'Tampilkan Daftar Produk Toko',
    listLabel: 'Buka daftar produk',
    camera: 'Scan Barcode Kamera HP / Webcam',
  },
} satisfies Record<string, CatalogSearch>

export type SearchContext = keyof typeof CATALOG_SEARCHES

/** Finds a product by typing, from the whole list or by camera; the context decides what a pick does. */
export function productSearch(context: SearchContext): SafeHtml {
  // The annotation widens the entry to the interface: some entries have no `captioned`, and the
  // narrower union would not let it be destructured.
  const search: CatalogSearch = CATALOG_SEARCHES[context]
  const { field: id, label, captioned, placeholder } = search
  const list = iconButton('list', search.listLabel, {
    title: search.list,
    click: 'toggle-logistics-catalog',
    data: { context },
  })
  // For `lpb` this is `lpb-search-dropdown`. The field and the results box have to get the same
  // id, or the field would refer to a list that is not there.
  const results = `${context}-search-dropdown`
  const field = searchField({
    id,
    label,
    placeholder,
    input: 'logistics-search',
    data: { context },
    attributes: tellsMarkOf(results),
    actions: safeHtml`${list}${catalogCamera(context, search.camera)}`,
  })
  // An empty caption draws no label; the text still reaches the field through its own `label`
  // option.
  return withResults(id, captioned ? label : '', field, results)
}

/** Scans a barcode for a context of the product search; the product form has this button and no search. */
export function catalogCamera(context: SearchContext | 'product-form', title: string): SafeHtml {
  return iconButton('camera', 'Scan barcode kamera', {
    title,
    click: 'trigger-logistics-camera-scan',
    data: { context },
  })
}

/**
 * `id` and `actions` are left out because `cameraSearch` sets them itself, from the key and from
 * the buttons.
 */
interface CameraSearch extends Omit<FieldOptions, 'id' | 'actions'> {
  label: string
  captioned?: boolean
  camera: string
  list?: SafeHtml
  results?: string
}

/**
 * The keys are the ids of the inputs. The list buttons in here are built once, when the module is
 * loaded, and reused in each drawing.
 */
const CAMERA_SEARCHES = {
  'so-search-input': {
    label: 'Cari produk',
    placeholder: 'Cari nama produk / barcode SO...',
    input: 'debounce-so-search',
    camera: 'Scan Barcode Kamera SO',
    list: iconButton('list', 'Lihat Seluruh Produk Toko', {
      click: 'clear-target-input',
      data: { 'target-id': 'so-search-input', 'after-clear': 'render-so', focus: true },
    }),
  },
  'legacy-lpb-product-search': {
    label: 'Produk (Ketik Nama / Scan Barcode PLU) *',
    captioned: true,
    placeholder: 'Ketik live nama produk / scan barcode...',
    input: 'lpb-product-search',
    attributes: { 'data-pos-keydown': 'lpb-product-search' },
    camera: 'Scan Barcode Produk dengan Kamera HP / Laptop',
    list: iconButton('list', 'Lihat Seluruh Katalog Produk Toko', { click: 'lpb-show-all-products' }),
    results: 'lpb-product-suggestions',
  },
  'repack-source-search': {
    label: 'Pilih Produk Asal (Bal/Dus/Karung):',
    captioned: true,
    placeholder: ' Ketik nama / scan barcode bal...',
    input: 'filter-repack-products',
    data: { 'repack-side': 'source' },
    camera: 'Scan Barcode Bahan Asal dengan Kamera HP / Laptop',
  },
  'legacy-repack-target-search': {
    label: 'Pilih Produk Hasil (Pcs/1kg/Eceran):',
    captioned: true,
    placeholder: ' Ketik nama / scan barcode kemasan...',
    input: 'filter-repack-products',
    data: { 'repack-side': 'target' },
    camera: 'Scan Barcode Produk Hasil dengan Kamera HP / Laptop',
  },
} satisfies Record<string, CameraSearch>

/** A search of the older stock dialogs: the camera writes the code into the field, which then filters as if typed. */
export function cameraSearch(targetId: keyof typeof CAMERA_SEARCHES): SafeHtml {
  // Takes out what is not an option of the field; the rest goes on to `searchField` as it is.
  // There `id` and `actions` follow the spread, so they would win over an entry's own.
  const { captioned, camera, list, results, ...field }: CameraSearch = CAMERA_SEARCHES[targetId]
  const scan = iconButton('camera', camera, { click: 'open-barcode-scanner', data: { 'target-id': targetId } })
  const search = searchField({ ...field, id: targetId, actions: safeHtml`${list ?? ''}${scan}` })
  return withResults(targetId, captioned ? field.label : '', search, results)
}

/**
 * The box starts empty and hidden, and the code that finds matches has to fill and show it. An
 * empty caption or a missing `results` leaves its part out.
 */
function withResults(id: string, caption: string, search: SafeHtml, results?: string): SafeHtml {
  return safeHtml`<div class="field product-search">
    ${caption ? safeHtml`<label for="${id}">${caption}</label>` : ''}${search}
    ${results ? safeHtml`<div id="${results}" class="search-results hidden" role="listbox"></div>` : ''}
  </div>`
}
