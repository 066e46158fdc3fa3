import { findProduct, type ProductRecord } from '../domain/index.js'
import { pos } from '../store/state/pos.js'

export interface LpbDraftLine {
  /** The product's. */
  id: string
  barcode: string
  name: string
  unit: string
  qty: number
  cost: number
}

const NO_PICKS = {
  selectedLpbProduct: null,
  selectedSoProduct: null,
  selectedWasteProduct: null,
  selectedSupReturnProduct: null,
  selectedRepackOrigin: null,
  selectedRepackTarget: null,
}

export interface SharedFields extends Record<keyof typeof NO_PICKS, ProductRecord | null> {
  velLpbDraft: LpbDraftLine[]
  activeVelWasteTab: string
  activeVelWasteSubTab: string
}

const values: SharedFields = {
  ...NO_PICKS,
  velLpbDraft: [],
  activeVelWasteTab: 'pemusnahan',
  activeVelWasteSubTab: 'klaim',
}

/** What the stock dialogs share. A pick reads as the product is now, since a save puts new records into the list. */
export const shared = withSharedFields({})

/** Lets an object read and write the one set of fields. */
export function withSharedFields<Holder extends object>(holder: Holder): Holder & SharedFields {
  const joined = Object.assign(holder, values)
  for (const name of Object.keys(values).filter(isField)) {
    Object.defineProperty(joined, name, {
      get: () => (isPick(name) ? current(values[name]) : values[name]),
      set: (value) => Object.assign(values, { [name]: value }),
    })
  }
  return joined
}

function current(pick: ProductRecord | null): ProductRecord | null {
  return pick && (findProduct(pos.products, pick.id) ?? pick)
}

function isField(name: string): name is keyof SharedFields {
  return name in values
}

function isPick(name: string): name is keyof typeof NO_PICKS {
  return name in NO_PICKS
}
