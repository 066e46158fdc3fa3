/*
 * Gathers the kasbon dialog's widget, its class and one-line wrappers under flat names. Each
 * wrapper calls the method on `ledger`, so the method keeps its `this` even when the function is
 * passed around by itself, and its result is handed back.
 */
import { velKasbonModalWidget as ledger, VelKasbonModalWidget } from './kasbon_dialog.js'

export const kasbonGlobals = {
  VelKasbonModalWidget,
  velKasbonModalWidget: ledger,
  openVelKasbonModal: (options?: { supervisorAuthorized?: boolean }) => ledger.openModal(options),
  setVelKasbonFilter: (filter: string) => ledger.setFilter(filter),
  setVelKasbonSearch: (text: string) => ledger.setSearch(text),
  renderVelKasbonModal: () => ledger.render(),
  openVelKasbonPayPanel: (kasbonId: string) => ledger.openPayPanel(kasbonId),
  closeVelKasbonPayPanel: () => ledger.closePayPanel(),
  setVelKasbonPayFull: () => ledger.setPayFullAmount(),
  submitVelKasbonPayment: () => ledger.submitPayment(),
  sendVelKasbonWhatsApp: (kasbonId: string) => ledger.sendWhatsApp(kasbonId),
  printVelKasbonReceipt: (saleId: string) => ledger.printReceipt(saleId),
}
