import {
  buildKasbonReminderText,
  filledText,
  type KasbonRecord,
  type StoreSettings,
  sanitizeStoreName,
  toInternationalPhone,
} from '../../../domain/index.js'
import { openWhatsApp } from '../../../shell/device/open_whatsapp.js'
import { knownNameOf } from '../../access/store_identity.js'
import { dashboardData } from '../../data/state.js'

/** Empty where the phone is too short to be one, and for a voided debt, which nobody may be asked to pay. */
export function chatNumberOf({ memberPhone, status }: KasbonRecord): string {
  const number = toInternationalPhone(memberPhone)
  return number.length >= 10 && status !== 'VOID' ? number : ''
}

export function sendOwnerKasbonWhatsApp(kasbonId: string): void {
  const { kasbonRecords, kasbonPayments, transactions } = dashboardData
  const account = kasbonRecords.find(({ id }) => id === kasbonId)
  const number = account && chatNumberOf(account)
  if (!number) return
  const sale = transactions.find(({ id, invoiceNumber }) => id === account.trxId || invoiceNumber === account.trxId)
  openWhatsApp(number, buildKasbonReminderText(account, kasbonPayments, sale, sender(account.storeId)))
}

/** Away from the shop's device there are no settings, and the customer must still learn who is asking. */
function sender(storeId: string): StoreSettings {
  const setting = (...names: string[]) => filledText(dashboardData.settings, names, '')
  return {
    storeName: sanitizeStoreName(setting('storeName', 'store_name') || knownNameOf(storeId), 'Toko'),
    storeTagline: setting('storeTagline', 'store_tagline'),
    storeAddress: setting('storeAddress', 'address'),
    storePhone: setting('storePhone', 'phone'),
  }
}
