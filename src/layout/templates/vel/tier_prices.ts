/*
 * Builds the card in which a product gets its three prices, each with a markup and a minimum
 * quantity. One row is drawn for each entry of the tier table, and the tier's letter ends the ids
 * of its fields. Price and markup name separate input actions, one for each direction of the
 * calculation, while the choice of rounding names one for all tiers.
 */
import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { numberField, priceField, selectField, switchField } from '../../../markup/controls.js'
import { badge, card } from '../../../markup/records.js'

const ROUNDINGS = [
  { value: '100', text: 'Bulat Rp 100' },
  { value: '500', text: 'Bulat Rp 500' },
  { value: '0', text: 'Tanpa Bulat' },
]

/**
 * Tier A is the base: as the notes tell the user, a price of 0 or an empty markup in B or C means
 * that A's applies.
 */
const TIERS = [
  { tier: 'a', price: 'Harga A (Satuan)', note: 'Konsumen umum', markup: 'Markup A (%)', example: 'cth 20' },
  { tier: 'b', price: 'Harga B (Grosir)', note: '0 = ikut harga A', markup: 'Markup B (%)', example: 'kosong=A' },
  { tier: 'c', price: 'Harga C (Pabrik)', note: '0 = ikut harga A', markup: 'Markup C (%)', example: 'kosong=A' },
]

/**
 * Tier 'b' gives `vel-prod-price-b`, `vel-prod-markup-b`, `vel-prod-min-b` and
 * `vel-prod-own-price-b`.
 */
function tierRow({ tier, price, note, markup, example }: (typeof TIERS)[number]): SafeHtml {
  // A holds from the first piece, so its minimum is plain text. There is no `vel-prod-min-a`, and
  // code that reads the minimums can't expect one.
  const minimum =
    tier === 'a'
      ? safeHtml`<span class="fixed-minimum">Min 1</span>`
      : numberField({ id: `vel-prod-min-${tier}`, label: 'Min', value: 0, attributes: { inputmode: 'numeric' } })
  // The letter also travels as data with both inputs, so that one action can serve the three rows.
  return safeHtml`<div class="tier">
    ${priceField({
      id: `vel-prod-price-${tier}`,
      label: price,
      note,
      prefix: 'Rp',
      value: 0,
      input: 'sync-vel-prod-markup-from-price',
      data: { tier },
    })}
    ${numberField({
      id: `vel-prod-markup-${tier}`,
      label: markup,
      placeholder: example,
      input: 'apply-vel-prod-markup',
      data: { tier },
      attributes: { min: 0, step: 0.5 },
    })}
    ${minimum}
    <input type="hidden" id="vel-prod-own-price-${tier}" />
  </div>`
}

export const tierPrices = card(safeHtml`
  <div class="heading"><h3>Pengaturan multi-harga A / B / C</h3>${badge('3 Tingkatan')}</div>
  ${selectField({
    id: 'vel-prod-markup-round',
    label: 'Hitung otomatis dari HPP (%)',
    choices: ROUNDINGS,
    change: 'apply-vel-prod-markup-all',
  })}
  ${TIERS.map(tierRow)}
  ${switchField({
    id: 'vel-prod-auto-switch',
    text: 'Otomatis switch tier saat qty tercapai',
    note: 'Saat kasir menambah qty, harga otomatis turun ke Harga B atau C sesuai batas minimal.',
  })}`)
