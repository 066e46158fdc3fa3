import { beforeEach, expect, test } from 'vitest'
import { clearGuideSearch, filterGuideCategory, filterUserGuide, switchMockupAboutTab } from './about_guide.js'

const shown = (selector: string) => [...document.querySelectorAll(`${selector}:not(.hidden)`)].map(({ id }) => id)

const section = (category: string, ...items: string[]) => `
  <section id="${category}" class="guide-accordion-section" data-category="${category}">
    <span id="${category}-text-arrow">▾</span>
    <div id="${category}-text" class="guide-accordion-content hidden">
      ${items.map((item) => `<p id="${item}" class="guide-item">Cara ${item}</p>`).join('')}
    </div>
  </section>`

beforeEach(() => {
  document.body.innerHTML = `
    <button id="tab-btn-about-info"></button><button id="tab-btn-about-guide"></button>
    <div id="panel-about-info"></div><div id="panel-about-guide"></div>
    <input id="guide-search-input"><button id="guide-clear-search-btn"></button>
    <button id="chip-all" class="guide-chip-btn" data-cat="all"></button>
    <button id="chip-gudang" class="guide-chip-btn" data-cat="gudang"></button>
    <p id="guide-empty-state"></p>
    ${section('kasir', 'Pending', 'Stok')}${section('gudang', 'Repack')}`
})

test('the search opens the sections that hold the text, and brings everything back when it is cleared', () => {
  filterUserGuide(' STOK ')
  expect(shown('.guide-item')).toEqual(['Stok'])
  expect(shown('.guide-accordion-section')).toEqual(['kasir'])
  expect(shown('.guide-accordion-content')).toEqual(['kasir-text'])
  expect(document.getElementById('kasir-text-arrow')?.textContent).toBe('▲')

  filterUserGuide('voucher')
  expect(shown(':is(.guide-accordion-section, #guide-empty-state)')).toEqual(['guide-empty-state'])

  clearGuideSearch()
  expect(shown('.guide-item')).toEqual(['Pending', 'Stok', 'Repack'])
  expect(shown(':is(#guide-empty-state, #guide-clear-search-btn)')).toEqual([])
})

test('a chosen chip and a chosen tab show what belongs to them', () => {
  filterGuideCategory('gudang')
  expect(shown('.guide-accordion-section')).toEqual(['gudang'])
  filterGuideCategory('all')
  expect(shown('.guide-accordion-section')).toEqual(['kasir', 'gudang'])
  switchMockupAboutTab('guide')
  expect(shown('[id^="panel-about-"]')).toEqual(['panel-about-guide'])
  expect([...document.querySelectorAll('[aria-selected="true"]')].map(({ id }) => id)).toEqual([
    'tab-btn-about-guide',
    'chip-all',
  ])
})
