import { spawn } from 'node:child_process'
import { installPackages, root } from './setup.mjs'

installPackages()

const checks = [
  ['npx', ['tsc', '-p', 'tsconfig.json']],
  ['npx', ['tsc', '-p', 'tsconfig.node.json']],
  ['npx', ['tsc', '-p', 'tsconfig.worker.json']],
  ['npx', ['biome', 'ci', '--colors=off', '.']],
]
const results = await Promise.all(
  checks.map(
    ([command, args]) =>
      new Promise((resolve) => {
        spawn(command, args, { cwd: root, stdio: 'inherit' }).on('close', resolve)
      }),
  ),
)
process.exit(results.every((code) => code === 0) ? 0 : 1)
