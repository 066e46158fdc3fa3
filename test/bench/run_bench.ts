/*
 * Runs the chosen measures in one shop after another against a single backend and prints the
 * medians as a table. A shop gets a reset backend and a fresh browser profile on disk, is filled
 * with its history, and only then gets the stopwatch and the till that is measured. The measures
 * of a shop run in turn on that same till, so one that changes the shop has to leave it fit for
 * the next. Browser, profile, backend and pages are cleared away even when a measure fails.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { JourneyBackend } from '../journeys/support/backend.js'
import { fillDevice, launchOnDisk } from '../journeys/support/browser.js'
import { buildPages } from '../journeys/support/build_pages.js'
import { openTill } from '../journeys/support/till.js'
import { deviceOf } from '../support/device.js'
import { owner } from '../support/samples.js'
import type { Bench, Measure } from './measure.js'
import { untilNoCycleRuns } from './no_cycle.js'
import { type Figures, printTable } from './print_table.js'
import { type BenchShop, catalogOf, fillHistory, SHOPS } from './shops.js'
import { startStopwatch } from './stopwatch.js'

export interface BenchOptions {
  /** Files of `measures/` without their ending; none means all. */
  only: string[]
  /**
   * With 0 nothing is run, and the figures are printed as dashes.
   */
  runs: number
  /** How many times the processor is slowed. */
  slowdown: number
}

export async function runBench(options: BenchOptions): Promise<void> {
  const measures = await loadMeasures(options.only)
  const pages = await buildPages()
  const backend = await JourneyBackend.start(pages.folder)
  try {
    const columns = new Map<string, Figures>()
    for (const shop of SHOPS) {
      console.log(`${shop.name}: ${shop.products} products, ${shop.sales} sales, ${shop.sales * 3} movements …`)
      columns.set(shop.name, await inShop(backend, shop, options, (bench) => measureAll(bench, measures, options)))
    }
    printTable(measures, columns, options)
  } finally {
    await backend.close()
    await pages.remove()
  }
}

async function loadMeasures(only: readonly string[]): Promise<Measure[]> {
  const files = await readdir(new URL('measures', import.meta.url))
  const names = only.length > 0 ? only : files.map((file) => file.replace(/\.ts$/, ''))
  const modules: Record<string, Measure>[] = await Promise.all(names.map((name) => import(`./measures/${name}.ts`)))
  // Takes whatever a module exports for a measure, so a file in `measures/` may export nothing
  // else at run time; helpers and constants stay private to it.
  return modules.flatMap((exported) => Object.values(exported))
}

async function inShop(
  backend: JourneyBackend,
  shop: BenchShop,
  { slowdown }: BenchOptions,
  work: (bench: Bench) => Promise<Figures>,
): Promise<Figures> {
  const profile = await mkdtemp(join(tmpdir(), 'velmoran-bench-'))
  const device = await launchOnDisk(profile, backend.address)
  try {
    device.setDefaultTimeout(300_000)
    await backend.reset()
    const first = await device.newPage()
    await fillDevice(first, await backend.signIn(deviceOf({ user: owner, products: catalogOf(shop) })))
    const api = { path: '/rest/' }
    // Comes before the history is filled in, so the unsent shop can't pass its sales on while they
    // are being stored.
    if (!shop.isOnline) await Promise.all([backend.primary.loseRequests(api), backend.mirror.loseRequests(api)])
    await fillHistory(first, shop)
    await first.close()

    // Reaches only pages loaded from now on: the tab that filled the history went without it, and
    // the till's tab below gets it.
    await device.addInitScript(startStopwatch)
    const newTab = () => slowTab(device, slowdown)
    const till = await untilNoCycleRuns(await openTill(await newTab()))
    // Without `await`, the `finally` would close the browser while the measures are still running.
    return await work({ till, newTab, shop, backend })
  } finally {
    await device.close()
    await rm(profile, { recursive: true })
  }
}

async function slowTab(device: BrowserContext, rate: number): Promise<Page> {
  const tab = await device.newPage()
  const session = await device.newCDPSession(tab)
  // Set while the tab is still blank, so that loading the page is slowed too. A rate of 1 changes
  // nothing.
  await session.send('Emulation.setCPUThrottlingRate', { rate })
  return tab
}

async function measureAll(bench: Bench, measures: readonly Measure[], { runs }: BenchOptions): Promise<Figures> {
  const medians: Figures = {}
  for (const { figures, run } of measures) {
    const results: Figures[] = []
    // The runs follow one another, never side by side, because they share the till and its
    // processor.
    while (results.length < runs) results.push(await run(bench))
    // Keeps just the names that the measure declares; one that a run didn't return counts as NaN.
    for (const name of Object.keys(figures)) medians[name] = median(results.map((each) => each[name] ?? Number.NaN))
  }
  return medians
}

function median(values: number[]): number {
  // The middle value, or the upper of the two middle ones: 10, 20 and 30 give 20, and 10, 20, 30
  // and 40 give 30. No values give NaN.
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN
}
