/*
 * Command-line entry of the server: reads the options, starts the backend, prints its addresses
 * and, with --demo, fills a demo shop and lists its staff. A failure on the way ends the process
 * with code 1 and just the message.
 */
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { DEMO_PATH } from './demo/entrance.js'
import { type Backend, startBackend } from './server.js'

const USUAL_PORT = 4173

try {
  await start()
} catch (error) {
  // A busy port or a locked folder is no fault of the program: its message says enough.
  console.error(error instanceof Error ? error.message : error)
  process.exit(1)
}

async function start(): Promise<void> {
  const { values: given } = parseArgs({
    options: { port: { type: 'string' }, data: { type: 'string' }, demo: { type: 'boolean' } },
  })
  const dataFolder = given.data ?? fileURLToPath(new URL('../.data', import.meta.url))
  // Without a given port the server may move up from 4173 when that is taken; a port that was
  // asked for is used or fails.
  const backend = await startBackend({
    dataFolder,
    port: given.port ? Number(given.port) : USUAL_PORT,
    orNextPort: !given.port,
    vendorPin: process.env.VELMORAN_VENDOR_PIN ?? '',
    onCodeSent: (recipient, code) => console.log(`Code for ${recipient}: ${code}`),
  })
  // Each signal is handled once, so a second Ctrl+C ends the process at once if closing hangs.
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => backend.close())

  console.log(`
  Till         ${backend.settings.primaryUrl}
  Owner page   ${backend.settings.primaryUrl}/owner
  Data         ${dataFolder}

  A new shop: open the till, choose "Daftar Sekarang", then "Daftar dengan Google". Any e-mail address will do;
  the code that the page asks for is printed here. Then sign in as NIK 1000, with the shop's PIN.
`)
  if (given.demo) await showDemo(backend)
}

async function showDemo({ fillDemo, settings }: Backend): Promise<void> {
  const { name, id, phone, pin, staff } = await fillDemo()
  console.log(`  Demo         ${settings.primaryUrl}${DEMO_PATH}   (signs in as the owner, and brings the till its past)

  ${name}: the store is ${id} or ${phone} with PIN ${pin}. Its staff:`)
  for (const clerk of staff) console.log(`    ${clerk.nik}  PIN ${clerk.pin}  ${clerk.name} (${clerk.role})`)
}
