/*
 * Turns requests under /rest/v1/ into calls of database functions or reads and writes of table
 * rows, for one endpoint. The handler first settles who is calling, does the work for that caller,
 * and turns whatever is thrown on the way into a refusal.
 */
import { identifyCaller } from '../accounts/sessions.js'
import type { StoreAccounts } from '../accounts/store_accounts.js'
import type { Caller } from '../accounts/tokens.js'
import type { Endpoint } from '../database/endpoint.js'
import { type Handler, json, type Reply, type Request } from '../http/http.js'
import { asRecord, parseJson } from '../http/json.js'
import { refusal } from './api_error.js'
import { callFunction } from './functions.js'
import { answerRows } from './rows.js'

export const REST_PATH = '/rest/v1/'

/** The tables and functions of one endpoint. */
export function restApi(endpoint: Endpoint, accounts: StoreAccounts, vendorPin: string): Handler {
  async function answer(request: Request, caller: Caller): Promise<Reply> {
    const name = request.path.slice(REST_PATH.length)
    if (name.startsWith('rpc/')) {
      const args = asRecord(parseJson(request.body))
      return json(200, await callFunction(name.slice(4), { endpoint, accounts, vendorPin, caller, args }))
    }
    return endpoint.runAs(caller, (tx) => answerRows(tx, name, request))
  }

  return async (request) => {
    // Declared outside the try so that the catch can read it: when identify itself throws, the
    // refusal is made for 'anon'.
    let caller: Caller = { role: 'anon', storeId: '' }
    try {
      caller = await identify(endpoint, request)
      // Without this await a rejected answer would slip past the catch.
      return await answer(request, caller)
    } catch (error) {
      return refusal(error, caller.role)
    }
  }
}

async function identify(endpoint: Endpoint, { headers }: Request): Promise<Caller> {
  // The apikey is checked even when a bearer token follows, so a throw here refuses the request
  // whatever the token says.
  const keyHolder = await identifyCaller(endpoint, String(headers.apikey ?? ''))
  const token = /^Bearer (.+)$/i.exec(headers.authorization ?? '')?.[1]
  return token ? identifyCaller(endpoint, token) : keyHolder
}
