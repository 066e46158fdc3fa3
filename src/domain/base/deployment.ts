/*
 * Reads the installation's settings from a global object once, while this module loads, and offers
 * them as one frozen object. A missing or ill-typed setting becomes an empty text or an empty
 * list, so importers needn't check for undefined. Changes made to the global later have no effect
 * on the texts.
 */
import { toPlainRecord } from './plain_record.js'

declare global {
  var VELMORAN_DEPLOYMENT: object
}

/**
 * Must stay above `deployment`, whose initialiser already calls `text` and `texts`, and these read
 * `given`.
 */
const given = toPlainRecord(globalThis.VELMORAN_DEPLOYMENT)

/** The settings of this installation, from the script `deployment.js` that the pages load before any module. */
export const deployment = Object.freeze({
  primaryUrl: text('primaryUrl'),
  primaryAnonKey: text('primaryAnonKey'),
  mirrorUrl: text('mirrorUrl'),
  mirrorAnonKey: text('mirrorAnonKey'),
  mirrorProviderDomain: text('mirrorProviderDomain'),
  formerBackendHosts: texts('formerBackendHosts'),
  webUrl: text('webUrl'),
  productHosts: texts('productHosts'),
  previewDomain: text('previewDomain'),
  tunnelDomain: text('tunnelDomain'),
  tunnelService: text('tunnelService'),
  downloadUrl: text('downloadUrl'),
  appStoreUrl: text('appStoreUrl'),
  androidAppId: text('androidAppId'),
  supportWhatsApp: text('supportWhatsApp'),
  placeholderWhatsApp: text('placeholderWhatsApp'),
  supportEmail: text('supportEmail'),
  placeholderEmailDomain: text('placeholderEmailDomain'),
  developerName: text('developerName'),
  pinSalt: text('pinSalt'),
  vendorPlaceholderToken: text('vendorPlaceholderToken'),
  defaultCashierPin: text('defaultCashierPin'),
})

/**
 * A number isn't converted: a phone number written without quotes gives an empty text.
 */
function text(key: string): string {
  const value = given[key]
  return typeof value === 'string' ? value.trim() : ''
}

/**
 * Entries are turned into text but, unlike in `text`, not trimmed.
 */
function texts(key: string): readonly string[] {
  const value = given[key]
  return Array.isArray(value) ? value.map(String) : []
}
