/*
 * Works the guide in the about dialog as a user does, by its search field, chips and tabs, and
 * compares what is visible afterwards. The guide is opened anew before each test, and the
 * expectations go by visibility, since filtering hides sections and entries without removing them.
 */
import { beforeEach, expect, test } from 'vitest'
import { click, fieldValue, fill, isVisible, mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { openWelcomeUserGuide } from './about_guide.js'

const visible = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)].filter(isVisible)
const categories = () => visible('.guide-accordion-section').map(({ dataset }) => dataset.category)

beforeEach(async () => {
  await testShop()
  mountPage()
  openWelcomeUserGuide()
})

test('the search opens the sections that hold the text, and brings everything back when it is cleared', () => {
  const all = categories()
  // The spaces and capitals check that the query is trimmed and compared without regard to case.
  fill('guide-search-input', ' REPACK ')
  expect(categories()).toContain('gudang')
  // One open content for each section on show means that no match stays folded away.
  expect(visible('.guide-accordion-content')).toHaveLength(categories().length)
  for (const { textContent } of visible('.guide-item')) expect(textContent).toMatch(/repack/i)

  fill('guide-search-input', 'tiada duanya')
  expect([categories(), isVisible('guide-empty-state')]).toEqual([[], true])

  click('guide-clear-search-btn')
  expect([categories(), fieldValue('guide-search-input')]).toEqual([all, ''])
  expect(visible('#guide-empty-state, #guide-clear-search-btn')).toEqual([])
})

test('a chosen chip and a chosen tab show what belongs to them', () => {
  click('[data-cat="gudang"]')
  expect(categories()).toEqual(['gudang'])
  // Two rows of tabs are in play, the dialog's own and the chips, each with one selected.
  expect(visible('#mockup-about-modal [aria-selected="true"]').map(({ dataset }) => dataset.tab)).toEqual([
    'guide',
    'gudang',
  ])
  click('tab-btn-about-info')
  expect([isVisible('panel-about-info'), isVisible('panel-about-guide')]).toEqual([true, false])
})
