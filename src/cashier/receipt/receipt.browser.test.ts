/*
 * Follows a receipt from the dialog to the printer's slip, the container for the browser's own
 * printing and the WhatsApp link. `openShop` stores two sales and replaces `window.open`, so that
 * links are caught instead of opened. The older sale has a cashier, a member and a debt, the newer
 * one none of these, which shows whether anything carries over from one receipt to the next.
 */
import { expect, it, vi } from 'vitest'
import {
  click,
  element,
  fieldValue,
  fill,
  isVisible,
  mountPage,
  textOf,
  toastText,
} from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { findTransactionFlexible, openReceiptModal, openReceiptModalById } from './receipt_dialog.js'
import { sendReceiptToWhatsApp } from './whatsapp_receipt.js'

/**
 * Used as the name of an article, it has to appear as plain text. Parsed as markup it would be
 * missing from the expected receipt.
 */
const HOSTILE = '<img src=x onerror=alert(1)>'
/**
 * No total is stored: the receipt has to get 100.000 from 2 x 50.000, and 70.000 still owed after
 * the 30.000 paid. The time with dots is shown as 14:05.
 */
const older = {
  id: 'TRX-K1-20260114-1',
  date: '2026-01-14',
  time: '14.05.33',
  cashier: 'Dewi',
  storeName: 'Toko Lama',
  items: [{ name: HOSTILE, qty: 2, price: 50_000 }],
  paymentMethod: 'KASBON',
  cashTendered: 30_000,
  memberName: 'Rina',
  memberPhone: '081233334444',
}
const newer = { id: 'TRX-K1-20260115-2', date: '2026-01-15', items: [{ name: 'Kopi A', qty: 1, price: 5000 }] }

async function openShop() {
  await testShop({ transactions: [newer, older], settings: { paperWidth: '80mm', receiptFooter: 'Sampai jumpa' } })
  mountPage()
  // The reset drops calls recorded by earlier tests, which would otherwise count in `lastCall` and
  // `mock.calls`.
  return vi.spyOn(window, 'open').mockReset().mockReturnValue(null)
}

it('shows an older sale, and prints and sends that one', async () => {
  const open = await openShop()
  const printer = await plugInPrinter()
  // The newer sale is the first in the list, so printing and sending must go by the receipt on
  // show and not by the latest one.
  openReceiptModalById(older.id)

  expect(textOf('thermal-receipt-content')).toBe(
    `Toko Lama No: ${older.id} 14:05 Kasir: Dewi ${HOSTILE} 2 x Rp 50.000 Rp 100.000 TOTAL: Rp 100.000 ` +
      'DP Tunai (KASBON): Rp 30.000 Sisa Piutang: Rp 70.000 Member: Rina Saldo Poin: 0 Poin Sampai jumpa',
  )
  expect(element('thermal-receipt-content').className).toContain('width-80')
  expect(element('printable-receipt-container').textContent).toContain(older.id)
  expect(textOf('receipt-wa-member-badge')).toBe('Member: Rina')

  click('[data-pos-action="print-receipt"]')
  expect(flat(await printer.nextSlip())).toContain('Sisa Piutang: Rp 70.000')
  click('[data-pos-action="send-receipt-wa"]')
  // Parsing the link decodes its text. The leading 0 of 081233334444 has become the country code
  // 62.
  const link = new URL(String(open.mock.lastCall?.[0]))
  expect([link.pathname, link.searchParams.get('text')]).toEqual(['/6281233334444', expect.stringContaining(older.id)])
})

it("gives the browser's own print key no receipt at a till that is locked", async () => {
  await openShop()
  openReceiptModal()
  // Browsers fire `beforeprint` just ahead of printing. The container is read straight after the
  // event, so it has to be filled or emptied synchronously.
  const printed = () => {
    window.dispatchEvent(new Event('beforeprint'))
    return textOf('printable-receipt-container')
  }
  expect(printed()).toContain(newer.id)
  callGlobal('lockCashierScreen')
  expect(printed()).toBe('')
})

it("leaves no customer's number for the next receipt, and sends nothing to half a number", async () => {
  const open = await openShop()
  openReceiptModalById(older.id)
  // The newer sale is found by a part of its id, in lower case and after a space. It has no
  // member, so Rina's number and badge must be gone.
  openReceiptModal(findTransactionFlexible(' k1-20260115'))
  expect([fieldValue('receipt-wa-phone'), isVisible('receipt-wa-member-badge')]).toEqual(['', false])

  // Seven digits are too few and open nothing. The eight digits passed directly below are enough,
  // without the field being filled in.
  fill('receipt-wa-phone', '0812 333')
  await sendReceiptToWhatsApp()
  expect([toastText(), open.mock.calls]).toEqual(['📱 Masukkan nomor WhatsApp pelanggan terlebih dahulu!', []])

  await sendReceiptToWhatsApp('0812 3333', older.id)
  expect(open.mock.lastCall?.[0]).toContain(older.id)
})
