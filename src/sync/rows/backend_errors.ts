import { toPlainRecord } from '../../domain/index.js'

/* The backend's refusals are told apart by their texts. These quote its JSON, so a quote may come with a backslash. */

/** Said by the client, where the backend has answered an upsert with fewer rows than it was sent. */
export const NOT_STORED = 'Server tidak menyimpan semua data.'

export function getErrorMessage(error: unknown): string {
  const message = error instanceof Error ? error.message : toPlainRecord(error).message
  return typeof message === 'string' ? message : String(error ?? '')
}

export function getErrorCode(error: unknown): string {
  const { code } = toPlainRecord(error)
  if (typeof code === 'string') return code
  const message = getErrorMessage(error)
  return (/PGRST\d{3}/.exec(message) ?? /\b23502\b/.exec(message))?.[0] ?? ''
}

export function getMissingColumnName(error: unknown): string | undefined {
  const message = getErrorMessage(error)
  const named =
    /could not find the \\?['"](\w+)\\?['"] column/i.exec(message) ??
    /column \\?['"]?(\w+)\\?['"]? of relation/i.exec(message)
  return named?.[1]
}

export function isMissingTableError(error: unknown): boolean {
  return (
    getErrorCode(error) === 'PGRST205' ||
    /\[404\]|could not find the table|does not exist/i.test(getErrorMessage(error))
  )
}

/** A bad value, a broken rule or another store's id in one of the rows, or one left out: the others would pass alone. */
export function isRowRefusal(error: unknown): boolean {
  const message = getErrorMessage(error)
  return message.includes(NOT_STORED) || /"code":\s*"(2[23]\w{3}|P0001)"|\[403\].*row-level security/.test(message)
}

export function isAuthFailure(text: string): boolean {
  return /\[40[13]\]|42501|permission denied|jwt/i.test(text)
}
