/*
 * Switches full screen on or off, and changes the icon only once the browser has done it.
 */
import { writeText } from '../../shell/page_elements.js'

export async function toggleFullScreen(): Promise<void> {
  if (!document.fullscreenEnabled) return
  // Read before the switch, which changes `fullscreenElement`.
  const isLeaving = document.fullscreenElement !== null
  try {
    await (isLeaving ? document.exitFullscreen() : document.documentElement.requestFullscreen())
    writeText('fullscreen-icon', isLeaving ? '⛶' : '🗗')
  } catch (error) {
    console.warn(isLeaving ? 'Fullscreen exit error:' : 'Fullscreen request error:', error)
  }
}
