/*
 * Checks on a real temporary folder that reopening a database restores a missing change trigger.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { Database } from './database.js'

test('a data folder of an earlier version gets the live changes that it lacks', async () => {
  const parent = mkdtempSync(join(tmpdir(), 'velmoran-data-'))
  onTestFinished(() => rmSync(parent, { recursive: true }))
  const folder = join(parent, 'database')
  const liveTables = (database: Database) =>
    database.transaction(async (tx) => {
      // Counts the triggers of both endpoint schemas together.
      const { rows } = await tx.query(`select tgrelid::regclass from pg_trigger where tgname = 'record_change'`)
      return rows.length
    })
  const first = await Database.open(folder)
  const all = await liveTables(first)
  // Imitates the older folder: 29 of the 30 triggers remain, so the second count reaches 30 only
  // if opening puts this one back.
  await first.transaction((tx) => tx.exec('drop trigger record_change on "primary".kasbon_payments'))
  await first.close()

  const second = await Database.open(folder)
  expect([all, await liveTables(second)]).toEqual([30, 30])
  await second.close()
})
