/** The first file of a file field's change. The field is emptied, or choosing the same file again would be no change. */
export function takeChosenFile({ target }: Event): File | undefined {
  if (!(target instanceof HTMLInputElement)) return undefined
  const file = target.files?.[0]
  target.value = ''
  return file
}
