import { LogisticsModalWidget, logisticsModalWidget } from './host.js'
import { operations } from './operations.js'
import { withSharedFields } from './shared_fields.js'

type LogisticsGlobals = typeof logisticsGlobals

declare module '../globals.js' {
  interface GlobalKeys extends LogisticsGlobals {}
}

/** Typed as its class alone: its operations look up published names, whose types this table is part of. */
const host: LogisticsModalWidget = logisticsModalWidget

export const logisticsGlobals = withSharedFields({
  LogisticsModalWidget,
  logisticsModalWidget: host,
  ...operations,
})
