import { optional } from '../../shell/page_elements.js'

/** Makes entry points of a dialog's operations that do nothing on a page without that dialog. */
export function whereMounted(dialog: string) {
  return <Args extends unknown[], Result>(operation: (...args: Args) => Result) =>
    (...args: Args): Result | undefined =>
      optional(dialog) ? operation(...args) : undefined
}
