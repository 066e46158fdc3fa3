import { attempt } from './attempt.js'

/** The entry points reached by name: from element attributes, keys, embedders and tests. Features merge theirs in. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging in each feature's globals.ts
export interface GlobalKeys {}

export type GlobalName = keyof GlobalKeys & string

/** The engine runs on both pages; a page lays its own names on top of it. */
export type Layer = 'engine' | 'page'

const layers: Record<Layer, Set<string>> = { engine: new Set(), page: new Set() }

export function publish(layer: Layer, entries: Partial<GlobalKeys>): void {
  // Descriptors, not values: a getter stays live for whoever reads the name later.
  for (const [name, descriptor] of Object.entries(Object.getOwnPropertyDescriptors(entries))) {
    if (layers[layer].has(name)) throw new Error(`"${name}" is already published in the ${layer} layer.`)
    layers[layer].add(name)
    if (layer === 'engine' && layers.page.has(name)) continue
    Object.defineProperty(globalThis, name, { ...descriptor, configurable: true })
  }
}

export function lookup<Name extends GlobalName>(name: Name): GlobalKeys[Name] | undefined {
  return Reflect.get(globalThis, name)
}

/** The published names that can be called. */
export type FunctionName = {
  [Name in GlobalName]: GlobalKeys[Name] extends (...args: never[]) => unknown ? Name : never
}[GlobalName]

type FunctionOf<Name extends FunctionName> = Extract<GlobalKeys[Name], (...args: never[]) => unknown>

export type ParametersOf<Name extends FunctionName> = Parameters<FunctionOf<Name>>

/** Calls an entry point of another folder; where that folder isn't on this page, nothing happens. */
export function callGlobal<Name extends FunctionName>(
  name: Name,
  ...args: ParametersOf<Name>
): ReturnType<FunctionOf<Name>> | undefined {
  const entry: unknown = lookup(name)
  return typeof entry === 'function' ? entry(...args) : undefined
}

/** The published functions that need no argument. */
export type ScreenName = { [Name in FunctionName]: [] extends ParametersOf<Name> ? Name : never }[FunctionName]

/** Redraws the screens of other folders after a change. One that is missing or fails leaves the others their turn. */
export function refreshScreens(...names: ScreenName[]): void {
  for (const name of names) void attempt(`[Screens] ${name}:`, () => lookup(name)?.())
}
