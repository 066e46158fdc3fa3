import type { CDPSession, Page } from 'playwright-core'

const NAMED: Readonly<Record<string, { text?: string; windowsVirtualKeyCode: number }>> = {
  Enter: { text: '\r', windowsVirtualKeyCode: 13 },
  Tab: { windowsVirtualKeyCode: 9 },
  Backspace: { windowsVirtualKeyCode: 8 },
}

interface ScanPace {
  /** One for each key, where the pace is uneven. */
  gapMs?: number | (() => number)
  /** The key that ends the code, if one does. */
  end?: string
  afterMs?: number
}

/** Real keys that bear times of their own, however busy the machine is: the page can't tell them from a person's. */
export class RealKeys {
  readonly #session: CDPSession
  #clockMs = Date.now()

  private constructor(session: CDPSession) {
    this.#session = session
  }

  /** On a loaded page: to the next one, all keys of an earlier time come at once. */
  static async of(page: Page): Promise<RealKeys> {
    return new RealKeys(await page.context().newCDPSession(page))
  }

  /** `gapOf` answers how long after the last key the next one comes. */
  async press(keys: readonly string[], gapOf: (key: string, at: number) => number): Promise<void> {
    const sent = keys.flatMap((key, at) => {
      this.#clockMs += gapOf(key, at)
      const event = { key, timestamp: this.#clockMs / 1000, ...(NAMED[key] ?? { text: key }) }
      return [
        this.#session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...event }),
        this.#session.send('Input.dispatchKeyEvent', { type: 'keyUp', key, timestamp: event.timestamp }),
      ]
    })
    await Promise.all(sent)
  }

  /** A scanner reads a code, a moment after whatever came before. */
  async scan(code: string, { gapMs = 5, end = 'Enter', afterMs = 1000 }: ScanPace = {}): Promise<void> {
    const gapOf = typeof gapMs === 'number' ? () => gapMs : gapMs
    await this.press([...code, ...(end ? [end] : [])], (_, at) => (at === 0 ? afterMs : gapOf()))
  }
}
