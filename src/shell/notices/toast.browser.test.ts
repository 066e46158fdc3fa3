/*
 * Checks toasts on a mounted page: where they lie, how long they stay, what they replace and which
 * type a text gets. The tests call the toast functions directly and look at the one host element
 * that holds the messages. Time is moved by hand, and a toast that has left stays in the host for
 * another 200 ms, which the sums below include.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { answerConfirm, element, isVisible, mountPage, textOf, toastText } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { isModalDialogOpen, showAppConfirmDialog } from '../dialogs/confirm_dialog.js'
import { openModal } from '../dialogs/overlays.js'
import { alertType, offer, showToast, toast, toastDuration } from './toast.js'

beforeEach(async () => {
  await testShop()
  mountPage()
  // Only these two are faked, so that real clicks and whatever else waits for the browser go on
  // working.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

afterEach(() => {
  vi.useRealTimers()
  // A stubbed `showToast` left behind would be picked up by `toast` in the next test.
  vi.unstubAllGlobals()
})

/**
 * Looked up at each call, since the page is mounted anew for each test.
 */
const host = () => element('toast-container')

test('goes through what the page has published as showToast', () => {
  const replacement = vi.fn()
  vi.stubGlobal('showToast', replacement)
  toast('Stok menipis', 'warning')
  expect(replacement.mock.calls).toEqual([['Stok menipis', 'warning']])
})

test('lies above a dialog and a question, and its button closes nothing but the toast', async () => {
  openModal('modal-checkout')
  showToast('sebelum')
  void showAppConfirmDialog({ message: 'Lanjut?' })
  showToast('selama', 'error')
  await userEvent.click(element('.toast button'))
  // The focus is still on the question's "Batal" button, because a press on the toast doesn't take
  // it away.
  expect([toastText(), isModalDialogOpen(), document.activeElement?.textContent]).toEqual(['', true, 'Batal'])

  // Told while the question is open, this toast must outlive its closing.
  showToast('sesudah')
  await answerConfirm('no')
  expect(toastText()).toBe('sesudah')
  await userEvent.click(element('.toast button'))
  expect(toastText()).toBe('')
})

test.each(['quick-update-modal', 'modal-favorit-config', 'vel-modal-retur'])(
  'its button can be pressed above #%s',
  async (dialog) => {
    openModal(dialog)
    showToast('Menu sedang dimuat...')
    await userEvent.click(element('.toast button'))
    expect(toastText()).toBe('')
  },
)

test('shows only the newest message, as text', () => {
  showToast('lama')
  showToast('<b>baru</b>', 'error')
  expect(host().childElementCount).toBe(1)
  expect(host().querySelector('p')?.textContent).toBe('<b>baru</b>')
  expect(host().matches(':popover-open')).toBe(true)
})

// The leading ✅ would double the toast's own sign. Equal heights show that no line of the text is
// cut off.
test('shows one sign, and a long message to its end', () => {
  const text = 'Master Produk "Kopi Bubuk Asli Lampung" berhasil ditambahkan! (Stok awal 0, masuk via LPB)'
  showToast(`✅ ${text}`)
  const { scrollHeight, clientHeight } = element('.toast p')
  expect([textOf('.toast p'), scrollHeight]).toEqual([text, clientHeight])
})

test('on a phone it leaves the menu button free', async () => {
  await page.viewport(390, 844)
  showToast('Master Produk "Kopi Bubuk Asli Lampung" berhasil ditambahkan! (Stok awal 0, masuk via LPB)')
  await userEvent.click(element('btn-open-vel-drawer'))
  expect(isVisible('vel-drawer-backdrop')).toBe(true)
})

// At 2200 ms the first toast's time of 1800 is over, but its timer removes only its own element.
// The second came at 1700, leaves at 3500 and is gone by 3700, before the last check at 4000.
test('a newer message outlives the time of the one it replaced', () => {
  showToast('pertama', 'success')
  vi.advanceTimersByTime(1700)
  showToast('kedua', 'success')
  vi.advanceTimersByTime(500)
  expect(host().querySelector('p')?.textContent).toBe('kedua')
  vi.advanceTimersByTime(1800)
  expect(host().childElementCount).toBe(0)
  expect(host().matches(':popover-open')).toBe(false)
})

test('what is offered stays on the screen for its time, and each news is told below it', async () => {
  offer('Struk gagal dicetak', 'error', { label: 'Cetak ulang', run: vi.fn() })
  // Leaves out toasts that are on their way out but still in the host.
  const texts = () => [...host().querySelectorAll('.toast:not([data-leaving]) p')].map((text) => text.textContent)
  showToast('Stok tidak cukup', 'warning')
  // The warning is gone after 3200 ms. The offer leaves at 8000, so at 7900 it still stands and is
  // put back above the new message.
  vi.advanceTimersByTime(7900)
  showToast('Tersimpan')
  expect(texts()).toEqual(['Struk gagal dicetak', 'Tersimpan'])
  await userEvent.click(element('pos-barcode-search'))
  expect(document.activeElement?.id).toBe('pos-barcode-search')
  // This makes 8300 ms, past the offer's end at 8200. The news from 7900 is gone at 9900.
  vi.advanceTimersByTime(400)
  expect(texts()).toEqual(['Tersimpan'])
  vi.advanceTimersByTime(2000)
  expect(host().childElementCount).toBe(0)
})

test('a press on such news does not go through to a dialog, whose backdrop would close it', async () => {
  await page.viewport(390, 844)
  openModal('modal-checkout')
  offer('Struk gagal dicetak', 'error', { label: 'Cetak ulang', run: vi.fn() })
  showToast('Stok tidak cukup', 'warning')
  const { x, y, width, height } = host().lastElementChild?.getBoundingClientRect() ?? new DOMRect()
  // What lies at the middle of the lower toast is what a press there would hit.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)?.closest('.toast')).toBe(host().lastElementChild)
})

// Longer wishes are cut to the type's limit and shorter ones kept. Zero, a missing value or a
// string such as '900' gives the type's normal time.
test.each([
  ['error', 10_000, 3500],
  ['warning', undefined, 3000],
  ['success', 1000, 1000],
  ['info', 0, 1800],
  ['success', '900', 1800],
] as const)('%s asked for %s stays %i ms', (type, asked, expected) => {
  expect(toastDuration(type, asked)).toBe(expected)
})

// Words of failure are looked for first, so a text with both "berhasil" and "gagal" is an error. A
// text with neither kind is a warning.
test.each([
  ['Transaksi berhasil, cetak gagal', 'error'],
  ['✅ Tersimpan', 'success'],
  ['Stok menipis', 'warning'],
])('an alert "%s" becomes a toast of type %s', (text, expected) => {
  expect(alertType(text)).toBe(expected)
})
