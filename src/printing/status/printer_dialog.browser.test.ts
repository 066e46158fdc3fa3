/*
 * Drives the printer dialog in a mounted page and checks that every place that speaks of the
 * printer says the same. The tests click through the real controls, then compare the dialog with
 * the header's pill, the sheet, the receipt button and the settings form. They also cover what a
 * reload keeps and how the guide switches to a USB cable.
 */
import { expect, test } from 'vitest'
import { click, element, isVisible, mountPage, textOf, toastText } from '../../../test/support/page.js'
import { offerToPage } from '../../../test/support/printer.js'
import { UsbPrinter } from '../../../test/support/printer_devices.js'
import { reloadShop, testShop } from '../../../test/support/shop.js'
import { printerService } from '../printer_service.js'
import { openVelPrinterModal } from './printer_actions.js'

const PANELS = ['vel-printer-bluetooth-actions', 'vel-printer-webusb-actions', 'vel-printer-system-info']

// Each row holds the mode, then the texts of the dialog's card, the pill, the sheet and the
// receipt button, with the visible panels before the last. The first two modes start disconnected;
// rawbt and system need no connection and count as ready.
test.for([
  [
    'bluetooth',
    'RPP02N (Siaga) TERPUTUS',
    'Printer siap',
    'Terputus',
    ['vel-printer-bluetooth-actions'],
    'Cetak Bluetooth',
  ],
  ['webusb', 'Belum Terhubung TERPUTUS', 'Printer siap', 'USB Terputus', ['vel-printer-webusb-actions'], 'Cetak USB'],
  ['rawbt', 'RawBT Print Service SIAP (RAWBT)', 'RawBT Print Service', 'Jembatan RawBT Aktif', [], 'Cetak RawBT'],
  [
    'system',
    'Printer USB / Dialog OS / PDF SIAP (SISTEM)',
    'Printer USB / Dialog OS / PDF',
    'Mode Sistem Aktif (Bebas BT)',
    ['vel-printer-system-info'],
    'Cetak struk',
  ],
] as const)('dialog, pill, sheet and receipt agree on %s', async ([mode, card, pill, sheet, panels, receipt]) => {
  // The remembered name belongs to Bluetooth alone. That row therefore reads "RPP02N (Siaga)",
  // while webusb, with no name of its own, reads "Belum Terhubung".
  await testShop({ settings: { lastPrinterName: 'RPP02N' } })
  mountPage()
  openVelPrinterModal()
  click(`vel-driver-btn-${mode}`)
  expect(`${textOf('vel-printer-device-name')} ${textOf('vel-printer-status-badge')}`).toBe(card)
  expect(element(`vel-driver-btn-${mode}`).ariaPressed).toBe('true')
  expect(PANELS.filter(isVisible)).toEqual(panels)
  const texts = ['bluetooth-status-label', 'modal-bt-status-text', 'btn-print-receipt-text'].map((id) => textOf(id))
  expect(texts).toEqual([pill, sheet, receipt])
})

test('driver, paper and automatic printing outlast a reload', async () => {
  await testShop()
  offerToPage(navigator, 'usb', undefined)
  mountPage()
  openVelPrinterModal()
  click('vel-driver-btn-rawbt')
  click('vel-paper-80-btn')
  click('vel-printer-autoprint-toggle')
  expect(textOf('vel-printer-paper-text')).toBe('80mm (48 Kolom)')
  expect(toastText()).toBe('🌱 Cetak otomatis struk NONAKTIF (Hemat Kertas)')
  // The dialog's toggle has to carry over to the checkbox in the settings form.
  expect(element('setting-auto-print-receipt').matches(':checked')).toBe(false)
  const { pos } = await reloadShop()
  expect(pos.settings).toMatchObject({ printerDriverMode: 'rawbt', paperWidth: '80mm', autoPrintReceipt: false })
  // Neither value is a known one: "usb" is not "webusb" and "80" is not "80mm". Both setters fall
  // back to their defaults and return what they really set.
  expect([printerService.setDriverMode('usb'), printerService.setPaperWidth('80')]).toEqual(['bluetooth', '58mm'])
})

test('the guide leads to a connected cable, and the sheet back to Bluetooth', async () => {
  await testShop()
  // The page is given a USB interface whose chooser answers at once with a fake printer, so no
  // user has to pick one.
  offerToPage(navigator, 'usb', { requestDevice: async () => new UsbPrinter() })
  mountPage()
  openVelPrinterModal()
  click('#vel-modal-printer [data-modal-id="modal-printer-help"]')
  click('#modal-printer-help [data-pos-action="switch-usb-cable-mode"]')
  // Connecting is asynchronous, so the toast is polled for.
  await expect.poll(toastText).toBe('🟢 Terhubung ke POS-58 USB!')
  expect(element('printer-mode-webusb').matches(':checked')).toBe(true)

  click('#vel-modal-printer [data-pos-action="close-vel-modal"]')
  click('bluetooth-status-indicator')
  expect(textOf('modal-bt-detail-text')).toBe('Kabel USB aktif • Format: 58mm')
  click('btn-modal-bt-switch-mode')
  expect(toastText()).toBe('Driver printer dialihkan ke: BLUETOOTH')
  // The list is blank in webusb mode, so this notice shows that the switch has redrawn the device
  // list too.
  expect(textOf('modal-bt-device-list')).toContain('Belum ada perangkat Bluetooth terdeteksi.')
})
