/*
 * Runs vitest with the packages and the browser in place, then sums up its JSON report below the
 * usual output. The report lies in a temporary folder, which is removed before the script ends
 * with vitest's own status. Arguments given to this script go on to vitest, for instance to pick
 * one test file.
 */
import { spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureChromium, installPackages, root } from './setup.mjs'

installPackages()
const chromium = ensureChromium()

const folder = mkdtempSync(join(tmpdir(), 'velmoran-test-'))
const report = join(folder, 'report.json')
const { status } = spawnSync(
  process.execPath,
  [
    join(root, 'node_modules/vitest/vitest.mjs'),
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${report}`,
    ...process.argv.slice(2),
  ],
  { cwd: root, stdio: 'inherit', env: { ...process.env, CHROMIUM_PATH: chromium } },
)

if (existsSync(report)) {
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, 'utf8'))
  // A test that passed and still carries failure messages failed first and was run again.
  for (const { fullName, status, failureMessages } of testResults.flatMap((file) => file.assertionResults)) {
    if (status === 'passed' && failureMessages.length > 0) console.log(`Passed by a second try only: ${fullName}`)
  }
  // A test file that doesn't even load has no test that failed.
  console.log(`${numPassedTests} passed, ${status === 0 ? 0 : Math.max(1, numFailedTests)} failed`)
}
rmSync(folder, { recursive: true })
process.exit(status ?? 1)
