import { machineName } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'

/** Names the window by the machine that it shows. */
export function keepWindowTitle(): () => void {
  const name = (machine: string) => {
    document.title = `${machine} — Quillfen Terminal`
  }
  return shell.subscribe(machineName, name, { fireImmediately: true })
}
