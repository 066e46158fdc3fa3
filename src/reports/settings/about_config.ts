/*
 * Shows the app's release details and support contact in the settings, first from the device's
 * copy and then from the backend's row. A fetched row is merged over the defaults, stored on the
 * device and shown by the same path as the stored copy. The version always comes from the running
 * app, both when a row is taken and when the copy is read, so a published or outdated version
 * never reaches the screen. Offline, the stored copy is all that is shown.
 */
import { attempt } from '../../attempt.js'
import { deployment, type PlainRecord, parseJsonText, STORAGE_KEYS, safeHtml } from '../../domain/index.js'
import { appUpdaterService } from '../../shell/offline/updater.js'
import { optional, readText, renderInto, writeText } from '../../shell/page_elements.js'
import { readJson, writeStorageItem } from '../../store/disk/key_value.js'
import { pos } from '../../store/state/pos.js'
import { isOnline } from '../../sync/connection/online.js'
import { type SupabaseClient, supabaseClient } from '../../sync/connection/rest_client.js'
import { applyVendorWhatsAppLinksToDom } from '../../sync/sign_in/support_links.js'
import {
  ABOUT_CONFIG_ROW,
  applyVendorWhatsAppNumber,
  DEFAULT_VENDOR_WA,
  getVendorWhatsAppNumber,
} from '../../sync/vendor_contact.js'
import { type AboutConfig, DEFAULT_ABOUT_CONFIG, releaseNoteLines, toAboutConfig, versionOf } from './about_rules.js'
import { fillControl } from './form_controls.js'
import { formatWhatsAppNumber, isOwnHelpdesk } from './helpdesk_rules.js'

/** The device's copy of what the vendor has published. */
export function getActiveAboutConfig(): AboutConfig {
  return withRunningVersion(readJson(STORAGE_KEYS.ABOUT_CONFIG))
}

export function applyAboutConfigToUI(given?: Partial<AboutConfig> | null): void {
  const config = given ? withRunningVersion(given) : getActiveAboutConfig()
  showRelease(config)
  showHelpdesk(config)
}

/** Shows the device's copy at once, then what the backend has. */
export function fetchAndApplyAboutConfig(client?: SupabaseClient | null): Promise<void> {
  return attempt('[About Config]', async () => {
    applyAboutConfigToUI()
    if (!isOnline()) return
    // A given client is asked first. The shared one is asked when there is none, or when the given
    // one finds no row with a value.
    const row = (client && (await fetchRow(client))) || (await fetchRow(supabaseClient))
    if (row) takeRow(row)
    // Not awaited, so the returned promise doesn't wait for the number.
    if (!client) void attempt('[About Config]', getVendorWhatsAppNumber)
  })
}

async function fetchRow(client: SupabaseClient): Promise<PlainRecord | null> {
  // The error isn't read: a failed query looks like an absent row, and the device's copy stays as
  // it is.
  const { data } = await client.from('app_config').select('value,updated_at').eq('key', ABOUT_CONFIG_ROW).maybeSingle()
  return data?.value ? data : null
}

function takeRow({ value, updated_at: updatedAt }: PlainRecord): void {
  // The row's own time is spread last, so it wins over an updatedAt inside the published value. If
  // it isn't a text, the one from the value or the defaults remains.
  const config = { ...withRunningVersion(parseJsonText(value)), ...(typeof updatedAt === 'string' && { updatedAt }) }
  writeStorageItem(STORAGE_KEYS.ABOUT_CONFIG, JSON.stringify(config))
  applyAboutConfigToUI(config)
}

/** The vendor publishes its newest version, which need not be the one on this device. */
function withRunningVersion(given: unknown): AboutConfig {
  return { ...toAboutConfig(given), appVersion: appUpdaterService.getActiveAppVersionString() }
}

function showRelease({ appName, appVersion, devName, architecture, releaseNotes }: AboutConfig): void {
  const [version, build] = [versionOf(appVersion), appUpdaterService.getActiveAppBuildNumber()]
  const release = `${version} (Build ${build})`
  writeText('about-badge-version', `${version} (b${build})`)
  // An empty text counts as a text for toAboutConfig and replaces the default name there, hence
  // the second fallback here.
  for (const id of ['about-display-app-name', 'mockup-about-name'])
    writeText(id, appName || DEFAULT_ABOUT_CONFIG.appName)
  for (const id of ['about-display-version-build', 'mockup-about-ver']) {
    renderInto(id, safeHtml`Versi: <b>${version}</b> • Build: <b>${build}</b>`)
  }
  for (const id of ['update-status-desc-sec', 'update-status-desc-modal']) {
    writeText(id, `Velmoran Duzud ${release} terpasang & aktif.`)
  }
  writeText('about-display-dev-name', devName)
  writeText(optional('mockup-about-dev'), devName)
  writeText('mockup-about-arch', architecture)
  // While the updater holds news of an update, the badge keeps what it says.
  if (!appUpdaterService.latestUpdateInfo) writeText('update-badge-status-modal', 'Versi Terkini')

  const lines = releaseNoteLines(releaseNotes)
  // Notes such as "- " or blank lines leave nothing after trimming, and then the list already on
  // the page stays.
  if (lines.length === 0) return
  const list = safeHtml`<ul>${lines.map((line) => safeHtml`<li>${line}</li>`)}</ul>`
  renderInto('about-display-release-notes', safeHtml`<strong>✨ Pembaruan Rilis ${release}:</strong>${list}`)
  renderInto('mockup-about-notes', safeHtml`<strong>Pembaruan Rilis ${release}:</strong>${list}`)
}

function showHelpdesk({ helpdeskWa, helpdeskEmail, updatedAt }: AboutConfig): void {
  const own = pos.settings
  // Runs even if the store has its own number, which then takes precedence only in the field.
  const vendorNumber = applyVendorWhatsAppNumber(helpdeskWa, ABOUT_CONFIG_ROW, updatedAt)
  const number = formatWhatsAppNumber(isOwnHelpdesk(own.helpdeskWa) ? own.helpdeskWa : vendorNumber)
  replaceBuiltIn('setting-helpdesk-wa', DEFAULT_VENDOR_WA, number)
  replaceBuiltIn('setting-helpdesk-email', deployment.supportEmail, own.helpdeskEmail || helpdeskEmail)
  applyVendorWhatsAppLinksToDom()
}

/** Fills a field that is empty or holds the built-in text; what the owner has typed stays. */
function replaceBuiltIn(id: string, builtIn: string, text: string): void {
  // Filling through fillControl also records the text as the control's baseline, so editedControls
  // doesn't report it as something the owner changed.
  if (['', builtIn].includes(readText(id))) fillControl({ id }, text)
}
