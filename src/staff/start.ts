import { onOverlayHidden } from '../shell/overlays.js'
import { forgetSupervisorRequest } from './approval/supervisor_dialog.js'

/** Runs once the till is mounted: the place for this folder's dialog openers, overlay clean-ups and listeners. */
export function startStaff(): void {
  onOverlayHidden('modal-supervisor-auth', forgetSupervisorRequest)
}
