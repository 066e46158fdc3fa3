/*
 * Brings the store's employee rows into this till's list and keeps the signed-in user in step with
 * them. The rows are merged with the local list and cut down to those that differ from it. Only
 * after these are saved, without being marked as unsent, do the login list, the current user and
 * the menu permissions follow.
 */
import { callGlobal, refreshScreens } from '../../globals.js'
import { haveSameContent } from '../../store/disk/writing/record_change.js'
import { pos } from '../../store/state/pos.js'
import type { SyncLink } from '../cycle/sync_link.js'
import { isDirty } from '../pending/unsent.js'
import { mergeCloudEmployees } from './merge_rules.js'
import { readPages } from './read_pages.js'

/* Neither list of columns has the PIN. The short one is for older backends. */
const EMPLOYEE_COLUMNS =
  'store_id,nik,name,role,shift,can_void,can_retur,can_so,can_financials,can_blind_klerk,can_stock_mutation,can_waste_stock,can_manage_products,can_manage_employees,can_kasbon,status,is_active,updated_at'
const FEWER_EMPLOYEE_COLUMNS = 'store_id,nik,name,role,shift,can_void,can_retur,can_so,can_financials,status,updated_at'

export async function pullEmployeesFromCloud(link: SyncLink): Promise<void> {
  const read = (select: string) => readPages(link, 'employees', { select, order: 'nik.asc' })
  const first = await read(EMPLOYEE_COLUMNS)
  // Any error of the first read leads to the shorter one, and only a failure of that is raised.
  const { rows, error } = first.error ? await read(FEWER_EMPLOYEE_COLUMNS) : first
  if (error) throw error
  if (!link.isCurrent) return
  const context = { storeId: link.storeId, hasUnsentEdits: isDirty('_employeesDirty') }
  const employees = mergeCloudEmployees(pos.employees, rows, context).filter(
    (employee) => !pos.employees.some((listed) => haveSameContent(listed, employee)),
  )
  if (employees.length === 0 || !(await pos.saveRecords({ employees }, { markDirty: false })).success) return
  refreshScreens('populateLoginEmployeeDropdown')

  const { currentUser } = pos
  // `employees` holds only changed records, so an unchanged user ends here.
  const user = employees.find(({ nik }) => nik === currentUser?.nik)
  if (!user) return
  pos.saveCurrentUser({ ...user, shift: currentUser?.shift || user.shift })
  callGlobal('syncVelMenuPermissions')
}
