import { joinSafeHtml } from '../../domain/index.js'
import { aboutDialog } from './auth/about.js'
import { employeeFormDialog } from './auth/employee_form.js'
import { employeeLoginDialog } from './auth/employee_login.js'
import { firstTimeSetupDialog } from './auth/first_time_setup.js'
import { memberPickerDialog } from './auth/member_picker.js'
import { printableReceiptHost, printSpoolerHost } from './auth/print_hosts.js'
import { duplicateTabDialog, exitDialog, exitedScreen, toastHost } from './auth/session.js'
import { storeAccountDialog, syncGuardDialog } from './auth/store_account.js'
import { storeLoginDialog } from './auth/store_login.js'
import { supervisorApprovalDialog } from './auth/supervisor_approval.js'
import { welcomeDialog } from './auth/welcome.js'

/** At equal levels the later one lies on top, so the order matters. */
export const authModalsSafeHtml = joinSafeHtml([
  welcomeDialog,
  aboutDialog,
  storeAccountDialog,
  syncGuardDialog,
  storeLoginDialog,
  memberPickerDialog,
  employeeFormDialog,
  firstTimeSetupDialog,
  employeeLoginDialog,
  supervisorApprovalDialog,
  duplicateTabDialog,
  exitDialog,
  exitedScreen,
  printableReceiptHost,
  toastHost,
  printSpoolerHost,
])
