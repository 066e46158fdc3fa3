/*
 * Decides which of two endpoints requests go to, and moves between them as the primary's health
 * changes. A call to resolveActiveEndpoint rereads the stored mirror, probes the primary if the
 * last check is too old, and switches on the outcome; getActiveConfig then answers from activeMode
 * without touching the network. Each change of mode, whether a probe or a caller asks for it, goes
 * through #switchTo, which restarts the hold and tells the listeners. The instance exported at the
 * end shares this state among its importers.
 */
import { attempt } from '../../attempt.js'
import { STORAGE_KEYS } from '../../domain/index.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import {
  anonymousHeaders,
  cleanSupabaseKey,
  cleanSupabaseUrl,
  isProviderUrl,
  isTrustedBackendUrl,
  MIRROR_ENDPOINT,
  PRIMARY_ENDPOINT,
  REST_PATH,
} from './backend_url.js'
import { isOnline } from './online.js'
import type { ConnectionMode, EndpointConfig } from './types.js'

const PROBE_HOLDS_MS = 30_000
const PROBE_TIMEOUT_MS = 2_500

type ModeListener = (mode: ConnectionMode, config: EndpointConfig) => void

/** Decides whether the primary or the mirror is asked. Every page begins with the primary. */
export class ConnectionManager {
  readonly primaryUrl = PRIMARY_ENDPOINT.url
  readonly primaryKey = PRIMARY_ENDPOINT.key
  cloudMirrorUrl = MIRROR_ENDPOINT.url
  cloudMirrorKey = MIRROR_ENDPOINT.key
  activeMode: ConnectionMode = 'primary'
  lastHealthCheck = 0
  _ongoingCheckPromise: Promise<EndpointConfig> | null = null
  listeners: ModeListener[] = []

  constructor() {
    this.loadStoredConfig()
  }

  getMode(): ConnectionMode {
    return this.activeMode
  }

  getActiveConfig(): EndpointConfig {
    return this.activeMode === 'cloud_mirror' && this.cloudMirrorUrl !== ''
      ? { url: this.cloudMirrorUrl, key: this.cloudMirrorKey, isMirror: true }
      : { url: this.primaryUrl, key: this.primaryKey, isMirror: false }
  }

  /**
   * An empty or missing argument leaves that half as it was. The next resolveActiveEndpoint reads
   * the stored values back, so an address that loadStoredConfig turns down gives way to the
   * built-in mirror.
   */
  setCloudMirrorConfig(url?: string, key?: string): void {
    if (url) {
      this.cloudMirrorUrl = cleanSupabaseUrl(url)
      writeStorageItem(STORAGE_KEYS.CLOUD_MIRROR_URL, this.cloudMirrorUrl)
    }
    if (key) {
      this.cloudMirrorKey = cleanSupabaseKey(key)
      writeStorageItem(STORAGE_KEYS.CLOUD_MIRROR_KEY, this.cloudMirrorKey)
    }
  }

  /** A stored mirror counts only when it is another project at the mirror's provider. */
  loadStoredConfig(): void {
    const storedUrl = readStorageItem(STORAGE_KEYS.CLOUD_MIRROR_URL)
    const storedKey = readStorageItem(STORAGE_KEYS.CLOUD_MIRROR_KEY)
    const url = isTrustedBackendUrl(storedUrl) ? cleanSupabaseUrl(storedUrl) : ''
    const isOverride = isProviderUrl(url) && url !== MIRROR_ENDPOINT.url && url !== this.primaryUrl
    this.cloudMirrorUrl = isOverride ? url : MIRROR_ENDPOINT.url
    // A stored key counts only beside an accepted stored address, so it is never paired with the
    // built-in one.
    this.cloudMirrorKey = isOverride && storedKey ? cleanSupabaseKey(storedKey) : MIRROR_ENDPOINT.key
  }

  /** A primary that refuses the anonymous key is up all the same. */
  async checkPrimaryHealth(timeoutMs = 3_000): Promise<boolean> {
    if (!isOnline()) return false
    try {
      const response = await fetch(`${this.primaryUrl}${REST_PATH}products?select=id&limit=1`, {
        headers: { ...anonymousHeaders(PRIMARY_ENDPOINT), Accept: 'application/json' },
        signal: AbortSignal.timeout(timeoutMs),
      })
      // A 200 without a JSON list counts as down: an object gives false, and an HTML page makes
      // json() throw into the catch.
      return response.ok ? Array.isArray(await response.json()) : [401, 403].includes(response.status)
    } catch {
      return false
    }
  }

  async resolveActiveEndpoint(force = false): Promise<EndpointConfig> {
    this.loadStoredConfig()
    // Starts from 0, so the first call probes. After a check at 100_000, a call at 120_000 is
    // answered from memory and one at 130_000 probes again.
    const age = Date.now() - this.lastHealthCheck
    // A clock that was set back must not keep the till on the mirror.
    if (!force && age >= 0 && age < PROBE_HOLDS_MS) return this.getActiveConfig()
    // Callers that arrive during a probe, forced ones too, share its promise instead of sending
    // their own. Clearing it at the end lets a later call probe afresh.
    this._ongoingCheckPromise ??= this.#probe().finally(() => {
      this._ongoingCheckPromise = null
    })
    return this._ongoingCheckPromise
  }

  switchToCloudMirror(): boolean {
    return this.#hasMirror && this.#switchTo('cloud_mirror')
  }

  switchToPrimary(): void {
    this.#switchTo('primary')
  }

  onModeChange(listener: ModeListener): () => void {
    if (typeof listener === 'function') this.listeners.push(listener)
    return () => {
      // Removes each entry of this listener, even if it was added twice. The new array leaves a
      // running notifyModeChange loop on the old one undisturbed.
      this.listeners = this.listeners.filter((each) => each !== listener)
    }
  }

  notifyModeChange(mode: ConnectionMode): void {
    for (const listener of this.listeners) {
      void attempt('[ConnectionManager]', () => listener(mode, this.getActiveConfig()))
    }
  }

  get #hasMirror(): boolean {
    return this.cloudMirrorUrl !== '' && this.cloudMirrorKey !== ''
  }

  async #probe(): Promise<EndpointConfig> {
    const isUp = await this.checkPrimaryHealth(PROBE_TIMEOUT_MS)
    // Stamped here as well as in #switchTo, which returns early when the mode stays the same.
    this.lastHealthCheck = Date.now()
    this.#switchTo(isUp || !this.#hasMirror ? 'primary' : 'cloud_mirror')
    return this.getActiveConfig()
  }

  #switchTo(mode: ConnectionMode): boolean {
    if (mode === this.activeMode) return false
    // Must come before the notification, since the listeners get their config from activeMode.
    this.activeMode = mode
    this.lastHealthCheck = Date.now()
    this.notifyModeChange(mode)
    return true
  }
}

export const connectionManager = new ConnectionManager()
