import { fork } from 'node:child_process'
import type { BrowserCommand } from 'vitest/node'
import type { BackendSettings } from '../../backend/settings.js'

const backends = new Map<string, Promise<BackendSettings>>()

/** Files that run side by side run in different tabs, so a backend for each tab keeps them apart. */
export const backendOfTab: BrowserCommand<[]> = ({ sessionId }) => {
  const backend = backends.get(sessionId) ?? startProcess()
  backends.set(sessionId, backend)
  return backend
}

/** Apart, because the database would hold up the process that serves every other test its modules. */
function startProcess(): Promise<BackendSettings> {
  const child = fork(new URL('backend_process.node.ts', import.meta.url), { execArgv: ['--import', 'tsx'] })
  return new Promise((resolve, reject) => {
    child.once('error', reject)
    child.once('exit', (code) => reject(new Error(`The backend ended with ${code} before it listened.`)))
    child.once('message', (settings: BackendSettings) => {
      child.unref()
      child.channel?.unref()
      resolve(settings)
    })
  })
}
