import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    builtPages: string
  }
}

/** The pages as they are shipped, in a folder of their own: other runs and `npm start` build at the same time. */
export async function buildPages(
  moreEntries: Record<string, string> = {},
): Promise<{ folder: string; remove: () => Promise<void> }> {
  const folder = await mkdtemp(join(tmpdir(), 'velmoran-pages-'))
  await build({
    logLevel: 'warn',
    build: { outDir: folder, emptyOutDir: true, rolldownOptions: { input: moreEntries } },
  })
  return { folder, remove: () => rm(folder, { recursive: true }) }
}

export async function setup(project: TestProject): Promise<() => Promise<void>> {
  const { folder, remove } = await buildPages()
  project.provide('builtPages', folder)
  return remove
}
