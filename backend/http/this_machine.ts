import type { IncomingHttpHeaders } from 'node:http'

export function isOnThisMachine(address: string): boolean {
  return URL.canParse(address) && ['127.0.0.1', 'localhost'].includes(new URL(address).hostname)
}

/** A browser lets any site call this machine: `Origin` gives the site away, `Host` one that points its name here. */
export function comesFromThisMachine({ host = '', origin }: IncomingHttpHeaders): boolean {
  return isOnThisMachine(`http://${host}`) && (origin === undefined || isOnThisMachine(origin))
}
