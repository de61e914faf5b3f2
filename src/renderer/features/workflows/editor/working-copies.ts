import { workflowScopeKey } from '../../../../domain/workspaces/view-scope'
import { t } from '../../../../locales/i18n'
import { featureStore } from '../../../model/state/feature-store'
import { machineId } from '../../../model/state/selectors'
import { shell, useShell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'

const JOURNAL_DELAY_MS = 400

/** A definition as the user has edited it, with the revision that it began with. */
export interface WorkingCopy {
  source: string
  baseRevision: string
  /** What somebody else has saved meanwhile, which the next save replaces. */
  overtakenBy?: string
}

/** By machine and workflow. They outlast the window, until they are saved or reverted. */
const workingCopies = featureStore<{ [place: string]: WorkingCopy | undefined }>(() => ({}))

/** The copy of one of the shown machine's workflows, and the place where it is kept. */
export function useWorkingCopy(workflow: string): [copy: WorkingCopy | undefined, place: string] {
  const place = placeOf(useShell(machineId), workflow)
  return [workingCopies.use(copies => copies[place]), place]
}

export function workingCopyAt(place: string): WorkingCopy | undefined {
  return workingCopies.getState()[place]
}

export function setWorkingCopy(place: string, copy: WorkingCopy | undefined): void {
  workingCopies.setState({ [place]: copy })
}

/** The workflows whose entries in the journal are no longer true. */
const changed = new Set<string>()
const restoredMachines = new Set<string>()

/** They outlast a crash as the unsaved text of files does, and the user is asked before the page goes. */
export function keepWorkingCopies(): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const writeNow = () => {
    clearTimeout(timer)
    for (const place of changed) writeCopy(place)
    changed.clear()
  }
  workingCopies.subscribe((copies, before) => {
    for (const place of Object.keys(copies)) if (copies[place] !== before[place]) changed.add(place)
    clearTimeout(timer)
    timer = setTimeout(writeNow, JOURNAL_DELAY_MS)
  })
  addEventListener('beforeunload', event => {
    writeNow()
    if (Object.values(workingCopies.getState()).some(Boolean)) event.preventDefault()
  })

  shell.subscribe(
    machineId,
    machine => {
      if (!restoredMachines.has(machine)) void restoreCopies(machine)
      restoredMachines.add(machine)
    },
    { fireImmediately: true },
  )
}

/** For a server that the user has given up with all that is unsaved there. */
export function dropCopiesOfMachine(machine: string): void {
  for (const place of Object.keys(workingCopies.getState())) {
    if (place.startsWith(placeOf(machine, ''))) setWorkingCopy(place, undefined)
  }
}

/** Takes over those of windows that have gone. */
export function takeLeftCopies(): void {
  for (const machine of restoredMachines) void restoreCopies(machine)
}

function writeCopy(place: string): void {
  const [machine, workflow] = place.split('\0') as [string, string]
  const [scope, path] = [workflowScopeKey(machine), `/${workflow}`]
  const copy = workingCopyAt(place)
  const isWritten = copy
    ? quilfen.saveDocumentRecovery({
        scope,
        path,
        text: copy.source,
        baseRevision: copy.baseRevision,
        recordedAt: Date.now(),
      })
    : quilfen.deleteDocumentRecovery(scope, path)
  isWritten.catch(failure => showErrorToast(t('app.errors.saveRecovery'), failure))
}

async function restoreCopies(machine: string): Promise<void> {
  try {
    const entries = await quilfen.takeDocumentRecoveries(workflowScopeKey(machine), [])
    for (const { path, text, baseRevision } of entries) {
      const place = placeOf(machine, path.slice(1))
      if (!workingCopyAt(place) && !changed.has(place)) setWorkingCopy(place, { source: text, baseRevision })
    }
  } catch (failure) {
    showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}

function placeOf(machine: string, workflow: string): string {
  return `${machine}\0${workflow}`
}
