/*
 * Fills, previews and saves the member points dialog. `initPointsRulesModal` writes the stored
 * rules into four fields; from then on the fields are the source, and both the simulation sentence
 * and the save read them again through `typedTerms`. The dialog's save goes through the owner's
 * right first, while `savePointsRules` takes its rules from code and asks for none.
 */
import { groupThousands, type PointsRules, resolvePointsRules } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { toast } from '../../shell/notices/toast.js'
import { readText, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { withOwnerRight } from '../settings/owner_right.js'
import {
  changePointsRules,
  type PointsTerms,
  pointsSettings,
  readPointsTerms,
  simulationSentence,
  spendStepOf,
} from '../settings/points_rules.js'
import { saveSettings } from '../settings/save_settings.js'

export const POINTS_DIALOG = 'vel-modal-member-rules'

const SAVING = {
  prompt: 'Otorisasi Simpan Aturan Poin Member (Khusus Pejabat)',
  refusal: 'Akses ditolak: aturan poin member memerlukan otorisasi Owner.',
}

export function initPointsRulesModal(): void {
  const { pointsPerSpend, pointsEarned, pointValueRupiah, minRedeemPoints } = getPointsRules()
  writeFields({
    'vel-points-spend-amount': pointsPerSpend,
    'vel-points-earn-amount': pointsEarned,
    'vel-points-redeem-val': pointValueRupiah,
    'vel-points-min-redeem': minRedeemPoints,
  })
  // Has to follow `writeFields`, because the sentence is built from what the fields hold at that
  // moment.
  updatePointsRulesSimulation()
}

export function updatePointsRulesSimulation(): void {
  writeText('vel-points-simulation-text', simulationSentence(typedTerms()))
}

export function savePointsRulesWithAuth(): Promise<void> {
  return withOwnerRight(SAVING, executeSavePointsRules)
}

export async function executeSavePointsRules(): Promise<void> {
  const terms = typedTerms()
  // `pointsEnabled` stands after the spread, so saving switches points on whatever the settings
  // said before. A refused write returns here and leaves the dialog open with its typed values.
  if (!(await saveSettings({ ...pointsSettings(terms), pointsEnabled: true }))) return
  callGlobal('triggerBackgroundSync')
  // Terms of 3 points for Rp 1.000 are announced as a step of Rp 333.
  toast(`🎁 Aturan Poin Disimpan: Belanja kelipatan Rp ${groupThousands(spendStepOf(terms))} = 1 Poin`)
  closeVelModal(POINTS_DIALOG)
}

export function getPointsRules(): PointsRules {
  return resolvePointsRules(pos.settings)
}

export function savePointsRules(rules: Partial<PointsRules>): Promise<boolean> {
  return saveSettings(changePointsRules(getPointsRules(), rules))
}

function typedTerms(): PointsTerms {
  return readPointsTerms({
    pointsPerSpend: readText('vel-points-spend-amount'),
    pointsEarned: readText('vel-points-earn-amount'),
    pointValueRupiah: readText('vel-points-redeem-val'),
    minRedeemPoints: readText('vel-points-min-redeem'),
  })
}
