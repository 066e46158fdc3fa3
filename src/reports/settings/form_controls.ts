import { resolveEffectiveReceiptProfile } from '../../printing/receipt_profile.js'
import { byId, isChecked, readChoice, readText, writeChoice, writeFields } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { type FieldValue, type FormValues, SETTINGS_FIELDS, type SettingsField } from './settings_fields.js'

type Control = Pick<SettingsField, 'id' | 'isChoice'>

/** What each control was last filled with. */
const filled: FormValues = {}

/** Shows the stored settings in the tab: all, or only those with these keys, so that what is typed elsewhere stays. */
export function fillControls(keys?: readonly string[]): void {
  const profile = resolveEffectiveReceiptProfile()
  for (const field of SETTINGS_FIELDS) {
    if (!keys || keys.includes(field.key)) fillControl(field, field.show(pos.settings, profile))
  }
}

export function fillControl(control: Control, value: FieldValue): void {
  if (control.isChoice) writeChoice(control.id, String(value))
  else writeFields({ [control.id]: value })
  // Read back, since a list drops a value that it doesn't offer.
  filled[control.id] = readControl(control)
}

/** The controls that hold something else than they were filled with. One that was never filled knows nothing. */
export function editedControls(): FormValues {
  const values = SETTINGS_FIELDS.map((field) => [field.id, readControl(field)] as const)
  return Object.fromEntries(values.filter(([id, value]) => id in filled && value !== filled[id]))
}

function readControl({ id, isChoice }: Control): FieldValue {
  if (isChoice) return readChoice(id)
  return byId(id).matches('[type="checkbox"]') ? isChecked(id) : readText(id)
}
