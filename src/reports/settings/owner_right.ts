import { type Guard, hasRight, withRight } from '../../shell/rights.js'

/* Whoever may manage the staff may set how the shop sells. */

export function hasOwnerRight(): boolean {
  return hasRight('MANAGE_EMPLOYEES')
}

export function withOwnerRight(texts: Omit<Guard, 'action'>, run: () => unknown): Promise<void> {
  return withRight({ action: 'MANAGE_EMPLOYEES', ...texts }, run)
}
