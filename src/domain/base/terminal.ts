/*
 * Works out which till slot a device or a stored record belongs to, and turns stored shift names
 * into labels. The device's slot comes from the first filled source: its own store, the settings,
 * then the session guard. A record is judged by its own fields, then by its invoice number or id,
 * without asking the device. What can't be read ends at `K1` or "Shift 1".
 */
import { lookup } from '../../globals.js'
import { firstPresent, nonBlankText, toTrimmedText } from './fields.js'
import { type PlainRecord, toPlainRecord } from './plain_record.js'
import { readStoredText } from './platform.js'
import { STORAGE_KEYS } from './storage_keys.js'

const K1_NAMES = ['1', '01']
const K2_NAMES = ['2', '02']

/** The slot of this device. */
export function resolveActiveTerminalSlot(pos?: { readonly settings: PlainRecord }): string {
  // The stored slot stands before the settings, so that a device keeps its own slot whatever the
  // settings say.
  const slot = (
    readStoredText(STORAGE_KEYS.TERMINAL_SLOT) ||
    toTrimmedText(pos?.settings.terminalSlot) ||
    toTrimmedText(pos?.settings.terminalId) ||
    sessionSlot() ||
    'K1'
  ).toUpperCase()
  if (/^K\d+$/.test(slot)) return slot
  if (K1_NAMES.includes(slot) || slot === 'POS-01') return 'K1'
  if (K2_NAMES.includes(slot) || slot === 'POS-02') return 'K2'
  // Other names survive without their punctuation: `K 3` becomes `K3`, while `--` leaves nothing
  // and becomes `K1`.
  return slot.replace(/[^A-Z0-9]/g, '') || 'K1'
}

/** The slot a stored record was made on. */
export function resolveRecordTerminalSlot(value: unknown): string {
  const record = toPlainRecord(value)
  const field = firstPresent(record, 'terminalId', 'terminal_id', 'terminalSlot', 'terminal', 'posNumber')
  const slot = nonBlankText(field)?.toUpperCase() ?? ''
  // Narrower than for the device, which may have any number after the K: a record with `K5` here
  // falls through to its id.
  if (/^K[1-4]$/.test(slot)) return slot
  if (K1_NAMES.includes(slot)) return 'K1'
  if (K2_NAMES.includes(slot)) return 'K2'
  const id = toTrimmedText(record.invoiceNumber || record.invoice_no || record.id).toUpperCase()
  // `TRX-K2-20260705-4821` contains `-K2-` and gives `K2`; any other slot in an id, or none, gives
  // `K1`.
  return /-K\d+-/.exec(id)?.[0] === '-K2-' ? 'K2' : 'K1'
}

/** The many stored forms of a shift name as one label, such as "Shift 1". */
export function normalizeShiftLabel(value: unknown): string {
  const named = typeof value === 'string' ? readShiftText(value.trim()) : value
  // The spread also takes a parsed list: `[]` becomes a record without a name, and so "Shift 1".
  const label = toTrimmedText(typeof named === 'object' && named !== null ? shiftNameOf({ ...named }) : named)
  // An object or JSON nested where the name should be would otherwise show up in the label.
  if (label === '' || label === '[object Object]' || label.startsWith('{')) return 'Shift 1'
  return /^shift\b/i.test(label) ? label : `Shift ${label}`
}

function readShiftText(text: string): unknown {
  if (!/^[{[]/.test(text)) return text
  try {
    return JSON.parse(text)
  } catch {
    // Text cut off in the middle still gives its name: `{"ID":7,"Shift":"Sore` yields `Sore`. The
    // key is matched in any case, and the value ends at a quote, comma or closing bracket.
    return /"(?:shift|name|shiftName|label)"\s*:\s*"?([^",}\]]*)/i.exec(text)?.[1] ?? '1'
  }
}

function shiftNameOf(record: PlainRecord): unknown {
  return record.shift || record.shiftName || record.name || record.label || '1'
}

function sessionSlot(): string {
  // `??` picks the first guard that exists; if that one has no slot, the other isn't asked.
  return toTrimmedText((lookup('sessionGuard') ?? lookup('SessionGuard'))?.currentSlot)
}
