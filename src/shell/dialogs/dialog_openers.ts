/** The menu entries that run something instead of opening a dialog. */
export type MenuAction = 'batch-print-shelf' | 'export-excel' | 'about-app' | 'store-account'

/** Told whether a supervisor has approved it for an employee without the right. */
export type MenuOpener = (supervisorAuthorized: boolean) => unknown

const openers = new Map<string, MenuOpener>()

/** Fills a dialog that the menu or a key has just shown; a dialog without an opener is shown as it is. */
export function registerDialogOpener(modalId: string, open: MenuOpener): void {
  openers.set(modalId, open)
}

export function registerMenuAction(actionId: MenuAction, run: MenuOpener): void {
  openers.set(actionId, run)
}

export function openerFor(id: string): MenuOpener | undefined {
  return openers.get(id)
}
