import { joinSafeHtml, type SafeHtml, safeHtml, sanitizeLinkUrl } from '../domain/index.js'
import { type AttributeValue, attributes, type ControlAttributes, classes, controlAttributes } from './attributes.js'
import { type IconName, icon } from './icons.js'

export type Content = string | SafeHtml

/** What a control is for, never how it is coloured. */
export type ButtonTone = 'primary' | 'plain' | 'quiet' | 'danger' | 'pay'

export interface ButtonOptions extends ControlAttributes {
  tone?: ButtonTone
  size?: 'm' | 'l'
  icon?: IconName
  /** Where the button is one of a group and shows which is chosen. */
  pressed?: boolean
  /** A second, quieter line. */
  note?: string
  /** The second half of a double press would undo the first, or save a form again that stays filled. */
  once?: boolean
  type?: 'button' | 'submit'
  /** The form that a submit button in the footer belongs to. */
  form?: string
}

export function button(text: Content, options: ButtonOptions = {}): SafeHtml {
  const { tone = 'plain', size = 'm', type = 'button', form, pressed, note, once, icon: name, ...control } = options
  const look = attributes({
    type,
    form,
    'data-once': once,
    'data-tone': tone,
    'data-size': size,
    'aria-pressed': pressedText(pressed),
  })
  const hooks = controlAttributes({ ...control, class: classes('btn', control.class) })
  return safeHtml`<button${look}${hooks}>${name ? icon(name) : ''}<span>${text}${note ? safeHtml`<small>${note}</small>` : ''}</span></button>`
}

/** A button that shows only an icon; its label is read out and shown as a tooltip. */
export function iconButton(name: IconName, label: string, options: ButtonOptions = {}): SafeHtml {
  const { tone = 'quiet', size = 'm', type = 'button', pressed, icon: _icon, ...control } = options
  const look = attributes({ type, 'data-tone': tone, 'data-size': size, 'aria-pressed': pressedText(pressed) })
  const hooks = controlAttributes({ title: label, label, ...control, class: classes('icon-btn', control.class) })
  return safeHtml`<button${look}${hooks}>${icon(name)}</button>`
}

export interface LinkOptions extends ControlAttributes {
  tone?: ButtonTone
  icon?: IconName
  /** Leaves the till open beside what the link shows. */
  newWindow?: boolean
}

/** A link that looks like a button. */
export function linkButton(text: Content, href: string, options: LinkOptions = {}): SafeHtml {
  const { tone = 'plain', icon: name, newWindow, ...control } = options
  const look = attributes({
    href: sanitizeLinkUrl(href),
    'data-tone': tone,
    ...(newWindow ? { target: '_blank', rel: 'noopener' } : {}),
  })
  const hooks = controlAttributes({ ...control, class: classes('btn', control.class) })
  return safeHtml`<a${look}${hooks}>${name ? icon(name) : ''}<span>${text}</span></a>`
}

export interface FieldOptions extends Omit<ControlAttributes, 'label'> {
  id: string
  label: Content
  /** Appends "(opsional)" to the label. */
  optional?: boolean
  required?: boolean
  note?: Content
  placeholder?: string
  value?: string | number
  /**
   * What a scan into this field does. It takes the place of what stands in a `barcode` field, and in the field for a
   * `number` of another kind, such as a member's card, unless a product has it. Any other field gets back what it held.
   */
  code?: 'barcode' | 'number'
  /** Shown inside the field, before and after what is typed. */
  prefix?: string
  suffix?: string
  /** Buttons at the end of the field, such as the camera. */
  actions?: SafeHtml
  /** Further attributes of the input itself. */
  attributes?: Readonly<Record<string, AttributeValue>>
}

export function textField(options: FieldOptions): SafeHtml {
  return inputField('text', options)
}

export function numberField(options: FieldOptions): SafeHtml {
  return inputField('number', { ...options, attributes: { inputmode: 'decimal', ...options.attributes } })
}

/** Rupiah that may have a fraction, as a cost does. A number field, in which a typed "10.000" turns into 10000. */
export function priceField(options: FieldOptions): SafeHtml {
  return numberField({ ...options, attributes: { 'data-thousands': true, ...options.attributes } })
}

/** Rupiah. A text field, since its digits get dots between thousands as they are typed; see `readMoney`. */
export function moneyField(options: FieldOptions): SafeHtml {
  const money = { inputmode: 'numeric', autocomplete: 'off', 'data-money': true, ...options.attributes }
  return inputField('text', { prefix: 'Rp', placeholder: '0', ...options, attributes: money })
}

export function pinField(options: FieldOptions): SafeHtml {
  return inputField('password', {
    ...options,
    attributes: { inputmode: 'numeric', autocomplete: 'off', ...options.attributes },
  })
}

export function phoneField(options: FieldOptions): SafeHtml {
  return inputField('tel', { ...options, attributes: { autocomplete: 'off', ...options.attributes } })
}

export function dateField(options: FieldOptions): SafeHtml {
  return inputField('date', options)
}

export function searchField(options: FieldOptions & { label: string; icon?: IconName }): SafeHtml {
  const { id, label, icon: name = 'search', actions, code, attributes: input, ...control } = options
  const hooks = controlAttributes({ ...control, id, label })
  const own = attributes({
    type: 'text',
    autocomplete: 'off',
    placeholder: options.placeholder,
    'data-code': code,
    ...input,
  })
  return safeHtml`<div class="search">${icon(name)}<input${own}${hooks} />${actions ?? ''}</div>`
}

export function textArea(options: FieldOptions & { rows?: number }): SafeHtml {
  const { rows = 3, value = '' } = options
  const own = attributes({ rows, placeholder: options.placeholder, required: options.required, ...options.attributes })
  return field(options, safeHtml`<textarea${own}${inputHooks(options)}>${value}</textarea>`)
}

export interface Choice {
  value: string
  text: string
  selected?: boolean
  disabled?: boolean
}

export interface ChoiceGroup {
  heading: string
  choices: readonly (string | Choice)[]
}

/** A choice given as plain text is its own value. */
export function selectField(options: FieldOptions & { choices: readonly (string | Choice | ChoiceGroup)[] }): SafeHtml {
  const choices = options.choices.map(selectChoice)
  const own = attributes({ required: options.required, ...options.attributes })
  return field(options, safeHtml`<select${own}${inputHooks(options)}>${choices}</select>`)
}

/** One option, or a group of them: also for a list that is filled later. */
export function selectChoice(choice: string | Choice | ChoiceGroup): SafeHtml {
  if (typeof choice === 'string') return selectChoice({ value: choice, text: choice })
  if ('choices' in choice) {
    return safeHtml`<optgroup label="${choice.heading}">${choice.choices.map(selectChoice)}</optgroup>`
  }
  const { value, text, selected, disabled } = choice
  return safeHtml`<option${attributes({ value, selected, disabled })}>${text}</option>`
}

export interface SwitchOptions extends ControlAttributes {
  id: string
  text: Content
  note?: Content
  checked?: boolean
}

export function switchField(options: SwitchOptions): SafeHtml {
  const { text, note, checked, ...control } = options
  const input = attributes({ type: 'checkbox', role: 'switch', checked })
  return safeHtml`<label class="switch">
    <span class="switch-text"><span>${text}</span>${note ? safeHtml`<small>${note}</small>` : ''}</span>
    <input${input}${controlAttributes(control)} />
  </label>`
}

export interface ChoiceCardOptions extends ControlAttributes {
  name: string
  value: string
  text: Content
  note?: Content
  checked?: boolean
  tone?: 'ok' | 'bad' | 'brand'
  /** Of the card around the radio button. */
  cardId?: string
}

/** One of several answers, drawn as a card. */
export function choiceCard(options: ChoiceCardOptions): SafeHtml {
  const { name, value, text, note, checked, tone = 'brand', cardId, class: hook, ...control } = options
  const input = attributes({ type: 'radio', name, value, checked })
  return safeHtml`<label${attributes({ id: cardId, class: classes('choice', hook), 'data-tone': tone })}>
    <input${input}${controlAttributes(control)} />
    <span class="choice-text"><span>${text}</span>${note ? safeHtml`<small>${note}</small>` : ''}</span>
  </label>`
}

/** A file chooser that looks like a button. */
export function fileButton(text: string, options: ControlAttributes & { accept: string; icon?: IconName }): SafeHtml {
  const { accept, icon: name = 'upload', ...control } = options
  return safeHtml`<label class="btn" data-tone="plain" data-size="m">${icon(name)}<span>${text}</span>
    <input type="file" class="visually-hidden" accept="${accept}"${controlAttributes(control)} />
  </label>`
}

export function group(...buttons: SafeHtml[]): SafeHtml {
  return safeHtml`<div class="btn-group">${joinSafeHtml(buttons)}</div>`
}

/** Equal choices or amounts, so many in a row. */
export function keys(columns: 2 | 3 | 4, ...buttons: SafeHtml[]): SafeHtml {
  return safeHtml`<div class="keys" data-columns="${columns}">${joinSafeHtml(buttons)}</div>`
}

/** Controls that answer one question together. */
export function fieldGroup(caption: Content, controls: SafeHtml): SafeHtml {
  return safeHtml`<fieldset class="field"><legend>${caption}</legend>${controls}</fieldset>`
}

function inputField(type: string, options: FieldOptions): SafeHtml {
  const { value, placeholder, required, code } = options
  const own = attributes({ type, value, placeholder, required, 'data-code': code, ...options.attributes })
  return field(options, safeHtml`<input${own}${inputHooks(options)} />`)
}

function field(options: FieldOptions, control: SafeHtml): SafeHtml {
  const { id, label, note, prefix, suffix, actions } = options
  const mark = options.required ? safeHtml` <em>*</em>` : options.optional ? safeHtml` <small>(opsional)</small>` : ''
  return safeHtml`<div class="field">
    <label for="${id}">${label}${mark}</label>
    <div class="field-box">
      ${prefix ? safeHtml`<span class="affix">${prefix}</span>` : ''}${control}
      ${suffix ? safeHtml`<span class="affix">${suffix}</span>` : ''}${actions ?? ''}
    </div>
    ${note ? safeHtml`<small class="field-note">${note}</small>` : ''}
  </div>`
}

/** The label of a field stands beside it, so it isn't repeated on the control. */
function inputHooks({ label: _label, ...control }: FieldOptions): SafeHtml {
  return controlAttributes(control)
}

function pressedText(pressed: boolean | undefined): string | undefined {
  return pressed === undefined ? undefined : String(pressed)
}
