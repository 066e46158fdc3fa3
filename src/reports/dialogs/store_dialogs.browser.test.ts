/*
 * Drives the profile, payment and points dialogs through the mounted page in a browser, and
 * records attendance directly. Most tests set up a shop, open a dialog as the owner, type, press a
 * button by its action name, and then check the toast, the fields and `pos.settings`. Where it
 * matters that a value was stored and not just held in memory, the shop is reloaded before the
 * check. Saving and decoding are asynchronous, so their results are polled.
 */
import { describe, expect, test, vi } from 'vitest'
import { chooseFile, pictureFile } from '../../../test/support/files.js'
import {
  approveAs,
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  press,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { QRIS_PAYLOAD, qrisPhoto } from '../../../test/support/qris.js'
import { failNextWrite, owner, reloadShop, stored, storeHead, testShop } from '../../../test/support/shop.js'
import type { StoreSettings } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { qrCodeImage } from '../../markup/qr_code.js'
import { readFileAsDataUrl } from '../../shell/files/read_file.js'
import { writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { getStoreAccount } from '../../sync/account/account_record.js'
import { PLACEHOLDER_NMID } from '../qris/emv_qris.js'
import { recordAttendance } from './attendance_recorder.js'
import { crmSettingsModalWidget as widget } from './crm_widget.js'

const action = (name: string) => click(`[data-pos-action="${name}"]`)

/**
 * The order counts: the shop needs its user and settings before the page is mounted, and the page
 * must exist before a dialog can open in it.
 */
async function inDialog(id: string, settings: StoreSettings = {}) {
  await testShop({ user: owner, settings })
  mountPage()
  callGlobal('openVelModal', id)
}

describe('the store profile', () => {
  test('is previewed while typed, and saved into the header, the account and the settings tab', async () => {
    await inDialog('vel-modal-profile', { storeTagline: 'Hemat', paperWidth: '80mm' })
    // An unsaved entry on the settings tab. It is checked again after the save, which must refresh
    // the store name there without overwriting what else was typed.
    writeFields({ 'setting-bank-account-no': 'belum disimpan' })
    // Two spaces count as an empty name, so the refusal also covers input that only looks filled.
    fill('vel-profile-store-name', '  ')
    action('save-vel-profile')
    await expect.poll(toastText).toBe('⚠️ Nama toko tidak boleh kosong!')
    expect(textOf('vel-profile-live-name')).toBe('VELMORAN DUZUD')

    fill('vel-profile-store-name', 'Toko <Maju>')
    fill('vel-profile-tagline', '')
    fill('vel-profile-phone', '0822-11')
    // The address follows the name directly, which shows that the emptied tagline takes no place.
    // The angle brackets must come out as text and not as an element.
    expect(textOf('.receipt-sample')).toMatch(/^TOKO <MAJU> Alamat toko WA: 0822-11 /)
    action('preview-vel-profile-receipt')
    // The width comes from the 80mm setting, and 20.000 is the cash tendered in the sample sale.
    expect(textOf('#vel-profile-receipt-preview .width-80')).toMatch(
      /Toko <Maju>.*CONTOH-STRUK.*Contoh Produk.*20\.000/i,
    )
    click('#vel-profile-receipt-preview [data-pos-action="close-vel-modal"]')

    action('save-vel-profile')
    await expect.poll(toastText).toBe('🏪 Profil Toko & Struk Berhasil Disimpan!')
    const names = [textOf('top-header-store-name'), fieldValue('setting-store-name'), getStoreAccount()?.clientName]
    expect(names).toEqual(['TOKO <MAJU>', 'Toko <Maju>', 'Toko <Maju>'])
    expect(fieldValue('setting-bank-account-no')).toBe('belum disimpan')
    await reloadShop()
    // "Hemat" was stored before, so the empty tagline proves that clearing a text is written too.
    expect(widget.getProfile()).toMatchObject({ storeName: 'Toko <Maju>', storeTagline: '', storePhone: '0822-11' })
  })

  test('stays open and unchanged when the write is refused', async () => {
    await inDialog('vel-modal-profile')
    fill('vel-profile-store-name', 'Toko Maju')
    // Armed just before the save, because it is the next write that fails, whichever that is.
    failNextWrite()
    action('save-vel-profile')
    await expect.poll(toastText).toContain('Penyimpanan perangkat penuh')
    // "Toko Uji" is the test shop's own name: the refused profile must not linger in memory
    // either.
    expect([isVisible('vel-modal-profile'), pos.settings.storeName]).toEqual([true, 'Toko Uji'])
  })
})

test.each([
  ['vel-modal-profile', 'save-vel-profile', 'Otorisasi Simpan Profil Toko'],
  ['vel-modal-qris', 'save-vel-qris', 'Otorisasi Simpan Pengaturan QRIS & Rekening Toko'],
  ['vel-modal-member-rules', 'save-vel-points-rules', 'Otorisasi Simpan Aturan Poin Member'],
])('a store head needs the owner to save %s', async (id, save, prompt) => {
  await testShop({ user: storeHead })
  mountPage()
  callGlobal('openVelModal', id)
  // A store head needs approval twice: here to open the dialog, and again below to save.
  await approveAs(owner)
  await expect.poll(() => isVisible(id)).toBe(true)
  action(save)
  // Nothing may be written while the second approval is still pending.
  expect(pos._settingsDirty).toBe(false)
  expect(await approveAs(owner)).toContain(prompt)
  await expect.poll(() => isVisible(id)).toBe(false)
  expect(pos._settingsDirty).toBe(true)
})

describe('QRIS, bank account and EDC', () => {
  // Waits for the dialog to close, which happens after the write, so that the checks that follow
  // see the saved settings.
  async function save() {
    action('save-vel-qris')
    await expect.poll(() => isVisible('vel-modal-qris')).toBe(false)
  }

  test('a chosen picture fills the fields, and the save takes it with the account', async () => {
    await inDialog('vel-modal-qris')
    chooseFile('vel-qris-file-input', await qrisPhoto(600))
    await expect
      .poll(toastText)
      .toBe('✅ Kode QRIS Terbaca Otomatis (TOKO MAJU • NMID: ID1020219876505)! Klik Simpan QRIS.')
    click('tab-vel-pay-edc')
    // No bank was set, so BCA is what the dialog offers by itself. Emptying the field below
    // doesn't remove it: the saved name is BCA again.
    expect(fieldValue('vel-edc-bank-name')).toBe('BCA')
    fill('vel-edc-bank-name', '')
    fill('vel-edc-bank-acc', '123')
    // The click unticks BRI, leaving the four banks expected after the reload.
    click('vel-edc-chk-bri')
    await save()
    expect([fieldValue('setting-qris-mode'), fieldValue('setting-bank-account-no')]).toEqual(['STATIC', '123'])

    await reloadShop()
    expect(widget.getQrisSettings()).toMatchObject({ qrisString: QRIS_PAYLOAD, merchantName: 'TOKO MAJU' })
    expect(pos.settings).toMatchObject({ bankName: 'BCA', edcBanks: ['BCA', 'Mandiri', 'BNI', 'BSI'] })
  })

  test('a chosen picture outlives Escape with what it has filled in, and "Batal" drops it', async () => {
    await inDialog('vel-modal-qris')
    const choose = async () => {
      chooseFile('vel-qris-file-input', await qrisPhoto(600))
      // The NMID appears in the field once the picture has been decoded, so nothing is closed
      // halfway through a reading.
      await expect.poll(() => fieldValue('vel-qris-nmid')).toBe('ID1020219876505')
    }
    await choose()
    // The footer button gives up the draft: both the picture and the NMID are gone on reopening.
    click('#vel-modal-qris footer [data-pos-action="close-vel-modal"]')
    callGlobal('openVelModal', 'vel-modal-qris')
    expect([isVisible('vel-qris-preview-img'), fieldValue('vel-qris-nmid')]).toEqual([false, ''])
    await choose()
    // Escape keeps the draft, and the save further down must still find the payload that belongs
    // to the picture.
    press('Escape')
    callGlobal('openVelModal', 'vel-modal-qris')
    expect([isVisible('vel-qris-preview-img'), fieldValue('vel-qris-nmid')]).toEqual([true, 'ID1020219876505'])
    await save()
    expect(pos.settings).toMatchObject({ qrisString: QRIS_PAYLOAD, qrisNmid: 'ID1020219876505' })
  })

  test('a picture without a code ends the former code, and no EDC bank leaves the list', async () => {
    await inDialog('vel-modal-qris', { edcBanks: ['mandiri'], qrisString: QRIS_PAYLOAD })
    chooseFile('vel-qris-file-input', await pictureFile(80, 80))
    await expect.poll(toastText).toBe('📷 Gambar QRIS dimuat! Klik Simpan QRIS.')
    click('tab-vel-pay-edc')
    // Unticks the one bank that was set. An empty list isn't saved; the former list stays and the
    // toast says so, while the rest of the dialog is stored.
    click('vel-edc-chk-mandiri')
    await save()
    expect(toastText()).toContain('Bank EDC tidak berubah: centang minimal satu.')
    // The old code must go with the old picture, or the shop would show one picture and take
    // payments with the code of another.
    expect(pos.settings).toMatchObject({
      edcBanks: ['mandiri'],
      qrisString: '',
      qrisStaticImageUrl: expect.stringMatching(/^data:image\/png/),
    })
  })

  test('a change of the bank leaves the mode, also beside a stored picture', async () => {
    // Choosing a picture sets the mode to STATIC, as the first test of this group shows. A picture
    // that was already stored must not do so when just the account changes.
    await inDialog('vel-modal-qris', { qrisMode: 'MIDTRANS', qrisStaticImageUrl: 'data:image/png;base64,AA==' })
    click('tab-vel-pay-edc')
    fill('vel-edc-bank-acc', '778899')
    await save()
    expect(pos.settings).toMatchObject({ qrisMode: 'MIDTRANS', bankAccountNumber: '778899' })
  })

  test('a picture that was stored unread is read on opening', async () => {
    await inDialog('vel-modal-qris', { qrisStaticImageUrl: await readFileAsDataUrl(await qrisPhoto(400)) })
    // Nothing is clicked here: opening the dialog decodes the stored picture and puts its NMID
    // into the settings.
    await expect.poll(() => pos.settings.qrisNmid).toBe('ID1020219876505')
    expect(textOf('vel-qris-nmid-display')).toBe('NMID: ID1020219876505')
  })

  test('a shop without QRIS sees, prints and saves no example, also where one was saved before', async () => {
    // The placeholder NMID in the settings stands for an example saved earlier. It has to count as
    // no NMID at all.
    await inDialog('vel-modal-qris', { qrisNmid: PLACEHOLDER_NMID })
    expect([fieldValue('vel-qris-nmid'), textOf('vel-qris-nmid-display')]).toEqual(['', 'NMID: -'])
    expect(isVisible('vel-qris-preview-img')).toBe(false)
    action('print-vel-test-qris')
    await expect.poll(toastText).toBe('QRIS toko belum diisi. Unggah gambar QRIS terlebih dahulu.')
    click('tab-vel-pay-edc')
    fill('vel-edc-bank-acc', '778899')
    await save()
    expect(pos.settings).toMatchObject({ qrisMode: 'SIMULATION', qrisStaticImageUrl: '', qrisNmid: '' })
    // Checked apart from the others because the key should not have been written, not even as an
    // empty text.
    expect(pos.settings.qrisString).toBeUndefined()
  })

  test("a test print has the store's own code, and its NMID where none was typed", async () => {
    await inDialog('vel-modal-qris', { qrisString: QRIS_PAYLOAD })
    const printer = await plugInPrinter()
    action('print-vel-test-qris')
    // The name is the shop's, not the TOKO MAJU inside the code, because a known code isn't parsed
    // again for the slip. The NMID does come from the code, as the field was empty.
    expect(flat(await printer.nextSlip())).toMatch(/QRIS PEMBAYARAN TOKO TOKO UJI .*NMID: ID1020219876505/)
  })

  test("the system's print dialog gets the card with the picture", async () => {
    await inDialog('vel-modal-qris', { printerDriverMode: 'system', qrisString: QRIS_PAYLOAD })
    // Replaced so that no real print dialog opens. The call comes after a short delay, hence the
    // poll below.
    const print = vi.spyOn(window, 'print').mockImplementation(() => {})
    action('print-vel-test-qris')
    await expect.poll(() => print.mock.calls.length).toBe(1)
    const picture = element('#printable-receipt-container .qris-card img').getAttribute('src')
    // No picture is stored, so the card must carry the image that the preview drew from the code.
    expect(picture).toBe(qrCodeImage(QRIS_PAYLOAD))
  })
})

test('the points rule is saved as typed, switches points on again, and the settings tab shows its step', async () => {
  await inDialog('vel-modal-member-rules', { pointsEnabled: false })
  fill('vel-points-spend-amount', 1000)
  fill('vel-points-earn-amount', 3)
  // Rp 10.000 holds ten steps of Rp 1.000 at 3 points each, which makes 30.
  expect(textOf('vel-points-simulation-text')).toContain('belanja Rp 10.000 dapat 30 poin')
  action('save-vel-points-rules')
  // 1.000 / 3 is 333,33 and is shown as a whole 333.
  await expect.poll(toastText).toBe('🎁 Aturan Poin Disimpan: Belanja kelipatan Rp 333 = 1 Poin')
  expect(fieldValue('setting-member-point-step')).toBe('333')

  // The settings tab shows the rounded step of 333. Saving that tab must not replace the exact
  // rule, 3 points for Rp 1.000, with 1 point for Rp 333.
  await callGlobal('saveStoreSettings')
  await reloadShop()
  expect(widget.getPointsRules()).toMatchObject({
    pointsPerSpend: 1000,
    pointsEarned: 3,
    spendThreshold: 333,
    isEnabled: true,
  })
})

test('two attendance rows of one millisecond stay two', async () => {
  await testShop()
  mountPage()
  // The argument is evaluated while the spy still passes calls through, so the clock stops at the
  // real time. Both rows then get the same millisecond, and neither may overwrite the other.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  await Promise.all([recordAttendance(), recordAttendance('PULANG')])
  // Sorted, because the order in which the rows are stored isn't part of the rule.
  expect((await stored('attendance')).map(({ type }) => type).sort()).toEqual(['MASUK', 'PULANG'])
  expect(toastText()).toMatch(/^Absensi PULANG berhasil dicatat: Sari \(\d\d\.\d\d\.\d\d WIB\)$/)
})
