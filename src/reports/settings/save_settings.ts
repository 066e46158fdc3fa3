import type { StoreSettings } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'
import { pos } from '../../store/state/pos.js'
import { fillControls } from './form_controls.js'
import { updateSettingsStatusBadges } from './status_badges.js'

/**
 * Writes some settings and shows them in the settings tab. False, with the reason on the screen and the former values
 * back in force, when the device has refused them.
 */
export async function saveSettings(given: StoreSettings, { markDirty = true } = {}): Promise<boolean> {
  const { storeName, qrisMerchantName } = { ...pos.settings, ...given }
  // A merchant's name that was the shop's goes with that.
  const isShops = qrisMerchantName && qrisMerchantName === pos.settings.storeName
  const changes = isShops && storeName ? { ...given, qrisMerchantName: storeName } : given
  const [keys, before] = [Object.keys(changes), { ...pos.settings }]
  Object.assign(pos.settings, changes)
  const saved = await pos.saveSettings(markDirty)
  if (!saved.success) {
    await takeBack(keys, before)
    toast(saved.error, 'error')
    return false
  }
  fillControls(keys)
  updateSettingsStatusBadges()
  return true
}

async function takeBack(keys: readonly string[], before: StoreSettings): Promise<void> {
  for (const key of keys) {
    if (key in before) pos.settings[key] = before[key]
    else delete pos.settings[key]
  }
  // For the mirror, which took the refused values first and would bring them back at the next start.
  await pos.saveSettings(false)
}
