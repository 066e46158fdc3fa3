/*
 * Gathers the shell's functions, services and a few constants in one object, under the names by
 * which markup and other code call them, and adds those names to the types of the global object.
 * Nothing is published here: building the object is all that happens when the module loads. Some
 * services appear under more than one name, such as `sfx` and `soundEffectsService`, which are the
 * same object and share its state. The header services are spread in, so each of their functions
 * becomes an entry of its own.
 */
import {
  deployment,
  type formatDateIsoLocal,
  formatRupiahCurrency,
  formatRupiahSimple,
  sha256Pure,
} from '../domain/index.js'
import { AppBootstrapService } from './bootstrap.js'
import { NativeDeviceService, nativeDeviceService } from './device/device.js'
import { SoundEffectsService, SoundFx, soundEffectsService } from './device/sound.js'
import { showAppConfirmDialog } from './dialogs/confirm_dialog.js'
import { closeAllModals, closeModal, closeVelModal, openModal } from './dialogs/overlays.js'
import {
  clearGuideSearch,
  closeMockupAboutModal,
  filterGuideCategory,
  filterUserGuide,
  openMockupAboutModal,
  openWelcomeUserGuide,
  switchMockupAboutTab,
  toggleGuideAccordion,
} from './frame/about_guide.js'
import { updateLiveClock } from './frame/clock.js'
import { handleExitApp, openExitModal, reopenCashierSession } from './frame/exit.js'
import { ensurePosLandingView } from './frame/landing_view.js'
import { NavigationRouterService, navigationRouterService } from './frame/navigation.js'
import { dismissSplashScreen } from './frame/splash.js'
import { SystemStatusService } from './frame/status_indicators.js'
import { switchTab } from './frame/tabs.js'
import {
  checkAndShowWelcomeModal,
  handleWelcomeDismiss,
  handleWelcomeGuideOpen,
  showWelcomeOnboardingModal,
} from './frame/welcome.js'
import { showStorageNotice } from './notices/storage_notice.js'
import { showToast } from './notices/toast.js'
import { PwaService } from './offline/pwa.js'
import type { AppUpdateInfo } from './offline/update_info.js'
import { AppUpdaterService, appUpdaterService } from './offline/updater.js'
import { getProductImageSrc, getProductThumbnailSvg } from './thumbnails.js'

/**
 * Taken from the object itself, so a new entry there is typed without a second list to keep in
 * step. Renaming an entry changes the type as well, and typed lookups of the old name stop
 * compiling; names written in markup are not checked by this.
 */
type ShellGlobals = typeof shellGlobals

/**
 * Merges into the interface of the other module and leaves no trace at run time. The two names
 * declared by hand are not in the object below, so whoever uses them relies on their being set
 * elsewhere. `formatDateIsoLocal` is imported as a type because just its signature is needed here.
 */
declare module '../globals.js' {
  interface GlobalKeys extends ShellGlobals {
    __localDate: typeof formatDateIsoLocal
    /** The platform's own alert, which waits until it is read. */
    originalAlert: (message: string) => void
  }
}

/** What element attributes, other folders and embedders find on the global object of both pages. */
export const shellGlobals = {
  AppBootstrapService,
  DROVIPOS_CLOUD_MIRROR_URL: deployment.mirrorUrl,
  DROVIPOS_CLOUD_MIRROR_KEY: deployment.mirrorAnonKey,

  PwaService,
  triggerPwaInstall: PwaService.triggerInstall,
  forceAppCacheReset: PwaService.forceAppCacheReset,

  AppUpdaterService,
  appUpdaterService,
  APP_CHANNEL: 'play',
  DROVIPOS_CURRENT_BUILD: appUpdaterService.currentBuild,
  DROVIPOS_CURRENT_VERSION: appUpdaterService.currentVersion,
  DROVIPOS_UPDATE_JSON_URL: appUpdaterService.updateJsonUrl,
  DROVIPOS_APK_DOWNLOAD_URL: appUpdaterService.apkDownloadUrl,
  DROVIPOS_APK_DEV_DOWNLOAD_URL: appUpdaterService.apkDevDownloadUrl,
  DROVIPOS_PORTAL_URL: appUpdaterService.portalUrl,
  DROVIPOS_PLAY_UPDATE_JSON_URL: appUpdaterService.playUpdateJsonUrl,
  DROVIPOS_PLAY_APK_DOWNLOAD_URL: appUpdaterService.playApkDownloadUrl,
  DROVIPOS_PLAY_APK_DEV_DOWNLOAD_URL: appUpdaterService.playApkDevDownloadUrl,
  DROVIPOS_PLAY_PORTAL_URL: appUpdaterService.playPortalUrl,
  // From here on the updater's methods are wrapped, so that they run with the service as `this`; a
  // bare reference would lose it when called as a global function. The wrapper also finds the
  // method anew at each call, so one replaced on the service later takes effect here. The
  // constants above are different: they are read once, when this module loads, and do not follow a
  // later change of the service's fields.
  openPlayStoreListing: () => appUpdaterService.openPlayStoreListing(),
  isRunningInNativeAndroid: () => appUpdaterService.isRunningInNativeAndroid(),
  // Asks the service at the time of the call, whereas `DROVIPOS_CURRENT_BUILD` keeps the value
  // read at load.
  getActiveAppBuildNumber: () => appUpdaterService.getActiveAppBuildNumber(),
  getActiveAppVersionString: () => appUpdaterService.getActiveAppVersionString(),
  getAppropriateApkUrl: () => appUpdaterService.getAppropriateApkUrl(),
  // Passes the flag on as it came. Left out, it arrives as undefined, so the method's own default,
  // if it has one, still applies.
  checkForApkUpdate: (isManual?: boolean) => appUpdaterService.checkForApkUpdate(isManual),
  showFloatingUpdateToast: (info: AppUpdateInfo) => appUpdaterService.showFloatingUpdateToast(info),
  dismissUpdateToast: () => appUpdaterService.dismissUpdateToast(),
  openQuickUpdateModal: () => appUpdaterService.openQuickUpdateModal(),
  closeQuickUpdateModal: () => appUpdaterService.closeQuickUpdateModal(),
  downloadApkUpdate: () => appUpdaterService.downloadApkUpdate(),

  NativeDeviceService,
  nativeDeviceService,
  NativeDevice: nativeDeviceService,

  SoundEffectsService,
  soundEffectsService,
  sfx: soundEffectsService,
  SoundFx,
  // These take no arguments, so an event handed over by a listener does not reach the sound
  // service. As with the updater, the call goes through the service to keep its `this`.
  playBeepSfx: () => soundEffectsService.beep(),
  playSuccessSfx: () => soundEffectsService.success(),
  playCashRegisterSfx: () => soundEffectsService.cashRegister(),
  playWarningSfx: () => soundEffectsService.warning(),
  playErrorSfx: () => soundEffectsService.error(),

  ...SystemStatusService,
  isMockupSyncing: false,
  mockupLastSyncTime: '--:--:--',

  NavigationRouterService,
  navigationRouterService,
  switchTab,
  ensurePosLandingView,
  updateLiveClock,
  dismissSplashScreen,
  openExitModal,
  handleExitApp,
  reopenCashierSession,
  showWelcomeOnboardingModal,
  checkAndShowWelcomeModal,
  handleWelcomeDismiss,
  handleWelcomeGuideOpen,
  openMockupAboutModal,
  closeMockupAboutModal,
  openWelcomeUserGuide,
  switchMockupAboutTab,
  filterUserGuide,
  clearGuideSearch,
  filterGuideCategory,
  toggleGuideAccordion,

  showToast,
  showStorageNotice,
  showAppConfirmDialog,
  openModal,
  closeModal,
  closeAllModals,
  closeVelModal,
  getProductThumbnailSvg,
  getProductImageSrc,
  formatRupiah: formatRupiahCurrency,
  formatAngka: formatRupiahSimple,
  sha256Pure,
}
