/** Where a product goes for which no category was named. */
export const DEFAULT_CATEGORY = 'Makanan Ringan & Biskuit'
