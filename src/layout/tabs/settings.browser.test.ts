/*
 * Guards the words that the settings search suggests: each must occur in the text of the listed
 * sections and in no other.
 */
import { expect, test } from 'vitest'
import { renderSafeHtml } from '../../domain/index.js'
import { settingsTab } from './settings.js'

test.each([
  ['bluetooth', ['sec-printer']],
  ['printer', ['sec-printer']],
  ['scanner', ['sec-scanner']],
  ['qris', ['sec-payment-gateway']],
  ['karyawan', ['sec-employees', 'sec-attendance']],
  ['supabase', ['sec-store']],
  ['backup', ['sec-backup']],
])('the word "%s", which the search field suggests, stands only where it is set', (word, sections) => {
  const page = document.createElement('div')
  renderSafeHtml(page, settingsTab)
  // Compares the text in lower case and leaves attributes out, so a word in a placeholder or id
  // does not count.
  const found = [...page.querySelectorAll('.setting-item')].filter((item) =>
    item.textContent.toLowerCase().includes(word),
  )
  expect(found.map((item) => item.id)).toEqual(sections.map((id) => `setting-item-${id}`))
})
