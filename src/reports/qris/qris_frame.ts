import { sanitizeImageUrl } from '../../domain/index.js'
import { setShown } from '../../shell/page_elements.js'

/** Shows the picture in its frame, or the placeholder when there is none that may be shown. */
export function showInFrame(image: HTMLElement, placeholder: HTMLElement, source: unknown): void {
  const address = sanitizeImageUrl(source)
  if (address) image.setAttribute('src', address)
  else image.removeAttribute('src')
  setShown(image, address !== '')
  setShown(placeholder, address === '')
}
