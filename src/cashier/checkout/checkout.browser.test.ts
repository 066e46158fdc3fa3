/*
 * Drives the checkout in a real page, from scanned goods through the payment form to the stored
 * sale. Most cases start with `atCheckout`, act by clicks and keys, and then compare the screen
 * with the stored records. The later groups hold back, fail or cut off writes to show that a sale
 * is saved whole or not at all, and once. Amounts build on Kopi at Rp 5.000 and Gula at Rp 15.000.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import type { ShopOptions } from '../../../test/support/device.js'
import { typeKeys } from '../../../test/support/keyboard.js'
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
import { flat, plugInPrinter } from '../../../test/support/printer.js'
import { cartLines, scan } from '../../../test/support/selling.js'
import {
  beginReload,
  failNextWrite,
  gula,
  kopi,
  member,
  mie,
  stored,
  storeHead,
  testShop,
  withPowerCut,
} from '../../../test/support/shop.js'
import { callGlobal } from '../../globals.js'
import { closeModal } from '../../shell/dialogs/overlays.js'
import { takeStockTurn } from '../../store/disk/writing/stock_turn.js'
import { posStore } from '../../store/live/cart_store.js'
import { pos } from '../../store/state/pos.js'
import { parkCart } from '../cart/parked_cart.js'
import { selectMemberForCart } from '../members/cart_member.js'
import { dueDateIn } from './checkout_rules.js'
import { checkoutModalWidget } from './checkout_widget.js'
import { openCheckoutModal, processPayment } from './pay.js'
import { commitSale } from './sale_commit.js'

const PAY = 'btn-process-payment'
/**
 * Her balance is half of the Rp 20.000 cart at one rupiah a point, so redeeming all of it still
 * leaves something to pay.
 */
const rina = { ...member, points: 10_000 }

/** Kopi and Gula, Rp 20.000, with Rina attached where the shop has her. */
async function atCheckout(shop: ShopOptions = {}) {
  await testShop(shop)
  mountPage()
  scan(kopi, gula)
  selectMemberForCart(rina.id)
  click('.kl-pay-btn')
}

/**
 * Store credit has to be open to the user already, as it is for `storeHead`; otherwise the section
 * stays hidden until somebody approves.
 */
function fillKasbon(name: string, phone: string, dp = '') {
  click('tab-method-kasbon')
  fill('checkout-kasbon-name', name)
  fill('checkout-kasbon-phone', phone)
  fill('checkout-kasbon-dp', dp)
}

describe('the form', () => {
  it('adds the notes up, and lets nobody pay too little', async () => {
    await atCheckout()
    // A function, so that each call reads the page afresh after the clicks before it.
    const state = () => [
      fieldValue('cash-received-input'),
      textOf('checkout-change-status'),
      !element(PAY).matches(':disabled'),
    ]
    expect(state()).toEqual(['', 'Uang Kurang: Rp 20.000', false])
    // Notes add up: 10.000 + 10.000 + 2.000 makes 22.000, which is 2.000 over the total.
    for (const amount of ['10000', '10000', '+2k']) click(`#modal-checkout [data-amount="${amount}"]`)
    expect(state()).toEqual(['22.000', 'Kembali: Rp 2.000', true])

    // Coming back to cash replaces the 5.000 that was too little with the exact total.
    fill('cash-received-input', 5000)
    click('tab-method-qris')
    click('tab-method-cash')
    expect(state()).toEqual(['20.000', 'Uang Pas', true])
    // The customer pays with a note after all.
    click('#modal-checkout [data-amount="50000"]')
    // The note replaces the prefilled 20.000; added to it, the field would hold 70.000.
    expect(state()).toEqual(['50.000', 'Kembali: Rp 30.000', true])
  })

  it.each(['#tab-method-cash', '[data-amount="20000"]', '[data-amount="clear"]', '[data-points="max"]'])(
    'takes the cash that is typed after a press on %s',
    async (button) => {
      // With no points to redeem, the "max" button leaves the total at Rp 20.000, so the same
      // change of 30.000 holds for each button.
      await atCheckout({ members: [{ ...rina, points: 0 }] })
      click(button)
      typeKeys('50000', 'Enter')
      await expect.poll(() => stored('transactions')).toMatchObject([{ cashTendered: 50_000, changeAmount: 30_000 }])
    },
  )

  it('pays by the Enter that follows a note, and counts the note once', async () => {
    await atCheckout()
    click('[data-amount="50000"]')
    // The note's button has just been pressed, and Enter on a focused button clicks it again by
    // default. That would make 100.000 of one note.
    typeKeys('', 'Enter')
    await expect.poll(() => stored('transactions')).toMatchObject([{ cashTendered: 50_000 }])
  })

  it('takes the name that is typed once a debt is chosen', async () => {
    await atCheckout({ user: storeHead })
    click('tab-method-kasbon')
    typeKeys('Joko')
    expect(fieldValue('checkout-kasbon-name')).toBe('Joko')
  })

  // The refused 1000 must be replaced by the next digits typed, or the field would read 100050000.
  // Waiting for the message makes sure that the refusal is over before the typing starts.
  it('takes the amount that follows a refused one for a new amount', async () => {
    await atCheckout()
    typeKeys('1000', 'Enter')
    await expect.poll(toastText).toContain('Uang bayar kurang Rp 19.000')
    typeKeys('50000', 'Enter')
    await expect.poll(() => stored('transactions')).toMatchObject([{ cashTendered: 50_000, changeAmount: 30_000 }])
  })

  it('takes points from the minimum on, and asks the rest of every method', async () => {
    await atCheckout({ members: [rina] })
    click('tab-method-transfer')
    // 50 points are below the minimum of 100, so none are taken and the total stays whole.
    fill('checkout-redeem-points-input', 50)
    expect(textOf('checkout-member-min-redeem-note')).toBe('Minimal tukar 100 poin (masukkan minimal 100 poin)')
    expect(textOf('checkout-grand-total')).toBe('Rp 20.000')

    click('[data-points="max"]')
    expect(textOf('checkout-split-subtext')).toBe('Potongan Poin: -Rp 10.000 (Sisa: Rp 10.000)')
    expect(textOf('checkout-edc-amount')).toBe('Rp 10.000')
    await processPayment()
    // With 10.000 points redeemed, the amount tendered by transfer is the remaining 10.000 and not
    // the full 20.000.
    expect(await stored('transactions')).toMatchObject([{ paymentMethod: 'TRANSFER+POIN', cashTendered: 10_000 }])
  })

  it('keeps what is typed when it is opened again, and follows a cart that changes below it', async () => {
    await atCheckout()
    fill('cash-received-input', 50_000)
    // Opening the dialog while it is open must not reset the 50.000; the change of 45.000 after
    // Gula is removed is worked out from it.
    openCheckoutModal()
    posStore.removeItem(1)
    expect([textOf('checkout-grand-total'), textOf('checkout-change-amount')]).toEqual(['Rp 5.000', 'Rp 45.000'])
    posStore.clearCart()
    expect(isVisible('modal-checkout')).toBe(false)
  })

  it('charges no other amount than it has shown', async () => {
    await atCheckout()
    click('tab-method-qris')
    // Tax raises the total from 20.000 to 22.000 behind the open dialog. The press that finds the
    // difference stores no sale and shows the new amount, so the customer can be told before
    // paying.
    Object.assign(pos.settings, { taxEnabled: true, taxPercent: 10 })
    await processPayment()
    expect([await stored('transactions'), textOf('checkout-qris-amount')]).toEqual([[], 'Rp 22.000'])
  })

  it('asks what the customer was told, also where a corrected price is still being saved', async () => {
    await atCheckout({ user: storeHead })
    press('Escape')
    let finishOtherWrite = () => {}
    // Holds the turn for stock writes, so the price change saved below has to wait until
    // `finishOtherWrite` is called.
    void takeStockTurn(() => new Promise<void>((resolve) => (finishOtherWrite = resolve)))
    callGlobal('openVelModal', 'vel-modal-products')
    callGlobal('editVelProduct', kopi.id)
    fill('vel-prod-price-a', 7000)
    click('btn-vel-prod-save')
    // The disabled button shows that the save has begun. Only then is the checkout opened, so the
    // new price arrives while the old total is on the screen.
    await expect.poll(() => element('btn-vel-prod-save').matches(':disabled')).toBe(true)
    press('Escape')
    click('.kl-pay-btn')
    click('tab-method-qris')
    finishOtherWrite()
    await expect.poll(toastText).toContain('berhasil disimpan')
    // At the new price of 7.000 the cart would come to 22.000; the lines keep the price they were
    // scanned at.
    expect([textOf('checkout-qris-amount'), posStore.getTotals().grandTotal]).toEqual(['Rp 20.000', 20_000])
  })

  it("shows the whole of a bank's tall QRIS poster", async () => {
    const poster = Object.assign(document.createElement('canvas'), { width: 200, height: 500 })
    await atCheckout({ settings: { qrisStaticImageUrl: poster.toDataURL() } })
    click('tab-method-qris')
    const heightOf = (id: string) => element(id).clientHeight
    // The picture loads asynchronously, so its height is polled. Equal heights of picture and
    // container then show that nothing of the poster is cut off.
    await expect.poll(() => heightOf('checkout-qris-img')).toBeGreaterThan(400)
    expect(heightOf('checkout-qris-container')).toBe(heightOf('checkout-qris-img'))
  })

  it('shows the placeholder for a QRIS picture that does not load', async () => {
    await atCheckout({ settings: { qrisMerchantName: 'Toko Uji', qrisStaticImageUrl: 'data:image/png;base64,AAAA' } })
    click('tab-method-qris')
    expect(textOf('checkout-qris-title')).toBe('QRIS • Toko Uji')
    await expect.poll(() => isVisible('checkout-qris-placeholder')).toBe(true)
  })

  // No ticked bank means that all are offered. Ticked names match regardless of case, "Lainnya"
  // stays as the last choice, and the first bank offered is preselected.
  it.for([
    [[], ['BCA', 'BRI', 'Mandiri', 'BNI', 'BSI', 'Lainnya'], 'BCA'],
    [['mandiri', 'BSI'], ['Mandiri', 'BSI', 'Lainnya'], 'Mandiri'],
  ] as const)('offers the card machines that the shop has ticked: %s', async ([edcBanks, offered, chosen]) => {
    await atCheckout({ settings: { edcBanks: [...edcBanks] } })
    click('tab-method-transfer')
    const chips = [...document.querySelectorAll<HTMLElement>('.edc-bank-chip')].filter(isVisible)
    expect(chips.map(({ textContent }) => textContent?.trim())).toEqual(offered)
    expect(textOf('.edc-bank-chip[aria-pressed="true"]')).toBe(chosen)
  })
})

// An empty bank name falls back to BCA, while an empty account number hides the copy button.
it.each([
  ['', false],
  ['123456', true],
])('the account number "%s" can be copied: %s', async (bankAccountNumber, canBeCopied) => {
  await atCheckout({ settings: { bankName: '', bankAccountNumber } })
  click('tab-method-transfer')
  click('btn-sub-transfer')
  expect([isVisible('btn-copy-transfer-account'), textOf('checkout-bank-name')]).toEqual([canBeCopied, 'BCA'])
})

describe('what was typed for one customer', () => {
  const budi = { ...member, id: 'MBR-BUDI', name: 'Budi', phone: '081255556666' }
  // The order matters to the comparisons below: name, phone, down payment, due date, note, card
  // reference, points.
  const typed = () =>
    ['name', 'phone', 'dp', 'due', 'note']
      .map((field) => fieldValue(`checkout-kasbon-${field}`))
      .concat(fieldValue('checkout-edc-ref'), fieldValue('checkout-redeem-points-input'))

  // Fills fields under several payment methods and closes the checkout without selling, so that
  // each case starts from a half-finished form.
  async function typeForRina() {
    await atCheckout({ user: storeHead, members: [rina, budi] })
    fill('checkout-redeem-points-input', 3000)
    click('tab-method-transfer')
    fill('checkout-edc-ref', '482910')
    click('tab-method-kasbon')
    fill('checkout-kasbon-dp', 4000)
    click('[data-days="7"]')
    fill('checkout-kasbon-note', 'Ambil sore')
    press('Escape')
  }

  async function voidEachLine() {
    while (posStore.items.length > 0) {
      press('F5')
      await answerConfirm('yes')
      // Lets pending promise callbacks run before the loop counts the lines again.
      await Promise.resolve()
    }
  }

  async function sellByQris() {
    click('.kl-pay-btn')
    click('tab-method-qris')
    await processPayment()
    press('Escape')
  }

  // The last column is the member whose name and phone the form may suggest afterwards. Parking
  // and fetching the cart brings Rina back, but not what was typed for her; voiding the last line
  // leaves her attached too.
  it.for([
    ['another member is attached', () => selectMemberForCart(budi.id), budi],
    ['the member is taken off', () => click('btn-remove-member'), undefined],
    ['the cart is parked', () => press('F4'), undefined],
    ['a parked cart comes back', () => [press('F4'), press('F4')], rina],
    ['the last line is voided', voidEachLine, rina],
    ['the cart is sold', sellByQris, undefined],
  ] as const)('is gone when %s', async ([, change, suggested]) => {
    await typeForRina()
    await change()
    // Some of the changes empty the cart, and the checkout needs goods to open.
    if (posStore.items.length === 0) scan(kopi)
    click('.kl-pay-btn')
    click('tab-method-kasbon')
    expect(typed()).toEqual([suggested?.name ?? '', suggested?.phone ?? '', '', '', '', '', ''])

    // Empty fields alone would not prove that the values behind them are gone. The stored debt
    // shows that neither the 4.000 down, the due date nor the note has passed to Joko.
    fill('checkout-kasbon-name', 'Joko')
    fill('checkout-kasbon-phone', '085711112222')
    await processPayment()
    expect(await stored('kasbonRecords')).toMatchObject([{ memberName: 'Joko', dpAmount: 0, dueDate: null, note: '' }])
    expect(await stored('kasbonPayments')).toEqual([])
  })

  it('stays while the checkout is closed to scan one more thing, but for the cash', async () => {
    await typeForRina()
    scan(kopi)
    // Chosen once more, as by a second scan of the member's card.
    selectMemberForCart(rina.id)
    click('.kl-pay-btn')
    // Cash that was typed before closing is dropped on reopening, since the total may have changed
    // meanwhile.
    fill('cash-received-input', 5000)
    press('Escape')
    click('.kl-pay-btn')
    expect(fieldValue('cash-received-input')).toBe('')
    click('tab-method-kasbon')
    expect(typed()).toEqual([rina.name, rina.phone, '4.000', dueDateIn(7), 'Ambil sore', '482910', '3000'])
    // Two Kopi and one Gula make 25.000, less the 3.000 points that were kept.
    expect(textOf('checkout-grand-total')).toBe('Rp 22.000')
  })
})

it('marks all that a debt lacks at once, and leads to the first of it', async () => {
  await atCheckout({ user: storeHead })
  // Each field fails for its own reason: no name, a phone number that is too short, and a down
  // payment as large as the whole Rp 20.000.
  fillKasbon('', '0857', '20000')
  const marked = () => [...document.querySelectorAll('#modal-checkout [aria-invalid]')].map(({ id }) => id)
  click('btn-process-payment')
  await expect.poll(marked).toEqual(['checkout-kasbon-name', 'checkout-kasbon-phone', 'checkout-kasbon-dp'])
  expect(document.activeElement?.id).toBe('checkout-kasbon-name')
  expect(toastText()).toBe('⚠️ Nama pelanggan wajib diisi untuk transaksi Kasbon.')
  // Filling one field clears its own mark and leaves the others standing.
  fill('checkout-kasbon-name', 'Joko')
  expect(marked()).toEqual(['checkout-kasbon-phone', 'checkout-kasbon-dp'])
})

describe('the approval of store credit', () => {
  // Switching the payment method keeps the approval, but closing the dialog ends it, so the next
  // customer's credit needs a new one.
  it('lasts until the checkout is hidden', async () => {
    await atCheckout()
    click('tab-method-kasbon')
    expect(isVisible('kasbon-payment-section')).toBe(false)
    await approveAs(storeHead)
    click('tab-method-cash')
    click('tab-method-kasbon')
    expect(isVisible('kasbon-payment-section')).toBe(true)
    press('Escape')
    expect(checkoutModalWidget.mayGiveCredit).toBe(false)
  })

  it('unlocks nothing when it comes after the checkout has closed', async () => {
    await atCheckout()
    click('tab-method-kasbon')
    closeModal('modal-checkout')
    // The approval dialog outlives the checkout here; its late answer must not open credit for
    // whoever pays next.
    await approveAs(storeHead)
    expect(checkoutModalWidget.mayGiveCredit).toBe(false)
  })
})

describe('the commit', () => {
  it('makes one sale of two presses, prints it and clears the till for the next scan', async () => {
    await atCheckout({ members: [rina] })
    const printer = await plugInPrinter()
    fill('cash-received-input', 50_000)
    // Both calls start before either has finished, as with a double click. The array with one sale
    // below also checks the number of records.
    await Promise.all([processPayment(), processPayment()])

    const sale = {
      cashier: 'Sari',
      cashierNik: '1001',
      shift: 'Shift 1',
      changeAmount: 30_000,
      profit: 3500,
      memberPoints: 100,
    }
    expect(await stored('transactions')).toMatchObject([sale])
    expect(textOf('thermal-receipt-content')).toContain('Bayar (CASH): Rp 50.000 Kembali: Rp 30.000')
    expect(flat(await printer.nextSlip())).toContain('TOTAL: Rp 20.000')
    expect([isVisible('modal-checkout'), pos.activeMember]).toEqual([false, null])

    // The next scan closes the receipt and starts a new cart with Mie alone.
    scan(mie)
    expect([isVisible('modal-receipt'), cartLines()]).toEqual([false, ['1 Mie C']])
  })

  it('covers the cart for as long as a slow device writes, and then takes what the next customer has', async () => {
    await atCheckout()
    click('tab-method-qris')
    let finishOtherWrite = () => {}
    void takeStockTurn(() => new Promise<void>((resolve) => (finishOtherWrite = resolve)))
    // The arrow function reads the variable when the test ends and so calls the function assigned
    // by then; passing the variable itself would hand over the empty one.
    onTestFinished(() => finishOtherWrite())
    const paying = processPayment()
    // The second call has to return although the first is still waiting; if it waited as well, the
    // test would hang here.
    await processPayment()
    press('Escape')
    click('#modal-checkout footer [data-pos-action="close-modal"]')
    // Mie is scanned while the sale is being written. It stays out of that sale and is put into
    // the new cart once the write is done, which also closes the receipt.
    scan(mie)
    const meanwhile = [isVisible('modal-checkout'), cartLines()]
    finishOtherWrite()
    await paying
    expect(meanwhile).toEqual([true, ['1 Kopi A', '1 Gula B']])
    expect([cartLines(), isVisible('modal-receipt')]).toEqual([['1 Mie C'], false])
    expect(await stored('transactions')).toMatchObject([{ items: [{ name: 'Kopi A' }, { name: 'Gula B' }] }])

    // The lock on the dialog ends with the write, so Escape works again for the next sale.
    click('.kl-pay-btn')
    press('Escape')
    expect(isVisible('modal-checkout')).toBe(false)
  })

  it('that is refused takes nothing that was scanned meanwhile, and still says why', async () => {
    await atCheckout()
    click('tab-method-qris')
    failNextWrite()
    const paying = processPayment()
    // Scanned during a write that fails: Mie is not added to the old cart, and the reason for the
    // failure stays readable.
    scan(mie)
    await paying
    expect([toastText(), cartLines()]).toEqual([expect.stringContaining('Gagal menyimpan'), ['1 Kopi A', '1 Gula B']])
  })

  // Rina redeems 5.000 points and Joko owes the other 15.000, of which 4.000 is paid at once,
  // hence PARTIAL. The spending and the 75 points, one for each Rp 200, go to Joko as the debtor,
  // while Rina just loses the points she used.
  it('keeps the debt, the down payment and the points of both members through a power cut', async () => {
    await atCheckout({ user: storeHead, members: [rina] })
    fill('checkout-redeem-points-input', 5000)
    fillKasbon('Joko', '+62 857-1111-2222', '4000')
    click('[data-days="7"]')
    await withPowerCut(processPayment)

    const [sale] = pos.transactions
    expect(sale).toMatchObject({
      paymentMethod: 'KASBON+POIN',
      payableAmount: 15_000,
      kasbonDp: 4000,
      cashierNik: '1002',
    })
    expect(pos.members).toMatchObject([
      { name: 'Rina', points: 5000, totalSpend: 0 },
      { name: 'Joko', id: sale?.memberId, phone: '085711112222', points: 75, totalSpend: 15_000, totalTransactions: 1 },
    ])
    expect(pos.kasbonRecords).toMatchObject([
      { trxId: sale?.id, principalAmount: 15_000, status: 'PARTIAL', dueDate: sale?.kasbonDueDate },
    ])
    expect(pos.kasbonPayments).toMatchObject([{ kasbonId: pos.kasbonRecords[0]?.id, amount: 4000, isDp: true }])
    expect(posStore.items).toEqual([])
  })

  // Puts `localStorage` back as it was before the payment, while the stored sale remains. After
  // the reload the cart holds two lines that are already sold. Gula's stock of 9 would cover a
  // second sale, so a shortage can't be what stops it.
  async function sellAndCutPower(): Promise<void> {
    await atCheckout({ products: [kopi, { ...gula, stock: 9 }, mie] })
    const onDisk = Object.entries<string>(localStorage)
    click('tab-method-qris')
    await processPayment()
    localStorage.clear()
    for (const [key, text] of onDisk) localStorage.setItem(key, text)
    await beginReload()
    expect(posStore.items).toHaveLength(2)
  }

  // The sold quantities are taken off the restored cart: 2 Kopi less the 1 sold leaves 1. A line
  // that was removed and scanned again counts as new goods, so that Kopi stays although its
  // quantity equals the sold one.
  it.for([
    ['untouched', () => {}, []],
    ['with more goods', () => [posStore.addItem(kopi), posStore.addItem(mie, 2)], ['1 Kopi A', '2 Mie C']],
    ['with a line scanned anew', () => [posStore.removeItem(0), posStore.addItem(kopi)], ['1 Kopi A']],
  ] as const)('does not sell again the cart that a power cut has brought back, %s', async ([, edit, left]) => {
    await sellAndCutPower()
    edit()

    expect(await commitSale({ paymentMethod: 'qris' })).toMatchObject({ success: false })
    expect(posStore.items.map(({ qty, name }) => `${qty} ${name}`)).toEqual(left)
    expect([pos.activeMember, textOf('active-member-label')]).toEqual([null, '+ Member'])
    expect(await stored('transactions')).toHaveLength(1)
  })

  it('does not park the sold cart that a power cut has brought back', async () => {
    await sellAndCutPower()
    parkCart(posStore)
    // Whether the cart is already sold can be told once the sales are loaded, so the result is
    // read after that.
    await pos.loaded.sales
    expect([posStore.items, posStore.pendingCart]).toEqual([[], null])
  })

  it('changes nothing when the debt cannot be written, and sells on the next press', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    await atCheckout({ user: storeHead, members: [rina] })
    fillKasbon('Joko', '085711112222')
    // Failing just the debt record shows that sale, debt and members are written together: no sale
    // is stored, and Joko doesn't appear as a member.
    failNextWrite('kasbonRecords')
    await processPayment()

    expect(toastText()).toBe('⚠️ Gagal menyimpan transaksi, stok, dan mutasi ke database lokal.')
    expect([await stored('transactions'), pos.kasbonRecords, pos.members]).toEqual([[], [], [rina]])
    expect([cartLines(), fieldValue('checkout-kasbon-name')]).toEqual([['1 Kopi A', '1 Gula B'], 'Joko'])

    await processPayment()
    // Without a down payment the debt is OPEN, and no payment record is written.
    expect([await stored('kasbonRecords'), await stored('kasbonPayments')]).toMatchObject([[{ status: 'OPEN' }], []])
    expect(fieldValue('checkout-kasbon-name')).toBe('')
  })

  it('takes the stock of a product whose id has changed while it lay in the cart', async () => {
    await testShop()
    mountPage()
    // The line carries an id that the catalogue lacks, so the barcode has to lead to Kopi; its
    // stock goes from 12 to 10.
    posStore.addItem({ ...kopi, id: 'KOPI' }, 2)
    click('.kl-pay-btn')
    click('tab-method-qris')
    await processPayment()
    expect(toastText()).toMatch(/^✅ Transaksi TRX-K1-\d{8}-\d{10} berhasil diproses!$/)
    expect(await stored('products')).toContainEqual(expect.objectContaining({ id: kopi.id, stock: 10 }))
  })

  it('takes the stock of the product that has replaced the one in a parked cart', async () => {
    await testShop()
    mountPage()
    scan(kopi)
    press('F4')
    // The line was parked before its product was replaced. Two pieces take the successor's stock
    // from 7 to 5 and cost 2 × 4.500, while the customer still pays 2 × 5.000.
    const successor = { ...kopi, id: 'PRD-STR-UJI1-BARU', costPrice: 4500, stock: 7 }
    await pos.saveRecords({ products: [{ ...kopi, isActive: false }, successor] })
    press('F4')
    click('[data-action="qty-plus"]')
    click('.kl-pay-btn')
    click('tab-method-qris')
    await processPayment()
    expect(await stored('products')).toContainEqual(expect.objectContaining({ id: successor.id, stock: 5 }))
    expect(await stored('transactions')).toMatchObject([{ grandTotal: 10_000, totalCost: 9000 }])
  })
})
