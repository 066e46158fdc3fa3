import { join } from 'node:path'
import { ensureChromium, installPackages, root } from './setup.mjs'

installPackages()
process.env.CHROMIUM_PATH = ensureChromium()

// Unlike tsx, it leaves the functions that are sent to the page as they are.
const { runnerImport } = await import('vite')
const { module } = await runnerImport(join(root, 'test/bench/measure_shops.ts'))
await module.measureShops()
