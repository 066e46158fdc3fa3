/*
 * Loads the pages, each under its own policy, plants markup with an inline error handler in them
 * and in a print window opened from them, and expects the handler to be blocked in both. The till
 * is also loaded with emptied mirror and download addresses in its deployment script.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TILL, test } from './support/fixture.js'

/** Puts markup with a script of its own into the page and into a print window. Answers where the script has run. */
function plantScripts(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const slip = window.open('', '_blank', 'width=380,height=600')
    if (!slip) throw new Error('No print window.')
    const victims = [document.body, slip.document.body]
    for (const body of victims) {
      // The image can't be decoded, so its error event is certain to fire, and an inline handler
      // that was allowed would mark the body.
      body.insertAdjacentHTML('beforeend', `<img src="data:," onerror="this.ownerDocument.body.dataset.isHit = ''">`)
      // The event comes in a later task, so this listener is in time. The inline handler was there
      // first and would have run before it.
      const failed = new Promise((resolve) => body.lastElementChild?.addEventListener('error', resolve))
      await failed
    }
    slip.close()
    // The mark is an empty string, so its presence is asked for and not its truth.
    return victims.map(({ dataset }) => ('isHit' in dataset ? 'ran' : 'blocked'))
  })
}

test.for([
  [TILL, 'as it comes'],
  ['/owner.html', 'as it comes'],
  [TILL, 'without a mirror'],
  ['/privacy.html', 'as it comes'],
  ['/terms.html', 'as it comes'],
  ['/delete-account.html', 'as it comes'],
] as const)('no script in the markup of %s runs, %s', async ([path, settings], { newDevice, errors }) => {
  errors.allow(/Content Security Policy/)
  const page = await newDevice()
  await page.route('**/deployment.js', async (route) => {
    const response = await route.fetch()
    const script = await response.text()
    const isBare = settings === 'without a mirror'
    // Just the value between the quotes goes, and the name stays, so the script remains valid.
    await route.fulfill({
      response,
      body: isBare ? script.replace(/("(mirrorUrl|downloadUrl)": )"[^"]*"/g, '$1""') : script,
    })
  })
  await page.goto(path)
  await page.locator('#tab-pos, #owner-app-root form, main > section').first().waitFor()
  expect(await plantScripts(page)).toEqual(['blocked', 'blocked'])
})
