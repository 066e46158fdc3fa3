/*
 * Works out the value of the stock once and writes it to two places on the page, the detailed
 * cards and the ring of the summary. The result is also returned, so a caller can go on with the
 * figures without a second calculation.
 */
import { formatRupiahSimple, type ProductRecord } from '../../../domain/index.js'
import { writeText } from '../../../shell/page_elements.js'
import { formatAngka, formatRupiah } from '../../data/formats.js'
import { calculateInventoryValuation, type InventoryValuation } from '../../figures/valuation.js'

/** Fills the section of the Stok tab, and the card of the summary. */
export function renderInventoryValuation(products?: readonly ProductRecord[]): InventoryValuation {
  // Called without products, the choice of goods is left to calculateInventoryValuation.
  const valuation = calculateInventoryValuation(products)
  const { totalSku, activeSkuWithStock } = valuation
  // These three texts appear in both places. Formatting them once keeps the two from drifting
  // apart.
  const cost = formatRupiah(valuation.totalModalHpp)
  const retail = formatRupiah(valuation.totalPotensiOmzet)
  const profit = formatRupiah(valuation.proyeksiLabaKotor)

  writeText('kpi-inventory-asset-cost', cost)
  writeText('kpi-inventory-asset-retail', retail)
  writeText('kpi-inventory-profit-projection', profit)
  writeText('kpi-inventory-margin-projection', `Potensi Margin: ${valuation.potensiMarginPct}%`)
  writeText('kpi-inventory-qty', `${formatRupiahSimple(valuation.totalPhysicalQty)} Pcs`)
  writeText('kpi-inventory-sku-count', `${formatAngka(totalSku)} Jenis Produk (SKU)`)
  writeText('kpi-inventory-sku-badge', `${activeSkuWithStock} SKU Ada Stok • Total ${totalSku} SKU`)

  writeText('owner-ring-asset-cost', cost)
  writeText('owner-ring-asset-retail', retail)
  writeText('owner-ring-asset-profit', profit)
  return valuation
}
