/*
 * Puts the login, signup, OTP and PIN recovery layers into one dialog, so that moving between them
 * switches layers inside it instead of opening another dialog.
 */
import { safeHtml } from '../../../domain/index.js'
import { iconButton } from '../../../markup/controls.js'
import { dialog } from '../../../markup/dialog.js'
import { icon } from '../../../markup/icons.js'
import { loginLayer } from './login_layer.js'
import { otpLayer } from './otp_layer.js'
import { pinRecoveryLayer } from './pin_recovery_layer.js'
import { signupLayer } from './signup_layer.js'

/**
 * Other dialogs at 99999, such as the duplicate tab notice, come later in the page and so lie
 * above this one. The ✕ is in the markup from the start but hidden.
 */
export const storeLoginDialog = dialog({
  id: 'modal-activation-lock',
  layer: 99999,
  guard: 'gate',
  noPrint: true,
  class: 'stand-alone',
  emblem: icon('store'),
  title: 'Velmoran Duzud',
  subtitle: 'Aktivasi akun toko dan masuk kasir',
  headerActions: iconButton('close', 'Tutup', {
    id: 'btn-close-store-login',
    hidden: true,
    click: 'close-store-login-modal',
  }),
  body: safeHtml`${loginLayer}${signupLayer}${otpLayer}${pinRecoveryLayer}`,
  footer: safeHtml`VELMORAN DUZUD • SECURE CLOUD GATEWAY`,
})
