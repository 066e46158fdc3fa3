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
