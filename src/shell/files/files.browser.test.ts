/*
 * Checks how files leave and enter the program: downloads by link, saves through the app's bridge,
 * workbooks written and read back, and pictures. Clicks on links are caught and their contents
 * kept in `downloads`, while toasts end in a spy, so a test can compare both the bytes and what
 * the user is told. Workbooks make the whole round trip through the real library. Mocks and
 * stubbed globals are undone after each test, or a bridge from one test would redirect the saves
 * of the next.
 */
import { CFB } from '@e965/xlsx'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { downloadFile } from './download_file.js'
import { readFileAsDataUrl } from './read_file.js'
import { exportWorkbookOr, readFirstSheet } from './spreadsheet.js'

const showToast = vi.fn()
let downloads: { name: string; file: Promise<Blob> }[]

beforeEach(() => {
  downloads = []
  showToast.mockClear()
  vi.stubGlobal('showToast', showToast)
  // The address is fetched within the click, because it is revoked two seconds later. A plain
  // `function` is needed to reach the link as `this`.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    downloads.push({ name: this.download, file: fetch(this.href).then((answer) => answer.blob()) })
  })
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * Fails unless there was exactly one download, so a file that is saved twice is noticed as well.
 */
async function downloaded(): Promise<Blob> {
  const [only, ...more] = downloads
  if (!only || more.length > 0) throw new Error(`${downloads.length} downloads.`)
  return only.file
}

/** Unlike `text()`, this keeps a byte-order mark. */
const exactText = async (file: Blob) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(await file.arrayBuffer())

const fromBase64 = (base64: string) => new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))])

/**
 * Call it before the download, since the bridge is looked up at each save. Any answer that doesn't
 * begin with "ERROR:" counts as saved.
 */
function insideApp(name = 'NativeFileBridge', answer = 'OK') {
  const save = vi.fn((_base64: string, _name: string, _type: string) => answer)
  vi.stubGlobal(name, { saveBase64FileToDownloads: save })
  return save
}

describe('downloadFile', () => {
  // The mark is added when missing, kept when present, and put in place of a data address's head,
  // whatever the case of its letters.
  test.each(['Café,1', '\ufeffCafé,1', 'DATA:text/csv;charset=utf-8,Café,1'])(
    '%j gets one byte-order mark',
    async (text) => {
      expect(downloadFile(text, ' a.csv ')).toBe(true)
      expect(await exactText(await downloaded())).toBe('\ufeffCafé,1')
      expect(downloads[0]?.name).toBe('a.csv')
      expect(showToast).toHaveBeenCalledWith('📥 Berhasil diunduh: a.csv', 'success')
    },
  )

  test('a blob goes out as it is and without a word, inside the app too', async () => {
    const save = insideApp()
    expect(downloadFile(new Blob(['{}'], { type: 'application/json' }))).toBe(true)
    expect(await exactText(await downloaded())).toBe('{}')
    expect(downloads[0]?.name).toMatch(/^Velmoran_\d+$/)
    expect([...save.mock.calls, ...showToast.mock.calls]).toEqual([])
  })

  // The cup lies outside Latin-1, where `btoa` would throw on the bare text; it works only on the
  // encoded bytes.
  test.each(['NativeFileBridge', 'NativeAppUpdater'])('%s gets the UTF-8 bytes', async (bridge) => {
    const save = insideApp(bridge)
    expect(downloadFile({ filename: 'a.csv', textContent: 'Café ☕' })).toBe(true)
    const [base64 = '', ...rest] = save.mock.lastCall ?? []
    expect([await exactText(fromBase64(base64)), ...rest]).toEqual(['\ufeffCafé ☕', 'a.csv', 'text/csv;charset=utf-8'])
    expect(showToast).toHaveBeenCalledWith('📥 Tersimpan di folder Download: a.csv', 'success', 4500)
    expect(downloads).toEqual([])
  })

  test('a save that the app refuses is a failure, and the user hears of it', () => {
    insideApp('NativeFileBridge', 'ERROR: disk full')
    expect(downloadFile({ filename: 'a.png', base64Data: 'AAAA' })).toBe(false)
    expect(showToast.mock.calls).toEqual([['Gagal menyimpan file: a.png', 'error']])
  })

  test('a browser saves no bare base64', () => {
    expect(downloadFile({ base64Data: 'AAAA' })).toBe(false)
    expect([...downloads, ...showToast.mock.calls]).toEqual([])
  })
})

describe('spreadsheets', () => {
  // Each value can go wrong in its own way: a leading zero lost, a text taken for a formula, a
  // price of 0 taken for an empty cell, and a key missing from the second row.
  const sheets = {
    Produk: [
      { Barcode: '0899123', Nama: '=Gula', Harga: 14_500 },
      { Barcode: '8991', Harga: 0 },
    ],
    Lain: [{ A: 1 }],
  }
  const cells = [
    ['Barcode', 'Nama', 'Harga'],
    ['0899123', '=Gula', 14_500],
    ['8991', '', 0],
  ]

  test('a workbook reads back as it was: texts as texts, numbers as numbers', async () => {
    const exportCsv = vi.fn()
    await exportWorkbookOr('p.xlsx', sheets, exportCsv)
    expect(await readFirstSheet(await downloaded())).toEqual({ rows: cells, others: ['Lain'] })
    expect(exportCsv).not.toHaveBeenCalled()
  })

  test('the app gets the same workbook', async () => {
    const save = insideApp()
    await exportWorkbookOr('p.xlsx', sheets, vi.fn())
    expect(await readFirstSheet(fromBase64(save.mock.lastCall?.[0] ?? ''))).toMatchObject({ rows: cells })
  })

  // An empty `utils` makes the first step of building the workbook throw. That is caught and
  // reported as false, which calls the CSV export.
  test("a page's own library comes first, and its failure ends in the CSV", async () => {
    vi.stubGlobal('XLSX', { utils: {} })
    const exportCsv = vi.fn()
    await exportWorkbookOr('p.xlsx', sheets, exportCsv)
    expect(exportCsv).toHaveBeenCalledOnce()
    expect(downloads).toEqual([])
  })

  // A sheet can have 1,048,576 rows and 16,384 columns. Reading stops after row 50,001, and rows
  // are built from existing cells rather than from the declared range, so three rows come back
  // each time.
  test.for([
    ['one cell at its far end', '<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>', 'A1:XFD1048576'],
    ['a cell in its last row', '<row r="1048576"><c r="A1048576"><v>1</v></c></row>', 'A1:C1048576'],
    ['all cells, but only by its own account', '', 'A1:XFD1048576'],
  ])('a small sheet with %s is read as a small one', async ([, row, range]) => {
    await exportWorkbookOr('p.xlsx', sheets, vi.fn())
    // An XLSX file is a zip, so the sheet's XML is taken out, changed and packed again to get a
    // file that the library wouldn't write by itself.
    const parts = CFB.read(new Uint8Array(await (await downloaded()).arrayBuffer()), { type: 'array' })
    const sheet = CFB.find(parts, '/xl/worksheets/sheet1.xml')
    if (!sheet) throw new Error('The workbook has no sheet.')
    const xml = new TextDecoder().decode(Uint8Array.from(sheet.content))
    const changed = xml.replace(/(<dimension ref=")[^"]*/, `$1${range}`).replace('</sheetData>', `${row}</sheetData>`)
    sheet.content = new TextEncoder().encode(changed)
    const file = new Blob([new Uint8Array(CFB.write(parts, { fileType: 'zip', type: 'array' }))])
    expect(await readFirstSheet(file)).toMatchObject({ rows: cells })
  })

  test('more rows than a till can take are refused', async () => {
    // With the head row these make 50,002. The reader takes in 50,001 of them, one above the
    // limit, which is enough to refuse the file.
    const rows = Array.from({ length: 50_001 }, (_, index) => ({ Barcode: index }))
    await exportWorkbookOr('p.xlsx', { Produk: rows }, vi.fn())
    await expect(readFirstSheet(await downloaded())).rejects.toThrow('lebih dari 50.000 baris')
  })

  test('a damaged workbook is refused', async () => {
    // The first four bytes are those of a zip, so the content looks like a workbook until it is
    // unpacked.
    await expect(readFirstSheet(new Blob(['PK\u0003\u0004 rusak']))).rejects.toThrow()
  })
})

test('a picture is read as a data address', async () => {
  expect(await readFileAsDataUrl(new Blob(['abc'], { type: 'image/png' }))).toBe('data:image/png;base64,YWJj')
})
