/*
 * Checks the built pages as a new device meets them: no console warnings, a store token for each
 * device, and the licence texts in the build folder.
 */
import { readFileSync } from 'node:fs'
import { expect, inject } from 'vitest'
import { inPage, STORE_ID, TILL, test } from './support/fixture.js'

test.for([TILL, '/owner.html', '/privacy.html', '/terms.html', '/delete-account.html'])(
  '%s opens without a complaint',
  async (path, { newDevice }) => {
    const page = await newDevice()
    const warnings: string[] = []
    // Listening starts before the page is opened, and networkidle holds the check back until
    // requests have ceased, so early and late warnings both count.
    page.on('console', (message) => {
      if (message.type() === 'warning') warnings.push(`${message.text()} ${message.location().url}`)
    })

    await page.goto(path, { waitUntil: 'networkidle' })

    expect(warnings).toEqual([])
  },
)

test('each device of a shop reaches the goods of its store with a token of its own', async ({ openShop }) => {
  const read = async () =>
    inPage(await openShop(), async ({ pos }) => {
      const { origin, token, device, exp } = JSON.parse(localStorage.getItem('drovipos_store_auth') ?? '')
      // Each call opens the shop on another device and reads with the token stored there. The
      // expiry is in seconds, hence the factor 1000, and exactly three rows of this store must
      // come back.
      const headers = { apikey: `${pos.settings.supabaseKey}`, authorization: `Bearer ${token}` }
      const answer = await fetch(`${origin}/rest/v1/products?select=store_id&is_active=is.true`, { headers })
      return { device, isValid: exp * 1000 > Date.now(), rows: await answer.json() }
    })
  const [first, second] = [await read(), await read()]
  expect(first).toMatchObject({ isValid: true, rows: Array(3).fill({ store_id: STORE_ID }) })
  expect(second.rows).toEqual(first.rows)
  expect(second.device).not.toBe(first.device)
})

test('the built files come with the licences of the code and the font that they contain', () => {
  const licences = readFileSync(`${inject('builtPages')}/licenses.txt`, 'utf8')
  for (const text of ['chart.js', 'Apache License', 'SIL OPEN FONT LICENSE']) expect(licences).toContain(text)
})
