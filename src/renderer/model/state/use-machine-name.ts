import { useTranslator } from '../../kit/localization/use-translator'
import { machineName } from './selectors'
import { useShell } from './shell-store'

/** This computer has a name of its own in each language. */
export function useMachineName(): string {
  useTranslator()
  return useShell(machineName)
}
