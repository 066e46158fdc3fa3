/**
 * When a shift was closed, in milliseconds, for an owner who looks for it by its day: the clock of a till may be a year
 * off, by chance or by intent. A closing is no older than the last sale that it counts, and never of tomorrow.
 */
export function closingTime(
  madeAt: number,
  countedSales: readonly number[],
  { device, server }: { device: number; server: number },
): number {
  // What is dated ahead of this clock was dated by another one.
  const byServer = madeAt > device ? madeAt : madeAt + server - device
  // A sale from tomorrow tells only that the clock was ahead when it was made.
  const sales = countedSales.filter((soldAt) => soldAt <= server)
  return Math.min(
    server,
    sales.reduce((last, soldAt) => Math.max(last, soldAt), byServer),
  )
}
