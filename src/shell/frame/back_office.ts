import { toast } from '../notices/toast.js'

/* The till sells before the back office (catalog, logistics, reports) is loaded. What needs it meanwhile waits here. */

const MOVING_ON = ['keydown', 'pointerdown']

let isOnItsWay = false
let wish: (() => unknown) | undefined
const heldWork: (() => void)[] = []

export function expectBackOffice(): void {
  isOnItsWay = true
  for (const type of MOVING_ON) window.addEventListener(type, dropWish, true)
}

export function announceBackOffice(): void {
  isOnItsWay = false
  for (const type of MOVING_ON) window.removeEventListener(type, dropWish, true)
  for (const resume of heldWork.splice(0)) resume()
  const granted = wish
  dropWish()
  granted?.()
}

/** True while the back office is on its way: the caller stops, and is run again when it has come. */
export function waitsForBackOffice(again: () => unknown): boolean {
  if (!isOnItsWay) return false
  wish = again
  toast('Menu sedang dimuat...', 'info')
  return true
}

/** For work that opens nothing and whose caller awaits it: unlike a wish, it is silent and never dropped. */
export async function withBackOffice<Result>(work: () => Promise<Result>): Promise<Result> {
  if (isOnItsWay) await new Promise<void>((resume) => heldWork.push(resume))
  return work()
}

/** A dialog that was asked for a while ago must not open over the next sale. */
function dropWish(): void {
  wish = undefined
}
