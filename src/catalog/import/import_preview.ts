import { byId, readChoice, renderInto, setDisabled, setShown, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { doubtSwitches, previewRows } from './import_markup.js'
import { type ReviewedRow, reviewRows } from './import_review.js'
import type { ProductImportRow } from './import_row.js'
import { importForecast, keptProducts } from './import_rules.js'

export const COMMIT = 'btn-process-local-import'

let listed: readonly ProductImportRow[] = []
let reviewed: readonly ReviewedRow[] = []
let reviewedAt = 0
/** The positions of the doubtful rows that the user takes in all the same. */
const taken = new Set<number>()

export function renderImportPreview(rows: readonly ProductImportRow[]): void {
  listed = rows
  taken.clear()
  review()
  renderInto('import-preview-tbody', previewRows(reviewed))
  renderInto('import-preview-doubts', doubtSwitches(reviewed))
  updateImportForecast()
  setShown('import-dropzone', false)
  setShown('import-preview-box', true)
  byId('import-preview-box').scrollIntoView({ block: 'start' })
}

/** While the preview stands open, the sync may bring the same goods from another till. */
export function reviewNewProducts(): void {
  if (reviewedAt !== pos.revisionOf('products')) review()
}

function review(): void {
  reviewedAt = pos.revisionOf('products')
  reviewed = reviewRows(listed, pos.products)
}

/** Switches a doubtful row, or all rows of a doubt, also those that a long preview doesn't show. */
export function takeImportRows(position: number, doubt: string, isTaken: boolean): void {
  for (const row of reviewed.filter((each) => each.doubt && (each.position === position || each.doubt === doubt))) {
    if (isTaken) taken.add(row.position)
    else taken.delete(row.position)
  }
  const isWhole = (kind: string) => reviewed.every((each) => each.doubt !== kind || taken.has(each.position))
  for (const box of byId('import-preview-box').querySelectorAll<HTMLInputElement>('input[role="switch"]')) {
    const { doubt: kind, position: row } = box.dataset
    box.checked = kind ? isWhole(kind) : taken.has(Number(row))
  }
  updateImportForecast()
}

/** Says what the chosen rows will do under the chosen rule. */
export function updateImportForecast(): void {
  const { rows, leftOut } = chosenRows()
  const mode = importMode()
  const products = mode === 'replace_all' ? keptProducts(pos.products, leftOut, rows) : pos.products
  writeText('import-preview-count', `${rows.length} Produk Siap Impor`)
  writeText('import-preview-forecast', importForecast(rows, mode, products))
  setDisabled(COMMIT, rows.length === 0)
}

export function clearImportPreview(): void {
  listed = []
  reviewed = []
  setShown('import-dropzone', true)
  setShown('import-preview-box', false)
  setDisabled(COMMIT, true)
}

export interface ChosenRows {
  /** Those without a doubt, and those whose doubt the user has waved through. */
  rows: ProductImportRow[]
  leftOut: ProductImportRow[]
}

export function chosenRows(): ChosenRows {
  const isChosen = ({ doubt, position }: ReviewedRow) => !doubt || taken.has(position)
  const rows = reviewed.filter(isChosen).map(({ row }) => row)
  return { rows, leftOut: reviewed.filter((each) => !isChosen(each)).map(({ row }) => row) }
}

export function importMode(): string {
  return readChoice('import-conflict-mode')
}
