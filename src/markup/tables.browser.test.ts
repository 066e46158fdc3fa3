/*
 * Opens the reports at a phone's width with a day of sales and checks the tables as laid out, not
 * their markup.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { element, mountPage } from '../../test/support/page.js'
import { testShop } from '../../test/support/shop.js'
import { tradingDay } from '../../test/support/trading_day.js'
import { switchTab } from '../shell/frame/tabs.js'

test('on a phone no table hides a figure at the side, and each figure stands under its caption', async () => {
  const { innerWidth, innerHeight } = window
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  await page.viewport(390, 844)
  await testShop(tradingDay())
  mountPage()
  switchTab('tab-reports')

  // The rows are drawn after the tab opens; measured earlier, empty tables could pass.
  await expect.poll(() => element('transactions-table-body').children.length).toBeGreaterThan(0)
  const tables = [...document.querySelectorAll('#tab-reports .table-scroll')]
  expect(tables.filter((table) => table.scrollWidth > table.clientWidth)).toEqual([])
  const total = element('#transactions-table-body [data-figure]')
  // The inner quotes belong to the value, as computed `content` is a CSS string.
  expect(getComputedStyle(total, '::before').content).toBe('"Total Bayar"')
})
