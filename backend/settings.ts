/** What the pages have to know of a backend, under the names of their deployment settings. */
export interface BackendSettings {
  primaryUrl: string
  primaryAnonKey: string
  mirrorUrl: string
  mirrorAnonKey: string
}
