import { type CompressedImage, compressImageFile } from '../shell/files/image_compression.js'
import { byId, writeFields } from '../shell/page_elements.js'

/** The photo of a product form: its preview, and the hidden field that the save reads. */
export class PhotoField {
  readonly #ids: { preview: string; data: string }
  readonly #maxSide: number
  #shrinking: Blob | undefined

  constructor(ids: { preview: string; data: string }, maxSide: number) {
    this.#ids = ids
    this.#maxSide = maxSide
  }

  show(dataUrl: string, preview: string): void {
    this.#shrinking = undefined
    writeFields({ [this.#ids.data]: dataUrl })
    byId(this.#ids.preview, HTMLImageElement).src = preview
  }

  /** Nothing when the form has moved on to another photo or product meanwhile. A failure keeps the earlier photo. */
  async take(file: Blob): Promise<CompressedImage | undefined> {
    this.#shrinking = file
    const image = await compressImageFile(file, this.#maxSide)
    if (this.#shrinking !== file) return undefined
    this.show(image.dataUrl, image.dataUrl)
    return image
  }
}
