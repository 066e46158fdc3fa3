import { execFile } from 'node:child_process'
import { findStrayImports } from './layers.mjs'
import { installPackages, root } from './setup.mjs'

installPackages()

const results = await Promise.all([
  checkTypes('tsconfig.json'),
  checkTypes('tsconfig.node.json'),
  checkTypes('tsconfig.worker.json'),
  run('biome', 'ci', '--colors=off', '.'),
  checkLayers(),
])
for (const { output } of results) if (output.trim()) console.log(output.trimEnd())
process.exit(results.every(({ passed }) => passed) ? 0 : 1)

/** One wrong name in a table of published names breaks all its callers, so errors of the tables come first. */
async function checkTypes(project) {
  const { passed, output } = await run('tsc', '-p', project)
  const errors = output.split(/^(?=\S)/m)
  const isInTable = (error) => /^\S*globals\.ts\(/.test(error)
  return { passed, output: [...errors.filter(isInTable), ...errors.filter((error) => !isInTable(error))].join('') }
}

function checkLayers() {
  const strays = findStrayImports()
  return { passed: strays.length === 0, output: strays.join('\n') }
}

function run(...command) {
  return new Promise((resolve) => {
    execFile('npx', command, { cwd: root, maxBuffer: Number.POSITIVE_INFINITY }, (error, stdout, stderr) =>
      resolve({ passed: !error, output: stdout + stderr }),
    )
  })
}
