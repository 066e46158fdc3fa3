/*
 * Builds the rows for the article suggestions, the draft table and the receipt history, along with
 * the figure cells that the receipt detail shares. Each list has its own text for when it is
 * empty. The functions only return markup; the data attributes name the action and the record's
 * id, so a click can be matched to its receipt or article. Plain strings are escaped by safeHtml,
 * and finished rows are joined with joinSafeHtml so that they aren't escaped a second time.
 */
import {
  formatDayAndTime,
  formatRupiah,
  isCancelledRecord,
  joinSafeHtml,
  type LpbLine,
  type LpbRecord,
  type ProductRecord,
  type SafeHtml,
  safeHtml,
} from '../../domain/index.js'
import { controlAttributes } from '../../markup/attributes.js'
import { button, type Content, iconButton } from '../../markup/controls.js'
import { maskedCost } from '../../markup/masked_money.js'
import { badge, item } from '../../markup/records.js'

/**
 * With nothing highlighted, the comparison is against undefined and no row is marked.
 */
export function suggestionRows(products: readonly ProductRecord[], highlighted: ProductRecord | null): SafeHtml {
  if (products.length === 0) {
    return safeHtml`<p class="empty">Produk tidak ditemukan. Pastikan barcode atau nama sudah benar.</p>`
  }
  return joinSafeHtml(products.map((product) => suggestionRow(product, product.id === highlighted?.id)))
}

export function draftRows(items: readonly LpbLine[]): SafeHtml {
  // The span of 5 covers the article, three figures and the delete button; change it together with
  // the row below.
  if (items.length === 0) return emptyRow(5, 'Belum ada item. Tambahkan produk di atas.')
  return joinSafeHtml(
    items.map(
      (line) => safeHtml`<tr>
        <td><div class="item-text"><strong>${line.name}</strong><small>${line.barcode}</small></div></td>
        ${figureCells(line, formatRupiah)}
        <td>${iconButton('delete', 'Hapus baris', {
          title: 'Hapus Item',
          click: 'remove-lpb-draft-item',
          data: { 'product-id': line.productId },
        })}</td>
      </tr>`,
    ),
  )
}

/**
 * The supplier text affects only the message for an empty list. The receipts arrive already
 * filtered.
 */
export function historyRows(receipts: readonly LpbRecord[], supplier: string): SafeHtml {
  if (receipts.length > 0) return joinSafeHtml(receipts.map(historyRow))
  return emptyRow(8, supplier ? `Belum ada riwayat LPB untuk supplier "${supplier}".` : 'Belum ada riwayat LPB.')
}

/**
 * Masks the amount for users without the STOCK_MUTATION right, who see dots instead of the figure.
 * Use it wherever a receipt can be opened without an approval.
 */
export function costOf(amount: number): SafeHtml {
  return maskedCost(formatRupiah(amount), 'STOCK_MUTATION')
}

/**
 * The caller decides how money is shown: the draft passes formatRupiah for plain amounts, the
 * receipt detail passes costOf for masked ones.
 */
export function figureCells({ qty, costPrice, subtotal }: LpbLine, money: (amount: number) => Content): SafeHtml {
  return safeHtml`<td data-figure>${qty}</td> <td data-figure>${money(costPrice)}</td>
    <td data-figure>${money(subtotal)}</td>`
}

function suggestionRow(product: ProductRecord, highlighted: boolean): SafeHtml {
  const { id, name, barcode, stock, unit, costPrice, price } = product
  const data = { 'product-id': id }
  // The row and its button start the same action with the same product id, so a click on either
  // chooses the article. The highlight mark is put on the row alone.
  return item({
    click: 'select-lpb-product',
    data: { ...data, highlighted },
    title: name,
    lines: [safeHtml`PLU ${barcode || id} ${badge(`Stok ${stock} ${unit || 'pcs'}`)}`],
    figure: formatRupiah(costPrice),
    figureNote: `Jual ${formatRupiah(price)}`,
    actions: button('+ Tambah', { title: 'Pilih dan Tambah ke LPB', click: 'select-lpb-product', data }),
  })
}

function historyRow(receipt: LpbRecord): SafeHtml {
  const isVoid = isCancelledRecord(receipt)
  const data = { 'lpb-id': receipt.id }
  // No space stands before the inserted attributes, so controlAttributes has to bring its own. The
  // row opens the detail, while the buttons inside name their own actions.
  return safeHtml`<tr${controlAttributes({ click: 'show-lpb-detail-modal', data: { ...data, void: isVoid } })}>
    <td>${receipt.id} ${isVoid ? badge('DIBATALKAN', { tone: 'bad' }) : ''}</td>
    <td>${formatDayAndTime(receipt.date)}</td>
    <td>${receipt.supplierName || '-'}</td>
    <td>${receipt.invoiceNo || '-'}</td>
    <td data-figure>${receipt.totalItems}</td>
    <td data-figure>${receipt.totalQty}</td>
    <td data-figure data-total>${costOf(receipt.totalValue)}</td>
    <td><div class="item-actions">
      ${button('Detail', { click: 'show-lpb-detail-modal', data })}
      ${button('Cetak', { title: 'Cetak Ulang Struk LPB', click: 'print-lpb-document', data })}
    </div></td>
  </tr>`
}

/**
 * The column count must match the table it is used in: 5 for the draft and 8 for the history.
 * Otherwise the message wouldn't span the full width.
 */
function emptyRow(columns: number, text: string): SafeHtml {
  return safeHtml`<tr><td colspan="${columns}">${text}</td></tr>`
}
