/*
 * Draws one bar per entry of the trend and lets a pointer pick a day to read. A render rebuilds
 * the trend, the bars and the readout; a press or a slide changes just the selection and the
 * readout. The trend, the selected index and the drag flag are shared by the module, so the
 * handlers work on the bars of the latest render.
 */
import { type SafeHtml, safeHtml, sumBy } from '../../../domain/index.js'
import { attributes } from '../../../markup/attributes.js'
import { byId, renderInto, writeText } from '../../../shell/page_elements.js'
import { atTerminal, getChartFilterContext } from '../../data/filters.js'
import { formatRupiah } from '../../data/formats.js'
import { dashboardData } from '../../data/state.js'
import { buildHeroTrend, type HeroTrend, type HeroTrendBar } from '../../figures/trend.js'
import { triggerHeroScrubTactileFeedback } from '../../ui/tick.js'

/* The daily bars below the turnover. A finger that slides across them reads one day after the other. */

const AREA = 'owner-hero-bars'

/**
 * Replaced by each render. The selection is an index into these bars, so it means nothing once
 * they stand for other days.
 */
let trend: HeroTrend = { title: '', bars: [] }
let selected: number | undefined
/** What the chosen day was chosen in: the bars of a period, on a page that a lock draws anew. */
let chosenIn: { area?: HTMLElement; period?: string } = {}
let isDragging = false

export function renderHeroTrendBars(): void {
  trend = buildHeroTrend(atTerminal(dashboardData.transactions), getChartFilterContext())
  const { bars } = trend
  // The joined labels serve as the key of the period: other days give another text, while new
  // takings on the same days do not.
  const [area, period] = [byId(AREA), bars.map(({ labelFull }) => labelFull).join()]
  // A sale that comes in leaves the day that is being read.
  if (area !== chosenIn.area || period !== chosenIn.period) selected = undefined
  chosenIn = { area, period }
  const peak = Math.max(...bars.map(({ omzet }) => omzet))
  renderInto(AREA, safeHtml`${bars.map((bar, index) => drawBar(bar, index, peak))}`)
  writeText('owner-hero-bar-from', bars[0]?.labelShort ?? '')
  writeText('owner-hero-bar-to', bars.at(-1)?.labelShort ?? '')
  bindHeroBarScrub(area)
  renderHeroBarReadout()
}

function drawBar({ omzet, labelFull }: HeroTrendBar, index: number, peak: number): SafeHtml {
  // Takings of 30.000 against a peak of 120.000 give 25%. Small takings are raised to 10%, above
  // the 5% of a day without any, so the two stay apart. When no day has takings, every bar gets
  // 10%.
  const height = omzet > 0 ? Math.max(10, Math.round((omzet / peak) * 100)) : peak > 0 ? 5 : 10
  return safeHtml`<i${attributes({
    'data-hero-day-idx': index,
    'data-sold': omzet > 0,
    title: `${labelFull}: ${formatRupiah(omzet)}`,
    style: `height:${height}%`,
  })}></i>`
}

/** Without a chosen day the latest day with takings stands out. */
function renderHeroBarReadout(): void {
  const { bars, title } = trend
  const area = byId(AREA)
  // Without any takings lastIndexOf gives -1, which matches no bar, so none is lit.
  const lit = selected ?? bars.map(({ omzet }) => omzet > 0).lastIndexOf(true)
  for (const [index, bar] of [...area.children].entries()) bar.toggleAttribute('data-lit', index === lit)

  // Index -1 holds nothing, so day is undefined as long as none is chosen, and the title and the
  // average are shown.
  const day = bars[selected ?? -1]
  // Days without takings count too: 60.000, 0 and 30.000 average 30.000.
  const average = sumBy(bars, ({ omzet }) => omzet) / bars.length
  area.toggleAttribute('data-reading', day !== undefined)
  writeText('owner-hero-readout-date', day ? `${day.labelFull} • ${day.trxCount} trx` : title)
  writeText('owner-hero-readout-val', day ? formatRupiah(day.omzet) : `Rata-rata ${formatRupiah(average)}/hr`)
}

function bindHeroBarScrub(area: HTMLElement): void {
  // Runs on every render. The browser ignores a listener that is already bound to the same
  // element, which holds because these are fixed functions; inline ones would pile up.
  area.addEventListener('pointerdown', press)
  area.addEventListener('pointermove', slide)
  area.addEventListener('pointerup', release)
  area.addEventListener('pointercancel', release)
}

function press(event: PointerEvent): void {
  const index = barUnder(event)
  isDragging = true
  // Capture keeps the moves coming when the finger leaves the bars. An event made by a script has
  // no active pointer, and capturing it would throw.
  if (event.isTrusted) byId(AREA).setPointerCapture(event.pointerId)
  // Pressing the chosen day again clears the choice. The touched index goes along separately, so
  // the feedback still knows which day was pressed.
  readDay(index === selected ? undefined : index, index)
}

function slide(event: PointerEvent): void {
  const index = barUnder(event)
  // Moves inside the day already chosen are dropped, so the feedback comes once per day and not
  // with every move.
  if (isDragging && index !== selected) readDay(index, index)
}

function release(): void {
  isDragging = false
}

function readDay(selection: number | undefined, touched: number): void {
  selected = selection
  renderHeroBarReadout()
  triggerHeroScrubTactileFeedback((trend.bars[touched]?.omzet ?? 0) > 0)
}

function barUnder({ clientX }: PointerEvent): number {
  const { left, width } = byId(AREA).getBoundingClientRect()
  // A captured pointer can lie outside the area, so the fraction is held between 0 and 0.9999. At
  // the right edge of 7 bars that gives 6.9993, so index 6; a full 1 would give 7, past the end.
  const fraction = width > 0 ? Math.min(0.9999, Math.max(0, (clientX - left) / width)) : 0
  return Math.floor(fraction * trend.bars.length)
}
