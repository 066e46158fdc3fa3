/*
 * Puts up to 20 products in the cart with a member, then times the opening of the checkout and the
 * payment up to the receipt, all inside the page. The member is saved before being selected by id,
 * and the exact cash is set before paying.
 */
import { inPage } from '../../journeys/support/till.js'
import { member } from '../../support/samples.js'
import { measure } from '../measure.js'

export const pay = measure(
  {
    'the checkout opens': { under: 50, growth: 1.5 },
    '"pay" to the painted receipt, 20 lines and a member': { under: 100, growth: 1.5 },
    '"pay" holds the page': { under: 50 },
  },
  ({ till }) =>
    inPage(
      till,
      async (app, buyer) => {
        const { pos, posStore } = app
        for (const product of pos.products.filter(({ stock }) => stock > 0).slice(-20)) posStore.addItem(product)
        await pos.saveRecords({ members: [buyer] }, { markDirty: false })
        app.selectMemberForCart(buyer.id)
        const opening = await timeWork(app.openCheckoutModal)
        app.setQuickCash('exact')
        const paying = await timeWork(async () => {
          await app.processPayment()
          // A sale that went through leaves the cart empty, so lines that remain are handed back
          // as an error.
          return posStore.items.length > 0 && { error: 'The sale was refused.' }
        })
        app.closeModal('modal-receipt')
        return {
          'the checkout opens': opening.painted,
          '"pay" to the painted receipt, 20 lines and a member': paying.painted,
          '"pay" holds the page': paying.held,
        }
      },
      member,
    ),
)
