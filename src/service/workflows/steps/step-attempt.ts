import type { StepLog } from './step-log'
import type { StepValues } from './step-values'

export const MOST_OUTPUT_BYTES = 1024 * 1024

type Heard = (output: Buffer, stream: 'output' | 'complaint') => void

/** One try at a step. */
export interface StepAttempt {
  /** An empty folder for the step's own files. */
  scratch: string
  /** Where the step works. */
  folder: string
  values: StepValues
  log: StepLog
  timeoutMs: number
  /** Answers the status with which the program ends. */
  run(words: string[], variables: Record<string, string>, input: string, heard: Heard): Promise<number>
}

export interface AttemptResult {
  exitCode: number | null
  output?: unknown
  /** One sentence. */
  failure?: string
}
