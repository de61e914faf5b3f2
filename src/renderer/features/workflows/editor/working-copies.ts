import { featureStore } from '../../../model/state/feature-store'
import { machineId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'

/** A definition as the user has edited it, with the revision that it began with. */
export interface WorkingCopy {
  source: string
  baseRevision: string
}

/** By machine and workflow. They outlast the window, until they are saved or reverted. */
const workingCopies = featureStore<{ [place: string]: WorkingCopy | undefined }>(() => ({}))

/** The copy of one of the shown machine's workflows, and the place where it is kept. */
export function useWorkingCopy(workflow: string): [copy: WorkingCopy | undefined, place: string] {
  const place = `${useShell(machineId)}\0${workflow}`
  return [workingCopies.use(copies => copies[place]), place]
}

export function workingCopyAt(place: string): WorkingCopy | undefined {
  return workingCopies.getState()[place]
}

export function setWorkingCopy(place: string, copy: WorkingCopy | undefined): void {
  workingCopies.setState({ [place]: copy })
}

/** They go with the page, so the user is asked before it does. */
export function guardWorkingCopies(): void {
  addEventListener('beforeunload', event => {
    if (Object.values(workingCopies.getState()).some(Boolean)) event.preventDefault()
  })
}
