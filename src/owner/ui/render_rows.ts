import type { SafeHtml } from '../../domain/index.js'
import { byId, renderInto } from '../../shell/page_elements.js'

/** Draws the rows of a list anew. The control that had the focus has it again, wherever its record stands now. */
export function renderRows(bodyId: string, rows: SafeHtml): void {
  const body = byId(bodyId)
  const focused = [...body.querySelectorAll<HTMLElement>(':focus')].map(nameOf)[0]
  renderInto(body, rows)
  if (focused === undefined) return
  const controls = [...body.querySelectorAll<HTMLElement>('button, a')]
  controls.find((control) => nameOf(control) === focused)?.focus({ preventScroll: true })
}

/** The last of a control's data names its record, and a link has its address. */
function nameOf({ dataset, attributes }: HTMLElement): string {
  return [dataset.ownerAction, attributes.getNamedItem('href')?.value, Object.values(dataset).at(-1)].join()
}
