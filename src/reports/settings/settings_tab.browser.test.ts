/*
 * Drives the settings tab through its own controls and checks three places where a change must
 * show: `pos.settings`, the page, and what is still there after a reload or power cut. Tests start
 * with `inTab`, which builds a shop, mounts the page and opens the tab. Most then fill fields and
 * call `save`, which waits for the resulting toast before anything is asserted. Saving, approval
 * and toasts are asynchronous, so their effects are polled for, while a plain `expect` right after
 * a click proves that something has not happened yet.
 */
import { expect, test, vi } from 'vitest'
import { chooseFile } from '../../../test/support/files.js'
import {
  answerConfirm,
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { QRIS_PAYLOAD, qrisPhoto } from '../../../test/support/qris.js'
import {
  cashier,
  failNextWrite,
  owner,
  reloadShop,
  STORE_ID,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { calculatePointsEarned, resolvePointsRules, STORAGE_KEYS, type StoreSettings } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { printerService } from '../../printing/printer_service.js'
import { soundEffectsService } from '../../shell/device/sound.js'
import { switchTab } from '../../shell/frame/tabs.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../../sync/account/account_record.js'
import { SettingsScreen } from './settings_screen.js'
import { SETTINGS_SECTION_IDS } from './settings_sections.js'

const SAVED = 'Pengaturan Toko, Payment Gateway & Scanner berhasil disimpan!'
const ACCOUNT = { storeId: STORE_ID, clientName: 'Toko Uji', pin: owner.pin, ownerPhone: '081100001111' }

/**
 * The order matters: the shop and its stored account must exist before the page is mounted, and
 * the tab must be open before its expand button is clicked. For a cashier that click opens just
 * the unrestricted sections.
 */
async function inTab(settings: StoreSettings = {}, user = owner) {
  await testShop({ user, settings, storage: { [STORAGE_KEYS.LICENSE]: ACCOUNT } })
  mountPage()
  switchTab('tab-settings')
  click('[data-expand="true"]')
}

async function save(outcome = SAVED) {
  // Two saves in one test end in the same text, so a toast left from the first would satisfy the
  // poll before the second save had finished.
  document.querySelector('#toast-container .toast')?.remove()
  click('[data-pos-action="save-store-settings"]')
  await expect.poll(toastText).toBe(outcome)
}

/**
 * Filtering the fixed id list gives the open sections in list order, whatever order they were
 * opened in, so tests can compare whole arrays.
 */
const openSections = () => SETTINGS_SECTION_IDS.filter((id) => isVisible(`content-${id}`))
const toggle = (id: string) => click(`[data-section-id="${id}"]`)
const pointsFor = (amount: number) => calculatePointsEarned(amount, resolvePointsRules(pos.settings))

test('what is saved is in force at once, and after a power cut', async () => {
  await inTab()
  const expected = { storeName: 'Toko Maju', storePhone: '0822', enableSound: false, helpdeskWa: '628571122334' }
  await withPowerCut(async () => {
    fill('setting-store-name', ' Toko Maju ')
    fill('setting-store-phone', '0822')
    // The number is stored in international form: the spaces go and the leading 0 becomes 62, so
    // 0857 1122 334 is expected as 628571122334.
    fill('setting-helpdesk-wa', '0857 1122 334')
    click('setting-enable-sound')
    await save()

    expect(pos.settings).toMatchObject(expected)
    // Only the account's name follows the settings. Its `ownerPhone` stays 081100001111 although
    // the store phone has just become 0822.
    expect(getStoreAccount()).toMatchObject({ ...ACCOUNT, clientName: 'Toko Maju' })
    expect(textOf('top-header-store-name')).toBe('TOKO MAJU')
    expect(textOf('badge-status-sec-store')).toBe('Toko Maju • 58mm')
    expect(fieldValue('setting-helpdesk-wa')).toBe('628571122334')
    // A beep would start an oscillator, so a `start` that is never called shows that the sound
    // setting works without a reload.
    const started = vi.spyOn(OscillatorNode.prototype, 'start')
    soundEffectsService.beep()
    expect(started).not.toHaveBeenCalled()
  })
  expect(pos.settings).toMatchObject(expected)
  // The mark for unsynced settings has to survive the cut as well, or the saved change would be
  // kept here but not known to be pending.
  expect(pos._settingsDirty).toBe(true)
})

test('saving one section changes no other, nor what a dialog has set since the tab was filled', async () => {
  await inTab({ pointsPerSpend: 10_000, pointsEarned: 5, printerFeedLines: 8, autoPrintReceipt: true })
  // These setters run after the tab's fields were filled, so the form may hold older printer
  // values. The save below must not write those back.
  printerService.setDriverMode('rawbt')
  printerService.setPaperWidth('80mm')
  // A copy, taken after the setters, so that later changes to `pos.settings` can't move the
  // baseline.
  const before = { ...pos.settings }
  fill('setting-bank-account-no', '123')
  await save()
  // `toEqual` compares the whole object, so a change to any other setting fails here. The merchant
  // name is the one value that comes along, taken from the store name.
  expect(pos.settings).toEqual({ ...before, bankAccountNumber: '123', qrisMerchantName: 'Toko Uji' })
  // 25,000 × 5 / 10,000 is 12.5, and the fraction is dropped. Counting whole steps of 10,000 first
  // would give 10, so this also shows that the saved rule was not rounded or replaced.
  expect(pointsFor(25_000)).toBe(12)
  fill('setting-store-name', 'Toko Baru')
  await save()
  expect(pos.settings).toMatchObject({ storeName: 'Toko Baru', qrisMerchantName: 'Toko Baru' })
})

test('a step of 0 switches points off until another step is saved', async () => {
  await inTab({ pointsPerSpend: 10_000, pointsEarned: 5 })
  fill('setting-member-point-step', 0)
  await save()
  // The reload makes the 0 come from storage, where it must not be mistaken for a missing value
  // and replaced by a default step.
  await reloadShop()
  switchTab('tab-settings')
  expect([pointsFor(25_000), textOf('badge-member-points')]).toEqual([0, 'Poin Nonaktif'])

  fill('setting-member-point-step', 2500)
  await save()
  // One point per 2,500 makes 10 points of 25,000, so the earlier 5 points per step no longer
  // multiply the result.
  expect([pointsFor(25_000), textOf('badge-member-points')]).toEqual([10, 'Aktif (Rp 2.500)'])
})

test('a refused write changes nothing, and leaves what was typed', async () => {
  await inTab()
  fill('setting-store-name', 'Toko Maju')
  // Arms a failure for one write only, so it has to come right before the action under test and be
  // repeated for the next one.
  failNextWrite()
  await save('Penyimpanan perangkat penuh. Data tidak tersimpan.')
  expect([pos.settings.storeName, fieldValue('setting-store-name')]).toEqual(['Toko Uji', 'Toko Maju'])

  failNextWrite()
  click('paper-size-80mm')
  // The click checks 80mm at once; the poll waits until the refused write has put the choice back
  // to 58mm.
  await expect.poll(() => element('paper-size-58mm').matches(':checked')).toBe(true)
  await reloadShop()
  expect(pos.settings).toMatchObject({ storeName: 'Toko Uji', paperWidth: '58mm' })
})

test("the printer's controls save at once and unmarked, the scanner's marked", async () => {
  await inTab({}, cashier)
  click('paper-size-80mm')
  await expect.poll(toastText).toBe('Ukuran kertas thermal diatur ke: 80mm (48 Kolom Karakter)')
  expect([fieldValue('setting-paper-width'), textOf('badge-paper-width')]).toEqual([
    '80mm',
    'Kertas: 80mm (48 Karakter)',
  ])
  click('printer-mode-rawbt')
  await expect.poll(toastText).toBe('Metode cetak printer diatur ke: Jembatan RawBT Android')
  // Printer choices leave the settings unmarked, while the scanner's choice below sets the mark
  // and keeps it through a reload.
  expect(pos._settingsDirty).toBe(false)

  click('setting-scanner-auto-enter')
  await expect.poll(() => textOf('badge-scanner-mode')).toBe('Auto-Enter Nonaktif')
  await reloadShop()
  expect(pos.settings).toMatchObject({ paperWidth: '80mm', printerDriverMode: 'rawbt', scannerAutoEnter: false })
  expect(pos._settingsDirty).toBe(true)
})

test('a cashier needs the owner to open a restricted section and to save, never to close', async () => {
  await inTab({}, cashier)
  expect(openSections()).toEqual(['sec-scanner', 'sec-printer', 'sec-attendance', 'sec-about'])
  toggle('sec-store')
  expect(isVisible('content-sec-store')).toBe(false)
  expect(await approveAs(owner)).toContain('Otorisasi Akses Profil Toko & Cloud Sync (Khusus Pejabat)')
  // Opening a section closes the others: the four that were open are gone from the list.
  await expect.poll(openSections).toEqual(['sec-store'])

  fill('setting-store-tagline', 'Hemat')
  click('[data-pos-action="save-store-settings"]')
  // Read straight after the click, while the approval is still pending, so nothing may have been
  // stored yet.
  expect(pos.settings.storeTagline).toBe('')
  await approveAs(owner)
  await expect.poll(toastText).toBe(SAVED)
  toggle('sec-store')
  expect([openSections(), pos.settings.storeTagline]).toEqual([[], 'Hemat'])
})

test('the search opens what it finds unless that is restricted, and the jump leaves the search', async () => {
  await inTab({}, cashier)
  const groups = () => [1, 2, 3, 4].filter((group) => isVisible(`settings-group-${group}`))
  click('[data-expand="false"]')
  // The leading space and the capitals show that the search trims its text and ignores case.
  fill('settings-search-input', ' PRINTER')
  expect([openSections(), groups()]).toEqual([['sec-printer'], [1]])
  fill('settings-search-input', 'backup')
  // The group with the match is shown, but its section stays closed because a cashier may not open
  // it without approval.
  expect([openSections(), groups()]).toEqual([[], [4]])

  click('[data-pos-action="jump-payment-settings"]')
  await approveAs(owner)
  await expect.poll(openSections).toEqual(['sec-payment-gateway'])
  expect(groups()).toEqual([1, 2, 3, 4])
})

test("an uploaded QRIS photo is shrunk, and becomes the store's only with the save", async () => {
  await inTab({ qrisMode: 'STATIC' })
  chooseFile('setting-qris-file', new File(['a'], 'a.txt', { type: 'text/plain' }))
  await expect.poll(toastText).toBe('Format file harus berupa gambar (JPG, PNG, WebP)!')

  const photo = await qrisPhoto(2000)
  expect(photo.size).toBeGreaterThan(3_900_000)
  chooseFile('setting-qris-file', photo)
  await expect.poll(toastText).toBe('Gambar & Kode QRIS berhasil dibaca otomatis!')
  // The preview is visible while the setting is still undefined: reading the photo fills the form,
  // and only the save stores it.
  expect([isVisible('preview-qris-img'), pos.settings.qrisString]).toEqual([true, undefined])

  await save()
  await reloadShop()
  expect(pos.settings).toMatchObject({
    qrisString: QRIS_PAYLOAD,
    qrisNmid: 'ID1020219876505',
    qrisMerchantName: 'TOKO MAJU',
  })
  expect(pos.settings.qrisStaticImageUrl?.length).toBeLessThan(300_000)
  // The stored image, cut from over 3.9 million bytes to under 300,000 characters, must still be
  // readable as the same code.
  expect(await callGlobal('decodeQrisFromImageSource', pos.settings.qrisStaticImageUrl)).toBe(QRIS_PAYLOAD)
})

test('the helpdesk chat goes to the typed number, else to the stored one', async () => {
  await inTab({ helpdeskWa: '628111222333' })
  const open = vi.spyOn(window, 'open').mockReturnValue(Object.create(null))
  // The first number is usable and wins over the stored one; 12 is too short to be a phone number,
  // so the second call falls back.
  for (const typed of ['0857 1122 334', '12']) {
    fill('setting-helpdesk-wa', typed)
    click('#content-sec-about [data-pos-action="contact-helpdesk-wa"]')
  }
  expect(open.mock.calls.map(([link]) => decodeURIComponent(String(link)))).toEqual([
    expect.stringMatching(/628571122334.*saya dari Toko Uji \(Terminal POS: v\d/),
    expect.stringContaining('628111222333'),
  ])
})

test('the store id goes to the clipboard, or is shown to be copied by hand', async () => {
  await inTab()
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  click('[data-pos-action="copy-store-id"]')
  await expect.poll(toastText).toBe(`📋 Store ID ${STORE_ID} berhasil disalin!`)
  expect(write).toHaveBeenCalledWith(STORE_ID)

  // With both ways of copying refused, the id must appear in a dialog, already selected for
  // copying by hand.
  write.mockRejectedValue(new Error('refused'))
  vi.spyOn(document, 'execCommand').mockReturnValue(false)
  click('[data-pos-action="copy-store-id"]')
  await expect.poll(() => isVisible('store-id-to-copy')).toBe(true)
  expect(getSelection()?.toString()).toBe(STORE_ID)
  // Closes the dialog, which the copy action is still waiting on.
  await answerConfirm('yes')
})

test("an embedder's label follows the printer's setters", async () => {
  await inTab()
  const screen = new SettingsScreen(null, null, null, null, { printerBadgeId: 'printer-connected-desc' })
  expect(screen.setPaperWidth('80mm')).toBe('80mm')
  expect(textOf('printer-connected-desc')).toMatch(/ - 80mm\)$/)
})
