/*
 * Checks the discount and tax dialog against an open cart with one coffee of Rp 5.000. The tests
 * change the rules on the general tab or put a promotion on a product, then compare the total to
 * pay, the stored records and the toast. They also cover what must leave the total alone: a
 * declined question, a failed write and a promotion on another article.
 */
import { expect, test } from 'vitest'
import {
  answerConfirm,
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
import {
  failNextWrite,
  gula,
  kopi,
  mie,
  owner,
  product,
  reloadShop,
  stored,
  testShop,
} from '../../../test/support/shop.js'
import { formatLocalIsoDate } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { pos } from '../../store/state/pos.js'

const SELECT = 'vel-dt-promo-product-select'

const action = (name: string) => click(`[data-pos-action="${name}"]`)
const toPay = () => element('cart-grand-total-val').textContent

/** With one coffee of Rp 5.000 in the cart. */
async function inDialog(products = [kopi, gula, mie]) {
  await testShop({ user: owner, products })
  mountPage()
  scan(kopi)
  callGlobal('openVelModal', 'vel-modal-discount-tax')
}

const NO_TAX = 'Pajak belum aktif: isi tarifnya.'

// The totals start from Rp 5.000. 10% off leaves 4.500, and 11% tax adds 495 to make 4.995. A
// fixed 2500.6 is rounded to 2.501 and leaves 2.499. A tax of 150 is capped at 100% and doubles
// the price to 10.000. A rule that is ticked but has no value stays off, and the toast names it.
test.each([
  ['percent', '10', '11', { autoDiscountEnabled: true, taxEnabled: true, taxLabel: 'PPN' }, '4.995', ''],
  ['percent', '100', '0', { autoDiscountValue: 100, taxEnabled: false }, 'Rp 0', NO_TAX],
  ['fixed', '2500.6', '', { autoDiscountValue: 2501, autoDiscountLabel: 'Diskon Promo' }, '2.499', NO_TAX],
  ['fixed', '', '150', { autoDiscountEnabled: false, taxPercent: 100 }, '10.000', 'Diskon belum aktif: isi nilainya.'],
])('a %s discount of "%s" with a tax of "%s" is in force at once', async (type, value, tax, saved, total, rest) => {
  await inDialog()
  click('vel-dt-disc-enabled')
  fill('vel-dt-disc-type', type)
  fill('vel-dt-disc-value', value)
  click('vel-dt-tax-enabled')
  fill('vel-dt-tax-percent', tax)
  action('save-vel-discount-tax')
  await expect.poll(toastText).toBe(`Pengaturan Diskon & Pajak toko berhasil disimpan. ${rest}`.trim())
  // Read before the reload, since the new rules have to reach the cart that is already open.
  expect(toPay()).toContain(total)
  await reloadShop()
  expect(pos.settings).toMatchObject(saved)
})

test('rupiah typed as a percentage give nothing away unasked', async () => {
  await inDialog()
  click('vel-dt-disc-enabled')
  // The type is left at percent, so 5000 would be cut to 100% and make the goods free.
  fill('vel-dt-disc-value', 5000)
  action('save-vel-discount-tax')
  expect(await answerConfirm('no')).toContain('Nilai 5.000 dengan tipe Persen')
  click('vel-dt-tab-btn-item-promo')
  fill(SELECT, kopi.id)
  fill('vel-dt-promo-value', 2000)
  action('save-vel-item-promo')
  await answerConfirm('no')
  // Both tabs ask the same question, and after two refusals the coffee still costs its full price.
  expect(toPay()).toContain('5.000')

  click('vel-dt-tab-btn-global')
  // The 5000 is still in the field after the change of tabs. Once confirmed it is stored as 100.
  action('save-vel-discount-tax')
  await answerConfirm('yes')
  await expect.poll(() => pos.settings.autoDiscountValue).toBe(100)
})

test('a promotion reaches the open cart, and leaves it when it is switched off', async () => {
  await inDialog()
  click('vel-dt-tab-btn-item-promo')
  // Product, value and end date are refused in this order, with one of them put right before the
  // next attempt.
  action('save-vel-item-promo')
  expect(toastText()).toBe('Pilih produk terlebih dahulu.')
  fill(SELECT, kopi.id)
  action('save-vel-item-promo')
  expect(toastText()).toBe('Masukkan nilai diskon yang valid (> 0).')

  fill('vel-dt-promo-search', `${kopi.name} (${kopi.barcode})`)
  fill('vel-dt-promo-value', 12.5)
  fill('vel-dt-promo-end', '2020-01-01')
  action('save-vel-item-promo')
  expect(toastText()).toBe('Tanggal akhir promo sudah lewat.')
  // Today is accepted as the end date: a promotion still runs on its last day.
  fill('vel-dt-promo-end', formatLocalIsoDate())
  failNextWrite()
  action('save-vel-item-promo')
  await expect.poll(toastText).toContain('Penyimpanan perangkat penuh')
  // After the failed write the cart must not show a price that was never stored.
  expect(toPay()).toContain('5.000')

  action('save-vel-item-promo')
  await expect.poll(toastText).toBe('Promo berhasil dipasang pada Kopi A.')
  // 12.5% of 5.000 is 625, which leaves 4.375.
  expect(textOf('vel-dt-promo-list')).toBe(`Kopi A -12.5% Rp 5.000 Rp 4.375 · s/d ${formatLocalIsoDate()} Matikan`)
  expect([toPay(), fieldValue('vel-dt-promo-search')]).toEqual([expect.stringContaining('4.375'), ''])

  // Another till's price changes no total that was named, and neither does the end of a promotion.
  await pos.saveRecords({ products: pos.products.map((each) => ({ ...each, price: 9000, priceA: 9000 })) })
  action('remove-vel-item-promo')
  await expect.poll(toastText).toBe('Promo pada Kopi A dimatikan.')
  expect([toPay(), isVisible('btn-clear-all-item-promos')]).toEqual([expect.stringContaining('5.000'), false])
})

test('a promotion changes no line of another article with the same barcode', async () => {
  // Both articles share a barcode, so a cart line must be matched by its product and not by the
  // code that was scanned.
  await inDialog([kopi, { ...mie, barcode: kopi.barcode }])
  click('vel-dt-tab-btn-item-promo')
  fill(SELECT, mie.id)
  fill('vel-dt-promo-value', 10)
  action('save-vel-item-promo')
  await expect.poll(toastText).toBe('Promo berhasil dipasang pada Mie C.')
  expect([cartLines(), toPay()]).toEqual([['1 Kopi A'], expect.stringContaining('5.000')])
})

test('a promotion outlives Escape until it is saved or the dialog is closed', async () => {
  await inDialog()
  // The visible tab is part of the draft: with something typed the dialog reopens on the
  // promotion, otherwise on the general tab.
  const typed = () => [fieldValue(SELECT), fieldValue('vel-dt-promo-value'), isVisible('vel-dt-pane-item-promo')]
  const reopen = () => callGlobal('openVelModal', 'vel-modal-discount-tax')
  click('vel-dt-tab-btn-item-promo')
  fill(SELECT, gula.id)
  fill('vel-dt-promo-value', 15)
  press('Escape')
  reopen()
  expect(typed()).toEqual([gula.id, '15', true])
  // Closing by the footer button drops the draft that Escape had kept.
  click('#vel-dt-footer-item-promo button')
  reopen()
  expect(typed()).toEqual(['', '', false])
})

test('the select holds 80 active products, and switching all off counts the expired promotion too', async () => {
  const promo = { priceA: 1000, promoDiscountValue: 10 }
  await inDialog([
    kopi,
    product('JALAN', promo),
    product('HABIS', { ...promo, promoEndDate: '2020-01-01' }),
    product('MATI', { isActive: false }),
    ...Array.from({ length: 97 }, (_, index) => product(`P${index}`)),
  ])
  click('vel-dt-tab-btn-item-promo')
  // There are 101 products, and the inactive one is left out. The heading counts all 100 found,
  // while the list stops at 80 plus the heading itself.
  expect(element(SELECT).children).toHaveLength(81)
  expect(element(SELECT).firstElementChild?.textContent).toBe('-- Pilih Produk (100 ditemukan) --')
  // The badge counts the running promotion alone; the expired one is still on its product, so
  // switching all off finds two.
  expect(textOf('vel-dt-promo-count-badge')).toBe('1')

  click('btn-clear-all-item-promos')
  await expect.poll(toastText).toBe('2 promo produk berhasil dimatikan.')
  // Rows not yet synced are the ones that were written, so this also shows that the other products
  // were left untouched.
  const changed = (await stored('products')).filter(({ synced }) => !synced)
  // Looks for the key itself: a promotion is removed from the record, not set to zero.
  expect(changed.map((each) => [each.name, 'promoDiscountValue' in each])).toEqual([
    ['HABIS', false],
    ['JALAN', false],
  ])
})
