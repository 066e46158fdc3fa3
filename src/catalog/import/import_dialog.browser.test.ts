/*
 * Runs the import dialog in a real page, from choosing a file to what the shop has stored
 * afterwards. Most tests open the dialog over a small known shop, let the preview appear, commit,
 * and then compare the forecast, the toast and the shelf. Others call the import directly, to test
 * it without the dialog or while other records come in. The later ones cover clearing, resetting,
 * approval by an official, packages without a connection, and the plain importer, which has
 * matching rules of its own.
 */
import { expect, test, vi } from 'vitest'
import { chooseFile } from '../../../test/support/files.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import {
  cashier,
  failNextWrite,
  gula,
  kopi,
  mie,
  owner,
  product,
  reloadShop,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import { pos } from '../../store/state/pos.js'
import fmcgCatalog from '../master/fmcg_catalog.js'
import { pullCatalog } from '../master/master_data_dialog.js'
import { applyProductsToStore } from './apply_import.js'
import { openImportModal } from './import_dialog.js'
import { productImportService } from './product_import_service.js'

const DIALOG = 'modal-import-products'
const COMMIT = 'btn-process-local-import'
const FILE = 'Barcode,Nama,Harga\n899003,Mie Baru,3600\n899002,Gula Lagi,16000\n777,Teh,2000'

/**
 * Kopi A (stock 12) and Mie C (100) are on offer. Gula is inactive with a stock of 1, so it shows
 * what happens to products that were switched off.
 */
async function openDialog() {
  await testShop({ user: owner, products: [kopi, mie, { ...gula, isActive: false }] })
  mountPage()
  await openImportModal()
}

/**
 * The file is read asynchronously; the commit button becomes visible only when the preview stands,
 * so callers may read the forecast right away.
 */
async function preview(text: string) {
  chooseFile('import-file-input', new File([text], 'barang.csv'))
  await expect.poll(() => isVisible(COMMIT)).toBe(true)
}

/**
 * Reads the shop after a reload, so it shows what was saved and not just what is in memory.
 * Inactive products are missing, and sorting makes the order of storage irrelevant.
 */
async function shelf(): Promise<string[]> {
  const { pos } = await reloadShop()
  return pos.products.flatMap((each) => (each.isActive ? `${each.name} ${each.priceA} x${each.stock}` : [])).sort()
}

// In FILE, 899003 is Mie C's barcode, 899002 that of the inactive Gula, and 777 is unknown. Gula
// counts as new although its row exists, hence 2 new and 1 updated or skipped. It returns with its
// stock of 1, except under replace_all, where all three start at 0 and Kopi A goes off the shelf.
test.each([
  [
    'update_keep_stock',
    '2 SKU baru (Stok 0), 1 SKU diperbarui (stok fisik toko tetap aman)',
    ['Gula Lagi 16000 x1', 'Kopi A 5000 x12', 'Mie Baru 3600 x100', 'Teh 2000 x0'],
  ],
  [
    'skip',
    '2 SKU baru (Stok 0), 1 duplikat dilewati',
    ['Gula Lagi 16000 x1', 'Kopi A 5000 x12', 'Mie C 3500 x100', 'Teh 2000 x0'],
  ],
  ['replace_all', '3 SKU baru (Stok 0)', ['Gula Lagi 16000 x0', 'Mie Baru 3600 x0', 'Teh 2000 x0']],
])('a file imported by the rule %s', async (rule, report, products) => {
  // Only replace_all asks; the other two rules import without a question.
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  await openDialog()
  click(`[name="import-conflict-mode"][value="${rule}"]`)
  await preview(FILE)
  expect(textOf('import-preview-forecast')).toBe(report)
  click(COMMIT)
  // Checked without waiting: the button has to show its busy label within the click itself.
  expect(textOf(COMMIT)).toBe('Mengimpor...')
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(toastText()).toBe(`✅ Berhasil Impor Master dari File: ${report}`)
  expect(await shelf()).toEqual(products)
  // Also holds for replace_all, which switches Kopi A off but keeps its record.
  expect((await stored('products')).map(({ id }) => id)).toContain(kopi.id)
})

test('the preview shows fifty rows as plain text, and is gone when the dialog opens again', async () => {
  await openDialog()
  const lines = Array.from({ length: 120 }, (_, index) => `<img src=x onerror=alert(1)> ${index},1000`)
  await preview(['Nama,Harga', ...lines].join('\n'))
  expect(textOf('import-preview-count')).toBe('120 Produk Siap Impor')
  // If the name were parsed as markup, the tag would become an element and be missing from the
  // text.
  expect(textOf('#import-preview-tbody tr')).toContain('<img src=x onerror=alert(1)>')
  // Fifty rows of goods are shown, so the 51st is the note about the other 120 - 50 = 70.
  expect(textOf('#import-preview-tbody tr:nth-child(51)')).toBe('... dan 70 produk lainnya siap diproses.')
  click('[data-pos-action="close-import-modal"]')
  await openImportModal()
  expect([isVisible('import-dropzone'), isVisible('import-preview-box')]).toEqual([true, false])
})

test('doubtful rows come first, marked, and stay out until their kind is switched on', async () => {
  await openDialog()
  // Susu and Roti have no price, and Teh Manis repeats the code of Teh. That leaves one row
  // without doubt.
  await preview('Kode,Nama,Harga\n1,Teh,2000\n2,Susu,\n1,Teh Manis,2500\n3,Roti,')
  expect(textOf('#import-preview-tbody tr')).toContain('Susu Tanpa harga jual')
  expect([textOf('import-preview-count'), textOf('import-preview-forecast')]).toEqual([
    '1 Produk Siap Impor',
    '1 SKU baru (Stok 0)',
  ])
  // Lets in both unpriced rows, 1 + 2 = 3. Teh Manis is doubtful for another reason and stays out,
  // as the shelf below shows.
  click('import-doubt-unpriced')
  expect(textOf('import-preview-forecast')).toBe('3 SKU baru (Stok 0)')
  click(COMMIT)
  await expect.poll(toastText).toContain('Berhasil Impor')
  expect(await shelf()).toEqual(['Kopi A 5000 x12', 'Mie C 3500 x100', 'Roti 0 x0', 'Susu 0 x0', 'Teh 2000 x0'])
})

test('a doubtful row shows what the shop has had, and is taken in alone', async () => {
  await openDialog()
  // The unit is a carton, and the prices are 12 and 24 times those of the shop's pieces: 60000
  // against 5000, and 84000 against 3500.
  await preview(
    `Kode,Nama,Satuan,Harga\n1,Teh,Pcs,2000\n${kopi.barcode},Kopi A,Krt,60000\n${mie.barcode},Mie C,Krt,84000`,
  )
  expect(textOf('#import-preview-tbody tr')).toContain('Rp 5.000 Rp 60.000')
  // Ticks Kopi A's row alone; Mie C is doubtful for the same reason and keeps its 3500.
  click('import-row-2')
  expect(textOf('import-preview-count')).toBe('2 Produk Siap Impor')
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(await shelf()).toEqual(['Kopi A 60000 x12', 'Mie C 3500 x100', 'Teh 2000 x0'])
  // The row says "Krt", but an existing product keeps its own unit.
  expect((await stored('products')).find(({ id }) => id === kopi.id)?.unit).toBe(kopi.unit)
})

// Each list holds two rows that may come in. "-" and "0" stand for no barcode, the line break
// belongs to a quoted name, and the TOTAL line is no product. In the split header, "Beli" and
// "Jual" stand one row lower, and Roti, with its code in exponent form, is not counted.
test.each([
  ['with marks for barcodes', 'Kode,Nama,Harga\n-,Teh,2000\n0,Susu,5000'],
  ['without barcodes', 'Nama,Harga\nTeh,2000\n"Kopi\nSusu",5000\nTOTAL,7000'],
  ['with a split header', 'Kode,Nama,Harga,\n,,Beli,Jual\nA1,Teh,1500,2000\n"8,99E+12",Roti,1,2\nA2,Susu,4000,5000'],
])('a list %s comes in as its preview says, and brings nothing new the second time', async (_, list) => {
  await openDialog()
  // The second round has to find the products of the first, by name where there is no barcode;
  // otherwise the shelf would grow beyond 2 + 2.
  for (const report of ['2 SKU baru (Stok 0)', '0 SKU baru (Stok 0), 2 SKU diperbarui (stok fisik toko tetap aman)']) {
    await openImportModal()
    await preview(list)
    expect(textOf('import-preview-forecast')).toBe(report)
    click(COMMIT)
    await expect.poll(() => isVisible(DIALOG)).toBe(false)
    expect(toastText()).toContain(report)
    expect(await shelf()).toHaveLength(4)
  }
})

test('a list that another till has brought in behind the open preview adds nothing', async () => {
  await openDialog()
  await preview('Nama,Harga\nTeh,2000')
  // Saved after the preview was made, which still takes Teh for new. The merge has to look at the
  // products as they are at the commit.
  await pos.saveRecords({ products: [product('TEH', { name: 'Teh', barcode: '', priceA: 2000 })] })
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(await shelf()).toHaveLength(3)
})

test('a product that comes in while a long import runs stays in the catalogue', async () => {
  await openDialog()
  // More than the 500 rows merged at once, so the import gives way in between and the other save
  // can get in.
  const rows = Array.from({ length: 1200 }, (_, index) => ({ barcode: `T${index}`, name: `Teh ${index}`, price: 2000 }))
  const imported = applyProductsToStore(rows)
  await new Promise((resume) => setTimeout(resume))
  await pos.saveRecords({ products: [product('ROTI', { name: 'Roti' })] })
  await imported
  // Kopi A, Mie C and the Roti that came in meanwhile.
  expect((await shelf()).filter((each) => !each.startsWith('Teh'))).toHaveLength(3)
})

test('two products of one name both come in, and are found again', async () => {
  await openDialog()
  for (const report of ['2 SKU baru (Stok 0)', '0 SKU baru (Stok 0), 2 SKU diperbarui']) {
    await openImportModal()
    await preview('Nama,Harga\nTeh,2000\nTeh,3500')
    // The switch is there only when the preview has such a doubt, so the click is optional.
    document.getElementById('import-doubt-namesake')?.click()
    click(COMMIT)
    await expect.poll(() => isVisible(DIALOG)).toBe(false)
    expect(toastText()).toContain(report)
    // The same after both rounds: each of the two rows has found its own product again, and
    // neither price has overwritten the other.
    expect(await shelf()).toEqual(['Kopi A 5000 x12', 'Mie C 3500 x100', 'Teh 2000 x0', 'Teh 3500 x0'])
  }
})

const { priceB, minQtyB } = mie

// A missing column and an empty cell both leave the wholesale price as it was. A price alone keeps
// the old minimum quantity and turns on automatic switching. Only a written 0 takes the wholesale
// price away, and the forecast warns of that.
test.each([
  ['nothing of them', 'Harga', '3600', { priceA: 3600, priceB, minQtyB }, ''],
  ['nothing of this one', 'Harga,Harga Grosir', '3600,', { priceA: 3600, priceB, minQtyB }, ''],
  ['only a price', 'Harga,Harga Grosir', '3500,3100', { priceB: 3100, minQtyB, autoSwitchTier: true }, ''],
  ['0', 'Harga,Harga Grosir', '3500,0', { priceB: 0 }, 'kehilangan harga grosir'],
])('wholesale prices where a list says %s', async (_, heads, figures, expected, warning) => {
  await openDialog()
  await preview(`Kode,Nama,${heads}\n${mie.barcode},Mie C,${figures}`)
  expect(textOf('import-preview-forecast')).toContain(warning)
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  const [stocked] = (await stored('products')).filter(({ id }) => id === mie.id)
  expect(stocked).toMatchObject(expected)
})

test('"Timpa Total" leaves a product whose row was left out', async () => {
  const confirm = vi.spyOn(window, 'confirm').mockReturnValue(true)
  await openDialog()
  click('[name="import-conflict-mode"][value="replace_all"]')
  // Kopi A at ten times its price is doubtful and stays out by default. Mie C isn't in the file at
  // all, so it is replaced, while Kopi A keeps both its price and its stock.
  await preview(`Kode,Nama,Harga\n${kopi.barcode},Kopi A,50000\n777,Teh,2000`)
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(confirm.mock.lastCall?.[0]).toContain('1 produk yang barisnya tidak ikut diimpor tetap ada.')
  expect(await shelf()).toEqual(['Kopi A 5000 x12', 'Teh 2000 x0'])
})

test("a catalog's piece doesn't take over a carton's barcode", async () => {
  // D24 belongs to Kopi A's carton. Taken as a piece's code, it would put a price of 1 on the
  // shelf, so the row is skipped.
  await testShop({ user: owner, products: [{ ...kopi, barcodeDus: 'D24' }] })
  mountPage()
  expect(await applyProductsToStore([{ barcode: 'D24', name: 'Kopi', price: 1 }])).toMatchObject({ skippedCount: 1 })
  expect(await shelf()).toEqual(['Kopi A 5000 x12'])
})

test('a deleted product comes back with its stock, by a file and by the built-in catalogue', async () => {
  // Bears the barcode of the first built-in article, so that pulling the catalogue finds this
  // product. It keeps its own name and price.
  const lama = product('Lama', { barcode: fmcgCatalog[0]?.barcode ?? '', priceA: 3000, stock: 7 })
  await testShop({ user: owner, products: [kopi, lama].map((each) => ({ ...each, isActive: false })) })
  mountPage()
  await applyProductsToStore([{ barcode: kopi.barcode, name: 'Kopi A', price: 5000 }])
  const pulling = pullCatalog()
  await answerConfirm('yes')
  await pulling
  expect((await shelf()).filter((each) => /^(Kopi A|Lama) /.test(each))).toEqual(['Kopi A 5000 x12', 'Lama 3000 x7'])
  // Coming back with the old stock is no movement, so the stock cards stay empty.
  expect(await stored('mutations')).toEqual([])
})

// Unlike a product that was merely switched off, one cleared with the whole catalogue has had its
// stock booked out, so it returns with 0.
test('after the whole catalogue was cleared, all begins with nothing, and the stock cards say so', async () => {
  vi.spyOn(window, 'confirm').mockReturnValue(true)
  const [listed] = fmcgCatalog
  await testShop({ user: owner, products: [kopi, product('Lama', { barcode: listed?.barcode ?? '', stock: 7 })] })
  mountPage()
  await openImportModal()
  click('[data-pos-action="clear-all-store-products"]')
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  await openImportModal()
  await preview(`Barcode,Nama,Harga\n${kopi.barcode},Kopi A,5000`)
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  const pulling = pullCatalog()
  await answerConfirm('yes')
  await pulling
  const revived = (await stored('products')).filter(({ name }) => ['Kopi A', 'Lama'].includes(name))
  expect(revived.map(({ isActive, stock }) => [isActive, stock])).toEqual([
    [true, 0],
    [true, 0],
  ])
  const movements = (await stored('mutations')).map(({ type, productName, qty }) => `${type} ${productName} ${qty}`)
  // Booked by the clearing, one for each product that had stock: -12 and -7. The imports
  // afterwards add no movements.
  expect(movements.sort()).toEqual(['ADJUST Kopi A -12', 'ADJUST Lama -7'])
})

test('a broken file and a refused write change nothing, and the rows can be tried again', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await openDialog()
  chooseFile('import-file-input', new File(['[{'], 'barang.json'))
  await expect.poll(toastText).toContain('Terjadi kegagalan saat memproses file: ')
  await preview(FILE)
  // Fails just one write, so the second click below can succeed with the same preview.
  failNextWrite()
  click(COMMIT)
  await expect.poll(toastText).toContain('tidak tersimpan')
  // Still Kopi A, Mie C and the inactive Gula; no row of the file got in.
  expect(await stored('products')).toHaveLength(3)
  click(COMMIT)
  await expect.poll(toastText).toContain('2 SKU baru')
})

test('who was let in by an official imports too, and nothing else, until the dialog closes', async () => {
  const { pos } = await testShop()
  mountPage()
  await openImportModal()
  await approveAs(owner)
  // The approval was given for the import; clearing asks for its own right and refuses.
  click('[data-pos-action="clear-all-store-products"]')
  await expect.poll(toastText).toContain('Akses ditolak')
  await preview(FILE)
  click(COMMIT)
  await expect.poll(toastText).toContain('Berhasil Impor')
  // The dialog has closed after the import and the approval is over, so a direct call adds
  // nothing.
  expect(await applyProductsToStore([{ name: 'Susu', price: 5000 }])).toMatchObject({ addedCount: 0 })

  await openImportModal()
  await approveAs(owner)
  await preview('Nama,Harga\nSusu,5000')
  // Another user signs in while the dialog is open. The approval must not pass to them, although
  // the preview is ready.
  pos.currentUser = { ...cashier, nik: '1009' }
  click(COMMIT)
  await expect.poll(toastText).toBe('Akses ditolak: impor produk memerlukan otorisasi Pejabat Toko.')
})

// With "no" the figures are what the shop pays: selling prices stay, and Susu, which has none,
// doesn't come in. With "yes" they replace the selling prices, 5000 by 3600 and 3500 by 2400.
test.each([
  ['no', 'Rp 3.500 Rp 3.600', ['Kopi A 5000 x12', 'Mie C 3500 x100']],
  ['yes', 'Rp 5.000 Rp 3.600', ['Kopi A 3600 x12', 'Mie C 2400 x100', 'Susu 4000 x0']],
] as const)('a supplier\'s list under "Harga" alone: selling prices? %s', async (answer, shown, products) => {
  await openDialog()
  chooseFile(
    'import-file-input',
    new File([`Kode,Nama,Harga\n${kopi.barcode},Kopi A,3600\n${mie.barcode},Mie C,2400\n77,Susu,4000`], 'a.csv'),
  )
  // The question comes before the preview, because the answer decides which field the column
  // fills.
  expect(await answerConfirm(answer)).toContain('lebih dekat ke harga beli')
  await expect.poll(() => isVisible(COMMIT)).toBe(true)
  expect(textOf('import-preview-tbody')).toContain(shown)
  // Lets in rows that would sell at a loss; the switch may be absent, depending on the answer.
  document.getElementById('import-doubt-loss')?.click()
  click(COMMIT)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(await shelf()).toEqual(products)
})

test('offline, a package comes from the built-in catalog and holds only its own goods', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await openDialog()
  click('import-tab-btn-cloud')
  click('[data-category="kesehatan"]')
  await expect.poll(toastText).toContain('Paket Obat Bebas & Farmasi: 60 SKU baru')
  // The mark leaves out the shop's own products, so only the package's rows are compared.
  const marked = (await stored('products')).filter(({ isMasterCatalog }) => isMasterCatalog)
  expect(marked.map(({ category }) => category)).toEqual(Array(60).fill('Kesehatan & Obat Bebas'))
})

test('resetting the stock asks first, and lasts', async () => {
  // The first question is answered with "no", later ones with "yes".
  vi.spyOn(window, 'confirm').mockReturnValueOnce(false).mockReturnValue(true)
  await openDialog()
  const reset = element('[data-pos-action="reset-all-product-stocks"]')
  click(reset)
  // Waits until the refused run has ended, as the button is busy until then.
  await expect.poll(() => reset.ariaBusy).toBe(null)
  expect(await stored('products')).toMatchObject([{ stock: 1 }, { stock: 12 }, { stock: 100 }])
  click(reset)
  await expect.poll(() => isVisible(DIALOG)).toBe(false)
  expect(await shelf()).toEqual(['Kopi A 5000 x0', 'Mie C 3500 x0'])
  const counts = (await stored('mutations')).map(({ type, qty, soData }) => [type, qty, soData?.counted])
  // The inactive Gula is reset as well, hence the -1. Arrays are sorted as text here, which puts
  // -100 before -12.
  expect(counts.sort()).toEqual([-1, -100, -12].map((qty) => ['ADJUST', qty, 0]))
})

test('the plain importer matches by barcode, then by name, never by a carton, and adds stock', async () => {
  // An inactive product of the same name stands before Kopi A, so a match by name has to prefer
  // the one on sale.
  const [namesake, carton] = [product('KOPI-LAMA', { name: 'Kopi A', isActive: false }), '18990010']
  const former = product('ROTI', { name: 'Roti', barcode: '7', isActive: false, stock: 9 })
  await testShop({ products: [namesake, { ...kopi, barcodeDus: carton }, former] })
  // "kopi a" finds Kopi A by name regardless of case, 12 + 3 = 15. Teh is new. X has no price and
  // the next row bears a carton's code, so both are skipped. Roti is found by barcode and comes
  // back on sale with 9 + 5 = 14.
  const rows = productImportService.parseCsv(
    `Barcode,Nama,Kategori,Modal,Jual,Stok\n,kopi a,,0,5500,3\n5,Teh,,1,2,4\n6,X\n${carton},Kopi dus,,1,2,1\n7,Roti,,1,2,5`,
  )
  expect(await productImportService.executeImport(rows)).toEqual({
    totalRows: 5,
    importedCount: 1,
    updatedCount: 2,
    skippedCount: 2,
    errors: [],
  })
  expect(await shelf()).toEqual(['Kopi A 5500 x15', 'Roti 2 x14', 'Teh 2 x4'])
})
