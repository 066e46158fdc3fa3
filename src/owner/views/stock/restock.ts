import { type ProductRecord, type SafeHtml, whatsAppLink } from '../../../domain/index.js'
import { linkButton } from '../../../markup/controls.js'
import { formatQuantity } from '../../data/formats.js'

/* What the two lists of goods to reorder share. */

export function codeAndCategory({ id, barcode, category }: ProductRecord): string {
  return `${barcode || id} · ${category || 'Umum'}`
}

export function stockText({ stock, unit }: Pick<ProductRecord, 'stock' | 'unit'>): string {
  return formatQuantity(stock, unit)
}

/** Opens a chat with the order written; the owner picks the supplier there. */
export function orderLink(product: ProductRecord, greeting: string, ...closingLines: string[]): SafeHtml {
  const message = [
    greeting,
    `- Nama: ${product.name}`,
    `- Barcode: ${product.barcode || '-'}`,
    `- Sisa Stok Toko: ${stockText(product)}`,
    ...closingLines,
  ]
  return linkButton('PO via WA', whatsAppLink('', message.join('\n')), { icon: 'message', newWindow: true })
}
