/*
 * Runs the updater on a mounted page, with `fetch` and the toast replaced by mocks. Each test gets
 * its own `AppUpdaterService`, so a running check or a found release doesn't carry over to the
 * next one. The tests follow a check from the server's answer to the page, then the choice of
 * build number and the way to the store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { AppUpdaterService } from './updater.js'

const showToast = vi.fn()
const fetchFile = vi.fn()
const isShown = (id: string) => document.getElementById(id)?.classList.contains('hidden') === false

let updater: AppUpdaterService

beforeEach(async () => {
  await testShop()
  mountPage()
  vi.stubGlobal('showToast', showToast.mockReset())
  vi.stubGlobal('fetch', fetchFile.mockReset())
  updater = new AppUpdaterService()
})
afterEach(() => vi.unstubAllGlobals())

test('a newer build shows the button in the header and fills its dialog', async () => {
  fetchFile.mockResolvedValue(
    Response.json({ build: 396, version: 'v1.7.0', changelog: ['Lebih cepat', '<b>Rapi</b>'] }),
  )
  // The first call marks itself as running before it waits for anything, so the second returns
  // null without a request.
  const [info, second] = await Promise.all([updater.checkForApkUpdate(), updater.checkForApkUpdate()])
  expect(fetchFile).toHaveBeenCalledTimes(1)
  expect(second).toBeNull()
  expect(updater.latestUpdateInfo).toBe(info)
  expect(isShown('header-update-btn')).toBe(true)
  expect(document.getElementById('quick-update-ver-label')?.textContent).toContain('v1.7.0')
  // The tags are found in the text, which shows that the release notes were escaped and not turned
  // into elements.
  expect(document.getElementById('quick-update-changelog')?.textContent).toContain('<b>Rapi</b>')
  expect(document.getElementById('update-badge-status-modal')?.textContent).toBe('Pembaruan Tersedia')
  expect(showToast).not.toHaveBeenCalled()
})

test.each([
  ['an up-to-date app', () => Response.json({ build: 395 }), '✅ Aplikasi sudah menggunakan versi terbaru.'],
  [
    'a missing file',
    () => new Response('', { status: 404 }),
    '⚠️ Gagal memeriksa pembaruan. Pastikan internet terhubung.',
  ],
])('%s is told only to who asked', async (_, answer, message) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Builds a new response for each call, since a body can be read just once and this test checks
  // twice.
  fetchFile.mockImplementation(async () => answer())
  await updater.checkForApkUpdate()
  expect(showToast).not.toHaveBeenCalled()
  expect(await updater.checkForApkUpdate(true)).toBeNull()
  // Exactly one toast after two checks: the automatic one stayed silent.
  expect(showToast.mock.calls).toEqual([[message, expect.any(String)]])
  expect(isShown('header-update-btn')).toBe(false)
})

// The page's number goes first, then the app's, which may be text. Zero counts as unknown, so the
// last row falls back to the build in `APP_CONFIG`.
test.each([
  [412, 400, 412],
  [undefined, '400', 400],
  [undefined, 0, 395],
])('with the build %s of the page and %s of the app, %i runs', (pageBuild, appBuild, running) => {
  vi.stubGlobal('__APP_BUILD_CODE__', pageBuild)
  vi.stubGlobal('NativeAppUpdater', { getBuildNumber: () => appBuild })
  expect(updater.getActiveAppBuildNumber()).toBe(running)
})

test('the app of the store is updated by the store, never by a package', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const native = { openPlayStore: vi.fn(), startDownload: vi.fn() }
  updater.downloadApkUpdate()
  expect(open).toHaveBeenCalledWith(updater.playStoreUrl, '_blank', 'noopener')
  // This app offers both ways, so the test shows which one is chosen.
  vi.stubGlobal('NativeAppUpdater', native)
  updater.downloadApkUpdate()
  expect(native.openPlayStore).toHaveBeenCalled()
  expect(native.startDownload).not.toHaveBeenCalled()
})
