import type { Page } from 'playwright-core'
import type { JourneyBackend } from '../journeys/support/backend.js'
import type { BenchShop } from './shops.js'

export interface Aim {
  /** In milliseconds, in every shop, at the processor's full speed. */
  under?: number
  /** How many times the small shop's figure the large one's may be. */
  growth?: number
}

export interface Bench {
  /** Loaded, with the owner signed in. All measures of a shop share it: leave no dialog open and no cart filled. */
  till: Page
  /** A blank tab of the same device, with the stopwatch and the slowed processor. Close it afterwards. */
  newTab(): Promise<Page>
  shop: BenchShop
  backend: JourneyBackend
}

/** A file in `measures/` exports one or more of these, under any name. */
export interface Measure<Figure extends string = string> {
  figures: Record<Figure, Aim>
  /** Runs several times in each shop, and answers milliseconds; the table shows the medians. */
  run(bench: Bench): Promise<Record<NoInfer<Figure>, number>>
}

export function measure<Figure extends string>(
  figures: Measure<Figure>['figures'],
  run: Measure<Figure>['run'],
): Measure<Figure> {
  return { figures, run }
}
