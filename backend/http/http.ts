import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http'
import { comesFromThisMachine } from './this_machine.js'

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

/** The most that a request's body or a socket's message may hold. */
export const MAX_BYTES = 16 * 1024 * 1024

const CORS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, PATCH, DELETE, OPTIONS',
  'access-control-expose-headers': 'date',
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
    if (!comesFromThisMachine(incoming.headers)) return outgoing.writeHead(403).end()
    const reply = await answer(incoming, handler)
    if (!reply) return cut(outgoing)
    return outgoing.writeHead(reply.status, { ...CORS, ...reply.headers }).end(reply.body)
  }
}

async function answer(incoming: IncomingMessage, handler: Handler): Promise<Reply | undefined> {
  const { method = 'GET', headers } = incoming
  if (method === 'OPTIONS') return { status: 204 }
  try {
    const { pathname: path, searchParams: query } = new URL(`http://localhost${incoming.url}`)
    const body = await readBody(incoming)
    if (body === undefined) return json(413, { message: 'Request body too large' })
    return await handler({ method, path, query, headers, body })
  } catch (error) {
    console.error(`${method} ${incoming.url}`, error)
    return json(500, { message: 'Internal server error' })
  }
}

/** Answers nothing as soon as the body is too large; its rest is thrown away, so that the sender gets to hear why. */
async function readBody(incoming: IncomingMessage): Promise<string | undefined> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of incoming.iterator({ destroyOnReturn: false })) {
    size += chunk.length
    if (size > MAX_BYTES) break
    chunks.push(chunk)
  }
  incoming.resume()
  return size > MAX_BYTES ? undefined : new TextDecoder().decode(Buffer.concat(chunks))
}

/** Chromium repeats a request whose kept-alive connection ends in silence, but not one that ends in noise. */
function cut({ socket }: ServerResponse): void {
  socket?.end('no answer\r\n\r\n')
}
