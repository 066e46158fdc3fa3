/*
 * Starts the backend straight from its TypeScript, after bringing the packages and the built pages
 * up to date. The packages come first, because the build and the TypeScript loader are both taken
 * from them.
 */
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { installPackages, root, run } from './setup.mjs'

const SOURCES = [
  'src',
  'public',
  'scripts',
  'index.html',
  'owner.html',
  'privacy.html',
  'terms.html',
  'delete-account.html',
  'vite.config.ts',
  'package-lock.json',
]

installPackages()
if (!isBuilt()) {
  console.log('Building the app …')
  run('npx', ['vite', 'build', '--logLevel', 'error'])
}

/**
 * Loaded here and not at the top, since static imports are resolved before installPackages can
 * run.
 */
const { register } = await import('tsx/esm/api')
register()
await import('../backend/main.ts')

/** Whether nothing has changed since the pages were built. */
function isBuilt() {
  const page = join(root, 'dist/index.html')
  return existsSync(page) && SOURCES.every((source) => lastChange(join(root, source)) <= statSync(page).mtimeMs)
}

function lastChange(path) {
  // The empty entry below stands for the path itself, so a file deleted from a folder counts
  // through the folder's own time.
  const entries = statSync(path).isDirectory() ? readdirSync(path, { recursive: true }) : []
  return Math.max(...['', ...entries].map((entry) => statSync(join(path, entry)).mtimeMs))
}
