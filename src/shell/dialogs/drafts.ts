import { toast } from '../notices/toast.js'
import { byId, isChecked, optional, readText, writeFields } from '../page_elements.js'

/*
 * What was typed into a dialog outlives Escape and whatever covers the dialog. "Batal" and a save end a draft. A form is
 * the element that holds its fields: a dialog, or a part of one. What was typed for one record waits behind that
 * record's button.
 */

const STILL_UNSAVED = 'Isian yang belum disimpan masih ada di sini.'
const CONTROLS = ':is(input:not([type="file"]), select, textarea, [aria-pressed])[id]'

type Values = ReadonlyMap<string, string | boolean>

/** By form: what it was filled with. Whatever differs from that was typed or chosen since. */
const filled = new Map<string, Values>()
/** By form: the record that it was filled for. */
const records = new Map<string, string>()
/** By form and record: what was typed for a record before the form made way. */
const waiting = new Map<string, Values>()

/** For a form that its opener fills anew each time: what was typed is put back into it. */
export function withDraft<Args extends unknown[]>(form: string, open: (...args: Args) => void) {
  return (...args: Args): void => {
    const typed = changesIn(form)
    open(...args)
    beginDraft(form)
    if (typed.length === 0) return
    for (const [id, value] of typed) putBack(byId(id), value)
    // As the opener has left it: what is typed next replaces an amount and doesn't lengthen it.
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.select()
  }
}

/** The form has just been filled, or emptied by a save. */
export function beginDraft(form: string): void {
  filled.set(form, valuesIn(form))
}

/** As `beginDraft`, for a form about one record: what was typed for it before is put back, and answered. */
export function beginDraftOf(form: string, record: string): Values {
  beginDraft(form)
  records.set(form, record)
  const typed = waiting.get(`${form} ${record}`) ?? new Map<string, string | boolean>()
  waiting.delete(`${form} ${record}`)
  writeFields(Object.fromEntries(typed))
  return typed
}

/** Before a record's form is filled for another one, or makes way for the list. */
export function putDraftAside(form: string): void {
  const typed = new Map(changesIn(form))
  if (typed.size > 0 && records.has(form)) waiting.set(`${form} ${records.get(form)}`, typed)
  endDraft(form)
}

/** A record was saved, and its form may be filled for another one by now. */
export function endDraftOf(form: string, record: string): void {
  waiting.delete(`${form} ${record}`)
  if (records.get(form) === record) endDraft(form)
}

/** The record behind an open form has changed: its fields follow, but for those that something is typed in. */
export function refill(form: string, values: Readonly<Record<string, string | number>>): void {
  const before = new Map(filled.get(form))
  for (const [id, value] of Object.entries(values)) {
    if (readText(id) === before.get(id)) writeFields({ [id]: value })
    before.set(id, String(value))
  }
  if (filled.has(form)) filled.set(form, before)
}

/** For a form that its opener leaves as it stands for as long as something is typed in it. */
export function isTypedIn(form: string): boolean {
  return changesIn(form).length > 0
}

/** Asked by an opener, of what is no field and would be lost beside the typed ones. */
export function isUnfinished(form: string): boolean {
  return filled.has(form)
}

/** What is typed in a dialog or a form that opens again must not look like what is stored. */
export function tellOfDrafts(id: string): void {
  if (formsIn(id).some(isTypedIn)) toast(STILL_UNSAVED, 'info')
}

/** Ends the drafts of a dialog, or of one of its forms. */
export function endDraft(id: string): void {
  for (const form of formsIn(id)) filled.delete(form)
}

/** The next one at the till must not find what the last one has typed. */
export function endAllDrafts(): void {
  filled.clear()
  waiting.clear()
}

function formsIn(id: string): string[] {
  const holder = optional(id)
  return [...filled.keys()].filter((form) => holder?.contains(optional(form)))
}

function putBack(control: HTMLElement, value: string | boolean): void {
  if (control instanceof HTMLButtonElement) return value ? control.click() : undefined
  writeFields({ [control.id]: value })
  control.dispatchEvent(new Event('input', { bubbles: true }))
}

function changesIn(form: string): [id: string, value: string | boolean][] {
  const before = filled.get(form)
  return before ? [...valuesIn(form)].filter(([id, value]) => before.get(id) !== value) : []
}

function valuesIn(form: string): Values {
  const controls = optional(form)?.querySelectorAll<HTMLElement>(CONTROLS) ?? []
  return new Map([...controls].map((control) => [control.id, contentOf(control)]))
}

function contentOf(control: HTMLElement): string | boolean {
  if (control instanceof HTMLButtonElement) return control.ariaPressed === 'true'
  return control.matches('[type="checkbox"]') ? isChecked(control) : readText(control)
}
