/** The text of whatever was thrown. The app shell's plugins reject with plain objects and texts, too. */
export function messageOf(error: unknown): string {
  return String((typeof error === 'object' && error !== null && 'message' in error ? error.message : error) ?? '')
}
