/*
 * Compiles the splash's TypeScript into one script and puts it inside the page in place of its
 * script tag; a page without that tag passes through unchanged. The digest is taken from the exact
 * text between the new tags, so a later step that alters this text would make the two disagree.
 */
import { createHash } from 'node:crypto'
import { resolve } from 'node:path'
import { build, type Plugin } from 'vite'

const SOURCE = 'src/start/splash_inline.ts'
const TAG = `<script src="/${SOURCE}"></script>`
const POLICY = 'src="/content_policy.js"'

/** Writes the splash's script into the page, where it needn't wait for the network, and its digest for the page's policy. */
export const splashScript: Plugin = {
  name: 'splash-script',
  transformIndexHtml: {
    order: 'pre',
    async handler(html) {
      if (!html.includes(TAG)) return html
      const script = await compileSplashScript()
      const digest = createHash('sha256').update(script).digest('base64')
      // A function as the replacement keeps a $ in the compiled code from being read as a
      // replacement pattern.
      return html
        .replace(TAG, () => `<script>${script}</script>`)
        .replace(POLICY, `${POLICY} data-inline-script="sha256-${digest}"`)
    },
  },
}

async function compileSplashScript(): Promise<string> {
  const input = resolve(import.meta.dirname, '..', SOURCE)
  // Builds in memory and without the project's config, so that config's plugins don't run in this
  // inner build.
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, modulePreload: false, rolldownOptions: { input, output: { format: 'iife' } } },
  })
  const [file] = 'output' in result ? result.output : []
  if (file?.type !== 'chunk') throw new Error(`${SOURCE} gives no script.`)
  return file.code
}
