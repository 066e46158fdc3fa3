import { sumBy } from '../../domain/index.js'
import type { POSStore } from '../../store/state/pos_state.js'
import type { Fields } from '../fields.js'

/** What parts a refund from the prices of its goods: with its shares in the sale's tax, discount and points it adds up. */
export function refundParts(retur: Fields, { transactions }: Pick<POSStore, 'transactions'>): object {
  const items = retur.list('items')
  const goods = Math.round(sumBy(items, (item) => item.amount('subtotal')))
  const total = retur.amount('totalRefund')
  const sale = transactions.find(({ id }) => id === retur.text('originalTrxId'))
  const reduced = sale ? sale.discountAmount + sale.pointDiscount : 0
  if (items.length === 0) return {}
  if (sale && reduced === 0) return { taxShare: total - goods }

  const taxShare = Math.round(sumBy(items, (item) => item.amount('tax')))
  const off = goods + taxShare - total
  const pointShare = sale ? Math.round((off * sale.pointDiscount) / reduced) : 0
  return { taxShare, discountShare: off - pointShare, pointShare }
}
