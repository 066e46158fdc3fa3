/*
 * Gathers the functions of the page's frame in one shared object and runs the last step of the
 * till's start. The start lands on the till first, then sets up the clock and the keys, draws the
 * screens, and leaves the splash and the morning sync to timers. Keys go to the scan reader on
 * their way down and to the shortcuts on their way back up. The interval's id and two flags on the
 * instance keep the clock, the key listeners and the pageshow listener from being set up twice.
 */
import { attempt } from '../../attempt.js'
import { callGlobal, refreshScreens } from '../../globals.js'
import { endVisitUnlessOwner } from '../../store/state/loading/pos_load.js'
import { pos } from '../../store/state/pos.js'
import { isGateShown } from '../dialogs/overlays.js'
import { watchLongFigures } from '../scans/long_figures.js'
import { ScanRoad } from '../scans/scan_road.js'
import { closeMockupAboutModal, openMockupAboutModal, openWelcomeUserGuide } from './about_guide.js'
import { updateLiveClock } from './clock.js'
import { handleExitApp, openExitModal, reopenCashierSession } from './exit.js'
import { ensurePosLandingView } from './landing_view.js'
import { areKeysOff, offerSignIn, runShortcut } from './shortcuts.js'
import { comesFromOwnerPage, dismissSplashScreen } from './splash.js'
import { switchTab } from './tabs.js'
import {
  checkAndShowWelcomeModal,
  handleWelcomeDismiss,
  handleWelcomeGuideOpen,
  showWelcomeOnboardingModal,
} from './welcome.js'

/** What the till shows first, each part by the feature it belongs to. */
const FIRST_CALLS = [
  'checkStoreLoginOnStartup',
  'renderEmployeeHeader',
  'renderEmployeeTable',
  'renderAttendanceTable',
  'renderPosCart',
  'updatePendingUI',
  'loadSettingsToForm',
  'startAutoSyncTimer',
  'renderReturnsHistoryTable',
  'renderKlerkHistoryTable',
  'initUniversalPrinterDriver',
] as const

const SPLASH_REST_MS = 380
/**
 * Counted from the start, like the splash's rest: the sync follows 1,200 - 380 = 820 ms after the
 * splash is dismissed.
 */
const MORNING_SYNC_AFTER_MS = 1_200

/** The cashier page's frame: its tabs, clock and keys, and the last step of its start. */
export class NavigationRouterService {
  static #instance: NavigationRouterService | undefined

  /**
   * Null means that no clock runs; starting and stopping both go by it.
   */
  clockIntervalId: ReturnType<typeof setInterval> | null = null
  isShortcutsInitialized = false
  /**
   * The flags belong to the instance, but the listeners they guard sit on the document and the
   * window: a second router would add them again.
   */
  isPageshowGuardInitialized = false
  readonly #scans = new ScanRoad()

  /**
   * Kept as plain fields, so that they can be handed on without the router, as the clock's
   * interval and the splash's timeout do.
   */
  readonly switchTab = switchTab
  readonly ensurePosLandingView = ensurePosLandingView
  readonly updateLiveClock = updateLiveClock
  readonly openExitModal = openExitModal
  readonly handleExitApp = handleExitApp
  readonly reopenCashierSession = reopenCashierSession
  readonly showWelcomeOnboardingModal = showWelcomeOnboardingModal
  readonly checkAndShowWelcomeModal = checkAndShowWelcomeModal
  readonly handleWelcomeDismiss = handleWelcomeDismiss
  readonly handleWelcomeGuideOpen = handleWelcomeGuideOpen
  readonly openMockupAboutModal = openMockupAboutModal
  readonly closeMockupAboutModal = closeMockupAboutModal
  readonly openWelcomeUserGuide = openWelcomeUserGuide
  readonly dismissSplashScreen = dismissSplashScreen

  static getInstance(): NavigationRouterService {
    NavigationRouterService.#instance ??= new NavigationRouterService()
    return NavigationRouterService.#instance
  }

  /** The first caller decides what F9 runs. */
  setupKeyboardShortcuts(syncNow?: () => unknown): void {
    // A later call ends here and its syncNow is lost. The start calls without one, so whoever
    // wants a say in F9 has to come before it.
    if (this.isShortcutsInitialized) return
    this.isShortcutsInitialized = true
    // On the way down, so that the Enter of a scan reaches no field and no button, and tries no PIN at the sign-in.
    document.addEventListener('keydown', (event) => isGateShown() || this.#scans.readKey(event), true)
    // Runs after the listener above, so a scan has read its key before a shortcut is considered.
    // Whether keys are off is asked anew at each key, as somebody may sign in or out meanwhile.
    window.addEventListener('keydown', (event) => {
      if (areKeysOff()) offerSignIn(event)
      else runShortcut(event, syncNow)
    })
    watchLongFigures()
    this.setupBarcodeSearchInputListeners()
    this.setupScannerTestInputListeners()
  }

  setupBarcodeSearchInputListeners(): void {
    this.#scans.listenToSearch()
  }

  setupScannerTestInputListeners(): void {
    this.#scans.listenToTest()
  }

  startLiveClockTimer(): void {
    // Without this the places would keep their old text for the first second.
    this.updateLiveClock()
    this.clockIntervalId ??= setInterval(this.updateLiveClock, 1_000)
  }

  stopLiveClockTimer(): void {
    if (this.clockIntervalId !== null) clearInterval(this.clockIntervalId)
    // Back to null, or the clock could never be started again.
    this.clockIntervalId = null
  }

  initApp(): void {
    this.ensurePosLandingView()
    this.#landAfterBrowserCache()
    refreshScreens('updateCashierShiftButtonState')
    this.startLiveClockTimer()
    this.setupKeyboardShortcuts()
    refreshScreens(...FIRST_CALLS)

    if (comesFromOwnerPage()) this.dismissSplashScreen(true)
    else setTimeout(this.dismissSplashScreen, SPLASH_REST_MS)
    // Asked once, here: a store that signs in later gets no morning sync from this start.
    if (!callGlobal('getStoredStoreAccount')) return
    setTimeout(
      () => attempt('[Navigation]', () => callGlobal('triggerSmartMorningSync', 'APP_STARTUP')),
      MORNING_SYNC_AFTER_MS,
    )
  }

  /** The browser's back button restores the page as it was left, open dialogs included. */
  #landAfterBrowserCache(): void {
    if (this.isPageshowGuardInitialized) return
    this.isPageshowGuardInitialized = true
    window.addEventListener('pageshow', ({ persisted }) => {
      // An ordinary load sends this event too, but there the start has done the landing.
      if (!persisted) return
      // Before the landing, whose last step asks whether anybody is signed in.
      endVisitUnlessOwner(pos)
      this.ensurePosLandingView()
    })
  }
}

export const navigationRouterService = NavigationRouterService.getInstance()
