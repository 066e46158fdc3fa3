import { type Browser, chromium } from 'playwright-core'
import { type PreviewServer, preview } from 'vite'
import { findChromium } from '../../scripts/setup.mjs'

export interface BuiltPages {
  browser: Browser
  server: PreviewServer
  address: string
  close: () => Promise<void>
}

/** The built pages on a server of their own, and a browser to open them in. */
export async function servePages(): Promise<BuiltPages> {
  const executablePath = findChromium()
  const server = await preview({ preview: { host: '127.0.0.1', port: 0 }, logLevel: 'warn' })
  const browser = await chromium.launch({ ...(executablePath && { executablePath }) })
  return {
    browser,
    server,
    address: server.resolvedUrls?.local[0] ?? '',
    close: async () => {
      await browser.close()
      await server.close()
    },
  }
}
