/*
 * Prepares the machine for the other scripts: npm packages that match the lock file, and a
 * Chromium for the tests. Callers install the packages first and then ask for the browser's path.
 * Commands started through run work in the project root, the folder above this one. A command that
 * fails there, or a browser that can't be had, ends the whole process, so callers get no error
 * value to check.
 */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync, statSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

export function run(command, args) {
  // Windows starts npm only through a shell.
  const shell = process.platform === 'win32'
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', shell })
  if (error) throw error
  // A child killed by a signal has a null status, which becomes exit code 1.
  if (status !== 0) process.exit(status ?? 1)
}

/** Installs the packages when they are missing or older than the lock file. */
export function installPackages() {
  const marker = join(root, 'node_modules/.package-lock.json')
  // npm writes the marker when it installs, so a lock file changed later has the newer time and
  // leads to a new install.
  const fresh = existsSync(marker) && statSync(marker).mtimeMs >= statSync(join(root, 'package-lock.json')).mtimeMs
  if (!fresh) run('npm', ['ci', '--no-fund', '--no-audit'])
}

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

export function findChromium() {
  // The variable wins without a look at the file, so a wrong path shows only when the browser is
  // started.
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH
  for (const name of CHROMIUM_NAMES) {
    for (const folder of (process.env.PATH ?? '').split(delimiter)) {
      const path = join(folder, name)
      if (isExecutable(path)) return path
    }
  }
  return undefined
}

/** The tests drive a real Chromium: the one on PATH, else Debian's package where this user may install it. */
export function ensureChromium() {
  const found = findChromium() ?? installChromium()
  if (found) return found
  console.error('The tests need Chromium. Install it, or set CHROMIUM_PATH to the full path of one.')
  process.exit(1)
}

function installChromium() {
  // Windows has no getuid; the call then gives undefined, and no install is tried.
  if (process.getuid?.() !== 0 || !isDebian()) return undefined
  console.log('Installing Chromium …')
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium'], options)
  // The exit codes of both commands are not read: this second search decides whether there is a
  // browser now.
  return findChromium()
}

function isDebian() {
  return existsSync('/etc/os-release') && /debian|ubuntu/i.test(readFileSync('/etc/os-release', 'utf8'))
}

function isExecutable(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
