import { type SafeHtml, safeHtml } from '../../../domain/index.js'
import { attributes } from '../../../markup/attributes.js'
import { icon } from '../../../markup/icons.js'

/** Shows where to hold the barcode. */
export function scanGuide(boxId?: string, frameId?: string): SafeHtml {
  return safeHtml`<div${attributes({ id: boxId })} class="scan-guide">
    <div${attributes({ id: frameId })}></div><span>Arahkan Barcode Kemasan ke Area Ini</span>
  </div>`
}

/** Lies over the picture until the camera runs. */
export function cameraCover(id: string, text: string): SafeHtml {
  return safeHtml`<div id="${id}" class="camera-cover">${icon('camera')}<span>${text}</span></div>`
}
