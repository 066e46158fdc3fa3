/*
 * Carries an employee's data into a form and back out, for two forms whose element ids are handed
 * to the constructor. `show` fills the fields, choosing a role resets the switches to that role,
 * and `read` collects what is there by then. The page holds the values in between; an object keeps
 * nothing but its ids. Nothing is validated or stored here.
 */
import {
  type EmployeePermissions,
  type EmployeeRecord,
  getDefaultPermissionsByRole,
  USER_ROLES,
} from '../../domain/index.js'
import { byId, isChecked, readText, setPressed, writeFields } from '../../shell/page_elements.js'
import { generateNextNik } from './employee_list.js'
import { type EmployeeForm, SWITCHED_RIGHTS } from './employee_rules.js'

/**
 * Taken from the list itself, so a right added there does not compile until `#switch` has an id
 * for it.
 */
type SwitchedRight = (typeof SWITCHED_RIGHTS)[number]

interface FormIds {
  /** Stands before `-nik`, `-name`, `-pin` and `-role`. */
  fields: string
  /**
   * Stands before a dash and the name of the switch: `vel-perm` gives `vel-perm-void-retur`.
   */
  switches: string
  /**
   * The end of the id for `canManageEmployees`, the one switch whose name each form supplies
   * itself.
   */
  manageStaffSwitch: string
  /** The attribute in which a role card names its role. */
  roleCard: string
}

/** The fields that the two staff forms have in common. */
export class EmployeeFields {
  readonly #ids: FormIds

  constructor(ids: FormIds) {
    this.#ids = ids
  }

  /** Shows an employee, or the empty form for the next one. A stored PIN is never shown. */
  show(employee?: EmployeeRecord): void {
    const [nik, name, pin] = [this.#field('nik'), this.#field('name'), this.#field('pin')]
    writeFields({ [nik]: employee?.nik ?? generateNextNik(), [name]: employee?.name ?? '', [pin]: '' })
    Object.assign(byId(pin), {
      required: !employee,
      placeholder: employee ? 'Kosongkan jika tidak ubah PIN' : '4-8 angka',
    })
    // Comes before the employee's own rights, because it sets the switches to the defaults of the
    // role. The other way round, a right granted to one person would be lost on the next save.
    this.chooseRole(employee?.role ?? USER_ROLES.KASIR)
    if (employee) this.#showRights(employee)
  }

  read(): EmployeeForm {
    const rights = Object.fromEntries(SWITCHED_RIGHTS.map((right) => [right, isChecked(this.#switch(right))]))
    // One switch answers for two rights, so they cannot be set apart in a form.
    const canVoid = isChecked(this.#switch('canVoidRetur'))
    return {
      nik: readText(this.#field('nik')),
      name: readText(this.#field('name')),
      pin: readText(this.#field('pin')),
      role: readText(this.#field('role')),
      permissions: { ...rights, canVoid, canRetur: canVoid },
    }
  }

  /** A role brings its usual rights. */
  chooseRole(role = readText(this.#field('role')) || USER_ROLES.KASIR): void {
    // `read` takes the role from this field and not from the pressed card.
    writeFields({ [this.#field('role')]: role })
    this.markRoleCard(role)
    this.#showRights(getDefaultPermissionsByRole(role))
  }

  markRoleCard(role: string = USER_ROLES.KASIR): void {
    const { roleCard } = this.#ids
    for (const card of document.querySelectorAll<HTMLElement>(`[${roleCard}]`)) {
      // Only the role is put in capitals, so the attribute has to hold them already. A role
      // without a card leaves all cards unpressed.
      setPressed(card, card.getAttribute(roleCard) === role.toUpperCase())
    }
  }

  #showRights(rights: EmployeePermissions): void {
    writeFields(Object.fromEntries(SWITCHED_RIGHTS.map((right) => [this.#switch(right), rights[right]])))
  }

  #field(name: 'nik' | 'name' | 'pin' | 'role'): string {
    return `${this.#ids.fields}-${name}`
  }

  #switch(right: SwitchedRight): string {
    const names: Record<SwitchedRight, string> = {
      canVoidRetur: 'void-retur',
      canStockOpname: 'so',
      canBlindKlerk: 'klerk',
      canViewFinancials: 'financials',
      canStockMutation: 'lpb',
      canWasteStock: 'waste',
      canManageProducts: 'manage-prod',
      canManageEmployees: this.#ids.manageStaffSwitch,
      canKasbon: 'kasbon',
    }
    return `${this.#ids.switches}-${names[right]}`
  }
}
