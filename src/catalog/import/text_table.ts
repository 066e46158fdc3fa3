/** A line ends with its row: a cell in quotes may hold line breaks, while an inch mark within a text quotes nothing. */
const LINES = /(?:(?<=(?:^|[,;\t\n]) *)"(?:[^"]|"")*"(?= *(?:[,;\t\r\n]|$))|"|[^"\r\n]+)+/g

/** Older spreadsheets save their texts in the code page of Windows. */
export async function readPlainText(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer()
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

/** The lines that hold anything. Their tabs stay: without a leading one, every cell would move a column to the left. */
export function filledLines(text: string): string[] {
  return (text.match(LINES) ?? []).filter((line) => line.trim() !== '')
}

export function parseCSVLine(line: string, delimiter = ','): string[] {
  const cells: string[] = []
  let cell = ''
  let isQuoted = false
  for (let at = 0; at < line.length; at++) {
    const character = line.charAt(at)
    if (isQuoted && line.startsWith('""', at)) cell += line.charAt(at++)
    else if (character === '"' && (isQuoted || cell.trim() === '')) isQuoted = !isQuoted
    else if (character !== delimiter || isQuoted) cell += character
    else {
      cells.push(cell.trim())
      cell = ''
    }
  }
  return [...cells, cell.trim()]
}

export function delimiterOf(line: string): string {
  if (line.trim().includes('\t')) return '\t'
  return line.split(';').length > line.split(',').length ? ';' : ','
}
