import { inPage } from '../../journeys/support/till.js'
import { measure } from '../measure.js'

export const stock = measure(
  {
    'the count sheet of the whole store opens': { under: 100 },
    'a typed count is in its row': { under: 16 },
    'a receipt of 100 lines is saved': { under: 100 },
  },
  ({ till }) =>
    inPage(till, async (app) => {
      const { pos } = app
      const opening = await timeWork(app.executeOpenStockOpnameModal)
      const firstRow = document.querySelector('[data-counted]')?.getAttribute('data-counted') ?? ''
      const counting = await timeWork(() => app.onSoCountChange(firstRow, 9999))
      app.closeStockOpnameModal()

      app.executeOpenMutationModal()
      for (const { id } of pos.products.slice(0, 100)) {
        app.selectLpbProduct(id)
        app.addLpbDraftItem()
      }
      Object.assign(document.getElementById('legacy-lpb-supplier-name') ?? {}, { value: 'CV Ukur' })
      const saving = await timeWork(async () => {
        await app.processSaveLpbDocument(false)
        return app.activeLpbDraft.items.length > 0 && { error: 'The receipt was refused.' }
      })
      app.closeMutationModal()
      return {
        'the count sheet of the whole store opens': opening.painted,
        'a typed count is in its row': counting.took,
        'a receipt of 100 lines is saved': saving.took,
      }
    }),
)
