import { type ProductRecord, type SafeHtml, safeHtml, sanitizeImageUrl } from '../domain/index.js'
import { getProductImageSrc, getProductThumbnailSvg } from '../shell/thumbnails.js'

type Pictured = Pick<ProductRecord, 'name' | 'category' | 'image'>

/** A product's photo; a drawing of its kind where it has none, or none that is safe or can be loaded. */
export function productImage(product: Pictured): SafeHtml {
  const { name, category } = product
  return safeHtml`<img src="${productImageUrl(product)}" alt="${name}" loading="lazy" decoding="async"
    data-pos-error="fallback-thumb" data-category="${category}" data-name="${name}" />`
}

export function productImageUrl(product: Pictured): string {
  const drawing = getProductThumbnailSvg(product.category, product.name)
  return product.image ? sanitizeImageUrl(getProductImageSrc(product), drawing) : drawing
}
