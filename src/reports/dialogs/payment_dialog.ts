/*
 * Runs the dialog for the store's QRIS picture, its bank account and its EDC banks. The picture
 * and its payload travel through heldQris: opening fills it from the settings, choosing a file
 * replaces the picture and drops the payload, decoding puts a payload back, and saving writes both
 * to the settings. The other values live in the page's fields and are read from there at saving,
 * so initQrisModal has to fill them first. Decoding takes time, so both callers that await it
 * check that the held picture is still the same before they use the result.
 */
import { EDC_BANKS, edcBanksOf, INITIAL_SETTINGS, type StoreSettings, toTrimmedText } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { qrCodeImage } from '../../markup/qr_code.js'
import { isUnfinished } from '../../shell/dialogs/drafts.js'
import { closeVelModal } from '../../shell/dialogs/overlays.js'
import { takeChosenFile } from '../../shell/files/chosen_file.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, isChecked, readText, selectTab, writeFields, writeText } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { ownNmid, parseEmvCoQris } from '../qris/emv_qris.js'
import { showInFrame } from '../qris/qris_frame.js'
import { decodeQrisFromImageSource, storablePicture } from '../qris/qris_image.js'
import { withOwnerRight } from '../settings/owner_right.js'
import { onQrisModeChange, updateQrisPreviewFromUrl } from '../settings/qris_controls.js'
import { saveSettings } from '../settings/save_settings.js'

export const PAYMENT_DIALOG = 'vel-modal-qris'

/** The store's picture and its payload as the dialog has them: the stored ones, or chosen ones that wait to be saved. */
export const heldQris: { picture: string | null; payload: string | null; isChosen: boolean } = {
  picture: null,
  payload: null,
  isChosen: false,
}

const SAVING = {
  prompt: 'Otorisasi Simpan Pengaturan QRIS & Rekening Toko (Khusus Pejabat)',
  refusal: 'Akses ditolak: pengaturan QRIS & rekening memerlukan otorisasi Owner.',
}

/** The settings that embedders read and write, by the names that they use. */
const QRIS_KEYS = {
  qrisString: 'qrisString',
  merchantName: 'qrisMerchantName',
  merchantCity: 'qrisMerchantCity',
  nsp: 'qrisNsp',
  nmid: 'qrisNmid',
}

export async function initQrisModal(): Promise<void> {
  const { settings } = pos
  const merchantName = toTrimmedText(settings.qrisMerchantName || settings.storeName)
  const nmid = ownNmid(settings.qrisNmid)
  const [picture, payload] = [toTrimmedText(settings.qrisStaticImageUrl), toTrimmedText(settings.qrisString)]
  // This can only clear the flag: a chosen picture outlives a reopening just as long as the dialog
  // counts as unfinished. Otherwise the next line goes back to the stored pair.
  heldQris.isChosen &&= isUnfinished(PAYMENT_DIALOG)
  if (!heldQris.isChosen) Object.assign(heldQris, { picture: picture || null, payload: payload || null })

  showBankFields(settings)
  switchVelPaymentSettingsTab('qris')
  writeFields({ 'vel-qris-merchant-name': merchantName, 'vel-qris-nmid': nmid })
  showNmid()
  // With a payload but no picture, the code is drawn from the payload. With neither, the frame
  // gets null.
  showPreview(heldQris.picture || (heldQris.payload && qrCodeImage(heldQris.payload)))
  // Comes last, so the dialog is already filled while the picture is being read. It is skipped
  // when both payload and NMID are known.
  if (picture && (!payload || !nmid)) await readStoredPicture(picture)
}

/**
 * Every name other than qris opens the EDC tab.
 */
export function switchVelPaymentSettingsTab(tab = 'qris'): void {
  selectTab('payment-settings', tab === 'qris' ? 'qris' : 'edc')
}

export function showNmid(): void {
  writeText('vel-qris-nmid-display', `NMID: ${readText('vel-qris-nmid') || '-'}`)
}

export async function takeChosenQris(event: Event): Promise<void> {
  const file = takeChosenFile(event)
  const picture = file && (await storablePicture(file))
  if (!picture) return
  // The former code would go on printing, and lead the money to the former account.
  Object.assign(heldQris, { picture, payload: null, isChosen: true })
  // Shown before the decoding, so the picture appears even if no code is found in it.
  showPreview(picture)

  const payload = await decodeQrisFromImageSource(file)
  // A second file chosen during the decoding has replaced the picture, and this payload belongs to
  // the first.
  if (heldQris.picture !== picture) return
  if (payload) applyDecodedQrisToModalFields(payload, true)
  else toast('📷 Gambar QRIS dimuat! Klik Simpan QRIS.', 'info')
}

/**
 * An empty payload changes nothing. A name or NMID that the payload lacks leaves its field as
 * typed.
 */
export function applyDecodedQrisToModalFields(payload: string | null | undefined, announce = false): void {
  if (!payload) return
  heldQris.payload = payload
  const { merchantName, nmid } = parseEmvCoQris(payload)
  if (merchantName) writeFields({ 'vel-qris-merchant-name': merchantName })
  if (nmid) writeFields({ 'vel-qris-nmid': nmid })
  showNmid()
  // A name Kopi and an NMID ID1 give "Kopi • NMID: ID1"; with neither, the toast leaves out the
  // brackets too.
  const found = [merchantName, nmid && `NMID: ${nmid}`].filter(Boolean).join(' • ')
  if (announce) toast(`✅ Kode QRIS Terbaca Otomatis${found && ` (${found})`}! Klik Simpan QRIS.`)
}

export function saveQrisWithAuth(): Promise<void> {
  return withOwnerRight(SAVING, executeSaveQris)
}

export async function executeSaveQris(): Promise<void> {
  const { picture, payload } = heldQris
  // Must be compared before saving, while the settings still hold the former picture.
  const isNewPicture = picture !== toTrimmedText(pos.settings.qrisStaticImageUrl)
  const edcBanks = EDC_BANKS.filter((bank) => isChecked(edcBox(bank)))
  // The order of the spreads matters: a new picture first empties qrisString, then a decoded
  // payload fills it again. A new picture that could not be read is therefore saved with an empty
  // qrisString and not with the former code.
  const isSaved = await saveSettings({
    qrisMerchantName: typedMerchantName(),
    qrisNmid: ownNmid(readText('vel-qris-nmid')),
    // Only a new picture chooses the mode: a change of the bank must not switch a payment gateway off.
    ...(picture && isNewPicture && { qrisStaticImageUrl: picture, qrisMode: 'STATIC', qrisString: '' }),
    ...(payload && { qrisString: payload }),
    bankName: readText('vel-edc-bank-name') || INITIAL_SETTINGS.bankName,
    bankAccountNumber: readText('vel-edc-bank-acc'),
    bankAccountHolder: readText('vel-edc-bank-holder'),
    ...(edcBanks.length > 0 && { edcBanks }),
  })
  // After a failed save the dialog stays open with what was typed.
  if (!isSaved) return
  onQrisModeChange()
  updateQrisPreviewFromUrl()
  callGlobal('triggerBackgroundSync', 1000)
  // With no bank ticked, edcBanks was left out of the save, so the former list stays and the toast
  // says so.
  const unchanged = edcBanks.length > 0 ? '' : ' Bank EDC tidak berubah: centang minimal satu.'
  toast(`💳 Pengaturan QRIS & Rekening Berhasil Disimpan!${unchanged}`, unchanged ? 'warning' : 'success')
  closeVelModal(PAYMENT_DIALOG)
}

/**
 * An emptied field falls back to the saved merchant name, then to the store name.
 */
export function typedMerchantName(): string {
  return readText('vel-qris-merchant-name') || toTrimmedText(pos.settings.qrisMerchantName || pos.settings.storeName)
}

export function getQrisSettings(): Record<string, string> {
  return Object.fromEntries(Object.entries(QRIS_KEYS).map(([name, key]) => [name, toTrimmedText(pos.settings[key])]))
}

/**
 * A name that is not given keeps its setting, and names outside QRIS_KEYS are ignored.
 */
export function saveQrisSettings(given: Readonly<Record<string, unknown>>): Promise<boolean> {
  const keys = Object.entries(QRIS_KEYS).filter(([name]) => given[name] !== undefined)
  return saveSettings(Object.fromEntries(keys.map(([name, key]) => [key, toTrimmedText(given[name])])))
}

/** A picture that was stored unread gives the store its payload, name and NMID after all. */
async function readStoredPicture(picture: string): Promise<void> {
  const { qrisString, merchantName, nmid } = parseEmvCoQris(await decodeQrisFromImageSource(picture))
  // Another picture may have been chosen meanwhile, or another store signed in.
  if (!qrisString || heldQris.picture !== picture || pos.settings.qrisStaticImageUrl !== picture) return
  // Fills the open dialog as well, or a later save would write back the empty fields.
  applyDecodedQrisToModalFields(qrisString)
  await saveSettings({
    qrisString,
    ...(merchantName && { qrisMerchantName: merchantName }),
    ...(nmid && { qrisNmid: nmid }),
  })
}

function showBankFields(settings: StoreSettings): void {
  const { bankName, bankAccountNumber, bankAccountHolder, storeName } = settings
  // Each box is written as ticked or not, which also clears ticks left from an earlier opening.
  const ticked = edcBanksOf(settings)
  writeFields({
    'vel-edc-bank-name': bankName || INITIAL_SETTINGS.bankName,
    'vel-edc-bank-acc': bankAccountNumber || '',
    'vel-edc-bank-holder': bankAccountHolder || storeName || '',
    ...Object.fromEntries(EDC_BANKS.map((bank) => [edcBox(bank), ticked.includes(bank)])),
  })
}

function showPreview(source: string | null): void {
  showInFrame(byId('vel-qris-preview-img'), byId('vel-qris-preview-placeholder'), source)
}

/**
 * The page's ids are in lower case: a bank ABC has the box vel-edc-chk-abc.
 */
function edcBox(bank: string): string {
  return `vel-edc-chk-${bank.toLowerCase()}`
}
