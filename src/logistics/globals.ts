/*
 * Gathers the logistics widgets and operations into one table of published names and adds their
 * types, with those of the engine's table, to the global keys.
 */
import type { logisticsEngineGlobals } from './engine_globals.js'
import { LogisticsModalWidget, logisticsModalWidget } from './host.js'
import { LpbModalWidget, lpbModalWidget } from './older_receipt/lpb_modal_widget.js'
import { olderReceiptGlobals } from './older_receipt/older_dialog.js'
import { activeLpbDraft } from './older_receipt/older_draft.js'
import { currentLpbDetailId } from './older_receipt/older_history.js'
import { operations } from './operations.js'
import { withSharedFields } from './shared_fields.js'
import { olderDamageGlobals } from './waste/older_damage_form.js'

export { logisticsEngineGlobals } from './engine_globals.js'

type LogisticsGlobals = typeof logisticsGlobals & typeof logisticsEngineGlobals

/**
 * Merges types only and does nothing at run time; a name added to either table is typed here by
 * itself.
 */
declare module '../globals.js' {
  interface GlobalKeys extends LogisticsGlobals {}
}

/** Typed as its class alone: its operations look up published names, whose types this table is part of. */
const host: LogisticsModalWidget = logisticsModalWidget

export const logisticsGlobals = withSharedFields({
  LogisticsModalWidget,
  logisticsModalWidget: host,
  ...operations,

  // The older goods receipt
  ...olderReceiptGlobals,
  ...olderDamageGlobals,
  LpbModalWidget,
  lpbModalWidget,
  // A getter reads the module's current binding at each access; a plain property would hold on to
  // the draft from when the object was built.
  get activeLpbDraft() {
    return activeLpbDraft
  },
  get currentLpbDetailId() {
    return currentLpbDetailId
  },
})
