import { toTrimmedText } from '../../domain/index.js'

export interface Cashier {
  nik?: string
  name?: string
}

/** The cashier whose shift is closed, or anybody, and the terminal it is closed on. */
export interface ClosingScope {
  activeUser: Cashier | null | undefined
  terminalSlot: string | undefined
}

/** Where a record may say whose it is. Older tills and the backend have names of their own for it. */
interface OwnedRecord {
  id?: unknown
  invoiceNumber?: unknown
  terminalSlot?: unknown
  terminalId?: unknown
  terminal_id?: unknown
  terminal?: unknown
  cashierNik?: unknown
  cashier_nik?: unknown
  cashierName?: unknown
  cashier?: unknown
}

/** Names on a sale that stand for whoever was at the till. */
const GENERIC_SALE_CASHIERS = ['kasir toko', 'kasir', 'kasir 1', 'kasir 2', 'pos', 'pos-01', 'pos-02', 'admin', 'owner']

/** Names that stand for anybody on returns, drops and expenses. On a sale, "Kasir Utama" is the cashier of that name. */
const GENERIC_CASHIER_NAMES = [...GENERIC_SALE_CASHIERS, 'kasir utama']

/** The slot that a terminal field or a document id names; empty when it names none. */
export function terminalSlotFromText(value: unknown): string {
  const text = toTrimmedText(value).toUpperCase()
  return /^K\d+$/.test(text) ? text : (/-(K\d+)-/.exec(text)?.[1] ?? '')
}

export function isRecordOfActiveCashier(record: OwnedRecord, { activeUser, terminalSlot }: ClosingScope): boolean {
  if (isOfOtherTerminal(record, terminalSlot)) return false

  const activeNik = toTrimmedText(activeUser?.nik)
  const nik = toTrimmedText(record.cashierNik || record.cashier_nik)
  if (nik !== '') return activeNik === '' || nik === activeNik

  const activeName = foldName(activeUser?.name)
  const name = foldName(withoutNik(toTrimmedText(record.cashierName || record.cashier)))
  if (name === '' || activeName === '' || GENERIC_CASHIER_NAMES.includes(name)) return true
  return name === activeName || name === foldName(activeNik)
}

export function isSaleOfCashier(sale: OwnedRecord, { activeUser, terminalSlot }: ClosingScope): boolean {
  const place = sale.terminalId ?? sale.terminalSlot ?? sale.terminal ?? sale.invoiceNumber ?? sale.id
  if (isOtherTerminal(place, terminalSlot)) return false
  if (!activeUser) return true

  const activeNik = toTrimmedText(activeUser?.nik)
  const activeName = foldName(activeUser?.name)
  const nik = toTrimmedText(sale.cashierNik)
  const name = foldName(sale.cashier)
  if (nik !== '' && activeNik !== '') return nik === activeNik
  if (name === '' || name === activeName) return true
  if (nik !== '') return activeName === ''
  return name === foldName(activeNik) || GENERIC_SALE_CASHIERS.includes(name)
}

export function isOfOtherTerminal(record: OwnedRecord, terminalSlot: string | undefined): boolean {
  const place = record.terminalSlot ?? record.terminalId ?? record.terminal_id ?? record.terminal ?? record.id
  return isOtherTerminal(place, terminalSlot)
}

function isOtherTerminal(place: unknown, terminalSlot: string | undefined): boolean {
  const slot = terminalSlotFromText(place)
  const activeSlot = terminalSlotFromText(terminalSlot)
  return slot !== '' && activeSlot !== '' && slot !== activeSlot
}

/** Cash drops name their cashier with the NIK in parentheses. */
function withoutNik(name: string): string {
  return name.replace(/\s*\([^()]*\)$/, '')
}

function foldName(name: unknown): string {
  return toTrimmedText(name).toLowerCase()
}
