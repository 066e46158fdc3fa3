import type { PlainRecord } from '../../domain/index.js'

export type ConnectionMode = 'primary' | 'cloud_mirror'

export interface EndpointConfig {
  /** Without a slash at the end. */
  url: string
  /** The endpoint's anonymous API key. */
  key: string
  isMirror: boolean
}

/** The answer of every backend request; none of them raises. */
export interface RestResult<Data = unknown> {
  /** Null on failure. */
  data: Data | null
  error: Error | null
  /** 0 when no answer came, so the request may or may not have been carried out. */
  status: number
  /** Which endpoint was asked last. The active one may have changed again since. */
  isMirror: boolean
  /** Without a token, a read is answered with an empty list and no error. */
  hadToken: boolean
}

export type QueryResult<Data = PlainRecord[]> = RestResult<Data>

/** An operator and a value for each column, such as "eq.TOKO1". */
export type Filters = Record<string, string>
