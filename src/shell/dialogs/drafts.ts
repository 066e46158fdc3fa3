import { byId, isChecked, readText, writeFields } from '../page_elements.js'

/*
 * What was typed into a dialog outlives Escape and whatever covers the dialog. Its opener fills it anew each time, so
 * what differs from that by the next time is put back. "Batal" and a save end a draft.
 */

type Values = ReadonlyMap<string, string | boolean>

/** By dialog: what its opener has left in the fields that are kept. */
const filled = new Map<string, Values>()

export function withDraft<Args extends unknown[]>(
  id: string,
  fields: readonly string[],
  open: (...args: Args) => void,
) {
  return (...args: Args): void => {
    const before = filled.get(id)
    const typed = [...valuesOf(fields)].filter(([field, value]) => before && before.get(field) !== value)
    open(...args)
    filled.set(id, valuesOf(fields))
    writeFields(Object.fromEntries(typed))
    for (const [field] of typed) byId(field).dispatchEvent(new Event('input', { bubbles: true }))
    // As the opener has left it: what is typed next replaces an amount and doesn't lengthen it.
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.select()
  }
}

/** Asked by an opener, of what is no field and would be reset beside the typed ones. */
export function hasDraft(id: string): boolean {
  return filled.has(id)
}

export function endDraft(id: string): void {
  filled.delete(id)
}

/** The next one at the till must not find what the last one has typed. */
export function endAllDrafts(): void {
  filled.clear()
}

function valuesOf(fields: readonly string[]): Values {
  const valueIn = (id: string) => (byId(id).matches('[type="checkbox"]') ? isChecked(id) : readText(id))
  return new Map(fields.map((id) => [id, valueIn(id)]))
}
