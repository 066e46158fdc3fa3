/* A QRIS payload is a run of EMVCo data objects: a tag of two characters, a length of two, and the value. */

import { toTrimmedText } from '../../domain/index.js'

export interface QrisPayloadInfo {
  qrisString: string
  merchantName: string
  nmid: string
  merchantCity: string
}

type DataObject = [tag: string, value: string]

export const PLACEHOLDER_NMID = 'ID102030405060'

const FORMAT_INDICATOR = '000201'
const NATIONAL_TEMPLATE = '51'

/** The store's NMID without the example that earlier versions stored for one. */
export function ownNmid(nmid: unknown): string {
  const text = toTrimmedText(nmid)
  return text === PLACEHOLDER_NMID ? '' : text
}

/** Reads what it can: neither a broken length nor a wrong checksum is an error. */
export function parseEmvCoQris(payload: unknown): QrisPayloadInfo {
  const qrisString = typeof payload === 'string' ? payload.trim() : ''
  if (!qrisString.startsWith(FORMAT_INDICATOR)) return { qrisString, merchantName: '', nmid: '', merchantCity: '' }
  const objects = readObjects(qrisString)
  return {
    qrisString,
    merchantName: lastValue(objects.filter(hasValue), '59') || searchMerchantName(qrisString),
    nmid: objects.filter(isMerchantAccount).reduce(nmidAfter, '') || searchNmid(qrisString),
    merchantCity: lastValue(objects.filter(hasValue), '60'),
  }
}

/** For embedders that ask for a slip before the store has its own code. It has no checksum, so nobody can pay with it. */
export function buildDemonstrationPayload(nmid: string, merchantName: string): string {
  const account = `2658${dataObject('00', 'ID.CO.QRIS.WWW')}${dataObject('01', nmid)}`
  const merchant = `${dataObject('59', merchantName.slice(0, 20))}${dataObject('60', 'JAKARTA')}`
  return `${FORMAT_INDICATOR}010211${account}5204581253033605802ID${merchant}6304`
}

function dataObject(tag: string, value: string): string {
  return `${tag}${String(value.length).padStart(2, '0')}${value}`
}

/** The objects up to the first whose length is broken, with their values trimmed. */
function readObjects(text: string): DataObject[] {
  const objects: DataObject[] = []
  for (let at = 0; at + 4 <= text.length; ) {
    const length = Number.parseInt(text.slice(at + 2, at + 4), 10)
    const end = at + 4 + length
    if (!(length >= 0) || end > text.length) break
    objects.push([text.slice(at, at + 2), text.slice(at + 4, end).trim()])
    at = end
  }
  return objects
}

function hasValue([, value]: DataObject): boolean {
  return value !== ''
}

function lastValue(objects: readonly DataObject[], wanted: string): string {
  return objects.findLast(([tag]) => tag === wanted)?.[1] ?? ''
}

function isMerchantAccount([tag]: DataObject): boolean {
  const number = Number.parseInt(tag, 10)
  return number >= 26 && number <= 51
}

/** The first template that names an NMID holds, unless the national one names another. */
function nmidAfter(known: string, [tag, template]: DataObject): string {
  const parts = readObjects(template)
  const ids = parts.map(([, value]) => value).filter((value) => /^ID\d{8}/i.test(value))
  const named = tag === NATIONAL_TEMPLATE ? lastValue(parts, '02') || ids.at(-1) || known : known || ids[0]
  if (named) return named
  return /QRIS/i.test(lastValue(parts, '00')) ? lastValue(parts, '02') || lastValue(parts, '01') : ''
}

function searchNmid(payload: string): string {
  const [, length, run] =
    /ID\.CO\.QRIS\.WWW0[12](\d\d)(ID[a-z\d]+)/i.exec(payload) ?? /0[12](\d\d)(ID\d{10,20})/i.exec(payload) ?? []
  return (run?.slice(0, Number(length)) ?? /ID\d{13}/i.exec(payload)?.[0] ?? '').toUpperCase()
}

function searchMerchantName(payload: string): string {
  const [, length, rest = ''] = /5802ID59(\d\d)(.*)/s.exec(payload) ?? []
  return rest.length >= Number(length) ? rest.slice(0, Number(length)).trim() : ''
}
