import { showAppConfirmDialog } from '../dialogs/confirm_dialog.js'
import { fetchFilesAnew } from '../notices/failure_screen.js'
import { toast } from '../notices/toast.js'
import { isServerThere } from '../offline/server_reach.js'
import { warn } from '../page_elements.js'

/* The till sells before the back office (catalog, logistics, reports) is loaded. What needs it meanwhile waits here. */

const MOVING_ON = ['keydown', 'pointerdown']

let state: 'here' | 'on its way' | 'missing' = 'here'
let wish: (() => unknown) | undefined
const heldWork: (() => void)[] = []

export function expectBackOffice(): void {
  state = 'on its way'
  for (const type of MOVING_ON) window.addEventListener(type, dropWish, true)
}

export function announceBackOffice(): void {
  const granted = endWaiting('here')
  granted?.()
}

/** The till goes on selling. Whoever wants more is offered to load the page again. */
export function missBackOffice(): void {
  if (endWaiting('missing')) void offerReload()
}

/** True while the back office is on its way: the caller stops, and is run again when it has come. */
export function waitsForBackOffice(again: () => unknown): boolean {
  if (state === 'here') return false
  if (state === 'missing') {
    void offerReload()
    return true
  }
  wish = again
  toast('Menu sedang dimuat...', 'info')
  return true
}

/** For work that opens nothing and whose caller awaits it: unlike a wish, it is silent and never dropped. */
export async function withBackOffice(work: () => Promise<boolean>): Promise<boolean> {
  if (state === 'on its way') await new Promise<void>((resume) => heldWork.push(resume))
  return waitsForBackOffice(work) ? false : work()
}

/** Answers what was wished for last. */
function endWaiting(outcome: 'here' | 'missing'): typeof wish {
  state = outcome
  for (const type of MOVING_ON) window.removeEventListener(type, dropWish, true)
  for (const resume of heldWork.splice(0)) resume()
  const wished = wish
  dropWish()
  return wished
}

/** A dialog that was asked for a while ago must not open over the next sale. */
function dropWish(): void {
  wish = undefined
}

async function offerReload(): Promise<void> {
  const isWanted = await showAppConfirmDialog({
    title: 'Menu belum dapat dimuat',
    message: 'Kasir tetap bisa berjualan. Muat ulang halaman untuk membuka menu; keranjang tidak hilang.',
    cancelLabel: 'Nanti saja',
    confirmLabel: 'Muat ulang',
    variant: 'primary',
  })
  if (!isWanted) return
  // A till that sells isn't given up for a page that may not come.
  if (!(await isServerThere())) return warn('Server tidak terjangkau. Periksa koneksi internet lalu coba lagi.')
  await fetchFilesAnew()
  location.reload()
}
