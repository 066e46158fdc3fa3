import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NativeDeviceService } from './device.js'

/** Its functions need their object, as those of an app may. */
class Shell {
  pressBack = () => {}
  readonly felt: string[] = []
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

test('the back button closes the dialog, then the menu below it, and then asks before the till is left', () => {
  document.body.innerHTML = `
    <aside id="vel-drawer"></aside>
    <div id="modal-container"><div id="modal-checkout" class="fixed inset-0"></div></div>`
  const drawer = document.getElementById('vel-drawer')
  const openExitModal = vi.fn()
  vi.stubGlobal('toggleVelDrawer', () => drawer?.classList.toggle('translate-x-full'))
  vi.stubGlobal('openExitModal', openExitModal)
  new NativeDeviceService().setupHardwareBackButton()
  const state = () => [
    document.getElementById('modal-checkout')?.classList.contains('hidden'),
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
  expect(vibrate.mock.calls).toEqual([[[20, 50, 40]]])
})
