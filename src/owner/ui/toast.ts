import { drawToast, type ToastType, toastDuration } from '../../shell/notices/toast.js'
import { optional } from '../../shell/page_elements.js'

/** Takes the place of the till's on this page. A tap anywhere on it sends it away. */
export function showToast(message: unknown, type: ToastType | string = 'success', durationMs?: unknown): void {
  const host = optional('owner-toast-container')
  if (!host) return
  const { notice, leave } = drawToast(host, message, type, toastDuration(type, durationMs))
  notice.addEventListener('click', leave)
}
