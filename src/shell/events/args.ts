import type { FunctionName, GlobalKeys, GlobalName, ParametersOf } from '../../globals.js'
import { waitsForBackOffice } from '../frame/back_office.js'

/** What an action does with the element that carries it. */
export type Row = (element: HTMLElement, event: Event) => void

/** Reads one argument from the acting element or its event. */
export type Reader<Value> = (element: HTMLElement, event: Event) => Value

type Readers<Parameters extends unknown[]> = { [Index in keyof Parameters]: Reader<Parameters[Index]> }

export function text(attribute: string, fallback = ''): Reader<string> {
  return (element) => element.getAttribute(attribute) || fallback
}

/** A whole number read from the start of the attribute. */
export function int(attribute: string, fallback: number): Reader<number> {
  return (element) => readInt(element, attribute) ?? fallback
}

export function num(attribute: string): Reader<number> {
  return (element) => {
    const number = Number(element.getAttribute(attribute))
    return Number.isFinite(number) ? number : 0
  }
}

export function flag(attribute: string): Reader<boolean> {
  return (element) => element.getAttribute(attribute) === 'true'
}

export function always<Value>(constant: Value): Reader<Value> {
  return () => constant
}

export const value: Reader<string> = (element) => ('value' in element ? String(element.value) : '')

export const checked: Reader<boolean> = (element) => element instanceof HTMLInputElement && element.checked

export const self: Reader<HTMLElement> = (element) => element

export const theEvent: Reader<Event> = (_element, event) => event

export function readInt(element: HTMLElement, attribute: string): number | undefined {
  const number = Number.parseInt(element.getAttribute(attribute) ?? '', 10)
  return Number.isNaN(number) ? undefined : number
}

export function run<Name extends FunctionName>(name: Name, ...readers: Readers<ParametersOf<Name>>): Row {
  return (element, event) => {
    const args = readers.map((read) => read?.(element, event))
    dispatch(name, args)
  }
}

type NameTaking<Parameters extends unknown[]> = {
  [Name in FunctionName]: Parameters extends ParametersOf<Name> ? Name : never
}[FunctionName]

/** Passes an identifier; without one, or with an empty one, nothing is called. */
export function runWithId(name: NameTaking<[string]>, attribute: string): Row {
  return (element) => {
    const id = element.getAttribute(attribute)
    if (id) dispatch(name, [id])
  }
}

/** Passes the attribute as it stands, also when it is empty; without the attribute nothing is called. */
export function runWithAttribute(name: NameTaking<[string]>, attribute: string): Row {
  return (element) => {
    const id = element.getAttribute(attribute)
    if (id !== null) dispatch(name, [id])
  }
}

/** Passes the position of a row; without a number nothing is called. */
export function runWithIndex(name: NameTaking<[number]>, attribute: string): Row {
  return (element) => {
    const index = readInt(element, attribute)
    if (index !== undefined) dispatch(name, [index])
  }
}

/** Passes the attribute when it holds something, else calls without an argument. */
export function runWithOptional(name: NameTaking<[string]> & NameTaking<[]>, attribute: string): Row {
  return (element) => {
    const content = element.getAttribute(attribute)
    dispatch(name, content ? [content] : [])
  }
}

/** Calls a published function by name; a missing one leaves a line for the developer. */
export function callGlobalHandler<Name extends FunctionName>(name: Name, ...args: ParametersOf<Name>): boolean {
  return dispatch(name, args)
}

function dispatch(name: string, args: unknown[]): boolean {
  const handler: unknown = Reflect.get(globalThis, name)
  if (typeof handler !== 'function') {
    if (waitsForBackOffice(() => dispatch(name, args))) return true
    if (Reflect.get(globalThis, '__DISABLE_EVENT_WARNINGS__') !== true) {
      console.warn(`[PosEvents] Handler action "${name}" belum terdaftar di window global.`)
    }
    return false
  }
  handler(...args)
  return true
}

export function callGlobalMethod<Name extends GlobalName>(
  name: Name,
  method: keyof GlobalKeys[Name],
  ...args: unknown[]
): boolean {
  const owner: unknown = Reflect.get(globalThis, name)
  if (typeof owner !== 'object' || owner === null) return false
  const handler: unknown = Reflect.get(owner, method)
  if (typeof handler !== 'function') return false
  handler.apply(owner, args)
  return true
}
