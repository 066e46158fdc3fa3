import { STORAGE_KEYS } from '../../domain/index.js'
import { isNativeApp } from '../../shell/device/device.js'
import { isAddressFromTill } from '../../shell/frame/splash.js'
import { readStorageItem, writeStorageItem } from '../../store/disk/key_value.js'
import { storeInAddress } from '../../sync/connection/store_scope.js'

/* The page is either on the shop's own device, handed over by its till, or reached from anywhere by a link. */

/** Decided and noted anew at every call. An address alone never makes a visitor the shop's own device. */
export function isAccessedFromVel(): boolean {
  const isAtTill = isAddressFromTill()
    ? isNativePlatformApp() || readStorageItem(STORAGE_KEYS.ACCESS_SOURCE, true) === 'vel'
    : isNativePlatformApp() && !hasUrlStoreParameter()
  return writeStorageItem(STORAGE_KEYS.ACCESS_SOURCE, isAtTill ? 'vel' : 'link', true) && isAtTill
}

export function hasUrlStoreParameter(): boolean {
  return storeInAddress() !== ''
}

/** Nothing says which store is meant, so the gate asks. */
export function isPlainWebMode(): boolean {
  return !isNativePlatformApp() && !hasUrlStoreParameter()
}

export function isNativePlatformApp(): boolean {
  return (
    /DroviPOS\/(prod|dev)|Capacitor/.test(navigator.userAgent) ||
    isNativeApp() ||
    ['capacitor:', 'ionic:'].includes(location.protocol)
  )
}
