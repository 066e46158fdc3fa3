import { dashboardData } from './state.js'

/** In what a product is counted. A movement doesn't say. */
export function unitOfProduct(productId: string): string | undefined {
  return dashboardData.products.find(({ id }) => id === productId)?.unit
}
