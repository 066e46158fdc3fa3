/*
 * Runs four guarded product steps as a cashier and expects each refusal to name its step in a
 * toast.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { mountPage, toastText } from '../../test/support/page.js'
import { kopi, testShop } from '../../test/support/shop.js'
import { callGlobal } from '../globals.js'

test.each([
  ['mengelola master produk', () => callGlobal('saveVelProduct')],
  ['menghapus produk', () => callGlobal('deleteProduct', kopi.id)],
  ['pemulihan produk', () => callGlobal('restoreVelProduct', kopi.id)],
  ['membersihkan katalog FMCG', () => callGlobal('clearCloudMasterProducts')],
])('where no supervisor can be asked, a cashier is told what was refused: %s', async (step, run) => {
  await testShop()
  mountPage()
  vi.stubGlobal('requestSupervisorAuth', undefined)
  // Registered before the step runs, so a failing case also gives the global back and cannot
  // affect the next one.
  onTestFinished(() => void vi.unstubAllGlobals())
  await run()
  expect(toastText()).toContain(`Akses ditolak: ${step} memerlukan izin`)
})
