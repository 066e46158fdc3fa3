/*
 * Checks how far a list is drawn after each kind of request for more, and what the footer says
 * about the rest.
 */
import { expect, test } from 'vitest'
import { type MoreRows, Paging, type PagingOptions, pagingFooter, pagingRow } from './paging.js'

const PRODUCTS = Array.from({ length: 95 }, (_, index) => index)
const options: PagingOptions = { id: 'more', control: (more) => ({ data: { 'load-more': more } }) }

// The limit starts at 40. 10.9 is floored to 10 and gives 50; 0 and NaN both fail `more >= 1`, so
// they add a whole step and give 80.
test.each<[MoreRows | undefined, number]>([
  [undefined, 80],
  [10.9, 50],
  [0, 80],
  [Number.NaN, 80],
  ['all', 95],
])('asking for %s more draws %i of 95, until the list starts anew', (more, drawn) => {
  const paging = new Paging()
  paging.showMore(more)
  expect(paging.pageOf(PRODUCTS)).toMatchObject({ rows: PRODUCTS.slice(0, drawn), rest: 95 - drawn })
  paging.reset()
  expect(paging.pageOf(PRODUCTS).rows).toHaveLength(40)
})

test('the footer counts the rows and offers the rest, as long as there is one', () => {
  const { html } = pagingRow(new Paging(50).pageOf(PRODUCTS), 7, options)
  expect(html).toMatch(/^<tr id="more"><td colspan="7"><div class="load-more">/)
  expect(html).toContain('Menampilkan 50 dari 95 produk (45 lainnya)')
  expect(html).toMatch(/data-load-more="50"><span>Muat 50 Lagi<.*data-load-more="all"><span>Tampilkan Semua \(45\)</)
  // A first step of 95 leaves no rest, so neither markup may hold even an empty wrapper.
  const whole = new Paging(95).pageOf(PRODUCTS)
  expect([pagingFooter(whole, options).html, pagingRow(whole, 7, options).html]).toEqual(['', ''])
})
