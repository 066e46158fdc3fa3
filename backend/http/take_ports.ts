import { once } from 'node:events'
import type { Server } from 'node:http'
import type { BackendSettings } from '../settings.js'

const HOST = '127.0.0.1'

/** The mirror gets the port after the primary's. Ports are tried by taking them: others may start at the same moment. */
export async function takePorts(
  primary: Server,
  mirror: Server,
  port: number,
  orNext: boolean,
): Promise<Pick<BackendSettings, 'primaryUrl' | 'mirrorUrl'>> {
  try {
    return { primaryUrl: await listen(primary, port), mirrorUrl: await listen(mirror, port && port + 1) }
  } catch (error) {
    if (!orNext || !isPortTaken(error)) throw error
    primary.close()
    return takePorts(primary, mirror, port + 1, orNext)
  }
}

async function listen(server: Server, port: number): Promise<string> {
  server.listen(port, HOST)
  await once(server, 'listening')
  const address = server.address()
  return `http://${HOST}:${typeof address === 'object' ? address?.port : port}`
}

/** Windows calls a port that it keeps for itself forbidden. */
function isPortTaken(error: unknown): boolean {
  return error instanceof Error && 'code' in error && (error.code === 'EADDRINUSE' || error.code === 'EACCES')
}
