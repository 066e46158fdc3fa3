import { readFile } from 'node:fs/promises'
import type { Endpoint } from '../database/endpoint.js'
import { type Handler, json } from '../http/http.js'
import { demoBackup } from './demo_backup.js'
import { OWNER, SHOP } from './shop.js'

export const DEMO_PATH = '/demo'

/** A page that signs a browser in to the demo shop, gives it what no sync brings, and goes on to the till. */
export function demoEntrance(primary: Endpoint): Handler {
  return async ({ path }) => {
    if (path === `${DEMO_PATH}/shop.json`)
      return json(200, { shop: SHOP, owner: OWNER, backup: await demoBackup(primary) })
    const body = await readFile(new URL('entrance.html', import.meta.url))
    return { status: 200, headers: { 'content-type': 'text/html; charset=utf-8' }, body }
  }
}
