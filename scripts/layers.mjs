import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { root } from './setup.mjs'

const LEAVES = ['globals.js', 'attempt.js']
const GROUND = ['domain', 'store', 'shell', 'markup']
const SERVICES = ['staff', 'printing', 'sync']

/** What each folder of `src/` may import, besides itself and the leaves. Nobody imports `start`. */
const MAY_IMPORT = {
  domain: [],
  store: ['domain'],
  shell: ['domain', 'store'],
  markup: ['domain', 'store', 'shell'],
  staff: GROUND,
  printing: GROUND,
  sync: GROUND,
  cashier: [...GROUND, ...SERVICES],
  catalog: [...GROUND, ...SERVICES],
  logistics: [...GROUND, ...SERVICES],
  reports: [...GROUND, ...SERVICES],
  layout: [...GROUND, 'cashier'],
  owner: [...GROUND, 'sync'],
  start: [...GROUND, ...SERVICES, 'cashier', 'catalog', 'logistics', 'reports', 'layout', 'owner'],
}

/** One line for each import that goes up or sideways. */
export function findStrayImports() {
  const source = join(root, 'src')
  const files = readdirSync(source, { recursive: true }).filter((file) => file.endsWith('.ts'))
  return files.flatMap((file) =>
    [...readFileSync(join(source, file), 'utf8').matchAll(/(?:from |import\(?\s?)'(\.[^']+\.js)'/g)].flatMap(
      ([, path]) => {
        const target = relative(source, join(source, dirname(file), path))
        const objection = objectionTo(file.split(sep), target.split(sep))
        return objection ? [`src/${file} imports ${path}: ${objection}`] : []
      },
    ),
  )
}

function objectionTo(importer, imported) {
  const [from, fromPart] = importer
  const [to, toPart] = imported
  if (LEAVES.includes(to)) return undefined
  if (to === '..' && toPart === 'test' && importer.at(-1).endsWith('.test.ts')) return undefined
  if (from === 'domain' && fromPart === 'base' && toPart !== 'base') return 'domain/base imports no sibling.'
  if (from === to) return undefined
  if (!MAY_IMPORT[from]?.includes(to)) return 'imports go down, never up or sideways; call through the switchboard.'
  if (to === 'domain' && toPart !== 'index.js') return 'the domain is entered through its index.'
  return undefined
}
