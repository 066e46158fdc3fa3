import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { click, mountPage } from '../../../test/support/page.js'
import { testShop } from '../../../test/support/shop.js'
import { openModal } from '../dialogs/overlays.js'
import { NativeDeviceService } from './device.js'

/** An app shell whose functions need their `this`, as those of a real app may. */
class Shell {
  pressBack = () => {}
  readonly felt: string[] = []
  /**
   * `felt` is the same array as the shell's own, reached through `this`; an `impact` called
   * without its object would throw. There is no `notify`, so that kind has to go to the browser.
   */
  readonly haptics = {
    felt: this.felt,
    impact(strength: string) {
      this.felt.push(strength)
    },
  }

  onBackButton(handler: () => void): void {
    this.pressBack = handler
  }
}

let shell: Shell

beforeEach(() => {
  shell = new Shell()
  vi.stubGlobal('VelmoranShell', shell)
})

afterEach(() => {
  vi.unstubAllGlobals()
})

test('the back button closes the dialog, then the menu below it, and then asks before the till is left', async () => {
  await testShop()
  mountPage()
  click('btn-open-vel-drawer')
  openModal('vel-modal-receipts')
  const drawer = document.getElementById('vel-drawer')
  const openExitModal = vi.fn()
  vi.stubGlobal('openExitModal', openExitModal)
  new NativeDeviceService().setupHardwareBackButton()
  // Receipts hidden, drawer slid out, number of exit questions. Each press may change just one of
  // them.
  const state = () => [
    document.getElementById('vel-modal-receipts')?.classList.contains('hidden'),
    drawer?.classList.contains('translate-x-full'),
    openExitModal.mock.calls.length,
  ]

  shell.pressBack()
  expect(state()).toEqual([true, false, 0])
  shell.pressBack()
  expect(state()).toEqual([true, true, 0])
  shell.pressBack()
  expect(state()).toEqual([true, true, 1])
})

test('a touch is felt through the app, or through the browser when the app has no such function', () => {
  const vibrate = vi.spyOn(navigator, 'vibrate').mockReturnValue(true)
  const { haptic } = new NativeDeviceService()
  haptic.light()
  haptic.success()
  expect(shell.felt).toEqual(['light'])
  // One call with one argument, the pattern: the light touch, which the app took, must not buzz
  // here as well.
  expect(vibrate.mock.calls).toEqual([[[20, 50, 40]]])
})
