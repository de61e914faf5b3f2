import { useShallow } from 'zustand/react/shallow'
import { isWorkflowName } from '../../../../domain/workflows/workflow-name'
import { workflowScopeKey } from '../../../../domain/workspaces/view-scope'
import { t } from '../../../../locales/i18n'
import { textJournal, textKey } from '../../../model/journals/text-journal'
import { featureStore } from '../../../model/state/feature-store'
import { machineId } from '../../../model/state/selectors'
import { shell, useShell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'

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

/** The workflows of the shown machine that the user has edited. */
export function useEditedWorkflows(): string[] {
  const folder = placeOf(useShell(machineId), '')
  return workingCopies.use(
    useShallow(copies =>
      Object.keys(copies)
        .filter(place => copies[place] && place.startsWith(folder))
        .map(place => place.slice(folder.length))
        .filter(isWorkflowName),
    ),
  )
}

export function workingCopyAt(place: string): WorkingCopy | undefined {
  return workingCopies.getState()[place]
}

export function setWorkingCopy(place: string, copy: WorkingCopy | undefined): void {
  workingCopies.setState({ [place]: copy })
}

export const copiesJournal = textJournal(
  () =>
    new Map(
      Object.entries(workingCopies.getState()).flatMap(([place, copy]) =>
        copy ? [[place, { text: copy.source, baseRevision: copy.baseRevision }]] : [],
      ),
    ),
)
const restoredMachines = new Set<string>()

/** They outlast a crash as the unsaved text of files does, and the user is asked before the page goes. */
export function keepWorkingCopies(): void {
  copiesJournal.follow(workingCopies)
  addEventListener('beforeunload', event => {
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

async function restoreCopies(machine: string): Promise<void> {
  const known = copiesJournal.keys()
  try {
    const entries = await quilfen.takeDocumentRecoveries(workflowScopeKey(machine), [])
    for (const entry of entries) {
      const { scope, path, text, baseRevision } = entry
      const place = textKey(scope, path)
      if (known.includes(place)) continue
      // The next write of what the user has begun here would take its place.
      if (workingCopyAt(place)) {
        void quilfen.leaveDocumentRecovery(entry)
        continue
      }
      copiesJournal.adopt(place, { text, baseRevision })
      setWorkingCopy(place, { source: text, baseRevision })
    }
  } catch (failure) {
    showErrorToast(t('app.errors.restoreUnsaved'), failure)
  }
}

function placeOf(machine: string, workflow: string): string {
  return textKey(workflowScopeKey(machine), `/${workflow}`)
}
