import { joinSafeHtml, type SafeHtml, safeHtml } from '../../domain/index.js'
import { attributes, controlAttributes } from '../../markup/attributes.js'
import { button } from '../../markup/controls.js'
import { type IconName, icon } from '../../markup/icons.js'
import { badge, notice } from '../../markup/records.js'

interface SettingSection {
  id: string
  icon: IconName
  title: string
  badgeId: string
  badge: string
  /** Of the header, where something leads to it. */
  headerId?: string
  body: SafeHtml
}

/**
 * One row of the settings that opens its content below it.
 * The search reads the whole text, so a section must not speak of what another one sets.
 */
export function settingSection({ id, title, body, headerId, ...header }: SettingSection): SafeHtml {
  const toggle = controlAttributes({ click: 'toggle-setting-section', data: { 'section-id': id } })
  return safeHtml`<section id="setting-item-${id}" class="setting-item fold">
    <div class="setting-header"${attributes({ id: headerId })}>
      <button type="button" class="fold-toggle" aria-expanded="false" aria-controls="content-${id}"${toggle}>
        ${icon(header.icon)}<span>${title}</span>${badge(header.badge, { id: header.badgeId })}
        <span id="chevron-${id}" aria-hidden="true">▼</span>
      </button>
    </div>
    <div id="content-${id}" class="setting-content stack hidden">${body}</div>
  </section>`
}

export function settingGroup(id: string, heading: string, sections: readonly SafeHtml[]): SafeHtml {
  return safeHtml`<section id="${id}" class="settings-group"><h3>${heading}</h3>${joinSafeHtml(sections)}</section>`
}

export function guideBox(title: string, text: string): SafeHtml {
  return notice(safeHtml`<strong>${title}</strong><p>${text}</p>`)
}

/** Every save button saves the whole form, whichever section it stands in. */
export function saveButton(text: string): SafeHtml {
  return button(text, { tone: 'primary', icon: 'save', click: 'save-store-settings' })
}
