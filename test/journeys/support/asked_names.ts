import { readdirSync, readFileSync } from 'node:fs'

/* Finds the published names that sources ask for. Types tell that a name is declared, not that a page has it. */

const CALL = /\b(?:callGlobal|callGlobalHandler|run|runWith\w+|forward)\(\s*'(\w+)'/g
const LOOKUP = /\b(?:lookup|callGlobalMethod)\(\s*'(\w+)'/g
const REFRESH = /\brefreshScreens\(([^)]*)\)/g

/** The owner page has its own folder; the till has all others. */
export function sourcesOf(page: 'till' | 'owner'): string[] {
  return readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .filter((file) => /^(start\/)?owner/.test(file) === (page === 'owner'))
    .map((file) => readFileSync(`src/${file}`, 'utf8'))
}

export function namesAskedFor(sources: readonly string[]): { called: string[]; read: string[] } {
  return {
    called: sources.flatMap((source) => [...captured(source, CALL), ...screensOf(source)]),
    read: sources.flatMap((source) => captured(source, LOOKUP)),
  }
}

/** The names stand in the call, or in a list of the same file that is spread into it. */
function screensOf(source: string): string[] {
  const listOf = (name: string) => captured(source, new RegExp(String.raw`const ${name}\b[^=]*= \[([^\]]*)\]`, 'g'))
  return captured(source, REFRESH)
    .flatMap((args) => [args, ...captured(args, /\.\.\.(\w+)/g).flatMap(listOf)])
    .flatMap((names) => captured(names, /'(\w+)'/g))
}

function captured(text: string, pattern: RegExp): string[] {
  return [...text.matchAll(pattern)].flatMap(([, first]) => first ?? [])
}
