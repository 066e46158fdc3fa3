/** The address of a drawn square with one word, shown where a photo is still missing. */
export function photoPlaceholder(word: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="#f3f5f9"/>
<text x="48" y="53" text-anchor="middle" font-family="sans-serif" font-size="14" font-weight="600" fill="#5b6475">${word}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
