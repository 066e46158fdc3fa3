/** All that a shop's profit is made of. A new kind of loss is a new part here, which every report then has to name. */
export interface ProfitParts {
  saleProfit: number
  /** What refunds gave away beyond the cost of the goods that came back. */
  returnLoss: number
  /** What the counts found missing, below zero; a surplus is no profit. */
  opnameImpact: number
  wasteLoss: number
  /** The owner's own money isn't the shop's loss. */
  drawerExpenses: number
}

export function netProfitOf(parts: ProfitParts): number {
  return parts.saleProfit - parts.returnLoss + parts.opnameImpact - parts.wasteLoss - parts.drawerExpenses
}
