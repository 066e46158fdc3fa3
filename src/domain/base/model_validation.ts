/** What `validate` of a model answers; the errors are shown to the user. */
export interface ModelValidationResult {
  isValid: boolean
  errors: string[]
}
