import { i18n } from '../../../locales/i18n'
import { machineName } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'

/** Names the window by the machine that it shows. */
export function keepWindowTitle(): void {
  const name = () => {
    document.title = `${machineName(shell.getState())} — Quillfen Terminal`
  }
  shell.subscribe(machineName, name, { fireImmediately: true })
  // This computer has a name of its own in each language.
  i18n.on('languageChanged', name)
}
