/*
 * Prints the store's QRIS code as a test, on the receipt printer or through the system's print
 * dialog. `printTestQris` looks for a code in what the payment dialog holds, then in the settings,
 * then in the picture. With a code it tries the printer first; the print page follows only in
 * system mode, where a picture without a readable code is enough. `heldQris` is shared with the
 * payment dialog, and a payload decoded while building a slip is kept there.
 */
import { toTrimmedText } from '../../domain/index.js'
import { lookup } from '../../globals.js'
import { toPaperWidth } from '../../printing/escpos/paper.js'
import { EscPosBuilder } from '../../printing/escpos_builder.js'
import { fillPrintPage, openPrintPage } from '../../printing/print_page.js'
import { printerService } from '../../printing/printer_service.js'
import { toast } from '../../shell/notices/toast.js'
import { byId, readText, warn } from '../../shell/page_elements.js'
import { pos } from '../../store/state/pos.js'
import { buildDemonstrationPayload, ownNmid, PLACEHOLDER_NMID, parseEmvCoQris } from '../qris/emv_qris.js'
import { qrisCard } from '../qris/qris_card_markup.js'
import { decodeQrisFromImageSource } from '../qris/qris_image.js'
import { toFeedLines } from '../settings/settings_fields.js'
import { heldQris, typedMerchantName } from './payment_dialog.js'

const NAMELESS_STORE = 'TOKO KASIR'

/** Time for the picture to be laid out: the print dialog takes the page as it is. */
const PRINT_DELAY_MS = 150

export async function printTestQris(): Promise<void> {
  const storeName = typedMerchantName() || NAMELESS_STORE
  const picture = heldQris.picture || toTrimmedText(pos.settings.qrisStaticImageUrl)
  // The picture is decoded only when no code is known yet.
  const code = knownCode() || (await decodeQrisFromImageSource(picture))
  const isSystemPrint = printerService.getDriverMode() === 'system'
  if (!code && !picture)
    return warn('QRIS toko belum diisi. Unggah gambar QRIS terlebih dahulu.', 'vel-qris-file-input')
  // A slip is built from the code, so a picture alone is no use to the receipt printer. The
  // system's print page can show the picture itself.
  if (!code && !isSystemPrint) return warn('Kode pada gambar QRIS tidak terbaca. Unggah gambar yang lebih jelas.')
  // A typed NMID wins over the one inside the code; the dash is for the case that neither gives
  // one.
  const nmid = ownNmid(readText('vel-qris-nmid')) || parseEmvCoQris(code).nmid || '-'
  if (code && (await sendSlip(storeName, nmid, code))) return toast('✅ Struk QRIS berhasil dikirim ke printer!')
  // Outside system mode a failed slip ends here, without opening a print page.
  if (!isSystemPrint) return
  // A store may have a code and no picture; the image in the dialog's preview is then printed.
  preparePrintableQrisDom(storeName, nmid, picture || byId('vel-qris-preview-img').getAttribute('src'))
  setTimeout(openPrintPage, PRINT_DELAY_MS)
}

export async function buildQrisSlipEscPosBytes(
  storeName: string,
  nmid: string,
  imageSource?: unknown,
  payload: string | null = null,
): Promise<Uint8Array> {
  const known = payload || knownCode()
  // With a known code this parses an empty text, so the name and NMID passed by the caller are
  // used. Otherwise those read from the picture come first.
  const read = parseEmvCoQris(known ? '' : await decodeQrisFromImageSource(imageSource))
  // Kept for the next call of `knownCode`. The condition stops a picture that can't be read from
  // wiping a payload already held.
  if (read.qrisString) heldQris.payload = read.qrisString
  const [name, id] = [read.merchantName || storeName || NAMELESS_STORE, read.nmid || nmid || PLACEHOLDER_NMID]
  // The demonstration code is reached only when nothing else was found. `printTestQris` never gets
  // that far, since it passes a code.
  const code = known || read.qrisString || buildDemonstrationPayload(id, name)
  const { paperWidth = '', printerFeedLines } = pos.settings
  return EscPosBuilder.buildQrisReceipt(name, id, code, toPaperWidth(paperWidth), toFeedLines(printerFeedLines))
}

export function preparePrintableQrisDom(storeName: string, nmid: string, imageSource?: unknown): void {
  fillPrintPage(qrisCard(storeName, nmid, imageSource))
}

function knownCode(): string {
  return heldQris.payload || toTrimmedText(pos.settings.qrisString)
}

async function sendSlip(storeName: string, nmid: string, code: string): Promise<boolean> {
  const send = lookup('sendBytesToPrinter') ?? printerService.sendBytesToPrinter
  try {
    const bytes = await buildQrisSlipEscPosBytes(storeName, nmid, null, code)
    return await send(bytes, { id: `qris_${Date.now()}`, title: 'Struk QRIS Toko', type: 'qris' })
  } catch (error) {
    console.warn('[QRIS Print] Hardware direct print failed, fallback:', error)
    // An error counts as "not sent", which lets `printTestQris` go on to the print page in system
    // mode.
    return false
  }
}
