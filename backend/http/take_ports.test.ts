/*
 * Checks that servers racing for the same ports end up on separate neighbouring pairs, and that
 * without leave to move on a taken port is an error.
 */
import { createServer, type Server } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { takePorts } from './take_ports.js'

function twoServers(): [Server, Server] {
  const servers: [Server, Server] = [createServer(), createServer()]
  onTestFinished(() => {
    for (const server of servers) server.close()
  })
  return servers
}

test('servers that start at the same moment take ports of their own, unless they were given one', async () => {
  const first = await takePorts(...twoServers(), 0, false)
  const port = Number(new URL(first.primaryUrl).port)
  // The first pair still holds this port, so all three start on a taken one and must move up
  // together.
  const others = await Promise.all([1, 2, 3].map(() => takePorts(...twoServers(), port, true)))
  const ports = others.map(({ primaryUrl, mirrorUrl }) =>
    [primaryUrl, mirrorUrl].map((url) => Number(new URL(url).port)),
  )
  expect(new Set(ports.flat()).size).toBe(6)
  for (const [primary = 0, mirror] of ports) expect(mirror).toBe(primary + 1)
  await expect(takePorts(...twoServers(), port, false)).rejects.toThrow('EADDRINUSE')
})
