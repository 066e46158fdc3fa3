/**
 * Quotes every cell and doubles inner quotes, so commas and line breaks stay inside.
 */
export function csvEscape(value: unknown): string {
  return `"${String(value ?? '').replaceAll('"', '""')}"`
}
