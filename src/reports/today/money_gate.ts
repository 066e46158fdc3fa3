import { hasRight, withRight } from '../../shell/rights.js'
import { whenHistoryIsIn } from '../whole_history.js'

const REFUSAL = 'Akses ditolak: Anda belum memiliki izin melihat laporan finansial & rekap kas.'

export interface Approval {
  /** A supervisor has just approved, at the menu. */
  supervisorAuthorized?: boolean
}

/** Guards the day's dialogs and slips, which mask nothing. False when a supervisor has to approve first. */
export function withMoneyRight(prompt: string, { supervisorAuthorized }: Approval, work: () => unknown): boolean {
  const run = () => whenHistoryIsIn(work)
  const isAllowed = supervisorAuthorized === true || hasRight('VIEW_FINANCIALS')
  void (isAllowed
    ? run()
    : withRight({ action: 'VIEW_FINANCIALS', prompt, refusal: REFUSAL, refusalType: 'warning' }, run))
  return isAllowed
}
