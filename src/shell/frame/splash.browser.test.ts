/*
 * Runs the splash functions against a fake clock that stands at NOW, with a splash element built
 * by hand in place of the page's own. Its two data attributes say when the drawing began and how
 * long it takes, and the waiting time is worked out from them. The dismissed flag lives on the
 * splash element and the entrance flag on the body, so a fresh body before each test clears both.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dismissSplashScreen, playAppEntranceAnimation, runAfterSplashDrawn } from './splash.js'

const NOW = Date.parse('2026-07-05T08:00:00+07:00')

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  // A new body has no flag: each test is a freshly opened page.
  document.body = document.createElement('body')
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/**
 * Puts a splash in the page whose drawing began `startedAgo` ms before NOW and takes 3050 ms. A
 * negative value places the start in the future.
 */
function addSplash(startedAgo = 0): HTMLElement {
  const splash = document.createElement('div')
  splash.id = 'app-splash-screen'
  splash.dataset.splashDrawEndMs = '3050'
  splash.dataset.splashStart = String(NOW - startedAgo)
  document.body.append(splash)
  return splash
}

function requestReducedMotion(): void {
  // The query `all` matches on a screen, so this is a real list whose `matches` is true. It has to
  // be made before the spy takes `matchMedia` over.
  const query = matchMedia('all')
  vi.spyOn(window, 'matchMedia').mockReturnValue(query)
}

const isEntering = () => document.body.classList.contains('vel-app-entering')

describe('runAfterSplashDrawn', () => {
  // 3050 - 1000 leaves 2050. A start 60 seconds ahead gives a negative elapsed time, which counts
  // as 0, so the whole 3050 remain.
  test.each([
    ['1,000 ms into the drawing', 1000, 2050],
    ['with a clock set back since', -60_000, 3050],
  ])('waits for the rest of the drawing, %s', (_, startedAgo, rest) => {
    addSplash(startedAgo)
    const callback = vi.fn()
    runAfterSplashDrawn(callback)
    vi.advanceTimersByTime(rest - 1)
    expect(callback).not.toHaveBeenCalled()
    vi.advanceTimersByTime(1)
    expect(callback).toHaveBeenCalledOnce()
  })

  test.each([
    ['there is no splash', () => {}],
    ['the drawing is over', () => addSplash(5000)],
    ['the splash was skipped', () => addSplash().removeAttribute('data-splash-start')],
    [
      'the splash is dismissed',
      () => {
        addSplash()
        dismissSplashScreen(true)
      },
    ],
    [
      'reduced motion is requested',
      () => {
        addSplash()
        requestReducedMotion()
      },
    ],
  ])('calls back before returning when %s', (_, arrange) => {
    arrange()
    const callback = vi.fn()
    runAfterSplashDrawn(callback)
    expect(callback).toHaveBeenCalledOnce()
  })
})

describe('dismissSplashScreen', () => {
  test('fades the splash out while the page enters', () => {
    const splash = addSplash()
    dismissSplashScreen()
    // `display` is still empty here, since hiding at once would cut the fade short; the timer sets
    // it after 350 ms.
    expect(splash.style).toMatchObject({ opacity: '0', pointerEvents: 'none', display: '' })
    expect(isEntering()).toBe(true)
    vi.advanceTimersByTime(350)
    expect(splash.style.display).toBe('none')
  })

  test('hides the splash at once, without an entrance, and only once', () => {
    const splash = addSplash()
    dismissSplashScreen(true)
    expect(splash.style).toMatchObject({ opacity: '0', pointerEvents: 'none', display: 'none' })
    // The second call stops at the dismissed flag, before it could start the entrance that the
    // first one skipped.
    dismissSplashScreen()
    expect(isEntering()).toBe(false)
  })
})

describe('playAppEntranceAnimation', () => {
  test('plays for 900 ms, once a page', () => {
    playAppEntranceAnimation()
    vi.advanceTimersByTime(899)
    expect(isEntering()).toBe(true)
    vi.advanceTimersByTime(1)
    expect(isEntering()).toBe(false)
    playAppEntranceAnimation()
    expect(isEntering()).toBe(false)
  })

  test('a skipped entrance ends a running one, and can still be played later', () => {
    // The class is set by hand, so the body's flag is still unset. Skipping takes the class away
    // without setting that flag, which is why the next call plays.
    document.body.classList.add('vel-app-entering')
    playAppEntranceAnimation(true)
    expect(isEntering()).toBe(false)
    playAppEntranceAnimation()
    expect(isEntering()).toBe(true)
  })

  test('never plays with reduced motion', () => {
    requestReducedMotion()
    playAppEntranceAnimation()
    expect(isEntering()).toBe(false)
  })
})
