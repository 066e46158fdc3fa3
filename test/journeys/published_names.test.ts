import type { Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { type BuiltPages, servePages } from './pages.js'

/** Names of one and the same thing. */
const ALIASES = [
  ['PosIndexedDB', 'IndexedDbHelper'],
  ['posDB', 'indexedDbHelper'],
  ['NativeDevice', 'nativeDeviceService'],
  ['sfx', 'soundEffectsService'],
]

let pages: BuiltPages

beforeAll(async () => {
  pages = await servePages()
})

afterAll(() => pages.close())

async function open(path: string, lastName: string): Promise<Page> {
  const page = await pages.browser.newPage()
  await page.goto(new URL(path, pages.address).href)
  await page.waitForFunction((name) => name in globalThis, lastName)
  return page
}

/** What a page adds to the browser's own names; `vitest -u` writes the tables anew. */
describe.each([
  ['till', '/?from=owner', 'Velmoran'],
  ['owner', '/owner.html', 'pos'],
])('the %s page', (name, path, lastName) => {
  test('publishes what its table lists', async () => {
    const bare = await open('/privacy.html', 'document')
    const own = await bare.evaluate(() => Object.getOwnPropertyNames(globalThis))
    const page = await open(path, lastName)
    const published = await page.evaluate((own) => {
      const names = Object.getOwnPropertyNames(globalThis).filter((name) => !own.includes(name))
      return names.sort().map((name) => `${name}: ${typeof Reflect.get(globalThis, name)}\n`)
    }, own)
    await expect(published.join('')).toMatchFileSnapshot(`published_names/${name}.txt`)
  })

  test('gives every alias the same object', async () => {
    const page = await open(path, lastName)
    const strangers = await page.evaluate(
      (aliases) =>
        aliases.filter(
          ([alias = '', name = '']) =>
            !(name in globalThis) || Reflect.get(globalThis, alias) !== Reflect.get(globalThis, name),
        ),
      ALIASES,
    )
    expect(strangers).toEqual([])
  })
})
