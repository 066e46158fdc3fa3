import { fieldsOf, toTrimmedText } from '../../domain/index.js'

const TERMINAL_FIELDS = ['terminalSlot', 'terminalId', 'terminal_id', 'terminal', 'posNumber']
const NUMBER_FIELDS = ['invoice_no', 'invoiceNumber', 'invoice_id', 'id']

/** The till that made a record: the one it names, else the one in its number, else the first. */
export function extractTerminalSlot(value: unknown): string {
  const record = fieldsOf(value)
  const first = (fields: string[]) => toTrimmedText(record[fields.find((field) => record[field]) ?? '']).toUpperCase()
  return slotOfTerminal(first(TERMINAL_FIELDS)) ?? slotInNumber(first(NUMBER_FIELDS)) ?? 'K1'
}

function slotOfTerminal(name: string): string | undefined {
  const [, digit] = /^(?:POS-0?)?([12])$/.exec(name) ?? []
  return digit ? `K${digit}` : /K\d+/.exec(name)?.[0]
}

function slotInNumber(number: string): string | undefined {
  return (/-(K\d+)-/.exec(number) ?? /^[^-]*-(K\d+)$/.exec(number))?.[1]
}
