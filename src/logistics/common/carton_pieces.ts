import { readText, writeFields } from '../../shell/page_elements.js'

/** What a carton's barcode has filled in, by the field of the quantity. */
const filledIn = new Map<string, string>()

/** A carton fills in its pieces. They go with it when another article is picked; what was typed stays. */
export function takePieces(field: string, pieces: number, single: '' | 1): void {
  const isCartons = readText(field) === filledIn.get(field)
  if (pieces > 1 || isCartons) writeFields({ [field]: pieces > 1 ? pieces : single })
  if (pieces > 1) filledIn.set(field, String(pieces))
  else filledIn.delete(field)
}

/** The form begins anew. */
export function clearPieces(field: string, single: '' | 1): void {
  filledIn.delete(field)
  writeFields({ [field]: single })
}
