import type { WorkBook } from '@e965/xlsx'
import { toast } from '../notices/toast.js'
import { spreadsheetLibrary } from './spreadsheet_library.js'

/** Of the three contents, the first that can be saved counts. */
export interface FileDownloadRequest {
  filename?: string | undefined
  mimeType?: string | undefined
  workbook?: WorkBook
  /** Gets a byte-order mark, without which spreadsheet programs misread a CSV's accents. */
  textContent?: string
  /** Can be saved by the Android app only. */
  base64Data?: string
}

/** The Android app's way into the Download folder; its web view ignores download links. */
export interface FileBridge {
  /** An answer that begins with "ERROR:" is a failure. */
  saveBase64FileToDownloads?: (base64: string, filename: string, mimeType: string) => string | undefined
}

declare global {
  var NativeFileBridge: FileBridge | undefined
}

const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
const CSV_TYPE = 'text/csv;charset=utf-8'
const BYTE_ORDER_MARK = '\ufeff'
const LINK_LIFE_MS = 2000
const BASE64_PORTION = 30_000

/**
 * Hands a file to the user and says so; false when nothing was saved.
 * A blob goes out as it is: by a link, without byte-order mark and without a toast.
 */
export function downloadFile(data: string | Blob | FileDownloadRequest, filename?: string, mimeType?: string): boolean {
  if (typeof data === 'string') return saveRequest({ textContent: data, filename, mimeType })
  if (!(data instanceof Blob)) return saveRequest(data)
  clickLink(new Blob([data], { type: mimeType || data.type || 'application/octet-stream' }), nameOrDefault(filename))
  return true
}

/** A text's UTF-8 bytes, as `base64Data` takes them. */
export function textToBase64(text: string): string {
  const bytes = new TextEncoder().encode(text)
  let encoded = ''
  // In portions, each a multiple of three bytes: a backup has many millions.
  for (let at = 0; at < bytes.length; at += BASE64_PORTION) {
    encoded += btoa(String.fromCharCode(...bytes.subarray(at, at + BASE64_PORTION)))
  }
  return encoded
}

function saveRequest({ filename, mimeType, workbook, textContent, base64Data }: FileDownloadRequest): boolean {
  const name = nameOrDefault(filename)
  const library = spreadsheetLibrary()
  const bridge = fileBridge()
  if (workbook && library) {
    const write = (type: 'base64' | 'array') => library.write(workbook, { bookType: 'xlsx', type, compression: true })
    return bridge ? saveInApp(bridge, write('base64'), name, XLSX_TYPE) : saveInBrowser(write('array'), name, XLSX_TYPE)
  }
  if (typeof textContent === 'string') {
    const [text, type] = [withByteOrderMark(textContent), mimeType || CSV_TYPE]
    return bridge ? saveInApp(bridge, textToBase64(text), name, type) : saveInBrowser(text, name, type)
  }
  return base64Data && bridge ? saveInApp(bridge, base64Data, name, mimeType || 'application/octet-stream') : false
}

function nameOrDefault(filename = ''): string {
  return filename.trim() || `Velmoran_${Date.now()}`
}

function withByteOrderMark(content: string): string {
  const text = content.replace(/^data:text\/csv;charset=utf-8,/i, '')
  return text.startsWith(BYTE_ORDER_MARK) ? text : BYTE_ORDER_MARK + text
}

export function fileBridge(): FileBridge | undefined {
  return [globalThis.NativeFileBridge, globalThis.NativeAppUpdater].find((bridge) => bridge?.saveBase64FileToDownloads)
}

function saveInApp(bridge: FileBridge, base64: string, name: string, type: string): boolean {
  try {
    const answer = bridge.saveBase64FileToDownloads?.(base64, name, type)
    if (answer?.startsWith('ERROR:')) throw new Error(answer)
  } catch (error) {
    console.warn('[Download]', error)
    toast(`Gagal menyimpan file: ${name}`, 'error')
    return false
  }
  toast(`📥 Tersimpan di folder Download: ${name}`, 'success', 4500)
  return true
}

function saveInBrowser(content: BlobPart, name: string, type: string): true {
  clickLink(new Blob([content], { type }), name)
  toast(`📥 Berhasil diunduh: ${name}`)
  return true
}

function clickLink(file: Blob, name: string): void {
  const address = URL.createObjectURL(file)
  // Not put into the page, whose own listeners would take the click for the user's.
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
  setTimeout(() => URL.revokeObjectURL(address), LINK_LIFE_MS)
}
