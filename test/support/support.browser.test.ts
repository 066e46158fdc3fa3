/*
 * Checks the test helpers themselves against the real stores and a mounted page, so that other
 * tests can build on them. The first tests start a shop, change it and then reload, cut the power
 * or refuse a write, and compare what memory, the key-value store and the object store still hold.
 * The last one drives dialogs, fields and toasts through the user helpers, twice over.
 */
import { expect, test } from 'vitest'
import { STORAGE_KEYS } from '../../src/domain/index.js'
import { showAppConfirmDialog } from '../../src/shell/dialogs/confirm_dialog.js'
import { openModal } from '../../src/shell/dialogs/overlays.js'
import { toast } from '../../src/shell/notices/toast.js'
import { transactionRepository } from '../../src/store/repositories/transaction_repository.js'
import { answerConfirm, click, fieldValue, fill, isVisible, mountPage, press, toastText } from './page.js'
import {
  beginReload,
  cashier,
  failNextWrite,
  kopi,
  member,
  owner,
  reloadShop,
  stored,
  testShop,
  withPowerCut,
} from './shop.js'

const sellKopi = () =>
  transactionRepository.processTransaction({ items: [{ productId: kopi.id, name: kopi.name, price: 5000, qty: 2 }] })

test('a shop keeps what it stored over a reload, and leaves nothing to the next shop', async () => {
  const { pos, posStore, authStore } = await testShop({ user: owner, members: [member] })
  await sellKopi()
  posStore.addItem(kopi)
  // Set in memory only, so the reload below drops it, while the sale and the cart come back.
  pos.currentMember = member
  await reloadShop()
  expect(pos).toMatchObject({ currentUser: { nik: owner.nik }, members: [member], transactions: [{}], cart: [{}] })
  expect(pos.currentMember).toBeUndefined()

  // Clears both stores first, so the owner, the member and the sale above must all be gone.
  await testShop({ products: [kopi], shift: null })
  expect(pos).toMatchObject({ products: [kopi], members: [], transactions: [], cart: [], activeShift: null })
  expect(authStore.currentUser).toEqual(cashier)
  expect(await stored('mutations')).toEqual([])
})

test('after a power cut only the object store knows a sale, and a start that has just begun does not', async () => {
  const { pos } = await testShop()
  await withPowerCut(async () => {
    await sellKopi()
    localStorage.setItem('written late', 'yes')
  })
  // `pos` is renewed in place, so the reference taken before the cut shows the restarted state.
  expect([pos.transactions.length, localStorage.getItem('written late')]).toEqual([1, null])

  // Without this mirror the sale is only in the object store, which a start reads later: hence 0
  // sales at first.
  localStorage.removeItem(STORAGE_KEYS.TRANSACTIONS)
  await beginReload()
  expect([pos.transactions.length, pos.loaded.has('products')]).toEqual([0, false])
})

test('only the next write fails', async () => {
  await testShop()
  failNextWrite('mutations')
  // The refusal is used up by the first sale. The single stored transaction below shows that the
  // failed sale left none behind.
  expect([await sellKopi(), await sellKopi()]).toMatchObject([{ success: false }, { success: true }])
  expect(await stored('transactions')).toHaveLength(1)
})

// The second run starts after the first has left a toast, an open modal holding 5 and an
// unanswered question.
test.each(['first', 'second'])('the %s test finds the page untouched and working', async () => {
  await testShop({ user: owner })
  mountPage()
  expect([toastText(), isVisible('vel-modal-cashdrop'), fieldValue('vel-cashdrop-amount')]).toEqual(['', false, ''])
  expect(() => fill('vel-cashdrop-amount', 5)).toThrow('hidden')

  openModal('vel-modal-cashdrop')
  press('Escape')
  expect(isVisible('vel-modal-cashdrop')).toBe(false)
  openModal('vel-modal-cashdrop')
  click('#vel-modal-cashdrop [data-close-modal], #vel-modal-cashdrop [data-pos-action^="close"]')
  expect(isVisible('vel-modal-cashdrop')).toBe(false)

  const answer = showAppConfirmDialog({ message: 'Yakin?' })
  // The question is answered before its promise is awaited; the other way round, the test would
  // wait forever.
  expect([await answerConfirm('yes'), await answer]).toEqual(['Yakin?', true])

  openModal('vel-modal-cashdrop')
  fill('vel-cashdrop-amount', 5)
  toast('Tersimpan', 'success')
  expect(toastText()).toBe('Tersimpan')
  void showAppConfirmDialog({ message: 'Masih terbuka' })
})
