import type { SafeHtml } from '../../domain/index.js'
import { escposToSheet } from '../escpos/escpos_sheet.js'
import { fillPrintPage, openPrintPage } from '../print_page.js'
import { printerService } from '../printer_service.js'
import { closingSlip } from './record_slips.js'

/** The report of a shift closing as it comes out of the printer, for the screen. */
export function closingSheet(closing: object, paper = '58mm'): SafeHtml {
  return escposToSheet(closingSlip(closing, paper), paper)
}

/** Through the system's dialog, whatever printer is chosen. */
export function printClosingSheet(closing: object): void {
  fillPrintPage(closingSheet(closing, printerService.getPaperWidth()))
  openPrintPage()
}
