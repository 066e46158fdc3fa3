/*
 * Breaks stock of one product into packs of another by a fixed ratio. A calculation that touches
 * no state works out quantity, cost and validity; the executing method feeds it from the live
 * product list and applies a valid result to that list and to the repack log. Every refusal comes
 * before the first change, so a refused request leaves stock, cost and log as they were. The
 * caller gets its answer at once, with the record and a promise for the storing.
 */
import { findProduct, type RepackRecord } from '../../domain/index.js'
import { isLeftToTill, TILL_ONLY } from '../../store/disk/owner_session.js'
import type { SaveResult } from '../../store/disk/save_result.js'
import { pos } from '../../store/state/pos.js'
import { olderStamp } from '../common/document_stamp.js'
import { recordBase } from './repack_rules.js'

export interface RepackPreviewInput {
  sourceStock: number
  sourceCost: number
  sourceQty: number
  /** Packs from one unit of the source. */
  conversionRatio: number
}

export interface RepackPreview {
  sourceQty: number
  conversionRatio: number
  targetProducedQty: number
  sourceUnitCost: number
  targetUnitCost: number
  totalRepackValue: number
  isValid: boolean
  errorMessage?: string
}

export interface RepackRequest {
  sourceProductId: string
  targetProductId: string
  sourceQty: number
  conversionRatio: number
  userNik?: string
  notes?: string
}

export interface RepackingResult {
  success: boolean
  message: string
  record?: RepackRecord
  /** The answer comes when the lists are changed; this tells whether the device has stored them. */
  saved?: Promise<SaveResult>
}

/** A repack by ratio, for embedders. No screen uses it, and it leaves no movement on the stock card. */
export class RepackService {
  static instance: RepackService | undefined

  static getInstance(): RepackService {
    RepackService.instance ??= new RepackService()
    return RepackService.instance
  }

  /**
   * The cost of one source unit is spread over the packs it yields: 2 units at 50000 with a ratio
   * of 12 give 24 packs at 4167 each and a total value of 100000.
   */
  calculatePreview({ sourceStock, sourceCost, sourceQty, conversionRatio }: RepackPreviewInput): RepackPreview {
    const nothing = {
      sourceQty: 0,
      conversionRatio: 0,
      targetProducedQty: 0,
      sourceUnitCost: sourceCost,
      targetUnitCost: 0,
      totalRepackValue: 0,
      isValid: false,
    }
    // The negated comparison refuses NaN as well, which `sourceQty <= 0` would let through.
    if (!(sourceQty > 0)) return { ...nothing, errorMessage: 'Jumlah barang sumber wajib lebih dari 0.' }
    if (!(conversionRatio > 0))
      return { ...nothing, sourceQty, errorMessage: 'Rasio konversi satuan wajib lebih dari 0.' }
    // Packs are rounded down and the unit cost to the nearest whole number, so the two need not
    // multiply back to the total: 3 units at 1000 with a ratio of 2.5 give 7 packs at 400, which
    // makes 2800 beside a value of 3000.
    const figures = {
      sourceQty,
      conversionRatio,
      targetProducedQty: Math.floor(sourceQty * conversionRatio),
      sourceUnitCost: sourceCost,
      targetUnitCost: Math.round(sourceCost / conversionRatio),
      totalRepackValue: sourceQty * sourceCost,
    }
    // Using up the whole stock is allowed. On a shortage the figures still go back with the
    // message, so a caller can show both.
    if (sourceQty <= sourceStock) return { ...figures, isValid: true }
    const errorMessage = `Stok sumber tidak mencukupi (Tersedia: ${sourceStock}, Diminta: ${sourceQty}).`
    return { ...figures, isValid: false, errorMessage }
  }

  executeRepacking(request: RepackRequest): RepackingResult {
    if (isLeftToTill('Repack')) return refused(TILL_ONLY)
    if (!Array.isArray(pos.products)) return refused('Database produk belum siap.')
    const source = findProduct(pos.products, request.sourceProductId)
    const target = findProduct(pos.products, request.targetProductId)
    if (!source) return refused('Produk sumber tidak ditemukan.')
    if (!target) return refused('Produk target tidak ditemukan.')
    // The found records are compared, not the ids, so two ids that lead to one record are refused
    // too.
    if (source === target) return refused('Produk sumber dan target tidak boleh sama.')
    // Stock and cost are taken from the live source record, and stand after the spread so that
    // nothing in the request can override them.
    const preview = this.calculatePreview({ ...request, sourceStock: source.stock, sourceCost: source.costPrice })
    if (!preview.isValid) return refused(preview.errorMessage || 'Parameter repack tidak valid.')

    const { sourceQty, conversionRatio, targetProducedQty: targetQty, targetUnitCost } = preview
    const stamp = olderStamp()
    const id = `RPK-${stamp.date.replaceAll('-', '')}-${String(stamp.now.getTime()).slice(-4)}`
    // Built before the stocks change, because recordBase is handed the live products and would
    // otherwise meet the new figures.
    const record: RepackRecord = {
      ...recordBase({ source, target, sourceQty, targetQty }, { ...stamp, id }),
      sourceUnit: source.unit || 'Dus',
      targetUnit: target.unit || 'Pcs',
      conversionRatio,
      appliedCostPrice: targetUnitCost,
      unitHpp: targetUnitCost,
      packagingCostPerPcs: 0,
      totalPackagingCost: 0,
      totalCost: preview.totalRepackValue,
      userNik: request.userNik || pos.currentUser?.nik || '1001',
      notes: request.notes || 'Repack otomatis',
    }
    source.stock -= sourceQty
    target.stock += targetQty
    // The new cost replaces the old one without averaging over the packs already in stock. A cost
    // that rounds to 0, such as 4 over a ratio of 10, leaves the old one standing.
    if (targetUnitCost > 0) target.costPrice = targetUnitCost
    pos.repackLogs.unshift(record)
    // Both saves start inside one batch, and its promise is passed on without being awaited, which
    // keeps this method synchronous.
    const saved = pos.batch(() => {
      void pos.saveProducts()
      void pos.saveRepackLogs()
    })
    const message = `Berhasil memecah ${sourceQty} ${record.sourceUnit} menjadi ${targetQty} ${record.targetUnit}!`
    return { success: true, message, record, saved }
  }
}

export const repackService = RepackService.getInstance()

function refused(message: string): RepackingResult {
  return { success: false, message }
}
