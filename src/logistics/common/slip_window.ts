import { renderSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { toast } from '../../shell/notices/toast.js'

const CLOSE_AFTER_MS = 500

const LOOK = `
  body { width: 68mm; margin: 0 auto; padding: 15px; font: 12px monospace; overflow-wrap: anywhere }
  p { margin: 0; white-space: pre-wrap }
  hr { margin: 6px 0; border: 0; border-top: 1px dashed }
  .centre, .signature { text-align: center }
  .bold { font-weight: bold }
  .row { display: flex; justify-content: space-between }
  .signature { width: 48% }
  .signature > :first-child { margin-bottom: 36px }`

export interface Slip {
  title: string
  /** Lines as `<p>`, with the classes "centre" and "bold", `<hr />`, `slipRow` and `slipSignatures`. */
  body: SafeHtml
  /** Begins the toast when there is no window to be had, such as "Gagal cetak LPB". */
  failure: string
}

/** Prints a slip from a small window of its own, through the system's dialog. */
export function printSlip({ title, body, failure }: Slip): void {
  const slip = window.open('', '_blank', 'width=380,height=600')
  if (!slip) {
    toast(`${failure}: jendela cetak diblokir. Izinkan pop-up lalu coba lagi.`, 'error')
    return
  }
  const page = slip.document
  page.title = title
  page.head.append(Object.assign(page.createElement('style'), { textContent: LOOK }))
  renderSafeHtml(page.body, body)
  slip.focus()
  slip.print()
  setTimeout(() => slip.close(), CLOSE_AFTER_MS)
}

export function slipRow(left: string, right: string): SafeHtml {
  return safeHtml`<div class="row"><span>${left}</span> <span>${right}</span></div>`
}

/** Two columns with room to sign between the caption and the name. */
export function slipSignatures(...signers: { caption: string; name: string }[]): SafeHtml {
  const columns = signers.map(
    ({ caption, name }) => safeHtml`<div class="signature"><p>${caption}</p><p>( ........ )</p><p>${name}</p></div>`,
  )
  return safeHtml`<div class="row">${columns}</div>`
}
