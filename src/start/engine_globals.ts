/*
 * Gives both pages their shared names: four ready-made groups go out under 'engine', then the
 * printer names, then a handful of helpers that yield to whatever lookup already finds under the
 * same name. The toggles among them reach page elements by id and skip one that the page lacks.
 */
import { domainGlobals, formatDateIsoLocal } from '../domain/index.js'
import { lookup, publish } from '../globals.js'
import { installPrinterGlobals } from '../printing/globals.js'
import { openWhatsApp } from '../shell/device/open_whatsapp.js'
import { openModal } from '../shell/dialogs/overlays.js'
import { shellGlobals } from '../shell/globals.js'
import { optional } from '../shell/page_elements.js'
import { storeGlobals } from '../store/globals.js'
import { syncEngineGlobals } from '../sync/engine_globals.js'
import { getSyncVendorWhatsAppNumber } from '../sync/vendor_contact.js'

const HELP_REQUEST = 'Halo Tim Support Velmoran Duzud, saya butuh bantuan teknis terkait aplikasi kasir toko.'

/** The names that both pages have. The till lays those of its own over them. */
export function publishEngineGlobals(): void {
  publish('engine', domainGlobals)
  publish('engine', storeGlobals)
  publish('engine', shellGlobals)
  publish('engine', syncEngineGlobals)
  installPrinterGlobals()
  // What an embedding page has brought itself stays.
  publish('engine', {
    __localDate: lookup('__localDate') ?? formatDateIsoLocal,
    contactHelpdeskWhatsApp: lookup('contactHelpdeskWhatsApp') ?? contactHelpdeskWhatsApp,
    openVelModal: lookup('openVelModal') ?? openModal,
    toggleVelDrawer: lookup('toggleVelDrawer') ?? toggleVelDrawer,
    toggleVelCategory: lookup('toggleVelCategory') ?? toggleVelCategory,
    handleVelAction: lookup('handleVelAction') ?? (() => {}),
  })
}

function contactHelpdeskWhatsApp(): void {
  openWhatsApp(getSyncVendorWhatsAppNumber(), HELP_REQUEST)
}

/**
 * Both classes are flipped and not set, so drawer and backdrop stay in step only if they start in
 * step: one shown exactly when the other is.
 */
function toggleVelDrawer(): void {
  optional('vel-drawer')?.classList.toggle('translate-x-full')
  optional('vel-drawer-backdrop')?.classList.toggle('hidden')
}

/**
 * Index 2 flips 'vel-cat-sub-2' alone, so a category that is already open stays open.
 */
function toggleVelCategory(index: number): void {
  optional(`vel-cat-sub-${index}`)?.classList.toggle('hidden')
}
