import { isMonetaryCompensation, type SupplierReturnRecord, sumBy } from '../../domain/index.js'
import { formatRupiah } from '../data/formats.js'

/* Goods that went back to a supplier are no loss: the claim waits until goods or money come for them. */

type Claims = readonly SupplierReturnRecord[]

export function settledBy({ compensationType: type }: SupplierReturnRecord): 'goods' | 'invoice' | 'drawer' {
  if (!isMonetaryCompensation(type)) return 'goods'
  return type?.toUpperCase() === 'CASH_DRAWER' ? 'drawer' : 'invoice'
}

export function valueOfClaims(claims: Claims): number {
  return sumBy(claims, ({ totalClaim }) => totalClaim)
}

/** What the settled claims have brought. */
export function describeSettlements(settled: Claims): string {
  if (settled.length === 0) return 'Tukar barang & potong faktur/uang'
  const by = (kind: ReturnType<typeof settledBy>) => settled.filter((claim) => settledBy(claim) === kind)
  const [goods, drawer, invoice] = [by('goods').length, valueOfClaims(by('drawer')), valueOfClaims(by('invoice'))]
  const money =
    drawer > 0
      ? `Potong faktur/uang: ${formatRupiah(drawer + invoice)} (laci ${formatRupiah(drawer)})`
      : invoice > 0 && `Potong faktur/Owner: ${formatRupiah(invoice)}`
  return [goods > 0 && `Tukar barang: ${goods}`, money].filter(Boolean).join(' · ') || 'Barang pengganti masuk stok'
}
