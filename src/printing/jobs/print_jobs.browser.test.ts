import { expect, test } from 'vitest'
import { mountPage, toastText } from '../../../test/support/page.js'
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { testShop } from '../../../test/support/shop.js'
import { printerService } from '../printer_service.js'

test('a bare sale is completed from the store and the cashier', async () => {
  await testShop({ settings: { storeAddress: 'Jl. Melati 5' } })
  mountPage()
  const printer = await plugInPrinter()
  await printerService.printReceiptUniversal({
    id: 'TRX-9',
    cashier: 'KASIR',
    items: [{ price: 4000 }],
    grandTotal: 4000,
  })
  expect(toastText()).toBe('✅ Struk transaksi berhasil dikirim ke printer!')
  expect(flat(await printer.nextSlip())).toMatch(
    /^Toko Uji Jl. Melati 5 =+ No: TRX-9 \d\d:\d\d Kasir: Sari Meja: K1 -+ Item 1 x 4.000 Rp 4.000 -+ Subtotal: Rp 4.000 TOTAL: Rp 4.000 Bayar \(TUNAI\): Rp 4.000 Kembali: Rp 0 =+ Terima kasih atas kunjungan Anda/,
  )
})
