/** Puts a text into the search that a surface shows, as if it had been typed. False where there is none. */
export function writeSearch(surface: HTMLElement, text: string): boolean {
  const fields = [...surface.querySelectorAll<HTMLInputElement>('.search input')]
  const field = fields.find((each) => each.checkVisibility())
  if (!field) return false
  writeAsTyped(field, text)
  // Selected, so that the next scan or word takes its place.
  field.select()
  return true
}

export function writeAsTyped(field: HTMLInputElement | HTMLTextAreaElement, value: string): void {
  field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
