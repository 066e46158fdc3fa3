/*
 * Runs the stock count of a list of products: it opens the dialog, switches between form and
 * history, and books the typed figures. The lines live in the list's own module, so they survive
 * closing the dialog. A save goes from saveVelSo, which asks for the right, to executeSaveVelSo,
 * which hands the entries to bookCounts and then drops the lines that were dealt with.
 * StockOpnameManager offers the same operations as one object.
 */
import { generateMillisecondId } from '../../domain/index.js'
import { registerDialogOpener } from '../../shell/dialogs/dialog_openers.js'
import { isShown } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, focusField, readText, selectTab, whileBusy, writeFields } from '../../shell/page_elements.js'
import { drawInPortions } from '../../shell/redraw.js'
import { type Guard, withRight } from '../../shell/rights.js'
import { actingCashier } from '../../store/state/acting_cashier.js'
import { pos } from '../../store/state/pos.js'
import { freshStock } from '../../sync/pull/other_tills.js'
import { signed } from '../common/stock_text.js'
import { closeSearch, isSearchSettled } from '../search/catalog_search.js'
import { shared, withSharedFields } from '../shared_fields.js'
import { bookCounts, countSave } from './book_counts.js'
import {
  addProductToDraft,
  adjustVelSoItemQty,
  countedLines,
  dropLines,
  linesOfNow,
  productOf,
  removeVelSoItem,
  renderVelSoItemsList,
  SEARCH,
  selectVelSoProduct,
  setVelSoItemQty,
  syncSoItemCardDom,
} from './count_list.js'
import { getDiffBadgeMeta, historyCards } from './count_markup.js'
import { type CountDifference, formerCounter, isCountMovement, type StockOpnameLine } from './count_rules.js'

const DIALOG = 'vel-modal-so'

const BOOK_COUNTS: Guard = {
  action: 'STOCK_OPNAME',
  prompt: 'Otorisasi Penyesuaian Fisik Stock Opname',
  refusal: 'Akses ditolak: penyesuaian Stock Opname memerlukan otorisasi Pejabat Toko.',
}

export function startCountDialog(): void {
  registerDialogOpener(DIALOG, initVelSoModal)
  document.addEventListener('keydown', ({ key, target }) => {
    // Listening on the document also covers cards that are drawn later. Enter after a figure leads
    // back to the search for the next product.
    if (key === 'Enter' && target instanceof Element && target.matches('.count-card input')) focusField(SEARCH)
  })
}

function initVelSoModal(): void {
  // Not awaited: the dialog opens at once with the stock known here.
  void freshStock()
  switchVelSoTab('form')
  // A product picked beforehand starts an empty list only; lines that are waiting stay as they
  // are.
  if (countedLines.length === 0 && shared.selectedSoProduct) addProductToDraft(shared.selectedSoProduct, true)
  closeSearch('so')
  writeFields({ [SEARCH]: '' })
  renderVelSoItemsList()
  warnOfFormerCounts()
}

/** The list outlives a change of cashier, and who saves it puts his name to every figure. */
function warnOfFormerCounts(): void {
  // One name for each line counted by someone else, so the length is the number of counts, while
  // the Set names each cashier once: two counts by one cashier give a 2 and a single name.
  const counters = linesOfNow().flatMap((line) => formerCounter(line, actingCashier().name) ?? [])
  if (counters.length === 0) return
  const names = [...new Set(counters)].join(', ')
  toast(`Daftar ini berisi ${counters.length} hitungan ${names}. Periksa sebelum disimpan atas nama Anda.`, 'warning')
}

/** Every pull calls this, also while hundreds of lines wait in the closed dialog, which is drawn when it opens. */
function updateVelSoDifference(): void {
  if (isShown(DIALOG)) renderVelSoItemsList()
}

function switchVelSoTab(tab = 'form'): void {
  selectTab('so', tab === 'form' ? 'form' : 'history')
  if (tab !== 'form') renderVelSoHistory()
}

function renderVelSoHistory(): void {
  drawInPortions(byId('so-history-container'), pos.mutations.filter(isCountMovement), historyCards)
}

async function saveVelSo(): Promise<void> {
  if (isSearchSettled('so')) await withRight(BOOK_COUNTS, executeSaveVelSo)
}

async function executeSaveVelSo(): Promise<void> {
  // Kept from before the waits: a line added while the save runs isn't in it, and so isn't dropped
  // below.
  const listed = countedLines
  const lines = listed.filter(productOf)
  const uncounted = lines.filter(({ entry }) => entry === null)
  if (lines.length === 0) return toast('Harap tambahkan minimal 1 produk ke daftar SO!', 'warning')
  const label = readText('so-notes') || (lines.length > 1 ? 'Stock opname multi-item' : 'Penyesuaian Fisik Rak')
  const idStem = generateMillisecondId('MUT')
  const isBooked = await whileBusy('btn-save-vel-so', 'Menyimpan...', () =>
    bookCounts({
      entries: lines.map(({ entry }) => entry),
      uncounted,
      // The entry's place in the list sets the ids under one stem apart: the third line ends in
      // -2. Entries are compared by identity, so details has to receive the very object that was
      // passed in.
      details: ({ product, difference, count }) => ({
        id: `${idStem}-${lines.findIndex(({ entry }) => entry === count)}`,
        note: `Stock Opname: ${signed(difference)} ${product.unit || 'PCS'} (${label})`,
      }),
      options: { operator: pos.currentUser?.name || 'Kasir' },
      nothingToDo: 'Stok fisik sudah sesuai dengan stok komputer. Tidak ada mutasi yang dibuat.',
      success: bookedText,
    }),
  )
  // False also when every count agreed or the user declined; the list and the note stay then.
  if (!isBooked) return
  // Otherwise opening the dialog with an empty list would add this product again.
  shared.selectedSoProduct = null
  writeFields({ 'so-notes': '' })
  // Emptied figures stay in the list, since they are yet to be counted.
  dropLines(listed.filter((line) => !uncounted.includes(line)))
  switchVelSoTab(countedLines.length > 0 ? 'form' : 'history')
}

function bookedText(booked: readonly CountDifference[]): string {
  const [only] = booked
  if (only && booked.length === 1) return `Hasil SO "${only.product.name}" disimpan! Stok kini: ${only.figure}.`
  return `Hasil SO untuk ${booked.length} produk berhasil disimpan!`
}

export const countOperations = {
  initVelSoModal,
  switchVelSoTab,
  renderVelSoHistory,
  selectVelSoProduct,
  adjustVelSoItemQty,
  setVelSoItemQty,
  removeVelSoItem,
  updateVelSoDifference,
  saveVelSo,
  executeSaveVelSo,
}

/** The count of a list of products as one object. */
export class StockOpnameManager {
  readonly addProductToDraft = addProductToDraft
  readonly getDiffBadgeMeta = getDiffBadgeMeta
  readonly syncSoItemCardDom = syncSoItemCardDom
  readonly renderVelSoItemsList = renderVelSoItemsList

  constructor() {
    withSharedFields(Object.assign(this, countOperations))
  }

  get soDraftItems(): readonly StockOpnameLine[] {
    return linesOfNow()
  }

  get isVelSoSaving(): boolean {
    return countSave.isRunning
  }
}
