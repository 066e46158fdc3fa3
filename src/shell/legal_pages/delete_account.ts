/*
 * Turns the submitted deletion form into a message and hands it to WhatsApp, addressed to support.
 * A page without the form is left alone.
 */
import { deployment } from '../../domain/index.js'
import { openWhatsApp } from '../device/open_whatsapp.js'

/** The owner sends the request from their own WhatsApp, so that support can tell who asks. */
export function bindDeleteForm(): void {
  const form = document.getElementById('deleteForm')
  if (!(form instanceof HTMLFormElement)) return
  form.addEventListener('submit', (event) => {
    // Otherwise the browser would send the form itself and leave the page.
    event.preventDefault()
    openWhatsApp(deployment.supportWhatsApp, writeRequest(form))
  })
}

function writeRequest(form: HTMLFormElement): string {
  const entries = new FormData(form)
  // The page must have a field for each name used here, as a missing one would be written as
  // `null`. Trimming turns a reason of blanks into an empty text, which then reads `Tidak
  // disebutkan`.
  const entry = (name: string) => String(entries.get(name)).trim()
  return `Halo Admin Velmoran Duzud,

Saya pemilik toko: *${entry('storeName')}*
Email / No. WA: ${entry('contact')}
Alasan: ${entry('reason') || 'Tidak disebutkan'}

Saya ingin mengajukan penutupan akun dan penghapusan permanen seluruh data toko saya. Terima kasih.`
}
