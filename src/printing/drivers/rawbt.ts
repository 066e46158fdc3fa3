import { toast } from '../../shell/notices/toast.js'

const HAND_OFF = 'rawbt:data:application/octet-stream;base64,'

/** Android passes the address to the RawBT app. Nothing tells whether the app took it. */
export function printViaRawBT(bytes: Uint8Array): void {
  location.href = HAND_OFF + btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
  toast('Mengirim data struk ke aplikasi RawBT...', 'info')
}
