/*
 * Compares the global names of the built till and owner pages with the tables in the source
 * folders and with what the sources ask for. The open helper waits until a page has started, and
 * globalTypes then takes its names with their types. One test writes these into a snapshot for
 * each folder; the others check aliases, the names shared by both pages, names called or read, and
 * the parts offered to an embedder.
 */
import { readdirSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { logisticsEngineGlobals } from '../../src/logistics/engine_globals.js'
import { cycleGlobals } from '../../src/sync/cycle/globals.js'
import { syncEngineGlobals } from '../../src/sync/engine_globals.js'
import { namesAskedFor, sourcesOf } from './support/asked_names.js'
import { inPage, TILL, test } from './support/fixture.js'

/** Names of one and the same thing. */
const ALIASES = [
  ['PosIndexedDB', 'IndexedDbHelper'],
  ['posDB', 'indexedDbHelper'],
  ['NativeDevice', 'nativeDeviceService'],
  ['sfx', 'soundEffectsService'],
] as const

/**
 * The second entry of each pair is the global whose presence tells the open helper that the page's
 * scripts have run far enough.
 */
const PAGES = { till: [TILL, 'Velmoran'], owner: ['/owner.html?from=vel', 'dashboardData'] } as const

/** Values that a page has only after a closing. */
const SET_LATER = ['activeKlerkRecord', 'lastCompletedKlerk']

async function open(page: Page, [path, lastName]: readonly [string, string]): Promise<Page> {
  await page.goto(path)
  await page.waitForFunction((name) => name in globalThis, lastName)
  // The wipe of a new device sets some values.
  await inPage(page, ({ AppBootstrapService }) => AppBootstrapService.waitForCleanSlate())
  return page
}

async function globalTypes(page: Page): Promise<Map<string, string>> {
  // getOwnPropertyNames also finds names that are not enumerable. Only the type is returned,
  // because many globals could not be passed out of the page.
  const entries = await page.evaluate(() =>
    Object.getOwnPropertyNames(globalThis).map((name) => [name, typeof Reflect.get(globalThis, name)] as const),
  )
  return new Map(entries)
}

/** The names in the tables of each folder's `globals.ts`, also of those in its sub-folders. */
async function namesByFolder(): Promise<Map<string, string[]>> {
  const names = new Map<string, string[]>()
  for (const file of readdirSync('src', { recursive: true })) {
    // Both sync/globals.ts and sync/cycle/globals.ts count for the folder sync. A file such as
    // sync/engine_globals.ts does not match, since the slash must stand right before globals.ts.
    const [, folder] = /^(\w+)\/(?:\w+\/)?globals\.ts$/.exec(`${file}`) ?? []
    if (!folder) continue
    const exported: Record<string, object> = await import(`../../src/${file}`)
    const tables = Object.entries(exported).filter(([name]) => name.endsWith('Globals'))
    names.set(folder, [...(names.get(folder) ?? []), ...tables.flatMap(([, table]) => Object.keys(table))])
  }
  return names
}

/** `npm test -- published_names -u` writes the lists anew. What stands in no folder's table is listed under `start`. */
test('the pages publish what the list of each folder says', async ({ newDevice }) => {
  const page = await newDevice()
  await page.goto('/privacy.html')
  // A page without the till or the owner page gives the names that are there anyway, so they don't
  // end up in the list under start.
  const builtIn = await globalTypes(page)
  const till = await globalTypes(await open(await newDevice(), PAGES.till))
  const owner = await globalTypes(await open(await newDevice(), PAGES.owner))

  const folders = await namesByFolder()
  const known = new Set([...builtIn.keys(), ...[...folders.values()].flat()])
  folders.set(
    'start',
    [...till.keys(), ...owner.keys()].filter((name) => !known.has(name)),
  )
  // Soft expectations let the loop go on after a failure, so one run reports every folder that
  // differs. The Set merges a name that both pages have, and sorting keeps the snapshot
  // independent of the order of loading.
  for (const [folder, names] of folders) {
    const lines = [...new Set(names)].sort().map((name) => {
      const pages = [till.has(name) && 'till', owner.has(name) && 'owner'].filter(Boolean)
      expect.soft(pages, `the pages that publish ${name} of ${folder}/`).not.toEqual([])
      return `${name}: ${till.get(name) ?? owner.get(name)} (${pages.join(', ')})\n`
    })
    await expect.soft(`# ${folder}\n${lines.join('')}`).toMatchFileSnapshot(`published_names/${folder}.txt`)
  }
})

test.for(Object.entries(PAGES))('the %s page gives every alias the same object', async ([, address], { newDevice }) => {
  const page = await open(await newDevice(), address)
  const strangers = await inPage(
    page,
    (app, aliases) => aliases.filter(([alias, name]) => !app[name] || app[alias] !== app[name]),
    ALIASES,
  )
  expect(strangers).toEqual([])
})

test('the owner page has every name of the engine’s tables, as the same kind of thing', async ({ newDevice }) => {
  const till = await globalTypes(await open(await newDevice(), PAGES.till))
  const owner = await globalTypes(await open(await newDevice(), PAGES.owner))
  const names = [logisticsEngineGlobals, syncEngineGlobals, cycleGlobals].flatMap(Object.keys)
  // Known samples make sure that the tables were really read. With an empty list the comparison
  // below would pass without checking a single name.
  expect(names).toEqual(
    expect.arrayContaining(['openRepackModal', 'soRenderLimit', 'syncStore', 'openStoreLoginModal']),
  )
  expect(names.filter((name) => !owner.has(name) || owner.get(name) !== till.get(name))).toEqual([])
})

test.for([
  ['till', ['saveVelSo', 'renderVelLpbHistory', 'editVelProduct']],
  ['owner', ['fetchDashboardData', 'renderRevenueChart']],
] as const)('the %s page has every name that its sources call or look up', async ([page, samples], { newDevice }) => {
  const types = await globalTypes(await open(await newDevice(), PAGES[page]))
  const { called, read } = namesAskedFor(sourcesOf(page))
  expect(called).toEqual(expect.arrayContaining([...samples]))
  // A called name has to be a function on the page, while a name that is merely read only has to
  // exist, unless it is one of those set later.
  expect(called.filter((name) => types.get(name) !== 'function')).toEqual([])
  expect(read.filter((name) => !types.has(name) && !SET_LATER.includes(name))).toEqual([])
})

test('an embedder finds the running parts in the namespace and in the exports of the built main module', async ({
  newDevice,
}) => {
  const page = await open(await newDevice(), PAGES.till)
  // The built file has a changing part in its name, so its address is taken from what the page has
  // loaded. Importing the same address gives the module that is already running, not a second
  // copy.
  const main = await page.evaluate(
    () => performance.getEntriesByType('resource').find(({ name }) => /\/main-[^/]+\.js$/.test(name))?.name,
  )
  // As a text, because the test runner rewrites every import that it sees.
  const exported = await page.evaluateHandle<Record<string, unknown>>(`import('${main}')`)
  const { lines, copies } = await exported.evaluate((main) => {
    const groups = Object.entries<object>(Reflect.get(globalThis, 'Velmoran'))
    const lists: [string, object][] = [...groups, ['exports', main]]
    return {
      lines: lists.map(([title, list]) => `# ${title}\n${Object.keys(list).join('\n')}\n`),
      copies: lists
        .flatMap(([, list]) => Object.entries(list))
        .filter(([name, part]) => part === undefined || (name in globalThis && Reflect.get(globalThis, name) !== part))
        .map(([name]) => name),
    }
  })
  // The till publishes money texts of its own under these two names.
  expect(copies).toEqual(['formatRupiah', 'formatRupiahSimple'])
  await expect(lines.join('\n')).toMatchFileSnapshot('published_names/embedding.txt')
})
