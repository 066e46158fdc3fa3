/*
 * Fills the repack form, reads it back as a draft and draws the forecast beside it. What is chosen
 * lives in the page's fields, and the draft is built from them anew at each use. A change of list
 * takes one path: the options are drawn, the function for that side writes its badges, and the
 * preview then writes the warning and the expected figures. Nothing here changes stock or saves.
 */
import {
  findProduct,
  formatRupiah,
  joinSafeHtml,
  type ProductRecord,
  plainQuantity,
  safeHtml,
} from '../../domain/index.js'
import { type Choice, selectChoice } from '../../markup/controls.js'
import { costRight, mask } from '../../markup/masked_money.js'
import {
  byId,
  readNumber,
  readText,
  renderInto,
  setShown,
  setTone,
  writeFields,
  writeText,
} from '../../shell/page_elements.js'
import { drawOptions } from '../../shell/redraw.js'
import { hasRight } from '../../shell/rights.js'
import { pos } from '../../store/state/pos.js'
import { sortedByName } from '../search/search_rules.js'
import { costOf, stockChange } from './repack_markup.js'
import type { Batch } from './repack_rules.js'
import { type BatchDraft, filteredChoice, isComplete, prospectOf, warningOf } from './workbench_rules.js'

interface ProductList {
  id: string
  prompt: string
}

const SOURCES = { id: 'repack-source-select', prompt: '-- Pilih Produk Asal (Bahan Baku / Bal / Dus) --' }
const TARGETS = { id: 'repack-target-select', prompt: '-- Pilih Produk Tujuan (Hasil Repack / Pcs) --' }

/** Thousands of choices, drawn anew at each letter, would hold up the typing. */
const MOST_MATCHES = 200

/**
 * An empty selection gives undefined, and a quantity field without a number counts as 0, which
 * isComplete rejects. A negative packaging cost is raised to 0, so it cannot lower the cost of the
 * packs.
 */
export function readDraft(): BatchDraft {
  return {
    source: chosenIn(SOURCES),
    target: chosenIn(TARGETS),
    sourceQty: readNumber('repack-source-qty') ?? 0,
    targetQty: readNumber('repack-target-qty') ?? 0,
    packagingCost: Math.max(0, readNumber('repack-packaging-cost') ?? 0),
  }
}

/** The cost rule keeps its choice: a shop works by one. */
export function resetRepackForm(sourceId = ''): void {
  setShown('repack-success-card', false)
  setShown('repack-main-form-card', true)
  // With 1 and 10 as starting quantities, a forecast appears as soon as both products are chosen.
  writeFields({
    'repack-source-search': '',
    'legacy-repack-target-search': '',
    'repack-source-qty': 1,
    'repack-target-qty': 10,
    'repack-packaging-cost': 0,
    'repack-note': '',
  })
  // Comes after the fields are written, because it ends by drawing the preview from them.
  populateRepackDropdowns(sourceId)
}

export function populateRepackDropdowns(sourceId = '', targetId = ''): void {
  const products = sortedByName(pos.products)
  fillList(SOURCES, products, sourceId)
  fillList(TARGETS, products, targetId)
  // Called once both lists are filled, as each of these redraws a preview that reads both sides.
  onRepackSourceChange()
  onRepackTargetChange()
}

export function filterRepackProducts(side: string, query: string): void {
  const [list, onChange] = side === 'source' ? [SOURCES, onRepackSourceChange] : [TARGETS, onRepackTargetChange]
  const { matches, chosenId } = filteredChoice(pos.products, query, readText(list.id))
  // The chosen product is kept even beyond the limit, or the list could not show it as selected.
  // Of 350 matches with the choice in place 300, 201 are listed and 149 are counted as the rest. A
  // blank query lists everything.
  const shown = query.trim() ? matches.filter(({ id }, index) => index < MOST_MATCHES || id === chosenId) : matches
  fillList(list, shown, chosenId, matches.length - shown.length)
  // A filter can change or clear the choice, so the badges and the preview have to follow it.
  onChange()
}

export function onRepackSourceChange(): void {
  const source = chosenIn(SOURCES)
  writeText('repack-source-stock-badge', stockOf(source))
  renderInto('repack-source-cost-badge', costOf(source?.costPrice ?? 0))
  writeText('repack-source-unit-label', source ? source.unit || 'Bal/Kg' : 'Satuan')
  calculateRepackPreview()
}

export function onRepackTargetChange(): void {
  const target = chosenIn(TARGETS)
  writeText('repack-target-stock-badge', stockOf(target))
  writeText('repack-target-price-badge', formatRupiah(target?.price ?? 0))
  writeText('repack-target-unit-label', target?.unit || 'Pcs')
  calculateRepackPreview()
}

/**
 * A warning does not hold back the forecast: taking 5 from a stock of 3 shows the alert and a
 * stock going to -2. Only a missing product or quantity leads to the reduced display.
 */
export function calculateRepackPreview(): void {
  const draft = readDraft()
  const warning = warningOf(draft)
  writeText('repack-validation-alert', warning)
  setShown('repack-validation-alert', warning !== '')
  if (isComplete(draft)) showProspect(draft)
  else showStocksOnly(draft)
}

function showProspect(batch: Batch): void {
  const { source, target, sourceQty, targetQty } = batch
  const { totalCost, unitHpp, revenue, margin } = prospectOf(batch)
  const showsMoney = hasRight(costRight('MANAGE_PRODUCTS'))
  const [left, filled] = [plainQuantity(source.stock - sourceQty), plainQuantity(target.stock + targetQty)]
  renderInto('repack-prev-source-stock', stockChange(source.stock, left, source.unit, 'bad'))
  renderInto('repack-prev-target-stock', stockChange(target.stock, filled, target.unit, 'ok'))
  renderInto('repack-prev-total-cost', costOf(totalCost))
  renderInto('repack-prev-new-hpp', safeHtml`${costOf(unitHpp)} / ${target.unit}`)
  writeText('repack-prev-revenue', formatRupiah(revenue))
  // With the selling price beside it, the margin would tell the cost.
  renderInto('repack-prev-margin', showsMoney ? safeHtml`${margin >= 0 ? '+' : ''}${margin}%` : mask())
  // A masked margin gets the plain tone, because the colour alone would tell whether the packs
  // sell above their cost.
  setTone('repack-prev-margin', showsMoney ? (margin >= 0 ? 'ok' : 'bad') : 'plain')
}

/**
 * Shows the present stocks without a change. The zeros are written as plain text, since they give
 * no cost away and need no mask.
 */
function showStocksOnly({ source, target }: BatchDraft): void {
  writeText('repack-prev-source-stock', stockOf(source))
  writeText('repack-prev-target-stock', stockOf(target))
  for (const id of ['repack-prev-total-cost', 'repack-prev-new-hpp', 'repack-prev-revenue']) writeText(id, 'Rp 0')
  writeText('repack-prev-margin', '0%')
  setTone('repack-prev-margin', 'plain')
}

function fillList(list: ProductList, products: readonly ProductRecord[], chosenId: string, rest = 0): void {
  const choices: Choice[] = products.map((product) => ({
    value: product.id,
    text: `${product.name} (${product.barcode}) - Stok: ${stockOf(product)}`,
    selected: product.id === chosenId,
  }))
  // The note about the rest stands last and is disabled, so it can be read but not chosen.
  if (rest > 0) choices.push({ value: '', text: `${rest} produk lainnya. Ketik untuk mempersempit.`, disabled: true })
  const options = [{ value: '', text: list.prompt }, ...choices]
  // The prompt comes first, so an empty id finds it at index 0 and never the note at the end,
  // which has the same empty value. An id that is not listed gives -1.
  const chosen = options.findIndex(({ value }) => value === chosenId)
  drawOptions(byId(list.id), options, (portion) => joinSafeHtml(portion.map(selectChoice)), chosen)
}

/**
 * Looks in the live product list at each call, so the stock and cost shown are the current ones.
 */
function chosenIn(list: ProductList): ProductRecord | undefined {
  return findProduct(pos.products, readText(list.id))
}

function stockOf(product: ProductRecord | undefined): string {
  return product ? `${product.stock} ${product.unit}` : '-'
}
