/** What stands in a sale's `klerkId` to keep it out of the next closing, although no closing has counted it. */
export const CLOSING_STAMPS = Object.freeze({
  OTHER_DEVICE: 'CLOUD-SYNCED',
  OTHER_TERMINAL: 'OTHER-TERMINAL',
  FORGOTTEN: 'PAST-ARCHIVE',
})

/** Whether a `klerkId` names a real closing. */
export function isClosingId(klerkId: string | null | undefined): boolean {
  return Boolean(klerkId) && !Object.values(CLOSING_STAMPS).some((stamp) => stamp === klerkId)
}
