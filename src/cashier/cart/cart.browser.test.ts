/*
 * Tests the till's cart in a real browser, from the key or click to the drawn line, the message
 * and the stored state. A test opens a shop with products, mounts the page, then acts through
 * scans, keys, fields and buttons, or calls the controller directly where two requests must
 * overlap. The stores are shared modules, so tests read posStore beside the page to see what is
 * kept. Reloading the shop shows which parts of that state were saved. Sums are worked out from
 * the sample products, such as Kopi A at Rp 5.000 with a stock of 12.
 */
import { describe, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { scanKeys, slowRealKeys, typeKeys } from '../../../test/support/keyboard.js'
import {
  answerConfirm,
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
import { cartLines, scan } from '../../../test/support/selling.js'
import { gula, kopi, member, mie, product, reloadShop, storeHead, testShop } from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { soundEffectsService } from '../../shell/device/sound.js'
import { posStore } from '../../store/live/cart_store.js'
import { posCashierModalWidget as till } from './cart_controller.js'
import { posScreen } from './pos_screen.js'

/**
 * Finds a control by its action and the line's position; the index is 0 for the first line, so it
 * points to another product once a line before it is gone.
 */
const control = (action: string, index = 0) => `[data-action="${action}"][data-index="${index}"]`

/**
 * Options are spread last, so a test's own product list replaces the three default ones. The shop
 * is ready before the page is mounted on it.
 */
async function openTill(options?: Parameters<typeof testShop>[0]) {
  const shop = await testShop({ products: [kopi, gula, mie], ...options })
  mountPage()
  return shop
}

describe('a scan', () => {
  test('adds one piece, draws it and says so', async () => {
    await openTill()
    // Two scans of Kopi A join in one line though Mie C came between: 2 × 5.000 + 3.500 = 13.500,
    // which makes 2 items and 3 pieces.
    scan(kopi, mie, kopi)
    expect(cartLines()).toEqual(['2 Kopi A', '1 Mie C'])
    expect(toastText()).toBe('🔍 Kopi A (1 pcs) ditambahkan ke keranjang')
    expect(element('led-total-amount').textContent).toBe('Rp 13.500')
    expect(element('mobile-cart-count-label').textContent).toBe('2 item · 3 pcs')
  })

  test.each([
    ['an unknown code', '777', '⚠️ Barcode 777 tidak terdaftar di database produk!'],
    ['more than the stock', gula.barcode, '⚠️ Stok "Gula B" tidak mencukupi (Sisa: 1, di keranjang: 1)!'],
  ])('of %s shows only its refusal, and sounds it', async (_, code, refusal) => {
    await openTill()
    scan(gula)
    // The spy starts after the first scan, so its count of 1 belongs to the refused scan alone.
    // Gula B has a stock of 1, which the first scan used up.
    const warn = vi.spyOn(soundEffectsService, 'warning')
    scan(code)
    expect([toastText(), warn.mock.calls.length]).toEqual([refusal, 1])
    expect(cartLines()).toEqual(['1 Gula B'])
  })

  test('without a shift adds nothing', async () => {
    const { pos } = await openTill()
    pos.activeShift = null
    scan(kopi)
    expect(toastText()).toBe('🔒 Shift kasir belum dibuka! Silakan buka shift terlebih dahulu.')
    // The refusal also opens the login dialog, so the cashier can go on from there.
    expect([cartLines(), isVisible('modal-employee-login')]).toEqual([[], true])
  })

  test('brings its line into sight in a long cart', async () => {
    // The barcodes run from 77000 to 770029, so 77000 is the first product. Scanning it again adds
    // no new line: the list has to scroll back up to the existing one.
    const many = Array.from({ length: 30 }, (_, at) => product(`P${at}`, { barcode: `7700${at}`, stock: 5 }))
    await openTill({ products: many })
    scan(...many)
    expect(element('pos-items-table-body').scrollTop).toBeGreaterThan(0)
    scan('77000')
    expect(element('pos-items-table-body').scrollTop).toBe(0)
  })

  test('into a quantity field is sold, and the quantity stays what was typed before it', async () => {
    await openTill()
    scan(mie)
    const field = element(control('qty-input'))
    if (!(field instanceof HTMLInputElement)) throw new Error('No quantity field.')
    field.focus()
    field.value = '7'
    // Holds the date still while the code comes in, so that clock shows no time passing between
    // its keys; useRealTimers gives the real clock back.
    vi.setSystemTime(Date.now())
    for (const key of kopi.barcode) {
      press(key)
      // The characters are added to the field as a scanner's would be, so it holds 7 followed by
      // the barcode when Enter comes. The line must still get 7, not the long number.
      field.value += key
    }
    press('Enter')
    vi.useRealTimers()
    expect(cartLines()).toEqual(['7 Mie C', '1 Kopi A'])
    // The focus has left the field, so the next keys don't land in the quantity.
    expect(document.activeElement).toBe(document.body)
  })

  test('that ends the typing of too large a quantity leaves its refusal on the screen', async () => {
    await openTill()
    scan(kopi)
    await userEvent.click(element(control('qty-input')))
    typeKeys('13')
    scanKeys(mie.barcode)
    // 13 is above the stock of 12, so Kopi A stays at 1 while the scan that followed still sells
    // Mie C. The refusal must outlive that scan's own message, or the cashier would miss it.
    expect([toastText(), cartLines()]).toEqual(['⚠️ Stok "Kopi A" maksimal 12 pcs!', ['1 Kopi A', '1 Mie C']])
  })
})

describe('a line', () => {
  // The line starts at 2 pieces. Zero and less become 1, whereas an empty field or more than the
  // stock of 12 brings back the 2.
  test.each([
    ['5', '5'],
    ['0', '1'],
    ['-3', '1'],
    ['', '2'],
    ['13', '2'],
  ])('of two that is given "%s" has %s', async (typed, kept) => {
    await openTill()
    scan(kopi, kopi)
    fill(control('qty-input'), typed)
    expect([fieldValue(control('qty-input')), cartLines()]).toEqual([kept, [`${kept} Kopi A`]])
  })

  // The field takes 4.5 with a point and the dialog 1,5 with a comma; both are named with a comma
  // in the message, and both leave the line at 2.
  test('refuses a fraction in words, in its field and where its quantity is asked for', async () => {
    await openTill()
    scan(kopi, kopi)
    fill(control('qty-input'), '4.5')
    const refusal = 'Kopi A: jumlah 4,5 tidak bisa dicatat. Harap masukkan angka bulat!'
    expect([toastText(), fieldValue(control('qty-input'))]).toEqual([refusal, '2'])
    callGlobal('promptChangeQty')
    slowRealKeys()
    await userEvent.keyboard('1,5{Enter}')
    expect([toastText(), cartLines()]).toEqual([refusal.replace('4,5', '1,5'), ['2 Kopi A']])
  })

  // Each row gives a way to leave the quantity field and the element that shows the next step was
  // reached: the checkout, or for F4 the badge of the parked cart.
  test.each([
    ['a click on "Bayar"', () => userEvent.click(element('.kl-pay-btn')), 'modal-checkout'],
    ['F12', () => userEvent.keyboard('{F12}'), 'modal-checkout'],
    ['Enter and F12', () => userEvent.keyboard('{Enter}{F12}'), 'modal-checkout'],
    ['F4', () => userEvent.keyboard('{F4}'), 'pending-cart-badge-desktop'],
  ])('goes on with the quantity that was typed, or not at all, by %s', async (_, goOn, next) => {
    // The badge looked for after F4 is the desktop one, so the window has desktop size.
    await page.viewport(1366, 768)
    await openTill()
    slowRealKeys()
    scan(kopi)
    // Both entries are refused for different reasons, a fraction and too many pieces. The step
    // must then not happen at all, or the customer would pay for 1 piece while the cashier typed
    // something else.
    for (const [typed, reason] of [
      ['0.5', 'jumlah 0,5 tidak bisa dicatat'],
      ['13', 'maksimal 12 pcs'],
    ] as const) {
      await userEvent.click(element(control('qty-input')))
      await userEvent.keyboard(typed)
      await goOn()
      expect([toastText(), cartLines(), isVisible(next)]).toEqual([
        expect.stringContaining(reason),
        ['1 Kopi A'],
        false,
      ])
    }
    await userEvent.click(element(control('qty-input')))
    await userEvent.keyboard('3')
    // The same action works once the number is valid, which proves that the refusals above stopped
    // it and not the action itself.
    await goOn()
    expect(isVisible(next)).toBe(true)
  })

  test('steps up and down, never below one, and follows its tiers until one is chosen', async () => {
    await openTill()
    scan(mie)
    // Minus on a single piece leaves it at 1, so the four steps up give 5.
    click(control('qty-minus'))
    for (let step = 0; step < 4; step++) click(control('qty-plus'))
    expect(fieldValue(control('tier-select'))).toBe('B')
    // At 5 pieces the line has moved to tier B by itself: (3.500 − 3.200) × 5 = 1.500 saved.
    expect(textOf('.cart-item')).toBe('Mie C Rp 3.200 / pcs Hemat Rp 1.500')
    // A tier chosen by hand stays when the quantity changes: after one step down, 4 pieces at
    // 3.000 make 12.000.
    fill(control('tier-select'), 'C')
    click(control('qty-minus'))
    expect([fieldValue(control('tier-select')), textOf('.item-total-price')]).toEqual(['C', 'Rp 12.000'])
  })

  // The dialog is about the last line, Mie C, and Kopi A must stay as it is. Zero is raised to 1,
  // and Escape drops the typed 4.
  test.each([
    ['4{Enter}', '4'],
    ['0{Enter}', '1'],
    ['4{Escape}', '1'],
  ])('that is the last one and is asked for its quantity takes %s as %s', async (keys, kept) => {
    await openTill()
    scan(kopi, mie)
    callGlobal('promptChangeQty')
    await userEvent.keyboard(keys)
    expect(cartLines()).toEqual(['1 Kopi A', `${kept} Mie C`])
  })

  test('takes the click that also ends the typing in another line', async () => {
    await openTill()
    scan(kopi, mie)
    await userEvent.click(element(control('qty-input')))
    await userEvent.keyboard('3')
    // Pressing the mouse takes the focus from the first field, which ends its typing before the
    // click is complete. If the redraw replaced the plus button at that moment, the click would be
    // lost and Mie C would stay at 1.
    await userEvent.click(element(control('qty-plus', 1)))
    expect(cartLines()).toEqual(['3 Kopi A', '2 Mie C'])
  })
})

describe('a price that has changed', () => {
  // Gives each line as its tier and unit price, such as "B 3200".
  const prices = () => posStore.items.map(({ tier, price }) => `${tier} ${price}`)
  const editProduct = (id: string) => {
    callGlobal('openVelModal', 'vel-modal-products')
    callGlobal('editVelProduct', id)
  }
  const openProduct = (id: string) => callGlobal('openProductModal', id)

  // The two ways to edit a product have their own fields and save button, but must have the same
  // effect on the cart.
  test.each([
    ['the editor', editProduct, 'vel-prod-name', 'vel-prod-price-a', 'btn-vel-prod-save'],
    ['the form', openProduct, 'product-form-name', 'product-form-price', 'btn-save-product'],
  ])('counts once it is corrected in %s, and by itself changes no total', async (_, edit, name, price, save) => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const { pos } = await openTill({ user: storeHead })
    const correct = async (product: typeof kopi, field: string, value: string | number) => {
      edit(product.id)
      fill(field, value)
      click(save)
      // Saving takes a while, so the next step waits until the field is gone.
      await expect.poll(() => isVisible(field)).toBe(false)
      press('Escape')
    }
    scan(kopi, mie, mie, gula)
    fill(control('tier-select', 1), 'B')
    // Changes the products' records alone, without a correction in a dialog. The lines in the cart
    // must keep their old prices, even when Kopi A is scanned once more.
    await pos.saveRecords({ products: [kopi, mie, gula].map((each) => ({ ...each, price: 9000, priceA: 9000 })) })
    scan(kopi)
    // Correcting only the name must not bring the 9.000 from the record into the cart as well.
    await correct(kopi, name, 'Kopi Baru')
    expect(prices()).toEqual(['A 5000', 'B 3200', 'A 15000'])

    await correct(kopi, price, 4500)
    // The correction is to the price of tier A, so the line at tier B stays at 3.200. The 3.300
    // shows only when that line is set to A further down.
    await correct(mie, price, 3300)
    scan(kopi)
    expect(cartLines()).toEqual(['3 Kopi Baru', '2 Mie C', '1 Gula B'])
    expect(prices()).toEqual(['A 4500', 'B 3200', 'A 15000'])
    fill(control('qty-input'), 12)
    fill(control('tier-select', 1), 'A')
    // Gula B was never corrected, so it stays at 15.000 although its record says 9.000; the reload
    // below must not change that either.
    expect(prices()).toEqual(['A 4500', 'A 3300', 'A 15000'])
    await reloadShop()
    expect(prices()).toEqual(['A 4500', 'A 3300', 'A 15000'])
  })
})

describe('a void', () => {
  test('by someone with the right asks once, however often the key is pressed', async () => {
    await openTill({ user: storeHead })
    scan(kopi, mie)
    press('F5')
    // A second request while the first question is still open must not put another dialog on top.
    till.voidSelectedItem()
    expect(document.querySelectorAll('#void-confirmation-modal')).toHaveLength(1)
    // F5 means the last line, here Mie C, and the answer no leaves it in the cart. The click after
    // it names the first line, Kopi A.
    expect(await answerConfirm('no')).toBe('Hapus "Mie C" (1 pcs) dari keranjang?')
    click(control('void-item'))
    await answerConfirm('yes')
    await expect.poll(cartLines).toEqual(['1 Mie C'])
    expect(toastText()).toBe('Item berhasil dihapus dari keranjang')
  })

  test('of a line waits for a supervisor, and finds the line wherever it is by then', async () => {
    await openTill()
    scan(kopi, mie)
    press('F5')
    // Mie C was at index 1 when the void was asked for. Removing Kopi A moves it to 0, and Gula B
    // takes index 1, so a void that remembered the index would delete the wrong product.
    posStore.removeItem(0)
    till.addToCart(gula.id)
    await approveAs(storeHead)
    expect(cartLines()).toEqual(['1 Gula B'])
  })

  test('of the cart is refused when its lines changed meanwhile', async () => {
    await openTill()
    scan(kopi, kopi)
    click('#btn-void-cart-desktop, #btn-void-cart-mob')
    till.addToCart(mie.id)
    // The supervisor is shown the cart as it was when the void was asked for: 1 product, 2 pieces.
    // Mie C came later, so the approval doesn't cover it and nothing is deleted.
    expect(await approveAs(storeHead)).toContain('Batalkan seluruh keranjang (1 jenis barang, 2 pcs)?')
    expect(toastText()).toBe('Keranjang berubah selama otorisasi. Periksa kembali sebelum melakukan Void.')
    // A new request on the unchanged cart goes through, so the refusal leaves nothing blocked.
    till.requestVoidCart()
    await approveAs(storeHead)
    expect(textOf('pos-items-table-body')).toContain('Keranjang masih kosong')
  })
})

describe('a parked cart', () => {
  test('outlasts a reload, and comes back with its tiers but without the discount, whatever the stock', async () => {
    await openTill()
    scan(kopi, kopi, mie)
    fill(control('tier-select', 1), 'B')
    posStore.setDiscount('fixed', 500)
    press('F4')
    expect([cartLines(), element('f4-pending-label').textContent]).toEqual([[], 'Unpending'])

    const { inventoryStore } = await reloadShop()
    // Changes the stock of Kopi A while 2 pieces of it are parked; both must come back all the
    // same.
    inventoryStore.updateStock(kopi.id, 1, true)
    click('#f4-pending-btn, #f4-pending-btn-mob')
    // 2 × 5.000 plus Mie C at its tier B price of 3.200 make 13.200, without the 500 of discount.
    expect([cartLines(), posStore.getTotals().grandTotal]).toEqual([['2 Kopi A', '1 Mie C'], 13_200])
    expect(isVisible('#pending-cart-badge, #pending-cart-badge-desktop')).toBe(false)
    await reloadShop()
    // Taking the cart back must be saved too, or the reload would offer the same goods a second
    // time.
    expect([posStore.items.length, posStore.pendingCart]).toEqual([2, null])
  })

  test('has the quantity that was being typed', async () => {
    await openTill()
    scan(kopi)
    await userEvent.click(element(control('qty-input')))
    // The first F4 parks while the field is still being typed in, the second brings the cart back.
    // Had the 3 not been taken over first, the line would return with 1.
    await userEvent.keyboard('3{F4}{F4}')
    expect(cartLines()).toEqual(['3 Kopi A'])
  })

  test('stays parked beside another sale, and without a shift', async () => {
    const { pos } = await openTill()
    // F4 means different things by state: with nothing parked it parks, and with a parked cart it
    // tries to bring that back.
    press('F4')
    expect(toastText()).toBe('Keranjang kosong, tidak ada transaksi untuk dipending.')
    scan(kopi)
    press('F4')
    scan(mie)
    press('F4')
    // A cart is already parked, so F4 wants to restore it and is refused because Mie C is in the
    // way. The direct call below asks to park instead and meets the limit of one.
    expect(toastText()).toBe('Keranjang aktif harus di-void terlebih dahulu sebelum transaksi pending dikembalikan.')
    till.pendingCurrentCart()
    expect(toastText()).toBe('Hanya 1 transaksi yang bisa dipending! Silakan Unpending terlebih dahulu.')
    till.clearCart()
    pos.activeShift = null
    press('F4')
    // Without a shift the key does nothing, and the parked cart with its one line is still there.
    expect([cartLines(), posStore.pendingCart?.cart.length]).toEqual([[], 1])
  })
})

describe('the member', () => {
  const attached = () => textOf('active-member-label')

  // Attaches Rina by her full phone number and checks it, so the tests below start from a cart
  // with one Kopi A and a member.
  async function openWithMember() {
    const shop = await openTill({ user: storeHead, members: [member] })
    scan(kopi)
    fill('pos-member-search-input', member.phone)
    press('Enter')
    expect(attached()).toBe('Rina (0 Poin)')
    return shop
  }

  test('waits with the parked cart, also over a reload, and not with the next customer', async () => {
    await openWithMember()
    press('F4')
    // The member is parked with the cart, so the next customer can't collect points or discounts
    // in her name.
    expect(attached()).toBe('+ Member')
    const { pos } = await reloadShop()
    press('F4')
    expect([attached(), pos.activeMember?.id]).toEqual(['Rina (0 Poin)', member.id])
  })

  test('stays with the cart over a reload, and keeps its discount', async () => {
    const { pos } = await openWithMember()
    Object.assign(pos.settings, {
      autoDiscountEnabled: true,
      autoDiscountType: 'percent',
      autoDiscountValue: 10,
      autoDiscountMemberOnly: true,
    })
    await pos.saveSettings()
    const reloaded = await reloadShop()
    // The discount is for members only, so 5.000 less 10 percent gives 4.500 only if the member is
    // back as well.
    expect([reloaded.pos.activeMember?.id, posStore.getTotals().grandTotal]).toEqual([member.id, 4500])
    // Emptying the store's cart alone doesn't release the member; the remove button does, and both
    // outcomes hold after a reload.
    posStore.clearCart()
    expect((await reloadShop()).pos.activeMember?.id).toBe(member.id)
    click('btn-remove-member')
    expect((await reloadShop()).pos.activeMember).toBeNull()
  })

  test('leaves with a voided cart', async () => {
    const { pos } = await openWithMember()
    till.requestVoidCart()
    await answerConfirm('yes')
    await expect.poll(() => pos.activeMember).toBeNull()
  })

  test('who is not found is searched for in the dialog', async () => {
    // Rina is inactive here, so even her full number finds nobody. Siti is found by the last
    // digits 0002, but a part of a number only fills the dialog and attaches no one.
    const siti = { ...member, id: 'MBR-2', name: 'Siti', phone: '081200000002' }
    await openTill({ members: [{ ...member, isActive: false }, siti] })
    const found = (text: string) => {
      fill('pos-member-search-input', text)
      press('Enter')
      return [attached(), textOf('member-search-results')]
    }
    expect(found(member.phone)).toEqual(['+ Member', expect.stringContaining('Tidak ada pelanggan')])
    press('Escape')
    expect(found('0002')).toEqual(['+ Member', expect.stringContaining('Siti')])
    press('Escape')
    await expect.poll(() => fieldValue('member-search-input')).toBe('')
  })

  test('who shares a name with others is chosen in the dialog', async () => {
    const siti = { ...member, id: 'MBR-2', name: 'Siti', phone: '081200000002' }
    await openTill({ members: [{ ...siti, id: 'MBR-1', name: 'Siti Aminah', phone: '081200000001' }, siti, member] })
    fill('pos-member-search-input', 'siti')
    press('Enter')
    expect(attached()).toBe('+ Member')
    // Both names contain the search text, so even the exact match Siti is not taken by itself. The
    // second result is picked to show that the choice counts and not the order.
    expect(textOf('member-search-results')).toMatch(/Siti Aminah .* Siti /)
    click('#member-search-results > :nth-child(2) button')
    expect(attached()).toBe('Siti (0 Poin)')
  })
})

test('on the smallest phone a line shows its sum and the name of its price whole', async () => {
  await page.viewport(320, 640)
  await openTill({
    products: [{ ...kopi, name: 'Beras premium pandan wangi Cap Bintang', priceA: 100_000, stock: 200 }],
  })
  scan(kopi)
  // 125 × 100.000 gives 12.500.000, a sum long enough to crowd a screen 320 pixels wide; the stock
  // of 200 allows it.
  fill(control('qty-input'), '125')
  const [name, sum, tier, bin] = ['strong', '.item-total-price', control('tier-select'), control('void-item')].map(
    (part) => element(`.pos-cart-item-row ${part}`).getBoundingClientRect(),
  )
  expect(textOf('.item-total-price')).toBe('Rp 12.500.000')
  // Equal tops mean the same row: the name beside the sum, and below them the tier beside the void
  // button.
  expect([sum?.top, bin?.top]).toEqual([name?.top, tier?.top])
  // "Tier A · Satuan" takes 85 pixels, and the arrow beside it 24.
  expect(tier?.width).toBeGreaterThan(108)
})

test('the older cart table sells by barcode or name into a page that has its elements', async () => {
  await openTill({ products: [kopi, { ...gula, stock: 0 }] })
  // The page lacks this table, so the test adds its body under the id that the older code looks
  // for.
  const body = Object.assign(document.createElement('tbody'), { id: 'cart-table-body' })
  document.body.append(body)
  const answers = []
  // One at a time, so the answers keep the order of the queries. The barcode and the name both
  // sell Kopi A, which gives 2 pieces for 10.000; Gula B is out of stock and teh is no product.
  for (const query of ['899001', 'kopi', 'gula', 'teh']) answers.push(await posScreen.searchAndAddToCart(query))
  expect(answers).toEqual([true, true, false, false])
  expect(textOf(body)).toBe('Kopi A 899001 Tier A Rp 5.000 2 Rp 10.000')
})
