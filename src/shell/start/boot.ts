import { renderSafeHtml, safeHtml } from '../../domain/index.js'
import { checkoutDialog } from '../../layout/templates/pos/checkout.js'
import { cashDropDialog } from '../../layout/templates/vel/cash_drop.js'

renderSafeHtml(document.getElementById('modal-container'), safeHtml`${checkoutDialog}${cashDropDialog}`)
