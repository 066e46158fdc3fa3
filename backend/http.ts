/*
 * Connects a request handler to Node's HTTP server. The listener lets answer read the whole
 * request and call the handler, then writes the reply with the CORS headers. A handler that throws
 * becomes a logged 500 reply, while one that gives undefined has its connection destroyed without
 * a reply.
 */
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'

export interface Request {
  method: string
  path: string
  query: URLSearchParams
  headers: IncomingHttpHeaders
  body: string
}

export interface Reply {
  status: number
  headers?: Record<string, string>
  body?: string | Buffer
}

/** Answers nothing when the connection is to be cut. */
export type Handler = (request: Request) => Promise<Reply | undefined>

const CORS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, PATCH, DELETE, OPTIONS',
  'access-control-allow-headers': 'apikey, authorization, content-type, accept, prefer, x-store-token',
}

export function json(status: number, value: unknown): Reply {
  return jsonText(status, JSON.stringify(value))
}

export function jsonText(status: number, body: string): Reply {
  return { status, headers: { 'content-type': 'application/json; charset=utf-8' }, body }
}

export function redirect(address: URL): Reply {
  return { status: 302, headers: { location: address.href } }
}

/** Turns a handler into a listener of Node's server. */
export function listener(handler: Handler) {
  return async (incoming: IncomingMessage, outgoing: ServerResponse) => {
    const reply = await answer(incoming, handler)
    if (!reply) return outgoing.destroy()
    // The reply's own headers come last, so they win over a CORS header of the same name.
    return outgoing.writeHead(reply.status, { ...CORS, ...reply.headers }).end(reply.body)
  }
}

async function answer(incoming: IncomingMessage, handler: Handler): Promise<Reply | undefined> {
  const { method = 'GET', headers } = incoming
  // A preflight is settled here, before the handler; the listener adds the CORS headers that it
  // asks for.
  if (method === 'OPTIONS') return { status: 204 }
  try {
    // Node gives only the path and query, which URL cannot parse without a base.
    const { pathname: path, searchParams: query } = new URL(`http://localhost${incoming.url}`)
    return await handler({ method, path, query, headers, body: await text(incoming) })
  } catch (error) {
    console.error(`${method} ${incoming.url}`, error)
    return json(500, { message: 'Internal server error' })
  }
}
