/*
 * Runs the printer service in a real browser against a fake USB printer, from the call that prints
 * to the bytes received and to what the user sees. The tests share the one `printerService`, and
 * `tillWith` gives each a fresh shop, device and page. Outcomes are read in three places: the
 * returned promise, the fake's transfers, and the toasts, pill and queue widget on the page. Those
 * about delays and progress replace the timers or the clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { answerConfirm, click, element, isVisible, mountPage, textOf, toastText } from '../../test/support/page.js'
import { slipsOf } from '../../test/support/paper.js'
import { offerToPage } from '../../test/support/printer.js'
import { UsbPrinter } from '../../test/support/printer_devices.js'
import { testShop } from '../../test/support/shop.js'
import { isModalDialogOpen } from '../shell/dialogs/confirm_dialog.js'
import { openModal } from '../shell/dialogs/overlays.js'
import { toast } from '../shell/notices/toast.js'
import { printerService } from './printer_service.js'

/**
 * Sets up a till in the given mode and returns its fake printer. The printer is offered to the
 * page but not connected; a test that needs a link calls `connectUsbPrinter` itself.
 */
async function tillWith(printerDriverMode: string): Promise<UsbPrinter> {
  await testShop({ settings: { printerDriverMode } })
  const device = new UsbPrinter()
  offerToPage(navigator, 'usb', device.host)
  mountPage()
  return device
}

test('USB: an automatic print is skipped, one by hand asks once and prints in pieces of 1,024 bytes', async () => {
  const device = await tillWith('webusb')
  expect(await printerService.sendBytesToPrinter(new Uint8Array(3), { isAuto: true })).toBe(false)
  // Both jobs start before the question is answered. The first one waits for the answer and
  // prints; the second finds the question already open and ends as false.
  const jobs = [1025, 7].map((length) => printerService.sendBytesToPrinter(new Uint8Array(length)))
  expect(await answerConfirm('yes')).toContain('Printer USB belum tersambung')
  expect(await Promise.all(jobs)).toEqual([true, false])
  // 1025 bytes go out as 1024 and 1. The 7 bytes of the refused job don't appear at all.
  expect(device.transfers.map(({ length }) => length)).toEqual([1024, 1])
})

test('USB: a printer that goes off in the middle is an error, and the pill shows it', async () => {
  const device = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  expect(element('printer-status-dot').dataset.tone).toBe('ok')
  // Switches the device off as data arrives, so the loss falls inside a running send and not
  // before it.
  device.onData = () => device.switchOff()
  expect(await printerService.printLabelsNativeFast([{ name: 'Kopi' }], 20)).toBe(false)
  expect(toastText()).toBe('Label produk gagal dicetak: Sambungan ke printer terputus.')
  expect(element('printer-status-dot').dataset.tone).toBe('warn')
})

test('USB: a printer that is unplugged shows in the header, and the next receipt offers to be printed again', async () => {
  const printer = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  printer.unplug()
  expect(element('printer-status-dot').dataset.tone).toBe('warn')

  // Not awaited, since the test goes on by polling the toast.
  void printerService.printReceiptUniversal({ id: 'TRX-7' }, true)
  await expect.poll(toastText).toBe('Struk transaksi gagal dicetak: Printer USB belum terhubung.')
  // A sale's success message follows the failure at once, as at a real till. It must not take away
  // the button that prints the slip again.
  toast('✅ Transaksi TRX-7 berhasil diproses!')
  click('#toast-container .btn')
  // The printer is still unplugged, so printing again first asks to connect.
  await answerConfirm('yes')
  await expect.poll(toastText).toBe('✅ Struk transaksi berhasil dicetak!')
  expect(slipsOf(printer.received)).toEqual([expect.stringContaining('TRX-7')])
})

test('a printer that is off is missed once, and again only after it was there', async () => {
  const printer = await tillWith('webusb')
  const sayings: string[] = []
  for (const _ of ['one evening', 'the next']) {
    await printerService.connectUsbPrinter()
    printer.unplug()
    for (const id of ['TRX-1', 'TRX-2']) {
      // Empties the toasts before each print, or the message of the slip before would be read
      // again.
      element('toast-container').replaceChildren()
      await printerService.printReceiptUniversal({ id }, true)
      sayings.push(toastText())
    }
  }
  const missing = expect.stringContaining('gagal dicetak: Printer USB belum terhubung.')
  // Two evenings with two slips each: the first slip of an evening tells of the missing printer,
  // the second says nothing.
  expect(sayings).toEqual([missing, '', missing, ''])
  // The absence has been told by now, yet an automatic slip of type `retur` still gets its
  // message.
  await printerService.sendBytesToPrinter(Uint8Array.of(65), { type: 'retur', isAuto: true })
  expect(toastText()).toContain('gagal dicetak')
  expect(element('printer-status-dot').dataset.tone).toBe('warn')
})

test('a printer that doesn’t answer is told of after some seconds, and its slips can be dropped over any dialog', async () => {
  const printer = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  // Without paper the fake leaves a transfer unanswered, so the first job hangs and the second
  // queues behind it.
  printer.hasPaper = false
  // Fakes these two functions and leaves the rest real, so that browser events and promises still
  // run.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  for (const length of [1, 2]) void printerService.sendBytesToPrinter(new Uint8Array(length))
  // After 4 seconds the widget must still be hidden; after 8 it must show.
  await vi.advanceTimersByTimeAsync(4000)
  expect(isVisible('print-spooler-widget')).toBe(false)
  await vi.advanceTimersByTimeAsync(4000)
  openModal('modal-receipt')
  expect(textOf('print-spooler-widget')).toContain('Antrean: 2 tugas')
  expect(textOf('modal-bt-queue-info')).toBe('2 Tugas (Menunggu)')
  // A real pointer click fails when something covers the button, so this also proves that the
  // widget lies above the open dialog.
  await userEvent.click(element('btn-spooler-cancel'))
  expect(isVisible('print-spooler-widget')).toBe(false)

  printer.hasPaper = true
  expect(await printerService.sendBytesToPrinter(new Uint8Array(3))).toBe(true)
  // Exactly 3 bytes: the queue works again after the cancel, and the dropped slips of 1 and 2
  // bytes don't follow later.
  expect(printer.received).toHaveLength(3)
})

test('a long print shows how far it is, and a quick one nothing', async () => {
  const printer = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const clock = vi.spyOn(performance, 'now')
  const shown: string[] = []
  printer.onData = () => {
    // Makes the clock read 600 ms for each transfer so far, so the length of a print depends on
    // its number of chunks and not on the machine.
    clock.mockReturnValue(printer.transfers.length * 600)
    shown.push(isVisible('print-spooler-widget') ? textOf('spooler-progress-percent') : '')
  }
  const print = async (chunks: number) => {
    const isSent = printerService.sendBytesToPrinter(new Uint8Array(chunks * 1024))
    await vi.runAllTimersAsync()
    expect([await isSent, isVisible('print-spooler-widget')]).toEqual([true, false])
    // Returns what was collected and empties the array, so the next print starts with none.
    return shown.splice(0)
  }
  expect(await print(4)).toEqual(['', '', '', ''])
  // At the fifth chunk four of ten are done, hence 40%. The last chunk shows 90%, because it is
  // itself still under way.
  expect(await print(10)).toEqual(['', '', '', '', '40%', '50%', '60%', '70%', '80%', '90%'])
})

test('slips that fail together are offered together, also after another message', async () => {
  const printer = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  // With interface 0 claimed, the fake printer stalls its transfers; claiming 1 further down makes
  // it accept them again.
  await printer.claimInterface(0)
  // Time stands still, so the offer can't run out between the failures and the click.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  for (const type of ['receipt', 'receipt', 'retur'] as const) {
    await printerService.sendBytesToPrinter(Uint8Array.of(65), { type, isAuto: true })
  }
  expect(toastText()).toBe('3 cetakan gagal dicetak: Transfer USB gagal: stall')
  toast('Stok tidak cukup', 'warning')
  expect(textOf('toast-container')).toContain('Stok tidak cukup')
  await printer.claimInterface(1)
  await userEvent.click(element('#toast-container .btn'))
  // One click sends all three slips again, one byte 65 each.
  await expect.poll(() => printer.received).toEqual([65, 65, 65])
})

test('a shop without a printer is asked once a day, unless it asks for a slip by hand', async () => {
  await testShop()
  mountPage()
  const drop = { id: 'CDP-1', amount: 5000 }
  const saved = printerService.printCashDropReceiptUniversal(drop, true)
  await answerConfirm('no')
  // The first automatic slip asks and gets a no. The second, of another kind, must end as false
  // without a dialog or a toast.
  expect([await saved, await printerService.printReturReceiptUniversal({ id: 'RET-1' }, true)]).toEqual([false, false])
  expect([isModalDialogOpen(), toastText()]).toEqual([false, ''])
  // The same slip asked for by hand must bring the question back on the same day; having a dialog
  // to answer is the check.
  void printerService.printCashDropReceiptUniversal(drop)
  await answerConfirm('no')
})

test('USB: a transfer that the printer stalls is no success', async () => {
  const device = await tillWith('webusb')
  await printerService.connectUsbPrinter()
  await device.claimInterface(0)
  // Calls the driver directly, so the error arrives as a rejection and isn't turned into false.
  await expect(printerService.sendBytesToUsb(new Uint8Array(3))).rejects.toThrow('Transfer USB gagal: stall')
})

// A browser reports NotFoundError when the user closes the chooser without a choice, so that says
// nothing. Other errors are told.
test.for([
  ['NotFoundError', ''],
  ['SecurityError', 'Gagal konek USB: Ditolak.'],
])('USB: a chooser that ends in %s leaves the mode as it was', async ([name, said]) => {
  await tillWith('rawbt')
  offerToPage(navigator, 'usb', { requestDevice: () => Promise.reject(new DOMException('Ditolak.', name)) })
  expect(await printerService.connectUsbPrinter()).toBe(false)
  expect([toastText(), printerService.getDriverMode()]).toEqual([said, 'rawbt'])
})

test('RawBT gets the bytes in an address', async () => {
  await tillWith('rawbt')
  const addresses: string[] = []
  const intercept = (event: NavigateEvent) => {
    addresses.push(event.destination.url)
    // Stops the navigation, which would otherwise take the browser away from the test page.
    event.preventDefault()
  }
  navigation.addEventListener('navigate', intercept)
  onTestFinished(() => navigation.removeEventListener('navigate', intercept))
  expect(await printerService.sendBytesToPrinter(Uint8Array.of(27, 64, 255, 0))).toBe(true)
  // The bytes 27, 64, 255 and 0 give "G0D/AA==". The 255 brings in a "/", which shows that the
  // standard alphabet is used and not the one for URLs.
  expect(addresses).toEqual(['rawbt:data:application/octet-stream;base64,G0D/AA=='])
})

test('the system dialog prints each job’s own slip, and leaves a QRIS code to its picture', async () => {
  await tillWith('system')
  const printed: string[] = []
  // Copies the page's content at the moment of printing. Two jobs run together, so a job that
  // printed after the other had refilled the page would show up as a duplicate.
  vi.spyOn(window, 'print').mockImplementation(
    () => void printed.push(element('printable-receipt-container').innerHTML),
  )
  await Promise.all([
    printerService.printReceiptUniversal({ id: '<TRX-1>' }, true),
    printerService.printDailyRecapUniversal(),
  ])
  // The id holds angle brackets to show that a record's text is escaped and can't become markup.
  expect(printed).toEqual([expect.stringContaining('No: &lt;TRX-1&gt;'), expect.stringContaining('REKAP KAS HARIAN')])
  expect(await printerService.sendBytesToPrinter(new Uint8Array(3), { type: 'qris' })).toBe(false)
})
