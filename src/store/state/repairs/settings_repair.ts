import {
  INITIAL_SETTINGS,
  isLegacyDemoStoreName,
  isLegacyDummyStoreId,
  isRealStoreId,
  normalizeSettingsRecord,
  resolvePointsRules,
  type StoreAccountRecord,
  type StoreSettings,
  sanitizeStoreName,
  toFiniteNumber,
} from '../../../domain/index.js'

export const GUEST_STORE_NAME = 'MINIMARKET KASIR'

/** Defaults that earlier versions wrote into the settings of real stores. */
const FORMER_DEFAULTS: Readonly<Record<string, readonly unknown[]>> = {
  storeAddress: ['Jl. Raya Utama No. 123'],
  storePhone: ['0800-0000-0000'],
  storeTagline: ['Pusat Aneka Snack, Keripik & Oleh-oleh', 'Pusat Aneka Camilan & Keripik', 'Pusat Aneka Camilan'],
}

/** The settings of this device as the page uses them: complete, and in the names of this version. */
export function repairSettings(stored: unknown, account: StoreAccountRecord | null): StoreSettings {
  const own = normalizeSettingsRecord(stored)
  // Rules come from what is stored alone: a default beside it would hide the same rule under its older name.
  const settings: StoreSettings = { ...INITIAL_SETTINGS, ...own, ...repairPoints(own) }
  settings.taxPercent = own.taxPercent ?? own.taxRate ?? INITIAL_SETTINGS.taxPercent

  for (const [field, values] of Object.entries(FORMER_DEFAULTS)) {
    if (values.includes(settings[field])) settings[field] = ''
  }
  // A tab that was still starting without a store may have saved its settings over those of a fresh sign-in.
  if (account && isRealStoreId(account.storeId) && own.storeName === GUEST_STORE_NAME && !isRealStoreId(own.storeId)) {
    Object.assign(settings, { storeName: account.clientName, storePhone: account.ownerPhone ?? '' })
  }
  settings.storeName = sanitizeStoreName(settings.storeName) || sanitizeStoreName(account?.clientName)
  if (isLegacyDemoStoreName(settings.qrisMerchantName)) settings.qrisMerchantName = settings.storeName
  if (account && !isLegacyDummyStoreId(account.storeId)) settings.storeId = account.storeId
  return settings
}

function repairPoints(own: StoreSettings): StoreSettings {
  const rules = resolvePointsRules(own)
  const spendStep = positive(own.memberPointSpendStep, rules.spendThreshold)
  return {
    memberPointSpendStep: spendStep,
    pointsSpendThreshold: positive(own.pointsSpendThreshold, spendStep),
    pointsPerSpend: positive(own.pointsPerSpend, spendStep),
    pointsEarned: positive(own.pointsPerSpend, 0) > 0 ? (own.pointsEarned ?? 1) : positive(own.pointsEarned, 1),
    memberPointRedeemValue: rules.pointValueRupiah,
    pointValue: rules.pointValueRupiah,
    pointValueRupiah: rules.pointValueRupiah,
    minRedeemPoints: rules.minRedeemPoints,
  }
}

function positive(amount: unknown, fallback: number): number {
  const number = toFiniteNumber(amount)
  return number > 0 ? number : fallback
}
