import { createHash } from 'node:crypto'
import type { Plugin, Rolldown } from 'vite'

/** Writes into the offline worker which built files the till needs; browsers install it anew when anything changes. */
export const offlineFiles: Plugin = {
  name: 'offline-files',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const worker = bundle['sw.js']
      const page = bundle['index.html']
      const till = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry && file.name === 'index')
      if (worker?.type !== 'chunk' || page?.type !== 'asset' || !till) this.error('The till or its worker is missing.')
      const files = [...filesBehind(till.fileName, bundle)].map((name) => `/${name}`)
      const version = createHash('sha256').update(page.source).digest('hex')
      worker.code = `// ${version}\nconst TILL_FILES = ${JSON.stringify(files)}\n${worker.code}`
    },
  },
}

function filesBehind(name: string, bundle: Rolldown.OutputBundle, found = new Set<string>()): Set<string> {
  const file = bundle[name]
  if (!file || found.has(name)) return found
  found.add(name)
  const imports = file.type === 'chunk' ? [...file.imports, ...file.dynamicImports] : []
  const { importedCss = [], importedAssets = [] } = file.viteMetadata ?? {}
  for (const next of [...imports, ...importedCss, ...importedAssets]) filesBehind(next, bundle, found)
  return found
}
