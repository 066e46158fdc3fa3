/*
 * Reads and writes goods receipts as models, while the database keeps plain records. Reading wraps
 * a record in a model; saving validates the model and merges it into the stored record.
 */
import { formatDateIso, LpbModel, normalizeLpbRecord } from '../../domain/index.js'
import { indexedDbHelper } from '../disk/object_store.js'
import { isOfDay } from './record_day.js'

/** The stored goods receipts. */
export class LogisticsDao {
  readonly storeName = 'lpb_records'
  readonly idb: typeof indexedDbHelper

  constructor(idb = indexedDbHelper) {
    this.idb = idb
  }

  async getAll(): Promise<LpbModel[]> {
    const receipts = await this.idb.getAll('lpb_records')
    return receipts.map((receipt) => new LpbModel(receipt))
  }

  async getById(id: string): Promise<LpbModel | null> {
    const receipt = await this.idb.get('lpb_records', id)
    return receipt ? new LpbModel(receipt) : null
  }

  async getByDate(date: string): Promise<LpbModel[]> {
    // Loads all receipts and filters them in memory, so counting a day costs as much as reading
    // the whole store.
    return (await this.getAll()).filter((receipt) => isOfDay(receipt, date))
  }

  async countDailyLpb(date = formatDateIso()): Promise<number> {
    return (await this.getByDate(date)).length
  }

  /** What the model lacks of its record, such as its sync marks, stays. */
  async save(model: LpbModel): Promise<boolean> {
    const { isValid, errors } = model.validate()
    if (!isValid) {
      console.warn('[LogisticsDao] Validasi LPB gagal:', errors)
      return false
    }
    const stored = await this.idb.get('lpb_records', model.id)
    // The model is spread last, so its fields win over stored ones. For a new receipt `stored` is
    // undefined, which spreads to nothing.
    return this.idb.put('lpb_records', normalizeLpbRecord({ ...stored, ...model.toJSON() }))
  }
}

export const logisticsDao = new LogisticsDao()
