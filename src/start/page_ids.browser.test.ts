/*
 * Compares the ids that the till's sources ask for with the mounted page, then proves on small
 * snippets that the search does find a slip.
 */
import { beforeEach, expect, test } from 'vitest'
import { mountPage } from '../../test/support/page.js'
import { findMissingIds } from '../../test/support/page_ids.js'
import { testShop } from '../../test/support/shop.js'

// The owner's sources are checked against their own page.
const sources = import.meta.glob<string>(['/src/**/*.ts', '!**/*.test.ts', '!/src/owner/**', '!/src/start/owner*.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

beforeEach(async () => {
  await testShop()
  mountPage()
})

test('the till has every id that its code asks for; mark the others with drawn() or optional()', () => {
  // An empty set of sources would have no missing ids and pass. The path is given as an array
  // because toHaveProperty would split a string at its dots.
  expect(sources).toHaveProperty(['/src/layout/header_bar.ts'])
  expect(findMissingIds(sources)).toEqual([])
})

// Each snippet must yield exactly one complaint. In the last one the markup draws 'row', so 'rwo'
// alone is reported, and optional('never') is not.
test.each([
  ["readMoney('vel-cashdrop-amount'); readMoney('amont')", '#amont'],
  ["const FIELD = 'amont'; readMoney(FIELD)", '#amont'],
  ["refuse(tooMuch(1, 'Rp :)'),\n 'amont',\n)", '#amont'],
  ["writeFields({ 'vel-cashdrop-amount': sum(1, 2), 'note': ok ? 'a' : 'b' })", '#note'],
  ["selectTab('cashdrop', 'history'); selectTab('cashdrop', 'past')", '[data-tabs="cashdrop"] > [data-tab="past"]'],
  ["readMoney(optional('never')); readMoney(drawn('row')); drawn('rwo'); '<i id=\"row\">'", 'rwo'],
])('a slip is found in %s', (code, wanted) => {
  const imports =
    "import { drawn, optional, readMoney, refuse, selectTab, writeFields } from 'src/shell/page_elements.js'"
  expect(findMissingIds({ 'dialog.ts': `${imports}\n${code}` })).toEqual([
    expect.stringContaining(`asks for ${wanted}`),
  ])
})
