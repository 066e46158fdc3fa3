/*
 * Answers the calls that clients make to named functions: logins, token renewal, PIN checks and
 * stock changes. callFunction looks the name up in one table, compares the argument names with
 * those declared there and only then runs the handler. A wrong PIN is a normal result with success
 * false, while a call that does not fit, or that changes another store, throws an ApiError.
 */
import { pinMatchesHash, sameSecret } from '../accounts/pins.js'
import { openSession, renewSession } from '../accounts/sessions.js'
import type { StoreAccounts } from '../accounts/store_accounts.js'
import type { Caller } from '../accounts/tokens.js'
import type { Endpoint } from '../database/endpoint.js'
import { asList, asText } from '../http/json.js'
import { ApiError, permissionDenied } from './api_error.js'

interface Call {
  endpoint: Endpoint
  accounts: StoreAccounts
  vendorPin: string
  caller: Caller
  args: Record<string, unknown>
}

interface DatabaseFunction {
  required: string[]
  optional?: string[]
  run(call: Call): Promise<unknown>
}

const FUNCTIONS = new Map<string, DatabaseFunction>([
  ['store_login', { required: ['p_store_id', 'p_pin'], optional: ['p_device_id'], run: logStoreIn }],
  ['store_refresh', { required: ['p_refresh_token', 'p_device_id'], run: refreshStore }],
  ['vendor_login', { required: ['p_pin'], run: logVendorIn }],
  ['verify_store_pin', { required: ['p_store_id', 'p_pin'], run: verifyStorePin }],
  ['verify_employee_pin', { required: ['p_nik', 'p_pin'], run: verifyEmployeePin }],
  ['set_store_pin', { required: ['p_store_id', 'p_pin', 'p_phone'], run: setStorePin }],
  ['apply_stock_delta', { required: ['p_store_id', 'p_deltas'], run: applyStockDelta }],
])

export function callFunction(name: string, call: Call): Promise<unknown> {
  const given = Object.keys(call.args)
  const called = FUNCTIONS.get(name)
  const known = [...(called?.required ?? []), ...(called?.optional ?? [])]
  // Both must hold: no required name is missing and no unknown one is given. store_login with
  // p_pin alone lacks p_store_id and is answered like an unknown function.
  const fits =
    called?.required.every((parameter) => given.includes(parameter)) && given.every((arg) => known.includes(arg))
  if (called && fits) return called.run(call)
  const signature = `public.${name}(${given.sort().join(', ')})`
  // Thrown at once and not as a rejected promise, since this function is not async; a try has to
  // enclose the call itself.
  throw new ApiError(404, 'PGRST202', `Could not find the function ${signature} in the schema cache`)
}

async function logStoreIn({ endpoint, accounts, args }: Call) {
  const found = await accounts.find(asText(args.p_store_id))
  if (found.length === 0) return { success: false, message: 'Toko tidak ditemukan.' }
  // One text may find several stores, and the PIN picks the first that it fits. Taking pin_hash
  // out here keeps it out of the reply.
  for (const { pin_hash, ...account } of found) {
    if (!(await pinMatchesHash(asText(args.p_pin), pin_hash))) continue
    const session = await openSession(endpoint, account.store_id, asText(args.p_device_id))
    await accounts.noteLogin(account.store_id)
    return { success: true, ...account, ...session }
  }
  return { success: false, message: 'PIN Toko salah.' }
}

async function refreshStore({ endpoint, args }: Call) {
  const session = await renewSession(endpoint, asText(args.p_refresh_token), asText(args.p_device_id))
  return { success: session !== undefined, ...session }
}

async function logVendorIn({ endpoint, vendorPin, args }: Call) {
  if (!vendorPin || !sameSecret(asText(args.p_pin), vendorPin)) return { success: false }
  const { token } = await endpoint.tokens.issue('vendor')
  return { success: true, jwt: token, token }
}

async function verifyStorePin({ accounts, args }: Call) {
  const [account] = await accounts.find(asText(args.p_store_id))
  return { success: await pinMatchesHash(asText(args.p_pin), account?.pin_hash ?? null) }
}

async function verifyEmployeePin({ endpoint, caller, args }: Call) {
  // The store comes from the caller and not from the arguments, so a staff PIN counts only where
  // the caller is signed in.
  const { rows } = await endpoint.runAs(caller, (tx) =>
    tx.query<{ pin: string | null }>('select pin from employees where store_id = $1 and nik = $2 and is_active', [
      caller.storeId,
      asText(args.p_nik),
    ]),
  )
  const pin = rows[0]?.pin?.trim()
  // A missing or blank stored PIN fails here, before sameSecret could match it with an empty
  // p_pin.
  return { success: Boolean(pin) && sameSecret(asText(args.p_pin), pin ?? '') }
}

async function setStorePin({ accounts, caller, args }: Call) {
  const storeId = requireOwnStore('set_store_pin', caller, args)
  const pin = asText(args.p_pin)
  if (pin.length < 4) return { success: false, message: 'PIN Toko minimal 4 digit.' }
  await accounts.setPin(storeId, pin, { phone: asText(args.p_phone), deviceId: caller.deviceId })
  return { success: true }
}

/** Adds up in one step what the tills sold; nothing is cut off at 0, or a later delta would go wrong. */
async function applyStockDelta({ endpoint, caller, args }: Call) {
  const storeId = requireOwnStore('apply_stock_delta', caller, args)
  // Deltas are summed by id first, because an update joined to several rows takes only one of
  // them. With a stock of 5, -8 and 1 become -7 and leave -2. Unknown ids and products of other
  // stores join nothing and are missing from the result.
  const { rows } = await endpoint.runAs(caller, (tx) =>
    tx.query(
      `with deltas as (
         select id, sum(delta) as delta from json_to_recordset($2::json) as sent(id text, delta numeric) group by id)
       update products set stock = stock + deltas.delta, updated_at = clock_timestamp()
       from deltas where products.id = deltas.id and store_id = $1
       returning products.id, stock::float`,
      [storeId, JSON.stringify(asList(args.p_deltas))],
    ),
  )
  return rows
}

function requireOwnStore(name: string, { role, storeId }: Caller, { p_store_id }: Call['args']): string {
  // The id may come in any letter case; the caller's own spelling is what goes on into the
  // queries.
  if (role === 'store' && asText(p_store_id).toUpperCase() === storeId) return storeId
  throw permissionDenied(role, 'function', name)
}
