/** Puts a text into a surface's search or barcode field, as if it had been typed. False where none is shown. */
export function writeSearch(surface: HTMLElement, text: string): boolean {
  const fields = [...surface.querySelectorAll<HTMLInputElement>('.search input, [data-code="barcode"]')]
  const field = fields.find((each) => each.checkVisibility())
  if (!field) return false
  writeAsTyped(field, text)
  // Selected, so that the next scan or word takes its place.
  field.select()
  return true
}

export function writeAsTyped(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement, value: string): void {
  field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
}
