/** What stands in a sale's `klerkId` to keep it out of the next closing, although no closing has counted it. */
export const CLOSING_STAMPS = Object.freeze({ OTHER_DEVICE: 'CLOUD-SYNCED', FORGOTTEN: 'PAST-ARCHIVE' })

/** Whether a `klerkId` names a real closing. */
export function isClosingId(klerkId: string | null | undefined): boolean {
  return Boolean(klerkId) && klerkId !== CLOSING_STAMPS.OTHER_DEVICE && klerkId !== CLOSING_STAMPS.FORGOTTEN
}
