import { expect } from 'vitest'
import { commands } from 'vitest/browser'
import type { BackendSettings } from '../../backend/settings.js'

declare module 'vitest/browser' {
  interface BrowserCommands {
    backendOfTab(): Promise<BackendSettings>
  }
}

// The app reads its addresses once, on import: so this runs before the test file, and goes by its name.
if (expect.getState().testPath?.endsWith('.backend.browser.test.ts')) {
  Object.assign(VELMORAN_DEPLOYMENT, await commands.backendOfTab())
  // The till goes on without a primary that takes some seconds to answer. A busy machine must not cause that.
  const { timeout } = AbortSignal
  AbortSignal.timeout = (ms) => timeout.call(AbortSignal, 20 * ms)
}
