/*
 * Checks which till slot a device or a stored record is assigned to, and how the stored forms of a
 * shift name become one label. Unclear input must end at `K1` or "Shift 1", never at an error or
 * an empty text.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { normalizeShiftLabel, resolveActiveTerminalSlot, resolveRecordTerminalSlot } from './terminal.js'

afterEach(() => {
  vi.unstubAllGlobals()
})

describe('resolveActiveTerminalSlot', () => {
  // The settings say `K4` in every case, so the results also show that the device's own slot goes
  // first, even where `--` leaves nothing of it.
  test.each([
    ['pos-02', 'K2'],
    ['01', 'K1'],
    ['K3', 'K3'],
    ['k 3', 'K3'],
    ['--', 'K1'],
  ])('reads the stored slot "%s" as %s', (stored, slot) => {
    vi.stubGlobal('localStorage', { getItem: () => stored })
    expect(resolveActiveTerminalSlot({ settings: { terminalSlot: 'K4' } })).toBe(slot)
  })

  // `settings` is a getter on the class here, so it has to be read from the object itself; a
  // spread copy of `pos` would lack it.
  test('asks the settings, then the session guard, when the device has no slot', () => {
    class LivePos {
      get settings() {
        return { terminalId: 'K2' }
      }
    }
    expect(resolveActiveTerminalSlot()).toBe('K1')
    vi.stubGlobal('SessionGuard', { currentSlot: 'K5' })
    expect(resolveActiveTerminalSlot()).toBe('K5')
    expect(resolveActiveTerminalSlot(new LivePos())).toBe('K2')
  })
})

// Only `K2` is read out of an id, so `K3` there gives `K1`. A `terminalId` of `POS-02` is no known
// name for a record, and the invoice number decides.
test.each([
  [{ posNumber: '02' }, 'K2'],
  [{ terminal_id: ' k4 ', id: 'TRX-K2-20260705-4821' }, 'K4'],
  [{ id: 'TRX-K2-20260705-4821' }, 'K2'],
  [{ id: 'TRX-K3-20260705-4821' }, 'K1'],
  [{ terminalId: 'POS-02', invoice_no: 'trx-k2-1' }, 'K2'],
  [{ terminalId: 2, id: 'TRX-1' }, 'K1'],
  [null, 'K1'],
])('%j was made on %s', (record, slot) => {
  expect(resolveRecordTerminalSlot(record)).toBe(slot)
})

// The text cut off after `Sore` is no valid JSON, yet its name is still found. An empty list and a
// nested object hold no usable name.
test.each([
  [undefined, 'Shift 1'],
  [' ', 'Shift 1'],
  [2, 'Shift 2'],
  ['Pagi', 'Shift Pagi'],
  ['shift 3', 'shift 3'],
  [{ shiftName: 'Malam' }, 'Shift Malam'],
  ['{"name":"Malam"}', 'Shift Malam'],
  ['{"ID":7,"Shift":"Sore', 'Shift Sore'],
  ['[]', 'Shift 1'],
  [{ shift: { name: 'Malam' } }, 'Shift 1'],
])('%j is labelled "%s"', (value, label) => {
  expect(normalizeShiftLabel(value)).toBe(label)
})
