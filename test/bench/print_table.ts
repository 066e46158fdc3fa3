import type { Aim, Measure } from './measure.js'

export type Figures = Record<string, number>

/** Below a quarter of a frame, a ratio tells more of the machine's other work than of the shop's size. */
const NOISE_MS = 4

/** A row for each figure, a column for each shop. The aims in milliseconds hold for a processor that isn't slowed. */
export function printTable(
  measures: readonly Measure[],
  columns: ReadonlyMap<string, Figures>,
  { runs, slowdown }: { runs: number; slowdown: number },
): void {
  const rows = measures
    .flatMap(({ figures }) => Object.entries(figures))
    .map(([name, { under, growth }]) => {
      const aim = { ...(under && slowdown === 1 && { under }), ...(growth && { growth }) }
      const times = Object.fromEntries([...columns].map(([shop, figures]) => [shop, figures[name] ?? Number.NaN]))
      return [
        name,
        ...Object.values(times).map((time) => (Number.isNaN(time) ? '-' : time.toFixed(1))),
        describe(aim),
        misses(aim, times),
      ]
    })
  const table = [['', ...columns.keys(), 'aim', ''], ...rows]
  const widthOf = (column: number) => Math.max(...table.map((row) => row[column]?.length ?? 0))
  const pad = (cell: string, column: number) =>
    column > 0 && column <= columns.size ? cell.padStart(widthOf(column)) : cell.padEnd(widthOf(column))
  console.log(`\nMilliseconds, medians of ${runs} runs${slowdown > 1 ? `, processor slowed ${slowdown} times` : ''}`)
  for (const row of table) console.log(row.map(pad).join('   ').trimEnd())
}

function describe({ under, growth }: Aim): string {
  return [under && `< ${under}`, growth && `≤ ${growth} × small`].filter(Boolean).join(', ')
}

function misses({ under = Number.POSITIVE_INFINITY, growth = Number.POSITIVE_INFINITY }: Aim, times: Figures): string {
  const { small = 0, large = 0 } = times
  const isMet =
    Object.values(times).every((time) => Number.isNaN(time) || time < under) &&
    large <= growth * Math.max(small, NOISE_MS)
  return isMet ? '' : 'MISSED'
}
