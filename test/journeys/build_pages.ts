import { build } from 'vite'

/** The journeys walk through the pages as they are shipped. */
export default async function buildPages() {
  await build({ logLevel: 'warn' })
}
