import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

/**
 * Keeps a second server away from a data folder. PGlite would open the files all the same, and the two would destroy
 * them. The system frees the socket when its process dies, however that happens.
 */
export async function lockData(folder: string): Promise<Server> {
  const address = socketAddress(folder)
  if (await isAnswered(address)) throw new Error(`Another server is using ${folder}.`)
  if (process.platform !== 'win32') rmSync(address, { force: true })
  const lock = createServer((socket) => socket.end()).listen(address)
  await once(lock, 'listening')
  return lock.unref()
}

function socketAddress(folder: string): string {
  const name = `velmoran-${createHash('sha256').update(resolve(folder)).digest('hex').slice(0, 16)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
}

async function isAnswered(address: string): Promise<boolean> {
  const socket = connect(address)
  try {
    await once(socket, 'connect')
    return true
  } catch {
    return false
  } finally {
    socket.destroy()
  }
}
