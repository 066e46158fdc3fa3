/* Both leave a page alone that lacks the element: the till and the owner page share these services. */

export function writeText(id: string, text: string): void {
  const element = document.getElementById(id)
  if (element) element.textContent = text
}

export function setShown(id: string, isShown: boolean): void {
  document.getElementById(id)?.classList.toggle('hidden', !isShown)
}
