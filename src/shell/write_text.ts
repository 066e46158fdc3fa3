/** Writes into an element, where the page has it. */
export function writeText(id: string, text: string): void {
  const element = document.getElementById(id)
  if (element) element.textContent = text
}
