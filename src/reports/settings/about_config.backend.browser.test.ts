/*
 * Publishes a vendor record in the backend, runs the fetch on a mounted page, and checks the shown
 * texts, the form's edited state and the copy read back after a reload.
 */
import { expect, test } from 'vitest'
import { testBackend } from '../../../test/support/backend.js'
import { element, fieldValue, mountPage } from '../../../test/support/page.js'
import { reloadShop, testShop } from '../../../test/support/shop.js'
import { APP_CONFIG } from '../../domain/index.js'
import { writeFields } from '../../shell/page_elements.js'
import { fetchAndApplyAboutConfig, getActiveAboutConfig } from './about_config.js'
import { editedControls } from './form_controls.js'

const PUBLISHED = {
  appName: 'Kasir <b>Baru</b>',
  appVersion: 'v9.9.9 (Build 999)',
  helpdeskWa: '0899 0000 1111',
  helpdeskEmail: 'baru@vendor.example',
  releaseNotes: '- Satu\n\n* <i>Dua</i>\r\n• Tiga',
}

test.each([
  ['an object', PUBLISHED],
  ['a JSON text', JSON.stringify(PUBLISHED)],
])('what the vendor publishes as %s is shown and kept, with the running version', async (_form, value) => {
  // The value is stringified once more for the insert, so in the second case the column holds a
  // JSON string, which has to be parsed again after the fetch.
  const { primary } = await testBackend()
  await primary.sql('delete from app_config')
  await primary.sql(`insert into app_config(key, value) values ('app_about_config', $1::text::jsonb)`, [
    JSON.stringify(value),
  ])
  await testShop()
  mountPage()
  // Written without fillControl, so it counts as the owner's unsaved typing, which the fetch must
  // leave alone.
  writeFields({ 'setting-helpdesk-email': 'saya@toko.example' })
  await fetchAndApplyAboutConfig()

  expect(element('mockup-about-name').textContent).toBe(PUBLISHED.appName)
  expect(element('about-badge-version').textContent).toBe(`${APP_CONFIG.APP_VERSION} (b${APP_CONFIG.APP_BUILD})`)
  const notes = [...element('mockup-about-notes').querySelectorAll('li')].map((note) => note.textContent)
  // The three bullet forms, the blank line and the carriage return are gone, while the markup
  // inside a note stays literal text.
  expect(notes).toEqual(['Satu', '<i>Dua</i>', 'Tiga'])
  expect(element('mockup-about-wa-link').getAttribute('href')).toContain('6289900001111')
  // The vendor's number is shown, but a save would not make it the store's own.
  expect(fieldValue('setting-helpdesk-wa')).toBe('6289900001111')
  expect(editedControls()).toEqual({ 'setting-helpdesk-email': 'saya@toko.example' })

  await reloadShop()
  expect(getActiveAboutConfig().appName).toBe(PUBLISHED.appName)
})
