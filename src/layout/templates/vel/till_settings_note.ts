import { safeHtml } from '../../../domain/index.js'

/** No sync carries these settings, and a second till without them gives other discounts and charges no tax. */
export const tillSettingsNote = safeHtml`<small class="field-note">Berlaku di perangkat ini. Jika ada kasir lain, atur juga di sana.</small>`
