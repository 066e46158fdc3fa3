import { withDraft } from './drafts.js'

/** The menu entries that run something instead of opening a dialog. */
export type MenuAction = 'batch-print-shelf' | 'export-excel' | 'about-app' | 'store-account'

/** Told whether a supervisor has approved it for an employee without the right. */
export type MenuOpener = (supervisorAuthorized: boolean) => unknown

const openers = new Map<string, MenuOpener>()

/**
 * Fills a dialog that the menu or a key has just shown; a dialog without an opener is shown as it is. What the user has
 * typed into the `form`, which is the dialog or a part of it, stays there until it is saved or given up.
 */
export function registerDialogOpener(modalId: string, open: MenuOpener, form?: string): void {
  openers.set(modalId, form ? withDraft(form, open) : open)
}

export function registerMenuAction(actionId: MenuAction, run: MenuOpener): void {
  openers.set(actionId, run)
}

export function openerFor(id: string): MenuOpener | undefined {
  return openers.get(id)
}
