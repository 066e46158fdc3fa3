import { debounce } from '../../shell/debounce.js'
import { enterCode, type Scan, ScannerBuffer } from '../../shell/scanner_buffer.js'
import { pos } from '../../store/state/pos.js'

const QUIET_MS = 130

/**
 * A scanner types into whatever field has the focus. Where quick keys in a field under `root` make a code, it is sold,
 * and the field is left with what it held before. Listeners that are bound later don't hear of that scan's Enter.
 */
export function catchStrayScans(root: HTMLElement, isCode: (text: string) => boolean): void {
  const buffer = new ScannerBuffer()
  let beforeScan = ''

  const sell = (field: HTMLInputElement, scan: Scan | undefined): boolean => {
    if (!scan || !isCode(scan.code)) return false
    field.value = beforeScan
    field.dispatchEvent(new Event('change', { bubbles: true }))
    field.blur()
    enterCode(scan.code)
    return true
  }
  const sellWhenQuiet = debounce((field: HTMLInputElement) => sell(field, buffer.finish(0)), QUIET_MS)

  root.addEventListener('keydown', (event) => {
    const field = event.target
    if (!(field instanceof HTMLInputElement)) return
    if (sell(field, buffer.type(event, event.timeStamp))) {
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    if (buffer.text === event.key) beforeScan = field.value
    if (pos.settings.scannerAutoEnter !== false) sellWhenQuiet(field)
  })
}
