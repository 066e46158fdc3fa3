import { onTestFinished, vi } from 'vitest'
import { element } from './user.js'

/** Picks a file in a file field, as the device's chooser does. */
export function chooseFile(field: string, file: File): void {
  const chosen = new DataTransfer()
  chosen.items.add(file)
  Object.assign(element(field), { files: chosen.files }).dispatchEvent(new Event('change', { bubbles: true }))
}

/** A transparent PNG of this size. */
export async function pictureFile(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')
  return new File([await canvas.convertToBlob()], 'foto.png', { type: 'image/png' })
}

/** Keeps the files that the page hands to the browser, in place of saving them. `next` waits for one more. */
export function catchDownloads(): { files: File[]; next(): Promise<File> } {
  const files: File[] = []
  const addresses = vi.spyOn(URL, 'createObjectURL')
  const link = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    const content = addresses.mock.lastCall?.[0]
    if (content instanceof Blob) files.push(new File([content], this.download, { type: content.type }))
  })
  onTestFinished(() => {
    addresses.mockRestore()
    link.mockRestore()
  })
  let taken = 0
  const next = () => {
    const index = taken++
    return vi.waitUntil(() => files[index], { timeout: 60_000, interval: 10 })
  }
  return { files, next }
}
