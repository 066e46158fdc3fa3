import { Turns } from '../../domain/index.js'
import { pos } from '../../store/state/pos.js'

const LOCK_NAME = 'drovi_pos_catalog_sync'

const turns = new Turns()

/**
 * Runs the pulls and pushes of products one after another, in all tabs of the device: an answer that overtook another
 * would bring an old stock back.
 */
export function takeCatalogTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  return turns.take(async () => {
    await pos.loaded.all
    // Pages on plain http have no locks.
    return navigator.locks ? navigator.locks.request(LOCK_NAME, work) : work()
  })
}
