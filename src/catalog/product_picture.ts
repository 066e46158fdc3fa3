import { type ProductRecord, type SafeHtml, safeHtml, sanitizeImageUrl } from '../domain/index.js'
import { getProductImageSrc, getProductThumbnailSvg } from '../shell/thumbnails.js'

/** The product's photo, or the drawing of its kind where it has none that is safe to show. */
export function pictureAddress(product: ProductRecord): string {
  return sanitizeImageUrl(getProductImageSrc(product), getProductThumbnailSvg(product.category, product.name))
}

export function productPicture(product: ProductRecord): SafeHtml {
  const { name, category } = product
  return safeHtml`<img src="${pictureAddress(product)}" alt="${name}" loading="lazy"
    data-pos-error="fallback-thumb" data-category="${category}" data-name="${name}" />`
}
