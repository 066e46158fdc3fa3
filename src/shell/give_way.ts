/** Lets the page answer keys and draw, between two pieces of long work. */
export function giveWay(): Promise<void> {
  return new Promise((resume) => setTimeout(resume))
}
