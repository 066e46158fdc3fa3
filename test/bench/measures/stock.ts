/*
 * Walks through three stock windows in one go and times their slow moments: opening the count
 * sheet, typing a count, saving a receipt of 100 lines, and opening and filtering the repack
 * workbench. The windows are closed again outside the timing, which leaves the till ready for the
 * next run.
 */
import { inPage } from '../../journeys/support/till.js'
import { measure } from '../measure.js'

export const stock = measure(
  {
    'the count sheet of the whole store opens': { under: 100 },
    'a typed count is in its row': { under: 16 },
    'a receipt of 100 lines is saved': { under: 100 },
    'the repack workbench opens': { under: 50 },
    'a first letter filters its list': {},
  },
  ({ till }) =>
    inPage(till, async (app) => {
      const { pos } = app
      const opening = await timeWork(app.executeOpenStockOpnameModal)
      // The id of the sheet's first row, or an empty string if the sheet shows none.
      const firstRow = document.querySelector('[data-counted]')?.getAttribute('data-counted') ?? ''
      // Its row doesn't wait for the other tills' news.
      const counting = await timeWork(() => void app.onSoCountChange(firstRow, 9999))
      app.closeStockOpnameModal()

      app.executeOpenMutationModal()
      for (const { id } of pos.products.slice(0, 100)) {
        app.selectLpbProduct(id)
        app.addLpbDraftItem()
      }
      // The name is written straight into the field before the receipt is saved. Without the
      // field, the assignment goes to a throwaway object.
      Object.assign(document.getElementById('legacy-lpb-supplier-name') ?? {}, { value: 'CV Ukur' })
      const saving = await timeWork(async () => {
        await app.processSaveLpbDocument(false)
        // Lines still in the draft after saving mean that the receipt wasn't taken.
        return app.activeLpbDraft.items.length > 0 && { error: 'The receipt was refused.' }
      })
      app.closeMutationModal()

      const workbench = await timeWork(() => app.executeOpenRepackModal())
      const filtering = await timeWork(() => app.filterRepackProducts('source', 'a'))
      app.closeRepackModal()
      return {
        'the count sheet of the whole store opens': opening.painted,
        'a typed count is in its row': counting.took,
        'a receipt of 100 lines is saved': saving.took,
        'the repack workbench opens': workbench.painted,
        'a first letter filters its list': filtering.painted,
      }
    }),
)
