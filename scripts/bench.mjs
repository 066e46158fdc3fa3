import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { ensureChromium, installPackages, root } from './setup.mjs'

/* `npm run bench -- store --slow --runs 3`: only test/bench/measures/store.ts, as on a cheap tablet, three times. */

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { slow: { type: 'boolean' }, runs: { type: 'string', default: '5' } },
})

installPackages()
process.env.CHROMIUM_PATH = ensureChromium()
process.env.TZ = 'Asia/Jakarta'
await import('../public/deployment.js')

// Unlike tsx, it leaves the functions that are sent to the page as they are.
const { createServer } = await import('vite')
const loader = await createServer({
  root,
  configFile: false,
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false, watch: null },
})
try {
  const { runBench } = await loader.ssrLoadModule(join(root, 'test/bench/run_bench.ts'))
  await runBench({ only: positionals, runs: Number(values.runs), slowdown: values.slow ? 4 : 1 })
} finally {
  await loader.close()
}
