import { DIALOG_PAGE } from '../../dialogs/dialog-page'

/** Whether this window is there for a dialog only. */
export const isDialogWindow = location.pathname === `/${DIALOG_PAGE}`
