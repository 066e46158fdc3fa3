import { soundEffectsService } from '../shell/device/sound.js'
import { regroupDigits } from '../shell/money_input.js'
import { byId, focusField, setShown, type Target, writeText } from '../shell/page_elements.js'

/** Says in a form's own message line why it was refused, and leads to the field at fault. */
export function refuseInForm(messageLine: Target, text: string, field: Target | null = null): void {
  writeText(messageLine, text)
  setShown(messageLine, true)
  soundEffectsService.warning()
  focusField(field)
}

/** An amount that is never empty: without digits it reads "0". */
export function formatRupiahInput(field: HTMLElement): void {
  if (!(field instanceof HTMLInputElement)) return
  regroupDigits(field)
  field.value ||= '0'
}

export function toggleCosPinVisibility(fieldId: string, button: HTMLElement): void {
  const field = byId(fieldId, HTMLInputElement)
  const wasMasked = field.type === 'password'
  field.type = wasMasked ? 'text' : 'password'
  writeText(button, wasMasked ? 'Tutup' : 'Lihat')
}
