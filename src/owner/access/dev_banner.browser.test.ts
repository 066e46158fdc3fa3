/*
 * Checks in a real page that the user agent and the path together decide on the banner, and that a
 * second call adds none.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { initDevBanner, isDevEnvironment } from './dev_banner.js'

// In the second row the production agent overrules a path that says dev.
test.for([
  ['DroviPOS/dev', '/owner', true],
  ['DroviPOS/prod', '/dev/owner', false],
  ['Firefox', '/dev/owner', true],
  ['Capacitor', '/owner', false],
] as const)('in %s at %s the page is marked, once, as under development: %s', ([agent, path, isDev]) => {
  const { href } = location
  const spy = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent)
  history.replaceState(null, '', path)
  // Registered before the checks, so a failing one still restores address and agent.
  onTestFinished(() => {
    spy.mockRestore()
    history.replaceState(null, '', href)
    document.body.replaceChildren()
  })
  initDevBanner()
  initDevBanner()
  expect([isDevEnvironment(), document.querySelectorAll('#dev-environment-banner').length]).toEqual([isDev, +isDev])
})
