import { resolve } from 'node:path'
import { build, type Plugin } from 'vite'

const SOURCE = 'src/start/splash_inline.ts'
const TAG = `<script src="/${SOURCE}"></script>`

/** Writes the splash's script into the page: it must not wait for the network. */
export const splashScript: Plugin = {
  name: 'splash-script',
  transformIndexHtml: {
    order: 'pre',
    async handler(html) {
      if (!html.includes(TAG)) return html
      const script = await compileSplashScript()
      return html.replace(TAG, () => `<script>${script}</script>`)
    },
  },
}

async function compileSplashScript(): Promise<string> {
  const input = resolve(import.meta.dirname, '..', SOURCE)
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, modulePreload: false, rolldownOptions: { input, output: { format: 'iife' } } },
  })
  const [file] = 'output' in result ? result.output : []
  if (file?.type !== 'chunk') throw new Error(`${SOURCE} gives no script.`)
  return file.code
}
