import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Plugin } from 'vite'

const PACKAGE_FOLDER = /^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/
const LICENCE_FILE = /^(licen[cs]e|copying|notice)/i

/** Lays the licence of every package that the built files contain beside them, as those licences ask. */
export const licenceTexts: Plugin = {
  name: 'licence-texts',
  apply: 'build',
  generateBundle(_, bundle) {
    const files = Object.values(bundle).flatMap((file) =>
      // A package's fonts are in no chunk.
      file.type === 'chunk' ? file.moduleIds : file.originalFileNames.map((name) => resolve(name)),
    )
    const folders = [...new Set(files.flatMap((file) => PACKAGE_FOLDER.exec(file)?.[0] ?? []))].sort()
    this.emitFile({ type: 'asset', fileName: 'licenses.txt', source: folders.map(licenceOf).join('\n\n') })
  },
}

function licenceOf(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
  const texts = readdirSync(folder)
    .filter((file) => LICENCE_FILE.test(file))
    .map((file) => readFileSync(join(folder, file), 'utf8').trim())
  return [`===== ${name} ${version} (${license}) =====`, ...texts].join('\n\n')
}
