import { readdirSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { inPage, TILL, test } from './support/fixture.js'

/** Names of one and the same thing. */
const ALIASES = [
  ['PosIndexedDB', 'IndexedDbHelper'],
  ['posDB', 'indexedDbHelper'],
  ['NativeDevice', 'nativeDeviceService'],
  ['sfx', 'soundEffectsService'],
] as const

const PAGES = { till: [TILL, 'Velmoran'], owner: ['/owner.html?from=vel', 'dashboardData'] } as const

async function open(page: Page, [path, lastName]: readonly [string, string]): Promise<Page> {
  await page.goto(path)
  await page.waitForFunction((name) => name in globalThis, lastName)
  return page
}

async function globalTypes(page: Page): Promise<Map<string, string>> {
  const entries = await page.evaluate(() =>
    Object.getOwnPropertyNames(globalThis).map((name) => [name, typeof Reflect.get(globalThis, name)] as const),
  )
  return new Map(entries)
}

/** The names in the tables of each folder's `globals.ts`. */
async function namesByFolder(): Promise<Map<string, string[]>> {
  const folders = readdirSync('src', { recursive: true }).flatMap(
    (file) => /^(\w+)\/globals\.ts$/.exec(`${file}`)?.[1] ?? [],
  )
  const entries = folders.map(async (folder): Promise<[string, string[]]> => {
    const exported: Record<string, object> = await import(`../../src/${folder}/globals.ts`)
    const tables = Object.entries(exported).filter(([name]) => name.endsWith('Globals'))
    return [folder, tables.flatMap(([, table]) => Object.keys(table))]
  })
  return new Map(await Promise.all(entries))
}

/** `npm test -- published_names -u` writes the lists anew. What stands in no folder's table is listed under `start`. */
test('the pages publish what the list of each folder says', async ({ newDevice }) => {
  const page = await newDevice()
  await page.goto('/privacy.html')
  const builtIn = await globalTypes(page)
  const till = await globalTypes(await open(await newDevice(), PAGES.till))
  const owner = await globalTypes(await open(await newDevice(), PAGES.owner))

  const folders = await namesByFolder()
  const known = new Set([...builtIn.keys(), ...[...folders.values()].flat()])
  folders.set(
    'start',
    [...till.keys(), ...owner.keys()].filter((name) => !known.has(name)),
  )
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
