import { isPlainRecord } from '../../domain/plain-record'
import { StateFile } from '../state/state-file'
import { stringValue } from '../state/value-readers'

/** What belongs to a workflow and does not stand in its definition. */
export interface WorkflowState {
  /** The text that the person has written or approved. */
  approvedSource: string | null
  enabled: boolean
  enableRequested: boolean
  /** The revision that has completed a run by hand. */
  testedRevision: string
  /** All times of the schedule up to this one have been dealt with. */
  countedUntil: string
}

const FRESH: WorkflowState = {
  approvedSource: null,
  enabled: false,
  enableRequested: false,
  testedRevision: '',
  countedUntil: '',
}

export class WorkflowStates {
  private readonly file: StateFile<Record<string, WorkflowState>>

  constructor(path: string) {
    this.file = new StateFile(path, {}, readStates)
  }

  get(name: string): Readonly<WorkflowState> {
    return Object.hasOwn(this.file.value, name) ? this.file.value[name]! : FRESH
  }

  names(): string[] {
    return Object.keys(this.file.value)
  }

  /** Settles when the change is on the disk: what somebody has approved must hold, whatever happens next. */
  async change(name: string, change: Partial<WorkflowState>): Promise<void> {
    this.file.set({ ...this.file.value, [name]: { ...this.get(name), ...change } })
    await this.file.finish()
  }

  async remove(name: string): Promise<void> {
    const { [name]: _, ...others } = this.file.value
    this.file.set(others)
    await this.file.finish()
  }
}

function readStates(stored: unknown): Record<string, WorkflowState> {
  if (!isPlainRecord(stored)) throw new Error('The states of workflows are no record.')
  return Object.fromEntries(
    Object.entries(stored)
      .filter((entry): entry is [string, Record<string, unknown>] => isPlainRecord(entry[1]))
      .map(([name, state]) => [
        name,
        {
          approvedSource: typeof state.approvedSource === 'string' ? state.approvedSource : null,
          enabled: state.enabled === true,
          enableRequested: state.enableRequested === true,
          testedRevision: stringValue(state.testedRevision),
          countedUntil: stringValue(state.countedUntil),
        },
      ]),
  )
}
