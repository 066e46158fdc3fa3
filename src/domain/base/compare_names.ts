let collator: Intl.Collator | undefined

/** Indonesian alphabetical order without regard to case or accents; many times quicker than `localeCompare`. */
export function compareNames(a: string | null | undefined, b: string | null | undefined): number {
  collator ??= new Intl.Collator('id', { sensitivity: 'base' })
  return collator.compare(a ?? '', b ?? '')
}
