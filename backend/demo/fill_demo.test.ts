/*
 * Checks the demo tables at clock times from just after midnight to just before the next: the
 * daily tables have rows of today, no row is created in the future, and no table repeats a key.
 */
import { expect, test } from 'vitest'
import { asRecord } from '../http/json.js'
import { demoTables } from './fill_demo.js'

const DAILY = ['transactions', 'lpb_records', 'repack_logs', 'waste_records', 'expenses', 'attendance']

test.each(['00:05', '03:00', '06:59', '10:30', '23:50'])('filled at %s, the shop has traded today', (time) => {
  const now = new Date(`2026-03-10T${time}:00`)
  const tables = Object.entries(demoTables(now)).map(([name, rows]) => ({ name, rows: rows.map(asRecord) }))
  const having = (test: (rows: Record<string, unknown>[]) => boolean) =>
    tables.filter(({ rows }) => test(rows)).map(({ name }) => name)

  expect(having((rows) => rows.some(({ date }) => date === '2026-03-10'))).toEqual(expect.arrayContaining(DAILY))
  expect(having((rows) => rows.some((row) => new Date(String(row.created_at)) > now))).toEqual([])
  // Rows without an id, such as the employees, are told apart by nik.
  expect(having((rows) => new Set(rows.map(({ id, nik }) => id ?? nik)).size < rows.length)).toEqual([])
})
