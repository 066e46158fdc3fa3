import { getEffectiveUnitCost, type LpbLine, type LpbRecord } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { toast } from '../../shell/notices/toast.js'
import { SingleSave } from '../../shell/single_save.js'
import { pos } from '../../store/state/pos.js'
import { saveStockDocument } from '../../store/stock/stock_document.js'
import { holdByCounts } from '../../sync/stock/last_count.js'
import { ledgerProductId, productOnShelf } from '../common/ledger_product.js'
import { areQuantitiesMeant } from '../common/odd_quantity.js'
import { refreshStockScreens } from '../common/stock_screens.js'
import { priced } from './draft_rules.js'
import { askForOrigin } from './goods_origin.js'
import { deliveredAt, deliveryOf, joinNotes, type ReceiptHeader, receiptOf, replacementNote } from './receipt_rules.js'

export interface Delivery {
  header: ReceiptHeader
  items: readonly LpbLine[]
  movementNote: string
  /** The receipt's id if not the header's, or nothing where it was entered before. Asked when all stored ones are in. */
  freeId?: () => string | undefined
  /** Leaves the movements to the next sync; the receipt and its products go at once. */
  skipCloudSync?: boolean
}

/** While a receipt is being saved, another press is the second of a double press. */
export const receiptSave = new SingleSave()

export interface SavedReceipt {
  receipt: LpbRecord
  /** Some of its goods were counted since they came, and their stock stays as it is. */
  isCounted: boolean
}

/** Books the receipt with its stock and costs, all or nothing. Without an answer, the user knows why. */
export async function saveReceipt(delivery: Delivery): Promise<SavedReceipt | undefined> {
  const { header, movementNote, skipCloudSync = false, freeId = () => header.id } = delivery
  const { storeId, date, time, operator, invoiceNo } = header
  if (!areQuantitiesMeant(delivery.items)) return undefined
  const enteredAlready = `Nomor faktur ${invoiceNo} sudah pernah disimpan. Stok tidak diubah.`
  let id: string | undefined
  const saved = await receiptSave.run(async () => {
    const booked = (item: LpbLine) => ({ ...item, productId: ledgerProductId(item.productId, storeId) })
    await pos.loaded.documents
    const replaced = freeId() ? await askForOrigin(receiptOf(header, delivery.items.map(settled).map(booked))) : []
    if (!replaced) return undefined
    return saveStockDocument(() => {
      id = freeId()
      if (!id) return { error: enteredAlready }
      const numbered = { ...header, id }
      const items = delivery.items.map(settled)
      const note = joinNotes(...replaced.map(replacementNote), header.note)
      const record = receiptOf({ ...numbered, note }, items.map(booked))
      const came = replaced.length > 0 && { countedAt: deliveredAt(record, pos.lpbRecords, pos.mutations) }
      return {
        requests: items.map((item) => ({ ...deliveryOf(item, numbered, movementNote), ...came })),
        document: { list: 'lpbRecords', record },
        ...{ storeId, date, time, operator, skipCloudSync },
        allowUnknownProducts: true,
      }
    })
  })
  if (!saved) return undefined
  if (!saved.success) {
    if (saved.alreadySaved || saved.error === enteredAlready) toast(enteredAlready, 'warning')
    else toast('Faktur LPB gagal disimpan. Stok tidak diubah.', 'error')
    return undefined
  }
  const isCounted = await holdByCounts(saved.mutations)
  const receipt = pos.lpbRecords.find((each) => each.id === id)
  if (receipt) {
    pos.lpbHistory = [receipt, ...(pos.lpbHistory ?? [])]
    pos.currentLpb = receipt
  }
  void callGlobal('syncSingleLpbToCloud', receipt, saved.products)
  refreshStockScreens()
  return receipt && { receipt, isCounted }
}

/** The item for the product as it is now, which may have got a cost since the line was entered. */
function settled(item: LpbLine): LpbLine {
  const product = productOnShelf(item.productId, item.barcode)
  const productId = product?.id ?? item.productId
  return priced({ ...item, productId }, item.qty, getEffectiveUnitCost(product, item.costPrice))
}
