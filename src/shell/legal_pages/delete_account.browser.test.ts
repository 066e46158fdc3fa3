/*
 * Fills in the real page's form and reads the request back from the address that would have been
 * opened. `window.open` is replaced, so no window appears.
 */
import { expect, test, vi } from 'vitest'
import page from '../../../delete-account.html?raw'
import { deployment } from '../../domain/index.js'
import { bindDeleteForm } from './delete_account.js'

test('the request reaches WhatsApp as it was written, and only with a store and a contact', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  document.body.innerHTML = page
  bindDeleteForm()
  const fill = (entries: Record<string, string>) => {
    for (const [name, value] of Object.entries(entries)) {
      const field = document.querySelector<HTMLInputElement>(`[name="${name}"]`)
      if (field) field.value = value
    }
    // Unlike `submit()`, this checks the fields' constraints and fires the submit event that the
    // handler listens to.
    document.querySelector<HTMLFormElement>('#deleteForm')?.requestSubmit()
  }

  // The handler checks nothing itself, so a contact of blanks has to be stopped by the form.
  fill({ storeName: ' Kopi & Teh #1 ', contact: '  ' })
  expect(open).not.toHaveBeenCalled()

  // The store's name stays from the first filling. Its `&` and `#` would cut the text short if
  // they were not encoded.
  fill({ contact: 'sari@mail.example', reason: ' ' })
  const address = new URL(String(open.mock.lastCall?.[0]))
  expect(address.pathname).toBe(`/${deployment.supportWhatsApp}`)
  expect(address.searchParams.get('text')).toBe(`Halo Admin Velmoran Duzud,

Saya pemilik toko: *Kopi & Teh #1*
Email / No. WA: sari@mail.example
Alasan: Tidak disebutkan

Saya ingin mengajukan penutupan akun dan penghapusan permanen seluruh data toko saya. Terima kasih.`)
})
