// The splash's own script, which stands in the page, is built with this file and shares its flags.
interface SplashElement extends HTMLElement {
  _isDismissed?: boolean
}
interface PageBody extends HTMLElement {
  _velEntranceTriggered?: boolean
}

const SPLASH_ID = 'app-splash-screen'
const ENTERING_CLASS = 'vel-app-entering'
const ENTRANCE_MS = 900
/** As long as the transition in the splash's style. */
const FADE_OUT_MS = 350

/** Keeps heavy start-up work from making the splash's drawing stutter. */
export function runAfterSplashDrawn(callback: () => void, elementId = SPLASH_ID): void {
  if (!globalThis.document) return
  const delay = remainingDrawingTime(document.getElementById(elementId))
  if (delay > 0) setTimeout(callback, delay)
  else callback()
}

export function dismissSplashScreen(immediate = false, elementId = SPLASH_ID): void {
  const splash: SplashElement | null = globalThis.document?.getElementById(elementId)
  if (!splash || splash._isDismissed) return
  splash._isDismissed = true
  splash.style.opacity = '0'
  splash.style.pointerEvents = 'none'
  const hide = () => {
    splash.style.display = 'none'
  }
  if (immediate) hide()
  else setTimeout(hide, FADE_OUT_MS)
  playAppEntranceAnimation(immediate)
}

/** Plays at most once a page. */
export function playAppEntranceAnimation(skip = false): void {
  const body: PageBody | null = globalThis.document?.body
  if (!body) return
  if (skip || prefersReducedMotion()) {
    body.classList.remove(ENTERING_CLASS)
    return
  }
  if (body._velEntranceTriggered) return
  body._velEntranceTriggered = true
  body.classList.add(ENTERING_CLASS)
  setTimeout(() => body.classList.remove(ENTERING_CLASS), ENTRANCE_MS)
}

function remainingDrawingTime(splash: SplashElement | null): number {
  if (!splash || splash._isDismissed || prefersReducedMotion()) return 0
  const drawEnd = Number(splash.dataset.splashDrawEndMs)
  const start = Number(splash.dataset.splashStart)
  if (!(drawEnd > 0 && start > 0)) return 0
  return drawEnd - Math.max(0, Date.now() - start)
}

/** Whoever changes pages inside the app has seen the splash. */
export function comesFromOwnerPage(): boolean {
  return addressParameter('from') === 'owner' || wasHandedOver()
}

export function comesFromTill(): boolean {
  return isAddressFromTill() || wasHandedOver()
}

export function isAddressFromTill(): boolean {
  return ['vel', 'pos', 'cashier'].includes(addressParameter('from') || addressParameter('source'))
}

function addressParameter(name: string): string {
  return new URLSearchParams(globalThis.location?.search).get(name)?.toLowerCase() ?? ''
}

function wasHandedOver(): boolean {
  try {
    // `STORAGE_KEYS.TRANSITION_INSTANT`, spelt out: an import would pull the domain into the page's inline script.
    return sessionStorage.getItem('drovipos_transition_instant') === '1'
  } catch {
    return false
  }
}

export function prefersReducedMotion(): boolean {
  try {
    return matchMedia('(prefers-reduced-motion: reduce)').matches
  } catch {
    return false
  }
}
