import { type EmployeeRecord, pinDigest } from '../../domain/index.js'
import { callGlobal } from '../../globals.js'
import { notePinsAtBackend, pinsAtBackend } from '../../store/disk/backend_pins.js'
import { revealPin } from '../../store/disk/pin_vault.js'
import { pos } from '../../store/state/pos.js'
import { SHORTEST_PIN } from '../connection/local_credentials.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { clearDirty } from '../pending/unsent.js'
import { employeeRow } from '../rows/people_rows.js'
import { rowContext } from '../rows/row_context.js'
import { type Delivery, deliver, type RowTarget } from '../rows/upsert.js'

interface StaffEntry {
  employee: EmployeeRecord
  pin: string | undefined
}

/** A PIN goes only when it was changed on this device: else this till's old one would undo a change made on another. */
export async function pushEmployeesToCloud(link: SyncLink): Promise<void> {
  const { client, storeId } = link
  const revision = pos.revisionOf('employees')
  const known = pinsAtBackend(storeId, link.isMirror)
  const entries = await Promise.all(
    pos.employees
      .filter((employee) => link.owns(employee))
      .map(async (employee) => {
        const pin = await sendablePin(employee)
        return { employee, pin: pin && known[employee.nik] !== pinDigest(pin) ? pin : undefined }
      }),
  )
  const target: RowTarget<StaffEntry> = {
    table: 'employees',
    conflictKeys: 'store_id,nik',
    rows: (group, isMirror) =>
      group.map(({ employee, pin }) => employeeRow(employee, rowContext(storeId, isMirror), pin)),
  }
  // Apart, because the rows of one request must have the same columns.
  const withPins = await deliver(
    client,
    target,
    entries.filter(({ pin }) => pin),
  )
  for (const delivery of withPins) if (!delivery.error && link.isCurrent) rememberPins(storeId, delivery)
  const deliveries = [
    ...withPins,
    ...(await deliver(
      client,
      target,
      entries.filter(({ pin }) => !pin),
    )),
  ]

  if (isDelivered(link, deliveries) && revision === pos.revisionOf('employees')) clearDirty('_employeesDirty')
  if (entries.length > 0 && deliveries.every(({ error }) => !error))
    callGlobal('broadcastEmployeeUpdateSignal', storeId)
}

/** The one place where the push reads a PIN. The backend wants it as typed, so a digest is never sent. */
async function sendablePin({ pin }: EmployeeRecord): Promise<string | undefined> {
  const typed = await revealPin(pin)
  return typed && typed.length >= SHORTEST_PIN ? typed : undefined
}

function rememberPins(storeId: string, { records, isMirror }: Delivery<StaffEntry>): void {
  const pins = Object.fromEntries(records.map(({ employee, pin = '' }) => [employee.nik, pin]))
  notePinsAtBackend(storeId, isMirror, pins)
}

/** Notes the failures, and answers whether the primary has all of the list. */
function isDelivered(link: SyncLink, deliveries: readonly Delivery<unknown>[]): boolean {
  for (const { error } of deliveries) if (error) link.fail('employees', error.message)
  return (
    link.isCurrent && deliveries.every(({ error, isMirror, records }) => records.length === 0 || (!error && !isMirror))
  )
}
