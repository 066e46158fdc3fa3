import {
  comesFromOwnerPage,
  comesFromTill,
  dismissSplashScreen,
  playAppEntranceAnimation,
  prefersReducedMotion,
} from '../shell/frame/splash.js'
import { showBootFailure } from './boot_failure.js'

/* Stands in the page itself, right behind the splash, and runs before anything else is loaded. */

const splash = document.getElementById('app-splash-screen')
const hasSeenSplash = document.documentElement.dataset.page === 'owner' ? comesFromTill() : comesFromOwnerPage()
if (splash && hasSeenSplash) dismissSplashScreen(true)
else if (splash) {
  splash.dataset.splashStart = String(Date.now())
  splash.classList.add(prefersReducedMotion() ? 'vel-splash--static' : 'vel-splash--go')
  // A splash that nothing has dismissed by then leaves by itself.
  whenFading('animationstart', () => playAppEntranceAnimation())
  whenFading('animationend', () => dismissSplashScreen())
}

// By then the boot module has run and the style sheet applies, unless one of their files is missing or broken.
document.addEventListener('DOMContentLoaded', () => {
  const isStyled = !splash || getComputedStyle(splash).position === 'fixed'
  if (!isStyled || !('booted' in document.documentElement.dataset)) showBootFailure()
})

function whenFading(phase: 'animationstart' | 'animationend', act: () => void): void {
  splash?.addEventListener(phase, ({ animationName }) => {
    if (animationName === 'velSplashFadeOut') act()
  })
}
