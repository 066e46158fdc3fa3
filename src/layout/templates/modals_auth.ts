import { joinSafeHtml } from '../../domain/index.js'
import { aboutDialog } from './auth/about.js'
import { duplicateTabDialog } from './auth/duplicate_tab.js'
import { employeeFormDialog } from './auth/employee_form.js'
import { employeeLoginDialog } from './auth/employee_login.js'
import { exitDialog, exitedScreen } from './auth/exit.js'
import { firstTimeSetupDialog } from './auth/first_time_setup.js'
import { printableReceiptHost, printSpoolerHost, toastHost } from './auth/hosts.js'
import { memberPickerDialog } from './auth/member_picker.js'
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
