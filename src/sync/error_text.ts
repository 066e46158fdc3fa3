/** What an error, or a text in its place, has to say; empty for anything else. */
export function errorText(error: unknown): string {
  if (error instanceof Error) return error.message
  return typeof error === 'string' ? error.trim() : ''
}
